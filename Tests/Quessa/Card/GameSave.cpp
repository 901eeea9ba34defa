/*
 * Runs the save dialogue on a simulated console and compares the course of its texts with the
 * expected one. The fixture gives each text a short word, and its draw callbacks leave the latest
 * one in m_sText; Play takes it from there after an update and answers with a button on the next.
 * Scripts change the card between plays or in the middle of one. One array is both what a save
 * writes and what a load fills, so tests clear or refill it in between to see what a load has
 * done.
 */
#include "Quessa/Card/GameSave.h"

#include <gtest/gtest.h>

#include <map>
#include <numeric>
#include <sstream>

#include "Console/Console.h"
#include "Console/Internal.h"
#include "Console/Script.h"
#include "Console/Video.h"
#include "Quessa/Card/Card.h"
#include "Quessa/Input/Pads.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Reset.h"
#include "Quessa/Kernel/StringTable.h"

using enum qGameSaveOperation;
using enum qGameSaveResult;

class GameSave : public testing::Test {
protected:
    GameSave() {
        Console::SwitchOn({"--headless"});
        qiInit();
        qGameSaveInit();
        // What the texts say, in short, from the first to the last one. Those of buttons say nothing.
        std::istringstream texts(
            "looks|no card|wrong card|format?|sure?|formats|can't format|full|save?|replace?|saves|saved|can't save|"
            "replace damaged?|can't read|loads|loaded|can't load|no save|play without a card?|play without room?|"
            "||||||||||||||only replace|three saves|delete damaged?|no room|leave the game?|delete?|deleted|"
            "can't delete|play without format?|||");
        for (std::string text; std::getline(texts, text, '|');) {
            const size_t number = m_xTexts.m_asTexts.size();
            // Two digits with a leading zero: 7 gives 107 and so SAVEMSG_07. Number 100 would give
            // 00 again.
            const std::string key = "SAVEMSG_" + std::to_string(100 + number).substr(1);
            m_xTexts.m_aiPlaces[qkStringCRCNoCase(key)] = number;
            m_xTexts.m_asTexts.emplace_back(text.begin(), text.end());
        }
        std::iota(m_aiData.begin(), m_aiData.end(), uint8_t(1));
        m_xParams.m_sFileName = "City";
        // A view of the array, not a copy: a load writes straight into m_aiData, and a save reads
        // what a test has put there.
        m_xParams.m_aiData = m_aiData;
        m_xParams.m_sGameCode = "GAME";
        m_xParams.m_sMakerCode = "MK";
        m_xParams.m_sDescription = u"Mirel";
        m_xParams.m_pxIcon = m_pxIcon.get();
        m_xParams.m_pxTexts = &m_xTexts;
        m_xParams.m_fnDrawMessage = [this](const qGameSaveMessage& message) {
            if (message.m_eSlot == qGameSaveMessageSlot::Text)
                m_sText = std::string(message.m_sText.begin(), message.m_sText.end());
        };
        // One mark for each slot by its state, with > before the one under the cursor: a save in
        // the second slot and the cursor on it give "slots ->v-". A closing list leaves no text
        // and so adds nothing to the course.
        m_xParams.m_fnDrawSlots = [this](qGameSaveSlotList what, const qGameSaveSlots& slots, size_t cursor) {
            m_sText = "slots ";
            for (size_t i = 0; i < slots.size(); ++i) {
                if (i == cursor) m_sText += '>';
                m_sText += "-vx"[int(slots[i].m_eState)];
            }
            if (what == qGameSaveSlotList::Close) m_sText = "";
        };
    }
    ~GameSave() override {
        qGameSaveShutdown();
        qiShutdown();
    }

    static void Change(const std::string& script) {
        Console::FollowScript(script);
        Console::WaitForRetrace();
    }

