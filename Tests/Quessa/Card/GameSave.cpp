#include "Quessa/Card/GameSave.h"

#include <gtest/gtest.h>

#include <map>
#include <numeric>

#include "Console/Console.h"
#include "Console/Internal.h"
#include "Console/Script.h"
#include "Console/Video.h"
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
        // The text of each key is its number.
        for (int i = 0; i < 46; ++i) {
            std::string number = {char('0' + i / 10), char('0' + i % 10)};
            m_xTexts.m_aiPlaces[qkStringCRCNoCase("SAVEMSG_" + number)] = m_xTexts.m_asTexts.size();
            m_xTexts.m_asTexts.emplace_back(number.begin(), number.end());
        }
        std::iota(m_aiData.begin(), m_aiData.end(), uint8_t(1));
        m_xParams.m_sFileName = "City";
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
        constexpr int LongestTime = 1000;
        std::string course;
        qGameSaveInput input;
        qGameSaveStart(operation, m_xParams, flags);
        m_eResult = Running;
        m_sText = "";
        for (int frame = 0; frame < LongestTime && m_eResult == Running; ++frame) {
            std::string before = std::exchange(m_sText, "");
            m_eResult = qGameSaveUpdate(input);
            if (m_sText != before && m_sText != "") course += (course.empty() ? "" : ", ") + m_sText;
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
    EXPECT_EQ(Play(Save, {{"01", 'B'}}), "01");
    EXPECT_EQ(m_eResult, Ended);
    Change("card a blank");
    EXPECT_EQ(Play(Save, {{"03", 'A'}, {"04", 'A'}}), "00, 03, 04") << "only B formats";
    EXPECT_EQ(m_eResult, Ended);
    EXPECT_EQ(Play(Save, {{"03", 'A'}, {"04", 'B'}, {"08", 'A'}, {"11", 'A'}}), "00, 03, 04, 05, 00, 08, 10, 11");
    EXPECT_EQ(m_eResult, Succeeded);

    auto saved = std::exchange(m_aiData, {});
    EXPECT_EQ(Play(Load, {{"16", 'A'}}), "00, 15, 16");
    EXPECT_EQ(m_eResult, Succeeded);
    EXPECT_EQ(m_aiData, saved);
    EXPECT_EQ(Play(Save, {{"09", 'B'}}), "00, 09");
}

TEST_F(GameSave, TellsWhatIsWrongWithTheCard) {
    struct {
        const char* m_sCard;
        qGameSaveOperation m_eOperation;
        std::map<std::string, char> m_asAnswers;
        const char* m_sCourse;
        qGameSaveResult m_eResult = Ended;
        uint32_t m_iFlags = 0;
    } cases[] = {
        {"out", Load, {{"01", 'B'}}, "01"},
        {"out", BootCheck, {{"19", 'B'}}, "19"},
        {"out", Delete, {}, "", Succeeded},
        {"full", Save, {{"38", 'A'}, {"39", 'B'}}, "00, 38, 39"},
        {"full", Save, {{"07", 'B'}}, "00, 07", Ended, qGameSaveNoManagement},
        {"full", Save, {}, "00", Ended, qGameSaveUnattended},
        {"full", Load, {{"18", 'B'}}, "00, 18"},
        {"foreign", Save, {{"02", 'B'}}, "02"},
        {"blank", BootCheck, {{"03", 'A'}, {"04", 'A'}, {"43", 'B'}}, "00, 03, 04, 43"},
        {"blank", BootCheck, {{"03", 'A'}, {"04", 'B'}}, "00, 03, 04, 05, 00", Succeeded},
        {"in", BootCheck, {}, "00", Succeeded},
        {"in", Save, {}, "00, 10", Succeeded, qGameSaveUnattended},
        {"in", Delete, {{"40", 'A'}, {"41", 'A'}}, "00, 40, 41", Succeeded},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.m_sCard) + ": " + c.m_sCourse);
        Change(std::string("card a ") + c.m_sCard);
        EXPECT_EQ(Play(c.m_eOperation, c.m_asAnswers, c.m_iFlags), c.m_sCourse);
        EXPECT_EQ(m_eResult, c.m_eResult);
    }
    m_xParams.m_pxIcon = nullptr;
    EXPECT_EQ(Play(Save, {{"12", 'B'}}), "00, 12") << "the card screen cannot show a save without an icon";
}

