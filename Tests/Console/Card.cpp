/*
 * Checks the memory card of the console against files in a folder of the host: what is saved, what
 * survives a card pulled out or a failing disk, and which answer each state gives. The card calls
 * are asynchronous, and Do turns them into plain calls that return the final answer. A save goes
 * through mounting, writing and unmounting. Switching the console on again stands for a new start
 * that knows just what the folder holds.
 */
#include "Console/Card.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "Console/Console.h"
#include "Console/Script.h"
#include "Console/Video.h"

using Console::CardResult;
namespace fs = std::filesystem;

struct Card : testing::Test {
    fs::path m_xFolder = HOUSE "/build/tests/cards";
    int m_iRemoved = 0;

    void SetUp() override {
        // Without the folder of the test before, each test begins with no saves.
        fs::remove_all(m_xFolder);
        SwitchOn();
    }
    void SwitchOn() { Console::SwitchOn({"--headless", "--cards", m_xFolder}); }

    // The answer of a call, or of its end.
    template <class Call, class... Arguments>
    static CardResult Do(Call call, Arguments... arguments) {
        // An answer other than Ready means that the call did not start, and it is returned at
        // once. After Ready the callback fills in the result. It refers to this local variable, so
        // Do has to wait for it before it returns.
        std::optional<CardResult> result;
        CardResult started = call(0, arguments..., [&](CardResult answer) { result = answer; });
        if (started != CardResult::Ready) return started;
        EXPECT_FALSE(result) << "the callback comes in a wait";
        while (!result) Console::Wait();
        return *result;
    }
    CardResult Mount() {
        // Given to the mount as its first callback, which reports that the card was removed.
        return Do(Console::MountCard, [this] { ++m_iRemoved; });
    }
    static CardResult Create(std::string_view name, uint32_t sectors) {
        return Do(Console::CreateCardFile, name, "GAME", "MK", sectors * Console::CardSectorSize);
    }
    static CardResult Write(char letter, uint32_t sector) {
        // Fills one whole sector with the letter. The data lives until Do has returned, so the
        // span stays valid during the write.
        std::vector<uint8_t> data(Console::CardSectorSize, uint8_t(letter));
        return Do(Console::WriteCardFile, 0, std::span<const uint8_t>(data), sector * Console::CardSectorSize);
    }
    // The first letter of each sector of the only save.
    static std::string Read() {
        std::vector<uint8_t> data(2 * Console::CardSectorSize);
        EXPECT_EQ(Do(Console::ReadCardFile, 0, std::span<uint8_t>(data), 0u), CardResult::Ready);
        // The first byte of the first sector and the last byte of the second. Write fills whole
        // sectors, so two letters tell which save each sector belongs to.
        return {char(data.front()), char(data.back())};
    }
    void Save(char letter) {
        EXPECT_EQ(Mount(), CardResult::Ready);
        // The file is created on the first save and overwritten by later ones.
        if (!Console::FindCardFile(0, "save", "GAME", "MK")) EXPECT_EQ(Create("save", 2), CardResult::Ready);
        EXPECT_EQ(Write(letter, 0), CardResult::Ready);
        EXPECT_EQ(Write(letter, 1), CardResult::Ready);
        EXPECT_EQ(Do(Console::UnmountCard), CardResult::Ready);
    }
};