    // Presses the button that is given for a text: A, B, Y, left or right. Returns all texts in their order.
    std::string Play(qGameSaveOperation operation, std::map<std::string, char> answers, uint32_t flags = 0) {
        // Bounds a dialogue that waits for an answer it never gets. Play then returns with
        // m_eResult still Running, which one test expects.
        constexpr int LongestTime = 1000;
        std::string course;
        qGameSaveInput input;
        qGameSaveStart(operation, m_xParams, flags);
        m_eResult = Running;
        m_sText = "";
        for (int frame = 0; frame < LongestTime && m_eResult == Running; ++frame) {
            // Takes the text away before the update, so that a frame which draws nothing leaves it
            // empty. A text that stays for ten frames equals the one before nine times and enters
            // the course once; one that vanishes and comes back enters twice.
            std::string before = std::exchange(m_sText, "");
            m_eResult = qGameSaveUpdate(input);
            if (m_sText != before && m_sText != "") course += (course.empty() ? "" : ", ") + m_sText;
            // Presses on the first frame of a text only, and the press reaches the dialogue with
            // the next update. The answer depends on the text alone, so one that comes twice is
            // answered the same both times.
            char button = m_sText != before && answers.contains(m_sText) ? answers[m_sText] : ' ';
            input = {button == 'A', button == 'B', button == 'Y', button == '>', button == '<'};
            Console::WaitForRetrace();
        }
        return course;
    }

    qkStringTable m_xTexts;
    std::unique_ptr<qdTexture> m_pxIcon = qdCreateTexture(32, 32, qdTextureFormat::CI8_RGB5A3);
    std::array<uint8_t, 20000> m_aiData;
    qGameSaveParams m_xParams;
    std::string m_sText;
    qGameSaveResult m_eResult = Running;
};

TEST_F(GameSave, GoesFromABlankCardToALoadedGame) {
    Change("card a out");
    EXPECT_EQ(Play(Save, {{"no card", 'B'}}), "no card");
    EXPECT_EQ(m_eResult, Ended);
    Change("card a blank");
    EXPECT_EQ(Play(Save, {{"format?", 'A'}, {"sure?", 'A'}}), "looks, format?, sure?") << "only B formats";
    EXPECT_EQ(m_eResult, Ended);
    EXPECT_EQ(Play(Save, {{"format?", 'A'}, {"sure?", 'B'}, {"save?", 'A'}, {"saved", 'A'}}),
              "looks, format?, sure?, formats, looks, save?, saves, saved");
    EXPECT_EQ(m_eResult, Succeeded);

    auto saved = std::exchange(m_aiData, {});
    EXPECT_EQ(Play(Load, {{"loaded", 'A'}}), "looks, loads, loaded");
    EXPECT_EQ(m_eResult, Succeeded);
    EXPECT_EQ(m_aiData, saved);
    EXPECT_EQ(Play(Save, {{"replace?", 'B'}}), "looks, replace?");
}

// The rows run in order on one console, and the card keeps its content when it is put in: the row
// that deletes needs the save that the unattended row above it wrote. A row that names no result
// expects Ended.
TEST_F(GameSave, TellsWhatIsWrongWithTheCard) {
    struct {
        const char* m_sCard;
        qGameSaveOperation m_eOperation;
        std::map<std::string, char> m_asAnswers;
        const char* m_sCourse;
        qGameSaveResult m_eResult = Ended;
        uint32_t m_iFlags = 0;
    } cases[] = {
        {"out", Load, {{"no card", 'B'}}, "no card"},
        {"out", BootCheck, {{"play without a card?", 'B'}}, "play without a card?"},
        {"out", Delete, {}, "", Succeeded},
        {"full", Save, {{"no room", 'A'}, {"leave the game?", 'B'}}, "looks, no room, leave the game?"},
        {"full", Save, {{"full", 'B'}}, "looks, full", Ended, qGameSaveNoManagement},
        {"full", Save, {}, "looks", Ended, qGameSaveUnattended},
        {"full", Load, {{"no save", 'B'}}, "looks, no save"},
        {"foreign", Save, {{"wrong card", 'B'}}, "wrong card"},
        {"blank",
         BootCheck,
         {{"format?", 'A'}, {"sure?", 'A'}, {"play without format?", 'B'}},
         "looks, format?, sure?, play without format?"},
        {"blank", BootCheck, {{"format?", 'A'}, {"sure?", 'B'}}, "looks, format?, sure?, formats, looks", Succeeded},
        {"in", BootCheck, {}, "looks", Succeeded},
        {"in", Save, {}, "looks, saves", Succeeded, qGameSaveUnattended},
        {"in", Delete, {{"delete?", 'A'}, {"deleted", 'A'}}, "looks, delete?, deleted", Succeeded},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.m_sCard) + ": " + c.m_sCourse);
        Change(std::string("card a ") + c.m_sCard);
        EXPECT_EQ(Play(c.m_eOperation, c.m_asAnswers, c.m_iFlags), c.m_sCourse);
        EXPECT_EQ(m_eResult, c.m_eResult);
    }
    m_xParams.m_pxIcon = nullptr;
    EXPECT_EQ(Play(Save, {{"can't save", 'B'}}), "looks, can't save")
        << "the card screen cannot show a save without an icon";
}

