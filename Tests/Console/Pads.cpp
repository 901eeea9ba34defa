/*
 * Plays short scripts on a headless console and reads the pads back at chosen retraces. Each test
 * switches on, hands over a script and then waits, since the script goes on with the retraces.
 * Lines that fail must end the program with code 3.
 */
#include "Console/Pads.h"

#include <gtest/gtest.h>

#include "Console/Console.h"
#include "Console/Script.h"
#include "Console/Video.h"

// Returns at once when the count is already there, so cases have to be listed in rising order.
static void WaitUntil(uint32_t retrace) {
    while (Console::GetRetraceCount() < retrace) Console::WaitForRetrace();
}

TEST(Pads, DoWhatTheScriptSays) {
    Console::SwitchOn({"--headless"});
    Console::FollowScript(
        "hold A+START 2  # retraces 1 and 2\n"
        "pad 2 in\n"
        "press 2:Z B     # 3 and 4, and two for a rest; then 7 and 8\n"
        "pad 1 out\n");
    EXPECT_TRUE(Console::ReadPads()[0].m_bConnected);
    EXPECT_FALSE(Console::ReadPads()[1].m_bConnected);
    struct {
        uint32_t m_iRetrace;
        int m_iFirst, m_iSecond;
    } cases[] = {{1, Console::PadA | Console::PadStart, 0},
                 {2, Console::PadA | Console::PadStart, 0},
                 {3, 0, Console::PadZ},
                 {4, 0, Console::PadZ},
                 {5, 0, 0},
                 {7, Console::PadB, 0}};
    for (const auto& c : cases) {
        WaitUntil(c.m_iRetrace);
        auto pads = Console::ReadPads();
        EXPECT_EQ(pads[0].m_iButtons, c.m_iFirst) << c.m_iRetrace;
        EXPECT_EQ(pads[1].m_iButtons, c.m_iSecond) << c.m_iRetrace;
    }
    // B rests during 9 and 10, as Z did during 5 and 6, so pad 1 is out from 11 on.
    WaitUntil(11);
    EXPECT_FALSE(Console::ReadPads()[0].m_bConnected);
}

TEST(Pads, KeepSticksWithinTheirOctagons) {
    struct {
        const char* m_sScript;
        // Full tilt gives 72 on an axis but 40 and 40 on the diagonal; within the octagon the
        // share counts, so 0.5 gives 36 and -0.25 gives -18.
        int m_iX, m_iY, m_iCX, m_iCY;
    } cases[] = {
        {"stick 1 1 0 9", 72, 0, 0, 0},    {"stick 1 -1 -1 9", -40, -40, 0, 0}, {"stick 1 0.5 -0.25 9", 36, -18, 0, 0},
        {"cstick 1 0 -1 9", 0, 0, 0, -59}, {"cstick 1 1 1 9", 0, 0, 31, 31},    {"frames 9", 0, 0, 0, 0},
    };
    for (const auto& c : cases) {
        Console::SwitchOn({"--headless"});
        Console::FollowScript(c.m_sScript);
        Console::WaitForRetrace();
        Console::PadStatus pad = Console::ReadPads()[0];
        EXPECT_EQ(std::tuple(pad.m_iStickX, pad.m_iStickY, pad.m_iCStickX, pad.m_iCStickY),
                  std::tuple(c.m_iX, c.m_iY, c.m_iCX, c.m_iCY))
            << c.m_sScript;
        // Held for 9 retraces, the stick is back in the middle at the tenth.
        WaitUntil(10);
        EXPECT_EQ(Console::ReadPads()[0].m_iStickX, 0);
    }
}

TEST(Pads, TellWhenTheyRumble) {
    Console::SwitchOn({"--headless"});
    Console::FollowScript("wait \"Pad 2 rumbles\" 3\nexpect \"Pad 2 is still\"\npress A");
    // Index 1 is the script's pad 2. The motor starts and stops before the first retrace, at which
    // the script has to get past both lines and press A.
    Console::SetPadMotor(1, true);
    Console::SetPadMotor(1, true);
    Console::SetPadMotor(1, false);
    Console::WaitForRetrace();
    EXPECT_EQ(Console::ReadPads()[0].m_iButtons, Console::PadA) << "the script went on";
}

TEST(Script, EndsTheProgramWhenALineFails) {
    auto run = [](const char* script) {
        Console::SwitchOn({"--headless"});
        Console::FollowScript(script);
        // Long enough for the wait of 5 retraces to run out as well.
        WaitUntil(20);
    };
    for (const char* script : {"jump", "press", "press A Q", "press 7:A", "frames", "frames 3 4", "wait \"never\" 5",
                               "expect \"never\"", "cover ajar", "shot without-a-folder", "film walk 0 5"}) {
        // The script is also the pattern sought in the error output, so a "+" in a new case would
        // need escaping.
        EXPECT_EXIT(run(script), testing::ExitedWithCode(3), script);
    }
}