TEST_F(Card, KeepsWhatWasSaved) {
    Save('a');
    Console::CardFileLook look{.m_iCommentAddress = 0, .m_iIconAddress = 64, .m_iBannerFormat = 1};
    look.m_aiIconFormats[0] = 1;
    Mount();
    EXPECT_EQ(Do(Console::SetCardFileLook, 0, look), CardResult::Ready);
    EXPECT_EQ(Do(Console::UnmountCard), CardResult::Ready);

    // From here on, what is read comes from the folder and not from memory.
    SwitchOn();
    EXPECT_EQ(Mount(), CardResult::Ready);
    EXPECT_EQ(Read(), "aa");
    auto status = Console::GetCardFileStatus(0, 0);
    ASSERT_TRUE(status);
    EXPECT_EQ(status->m_sName, "save");
    EXPECT_EQ(status->m_iLength, 2 * Console::CardSectorSize);
    // The offset depends on the look that was set before the restart, so this shows that the look
    // was kept too.
    EXPECT_EQ(status->m_iDataOffset, 5184u);
    EXPECT_EQ(status->m_xModified.m_iYear, Console::GetDateTime().m_iYear);
    EXPECT_EQ(Console::GetCardFree(0)->m_iFiles, 126u);

    EXPECT_EQ(Do(Console::DeleteCardFile, 0), CardResult::Ready);
    EXPECT_EQ(Console::FindCardFile(0, "save", "GAME", "MK"), std::nullopt);
    // The number is free after the first deletion.
    EXPECT_EQ(Do(Console::DeleteCardFile, 0), CardResult::NoFile);
}

TEST_F(Card, KeepsTheOldSaveWhenPulledInTheMiddle) {
    Save('a');
    Mount();
    // Half of the new save is written when the card goes.
    EXPECT_EQ(Write('b', 0), CardResult::Ready);
    Console::FollowScript("card a out\nframes 5\ncard a in");
    EXPECT_EQ(Write('b', 1), CardResult::NoCard);
    EXPECT_EQ(Mount(), CardResult::NoCard);
    // The failed mount in between does not report a second removal.
    EXPECT_EQ(m_iRemoved, 1);
    // As many frames as the script keeps the card out.
    for (int i = 0; i < 5; ++i) Console::WaitForRetrace();
    EXPECT_EQ(Mount(), CardResult::Ready);
    // Not "ba": without an unmount, the sector already written does not reach the stored save.
    EXPECT_EQ(Read(), "aa");
}

TEST_F(Card, KeepsTheOldSaveWhenTheHostCannotStoreTheNewOne) {
    Save('a');
    // A directory of that name keeps a file from being created there.
    fs::create_directory(m_xFolder / "card-a.new");  // where the new file would be written
    Mount();
    Write('b', 0);
    // The failure shows at the unmount, where the save goes to the host.
    EXPECT_EQ(Do(Console::UnmountCard), CardResult::InputOutputError);
    SwitchOn();
    Mount();
    EXPECT_EQ(Read(), "aa");
}

TEST_F(Card, AnswersForEachKind) {
    // A word for the script, and what probing, mounting and creating answer in that state. A blank
    // card is found but cannot be mounted, so creating a file on it gives NoCard.
    struct {
        const char* m_sState;
        CardResult m_eProbe, m_eMount, m_eCreate;
    } cases[] = {
        {"in", CardResult::Ready, CardResult::Ready, CardResult::Ready},
        {"out", CardResult::NoCard, CardResult::NoCard, CardResult::NoCard},
        {"blank", CardResult::Ready, CardResult::Broken, CardResult::NoCard},
        {"full", CardResult::Ready, CardResult::Ready, CardResult::NoSpace},
    };
    for (const auto& c : cases) {
        SwitchOn();
        Console::FollowScript(std::string("card a ") + c.m_sState);
        // The script takes effect with a frame.
        Console::WaitForRetrace();
        Console::CardInfo info;
        EXPECT_EQ(Console::ProbeCard(0, info), c.m_eProbe) << c.m_sState;
        EXPECT_EQ(Mount(), c.m_eMount) << c.m_sState;
        EXPECT_EQ(Create("save", 1), c.m_eCreate) << c.m_sState;
    }
    // The card of the last case, the full one, is still in; formatting it makes room.
    EXPECT_EQ(Create("new", 1), CardResult::NoSpace);
    EXPECT_EQ(Do(Console::FormatCard), CardResult::Ready);
    Mount();
    EXPECT_EQ(Create("new", 1), CardResult::Ready);
    EXPECT_EQ(Create("new", 1), CardResult::Exists);
    // The name has 33 characters, one too many.
    EXPECT_EQ(Create("a name of more than 32 characters", 1), CardResult::Limit);
    EXPECT_EQ(Console::FormatCard(0, [](CardResult) {}), CardResult::Ready);
    // Nothing has waited since the first format started, so it is still under way.
    EXPECT_EQ(Console::FormatCard(0, [](CardResult) {}), CardResult::Busy);
}