TEST_F(GameSave, OffersToDeleteADamagedSave) {
    Play(Save, {}, qGameSaveUnattended);
    Change("card a damaged");
    m_aiData = {};
    EXPECT_EQ(Play(Load, {{"37", 'B'}}), "00, 15, 37");
    EXPECT_EQ(m_aiData, (std::array<uint8_t, 20000>{}));
    EXPECT_EQ(Play(Save, {{"09", 'B'}}), "00, 09");
    EXPECT_EQ(Play(Load, {{"37", 'A'}, {"40", 'A'}, {"41", 'A'}}), "00, 15, 37, 00, 40, 41");
    EXPECT_EQ(m_eResult, Ended);
    EXPECT_EQ(Play(Load, {{"18", 'B'}}), "00, 18");
}

// Whatever the card says: the game gets all of its data or none.
TEST_F(GameSave, NeverLoadsInPart) {
    Play(Save, {}, qGameSaveUnattended);
    const auto saved = m_aiData;
    const Console::CardImage card = Console::PullCard(0);
    auto load = [&](const std::function<void(Console::CardFile&)>& damage) {
        Console::CardImage damaged = card;
        damage(damaged.m_axFiles.at(0));
        Console::InsertCard(0, damaged);
        m_aiData = {};
        std::string course = Play(Load, {{"16", 'A'}, {"17", 'B'}, {"37", 'B'}});
        EXPECT_EQ(m_aiData, m_eResult == Succeeded ? saved : decltype(saved){}) << course;
        return course;
    };
    EXPECT_EQ(load([](Console::CardFile&) {}), "00, 15, 16");
    for (size_t length : {0, 1, 8191, 8192, 16384, 24575})
        EXPECT_EQ(load([=](Console::CardFile& file) { file.m_axData.resize(length); }), "00, 15, 37") << length;
    for (size_t place = 0; place < 1696 + saved.size(); place += 97) {
        bool isDescription = place >= 1616 && place < 1680;  // only the slot list shows it
        EXPECT_EQ(load([=](Console::CardFile& file) { ++file.m_axData[place]; }),
                  isDescription ? "00, 15, 16" : "00, 15, 37")
            << place;
    }
    for (uint32_t address : {0u, 32u, 6000u, 0x7fffffffu, 0xffffffffu})
        EXPECT_EQ(load([=](Console::CardFile& file) { file.m_xLook.m_iIconAddress = address; }), "00, 15, 37")
            << address;

    m_xParams.m_aiData = std::span(m_aiData).first(100);
    EXPECT_EQ(load([](Console::CardFile&) {}), "00, 15, 17") << "it is whole, but no game of ours";
}

TEST_F(GameSave, KeepsTheOldSaveWhenTheCardIsPulled) {
    Play(Save, {}, qGameSaveUnattended);
    auto saved = m_aiData;
    m_aiData.fill(3);
    Console::FollowScript("frames 1\nwait \"SAVEINPROGRESS\" 300\nframes 3\ncard a out");
    EXPECT_EQ(Play(Save, {{"09", 'A'}, {"01", 'B'}}), "00, 09, 10, 01");
    Change("card a in");
    EXPECT_EQ(Play(Load, {{"16", 'A'}}), "00, 15, 16");
    EXPECT_EQ(m_aiData, saved);

    Console::FollowScript("frames 1\nwait \"SAVEINPROGRESS\" 300\nframes 3\ncard a out\nframes 20\ncard a in");
    EXPECT_EQ(Play(Save, {{"09", 'A'}, {"11", 'A'}}), "00, 09, 10, 01, 00, 09, 10, 11")
        << "it goes on with the next card";
}