TEST_F(GameSave, OffersToDeleteADamagedSave) {
    Play(Save, {}, qGameSaveUnattended);
    Change("card a damaged");
    m_aiData = {};
    EXPECT_EQ(Play(Load, {{"delete damaged?", 'B'}}), "looks, loads, delete damaged?");
    EXPECT_EQ(m_aiData, (std::array<uint8_t, 20000>{}));
    // Damage is found only by reading, so a save still sees an ordinary file to replace.
    EXPECT_EQ(Play(Save, {{"replace?", 'B'}}), "looks, replace?");
    EXPECT_EQ(Play(Load, {{"delete damaged?", 'A'}, {"delete?", 'A'}, {"deleted", 'A'}}),
              "looks, loads, delete damaged?, looks, delete?, deleted");
    EXPECT_EQ(m_eResult, Ended);
    EXPECT_EQ(Play(Load, {{"no save", 'B'}}), "looks, no save");
}

// Whatever the card says: the game gets all of its data or none.
TEST_F(GameSave, NeverLoadsInPart) {
    Play(Save, {}, qGameSaveUnattended);
    const auto saved = m_aiData;
    const Console::CardImage card = Console::PullCard(0);
    // Each call damages a fresh copy of the card, so that no damage adds to the one before.
    auto load = [&](const std::function<void(Console::CardFile&)>& damage) {
        Console::CardImage damaged = card;
        damage(damaged.m_axFiles.at(0));
        Console::InsertCard(0, damaged);
        m_aiData = {};
        std::string course = Play(Load, {{"loaded", 'A'}, {"can't load", 'B'}, {"delete damaged?", 'B'}});
        EXPECT_EQ(m_aiData, m_eResult == Succeeded ? saved : decltype(saved){}) << course;
        return course;
    };
    EXPECT_EQ(load([](Console::CardFile&) {}), "looks, loads, loaded");
    // The lengths lie around blocks of 8192. The last is one byte short of three blocks: the 1696
    // + 20000 = 21696 bytes in use are all there, but the file still counts as damaged.
    for (size_t length : {0, 1, 8191, 8192, 16384, 24575})
        EXPECT_EQ(load([=](Console::CardFile& file) { file.m_axData.resize(length); }), "looks, loads, delete damaged?")
            << length;
    // Steps of 97 reach what stands before the data and the data itself, at 224 places. Just one
    // lies in the description, 17 * 97 = 1649, and is no reason to refuse the load.
    for (size_t place = 0; place < 1696 + saved.size(); place += 97) {
        bool isDescription = place >= 1616 && place < 1680;  // only the slot list shows it
        EXPECT_EQ(load([=](Console::CardFile& file) { ++file.m_axData[place]; }),
                  isDescription ? "looks, loads, loaded" : "looks, loads, delete damaged?")
            << place;
    }
    // The address stands beside the file's data, in what the card keeps about it. Adding a size to
    // the two largest runs past the signed and the unsigned range.
    for (uint32_t address : {0u, 32u, 6000u, 0x7fffffffu, 0xffffffffu})
        EXPECT_EQ(load([=](Console::CardFile& file) { file.m_xLook.m_iIconAddress = address; }),
                  "looks, loads, delete damaged?")
            << address;

    // Asks for 100 bytes where the save holds 20000, so the load is refused without an offer to
    // delete.
    m_xParams.m_aiData = std::span(m_aiData).first(100);
    EXPECT_EQ(load([](Console::CardFile&) {}), "looks, loads, can't load") << "it is whole, but no game of ours";
}