// Whatever happened to its file, the card is there and can be formatted.
TEST_F(Card, BearsDamage) {
    Save('a');
    fs::path file = m_xFolder / "card-a";
    std::ostringstream whole;
    whole << std::ifstream(file, std::ios::binary).rdbuf();
    // Stores the card with one byte changed, then starts the console again so that it reads this
    // file.
    auto mountWith = [&](size_t place, char changed) {
        std::string damaged = whole.str();
        damaged[place] = changed;
        // The stream is a temporary, so the file is closed at the end of this line, before the
        // console reads it.
        std::ofstream(file, std::ios::binary) << damaged;
        SwitchOn();
        return Mount();
    };
    // The save is filled with the letter a, so its first run of four marks where the description
    // of the card ends and the data begins.
    const size_t head = whole.str().find("aaaa"), firstLine = whole.str().find('\n');
    // Puts five characters in turn at each place of the description. Either answer will do, but
    // the mount has to come back with one.
    for (size_t place = 0; place < head; ++place) {
        for (char changed : {'\0', '9', '-', '\n', '"'}) {
            CardResult mounted = mountWith(place, changed);
            EXPECT_TRUE(mounted == CardResult::Ready || mounted == CardResult::Broken);
        }
    }
    EXPECT_EQ(mountWith(firstLine - 1, '0'), CardResult::Broken) << "it has one file, not none";
    EXPECT_EQ(mountWith(firstLine - 3, '0'), CardResult::Broken) << "it was formatted, or it had no file";
    fs::resize_file(file, fs::file_size(file) - 1);
    SwitchOn();
    EXPECT_EQ(Mount(), CardResult::Broken);
    EXPECT_EQ(Do(Console::FormatCard), CardResult::Ready);
    Save('b');
    EXPECT_TRUE(fs::exists(m_xFolder / "card-a.damaged")) << "somebody may mend it";
}

TEST_F(Card, LeavesAloneWhatTheHostCannotRead) {
    // A directory in place of the card file is there but cannot be read as a file. That differs
    // from a broken card, which may be formatted.
    fs::create_directories(m_xFolder / "card-a");
    SwitchOn();
    EXPECT_EQ(Mount(), CardResult::InputOutputError);
    EXPECT_EQ(Do(Console::FormatCard), CardResult::InputOutputError);
    EXPECT_TRUE(fs::is_directory(m_xFolder / "card-a"));
}

TEST_F(Card, BelongsToOneProgramAtATime) {
    // With -n, flock gives up at once if the lock is taken, so the command fails while this
    // program holds it.
    std::string lockToo = "flock -n '" + (m_xFolder / "lock").string() + "' true";
    EXPECT_NE(std::system(lockToo.c_str()), 0);
    SwitchOn();  // the same program may start again
}

TEST_F(Card, IsWaitedForWhenTheProgramCloses) {
    Save('a');
    Mount();
    // The wish to quit comes while the card is mounted, so it is held back until the unmount has
    // finished.
    Console::FollowScript("quit");
    EXPECT_EQ(Write('b', 0), CardResult::Ready);
    EXPECT_FALSE(Console::IsClosing());
    EXPECT_EQ(Do(Console::UnmountCard), CardResult::Ready);
    EXPECT_TRUE(Console::IsClosing());
    // Starting the mount is enough to hold it back again, before its callback has come.
    EXPECT_EQ(Console::MountCard(0, nullptr, [](CardResult) {}), CardResult::Ready);
    EXPECT_FALSE(Console::IsClosing()) << "a save may just begin";
}