TEST_F(GameSave, HasThreeSlots) {
    constexpr uint32_t Flags = qGameSaveThreeSlots, Wrapping = Flags | qGameSaveCursorWraps;
    EXPECT_EQ(Play(Load, {{"18", 'B'}}, Flags), "00, 18");
    EXPECT_EQ(Play(Save, {{"slots >---", '>'}, {"slots ->--", 'A'}, {"08", 'A'}, {"11", 'A'}}, Flags),
              "00, slots >---, slots ->--, 08, 10, 11");
    for (int frame = 0; frame < 60; ++frame) Console::WaitForRetrace();
    EXPECT_EQ(
        Play(Save, {{"slots ->v-", '<'}, {"slots >-v-", '<'}, {"slots -v>-", 'A'}, {"08", 'A'}, {"11", 'A'}}, Wrapping),
        "00, slots ->v-, slots >-v-, slots -v>-, 08, 10, 11");
    EXPECT_EQ(Play(Save, {{"slots -v>v", 'A'}, {"09", 'B'}}, Flags), "00, slots -v>v, 09") << "begins at the newest";

    Change("card a damaged");
    EXPECT_EQ(Play(Load, {{"slots -v>v", '<'}, {"slots ->vv", '<'}}, Flags), "00, slots -v>v, slots ->vv")
        << "an empty slot cannot be loaded";
    EXPECT_EQ(Play(Load, {{"slots -v>v", '<'}, {"slots ->vv", 'A'}, {"37", 'A'}, {"40", 'B'}}, Flags),
              "00, slots -v>v, slots ->vv, 15, 37, 00, 40");
    EXPECT_EQ(Play(Load, {{"slots -v>v", 'A'}, {"16", 'A'}}, Flags), "00, slots -v>v, 15, 16");
    EXPECT_EQ(m_eResult, Succeeded);
}

TEST_F(GameSave, SaysAtTheStartThatThreeSavesAreThere) {
    for (const char* name : {"CityA", "CityB", "CityC"}) {
        m_xParams.m_sFileName = name;
        Play(Save, {}, qGameSaveUnattended);
    }
    m_xParams.m_sFileName = "City";
    EXPECT_EQ(Play(BootCheck, {{"36", 'B'}}, qGameSaveThreeSlots), "00, 36");
    EXPECT_EQ(m_eResult, Ended);
    EXPECT_EQ(Play(BootCheck, {}, qGameSaveThreeSlots | qGameSaveNoManagement), "00")
        << "there is nowhere to go from it";
    EXPECT_EQ(m_eResult, Succeeded);
}

TEST_F(GameSave, WritesToTheEndBeforeItBeginsAgain) {
    EXPECT_EQ(Play(Save, {{"08", 'A'}, {"10", 'Y'}, {"11", 'A'}}), "00, 08, 10, 11");
    EXPECT_EQ(m_eResult, Succeeded);
}

TEST_F(GameSave, HoldsAResetBackWhileItWrites) {
    int resets = 0;
    qkAddEventCallback("_Reset", [&](const qkEvent&) { ++resets; });
    m_xParams.m_fnDrawMessage = [](const qGameSaveMessage& message) {
        if (message.m_sText == u"10") EXPECT_FALSE(qkCheckReset(qkResetRequest::Restart));
    };
    Play(Save, {}, qGameSaveUnattended);
    EXPECT_EQ(m_eResult, Succeeded);
    EXPECT_EQ(resets, 0);
    EXPECT_TRUE(qkCheckReset());
    EXPECT_EQ(resets, 1);
}

TEST_F(GameSave, LetsAResetThroughOnceItIsGivenUp) {
    int resets = 0;
    qkAddEventCallback("_Reset", [&](const qkEvent&) { ++resets; });
    qGameSaveStart(Save, m_xParams, qGameSaveUnattended);
    while (m_sText != "10") {
        qGameSaveUpdate({});
        Console::WaitForRetrace();
    }
    EXPECT_FALSE(qkCheckReset(qkResetRequest::Restart));
    for (int frame = 0; frame < 240 && resets == 0; ++frame) {
        Console::WaitForRetrace();
        qkCheckReset();
    }
    EXPECT_EQ(resets, 1);
}

TEST_F(GameSave, FindsOtherGames) {
    Play(Save, {}, qGameSaveUnattended);
    std::set<std::string> games = {"GAME", "ELSE"};
    m_xParams.m_pxOtherGames = &games;
    Play(FindOthers, {});
    EXPECT_EQ(m_eResult, Succeeded);
    EXPECT_EQ(games, std::set<std::string>{"GAME"});
}
