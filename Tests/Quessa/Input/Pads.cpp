/*
 * Checks the pads below the maps: the common scale of their keys, the news of pads that come and
 * go, and the reset by buttons. A script changes the pads, and qiReadPads after a retrace takes
 * over their state, which the queries then return.
 */
#include "Quessa/Input/Pads.h"

#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Reset.h"
#include "Quessa/Start/Start.h"
#include "Tests/Quessa/Input/InputTest.h"

static void Play(std::string_view script, int frames = 1) {
    Console::FollowScript(script);
    while (frames-- > 0) {
        Console::WaitForRetrace();
        qiReadPads();
    }
}

using PadKeys = InputTest;

// Full deflection is 32760 either way, and up is negative on the Y stick. A digital reading gives
// 0 for the negative side, so bit 12, which turns the direction round, makes up count and a plain
// button not. The percentage sits from bit 21: 20 percent of 32760 is 6552. Ports count from 0, so
// pad 3 is port 2.
TEST_F(PadKeys, GiveEveryKeyOnOneScale) {
    struct {
        const char* m_sScript;
        qiInputCode m_xCode;
        qiReading m_eReading;
        int m_iValue;
    } cases[] = {
        {"hold A 1", qiButtonA, qiReading::Signed, 32760},
        {"hold A 1", qiAnalogueA, qiReading::Signed, 32760},
        {"hold A 1", qiButtonB, qiReading::Signed, 0},
        {"stick 1 1 0 1", qiStickX, qiReading::Signed, 32760},
        {"stick 1 0 1 1", qiStickY, qiReading::Signed, -32760},  // up
        {"stick 1 0 1 1", qiStickY, qiReading::Magnitude, 32760},
        {"stick 1 0 1 1", qiStickY, qiReading::Digital, 0},
        {"stick 1 0 1 1", qiInputCode(qiStickY | 1u << 12), qiReading::Digital, 32760},
        {"stick 1 0.8 0 1", qiInputCode(qiStickX | 1u << 13), qiReading::Signed, 32759},  // reaches its end earlier
        {"hold A 1", qiInputCode(qiButtonA | 1u << 12), qiReading::Digital, 0},
        {"stick 1 1 0 1", qiInputCode(qiStickX | 20u << 21), qiReading::Signed, 6552},  // 20 percent
        {"pad 3 in\nhold 3:A 1", qiInputCode(qiButtonA, 2), qiReading::Signed, 32760},
        {"pad 3 in\nhold 3:A 1", qiButtonA, qiReading::Signed, 0},
        {"pad 3 in\nhold 3:A 1", qiInputCode(qiButtonA, qiInputCode::AnyPort), qiReading::Signed, 32760},
        {"hold A 1", qiInputCode(0x123), qiReading::Signed, 0},
    };
    for (const auto& c : cases) {
        Play(c.m_sScript);
        EXPECT_EQ(qiReadInputCode(c.m_xCode, c.m_eReading), c.m_iValue) << c.m_sScript << " " << c.m_xCode.m_iWord;
        // Lets the keys of this script go up before the next case.
        for (int frame = 0; frame < 3; ++frame) Console::WaitForRetrace();
    }
}

TEST_F(PadKeys, TellWhenTheyComeAndGo) {
    std::string told;
    qkAddEventCallback("_PadChange", [&](const qkEvent& event) { told += std::string(event.m_sText) + ";"; });
    Play("pad 2 in\nframes 1\npad 1 out", 3);
    // The text is the port and whether a pad is there now: pad 2 came, then pad 1 went.
    EXPECT_EQ(told, "1 1;0 0;");
    EXPECT_TRUE(qiTakePadChange());
    // Both changes together are reported once; taking the report clears it.
    EXPECT_FALSE(qiTakePadChange());
    EXPECT_EQ(qiGetPadStatus(0), qiPadStatus::NotConnected);
    EXPECT_EQ(qiGetPadStatus(1), qiPadStatus::Connected);
    EXPECT_EQ(qiGetPadStatus(4), qiPadStatus::Invalid);
}

TEST_F(PadKeys, ResetByThreeButtons) {
    qConnectModules();
    std::string told;
    qkAddEventCallback("_Reset", [&](const qkEvent& event) { told += event.m_sText; });
    auto play = [](const char* script, int frames) {
        Console::FollowScript(script);
        while (frames-- > 0) {
            Console::WaitForRetrace();
            qiReadPads();
            qkCheckReset();
        }
    };
    // Holding the buttons for 25 frames is too short. The three frames after it let them go, so
    // the second hold starts counting anew.
    play("hold B+X+START 25", 28);
    EXPECT_EQ(told, "");
    play("hold B+X+START 90", 92);
    // Exactly one event comes, although the buttons stay down. Its text is \"1\", where the
    // console's own reset button gives \"0\".
    EXPECT_EQ(told, "1");
}