TEST_F(GameSave, KeepsTheOldSaveWhenTheCardIsPulled) {
    Play(Save, {}, qGameSaveUnattended);
    auto saved = m_aiData;
    m_aiData.fill(3);
    // Runs alongside Play: once SAVEINPROGRESS comes up, it lets three frames pass and pulls the
    // card in the middle of the write.
    Console::FollowScript("frames 1\nwait \"SAVEINPROGRESS\" 300\nframes 3\ncard a out");
    EXPECT_EQ(Play(Save, {{"replace?", 'A'}, {"no card", 'B'}}), "looks, replace?, saves, no card");
    Change("card a in");
    EXPECT_EQ(Play(Load, {{"loaded", 'A'}}), "looks, loads, loaded");
    EXPECT_EQ(m_aiData, saved);

    // Nothing answers "no card" here, so the dialogue waits until the card is back twenty frames
    // later, then looks and asks anew.
    Console::FollowScript("frames 1\nwait \"SAVEINPROGRESS\" 300\nframes 3\ncard a out\nframes 20\ncard a in");
    EXPECT_EQ(Play(Save, {{"replace?", 'A'}, {"saved", 'A'}}),
              "looks, replace?, saves, no card, looks, replace?, saves, saved")
        << "it goes on with the next card";
}

TEST_F(GameSave, HasThreeSlots) {
    constexpr uint32_t Flags = qGameSaveThreeSlots, Wrapping = Flags | qGameSaveCursorWraps;
    EXPECT_EQ(Play(Load, {{"no save", 'B'}}, Flags), "looks, no save");
    EXPECT_EQ(Play(Save, {{"slots >---", '>'}, {"slots ->--", 'A'}, {"save?", 'A'}, {"saved", 'A'}}, Flags),
              "looks, slots >---, slots ->--, save?, saves, saved");
    // About a second at 60 Hz, so that the next save gets a later time; which one is newest
    // decides where the cursor begins further down.
    for (int frame = 0; frame < 60; ++frame) Console::WaitForRetrace();
    EXPECT_EQ(Play(Save, {{"slots >-v-", '<'}, {"slots -v>-", 'A'}, {"save?", 'A'}, {"saved", 'A'}}, Wrapping),
              "looks, slots >-v-, slots -v>-, save?, saves, saved");
    EXPECT_EQ(Play(Save, {{"slots >-vv", 'B'}}, Flags), "looks, slots >-vv") << "a new game begins where there is room";
    m_xParams.m_iSlot = 1;
    EXPECT_EQ(Play(Save, {{"slots ->vv", 'A'}, {"replace?", 'B'}}, Flags), "looks, slots ->vv, replace?")
        << "and one that was saved at its own place";
    m_xParams.m_iSlot.reset();
    // The first slot is free, but the card has no room for another file, so the cursor passes it
    // by.
    Change("card a full");
    EXPECT_EQ(Play(Save, {{"slots -v>v", 'A'}, {"replace?", 'B'}}, Flags), "looks, slots -v>v, replace?")
        << "a new game begins at the newest where nothing else fits";

    Change("card a damaged");
    // The second press to the left moves nothing. The text stays as it is, and Play runs until its
    // frames are used up.
    EXPECT_EQ(Play(Load, {{"slots -v>v", '<'}, {"slots ->vv", '<'}}, Flags), "looks, slots -v>v, slots ->vv")
        << "an empty slot cannot be loaded";
    EXPECT_EQ(Play(Load, {{"slots -v>v", '<'}, {"slots ->vv", 'A'}, {"delete damaged?", 'A'}, {"delete?", 'B'}}, Flags),
              "looks, slots -v>v, slots ->vv, loads, delete damaged?, looks, delete?");
    EXPECT_EQ(Play(Load, {{"slots -v>v", 'A'}, {"loaded", 'A'}}, Flags), "looks, slots -v>v, loads, loaded");
    EXPECT_EQ(m_eResult, Succeeded);
}

TEST_F(GameSave, SaysAtTheStartThatThreeSavesAreThere) {
    // With three slots, the files are named with a letter from A to C after the game's name.
    // Writing them one at a time under these names fills the slots.
    for (const char* name : {"CityA", "CityB", "CityC"}) {
        m_xParams.m_sFileName = name;
        Play(Save, {}, qGameSaveUnattended);
    }
    m_xParams.m_sFileName = "City";
    for (uint32_t flags : {0u, uint32_t(qGameSaveNoManagement)}) {
        EXPECT_EQ(Play(BootCheck, {{"three saves", 'B'}}, qGameSaveThreeSlots | flags), "looks, three saves");
        EXPECT_EQ(m_eResult, Ended);
    }
    EXPECT_EQ(Play(BootCheck, {{"three saves", 'A'}}, qGameSaveThreeSlots | qGameSaveNoManagement),
              "looks, three saves")
        << "there is nowhere to go from it";
    EXPECT_EQ(m_eResult, Running);
}

TEST_F(GameSave, WritesToTheEndBeforeItBeginsAgain) {
    EXPECT_EQ(Play(Save, {{"save?", 'A'}, {"saves", 'Y'}, {"saved", 'A'}}), "looks, save?, saves, saved");
    EXPECT_EQ(m_eResult, Succeeded);
}

TEST_F(GameSave, HoldsAResetBackWhileItWrites) {
    int resets = 0;
    qkAddEventCallback("_Reset", [&](const qkEvent&) { ++resets; });
    // Replaces the fixture's callback, so the course stays empty here. It asks for a reset in each
    // frame that shows "saves", and must be told no each time.
    m_xParams.m_fnDrawMessage = [](const qGameSaveMessage& message) {
        if (message.m_sText == u"saves") EXPECT_FALSE(qkCheckReset(qkResetRequest::Restart));
    };
    Play(Save, {}, qGameSaveUnattended);
    EXPECT_EQ(m_eResult, Succeeded);
    EXPECT_EQ(resets, 0);
    // The request was kept rather than dropped: a check without a new one now lets it through,
    // once.
    EXPECT_TRUE(qkCheckReset());
    EXPECT_EQ(resets, 1);
}

TEST_F(GameSave, LetsAResetThroughOnceItIsGivenUp) {
    int resets = 0;
    qkAddEventCallback("_Reset", [&](const qkEvent&) { ++resets; });
    qGameSaveStart(Save, m_xParams, qGameSaveUnattended);
    while (m_sText != "saves") {
        qGameSaveUpdate({});
        Console::WaitForRetrace();
    }
    EXPECT_FALSE(qkCheckReset(qkResetRequest::Restart));
    // No update runs any more, so the reset has to come through without the dialogue's help,
    // within 240 frames.
    for (int frame = 0; frame < 240 && resets == 0; ++frame) {
        Console::WaitForRetrace();
        qkCheckReset();
    }
    EXPECT_EQ(resets, 1);
}

// The set goes in with the codes to look for and comes back with those that have a save on the
// card. The fixture saves under GAME, so ELSE drops out; a blank card leaves none.
TEST_F(GameSave, FindsOtherGames) {
    Play(Save, {}, qGameSaveUnattended);
    std::set<std::string> games = {"GAME", "ELSE"};
    m_xParams.m_pxOtherGames = &games;
    Play(FindOthers, {});
    EXPECT_EQ(m_eResult, Succeeded);
    EXPECT_EQ(games, std::set<std::string>{"GAME"});
    Change("card a blank");
    Play(FindOthers, {});
    EXPECT_EQ(m_eResult, Ended);
    EXPECT_TRUE(games.empty());
}

TEST_F(GameSave, LiesOnTheSecondCardWhenThatIsChosen) {
    Change("card a out\ncard b in");
    qGameSaveStart(Save, m_xParams, qGameSaveUnattended);
    // Choosing a card works only while an operation is under way, and here only for the card that
    // is in.
    EXPECT_FALSE(qkCardSelectSlot(0));
    EXPECT_TRUE(qkCardSelectSlot(1));
    while ((m_eResult = qGameSaveUpdate({})) == Running) Console::WaitForRetrace();
    EXPECT_EQ(m_eResult, Succeeded);
    EXPECT_FALSE(qkCardSelectSlot(1)) << "nothing is under way";
    EXPECT_EQ(Play(Load, {{"loaded", 'A'}}), "looks, loads, loaded");
    // With card a in, the load looks there and not at card b, which still has the save.
    Change("card a in");
    EXPECT_EQ(Play(Load, {{"no save", 'B'}}), "looks, no save");
}
