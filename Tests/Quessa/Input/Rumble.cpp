/*
 * Checks rumbling by what the console prints when a motor starts or stops. Effects are added or a
 * motor is switched on, then Feel plays frames and turns the printed lines into percentages of
 * running time. The captured output is shared by the fixture and the tests, so a capture has to be
 * running whenever Feel is called and when a test ends.
 */
#include "Quessa/Input/Rumble.h"

#include "Tests/Quessa/Input/InputTest.h"

class Rumbles : public InputTest {
protected:
    Rumbles() { testing::internal::CaptureStdout(); }
    ~Rumbles() override { testing::internal::GetCapturedStdout(); }

    // How much of the time the first pad's motor runs, in percent of each tenth of a second.
    std::vector<int> Feel(int tenths) {
        std::vector<int> felt;
        for (int tenth = 0; tenth < tenths; ++tenth) {
            int running = 0;
            for (int frame = 0; frame < 6; ++frame) {
                Console::WaitForRetrace();
                qiReadPads();
                qiUpdateRumble(qkTicksPerSecond / 60);
                // Taking the output ends the capture, so a new one starts at once. A frame without
                // a line about pad 1 leaves the motor as it was, which is why the state is a
                // member and outlasts a call of Feel.
                std::string told = testing::internal::GetCapturedStdout();
                testing::internal::CaptureStdout();
                if (told.find("Pad 1 ") != told.npos) m_bRuns = told.find("Pad 1 rumbles") != told.npos;
                running += m_bRuns;
            }
            // Whole percent, rounded down: one frame of six gives 16, three give 50.
            felt.push_back(running * 100 / 6);
        }
        return felt;
    }
    bool m_bRuns = false;
};

TEST_F(Rumbles, FollowTheirEffects) {
    // One effect at full strength, or two of 20000 that add up to 40000. Both run from 200 to 500
    // milliseconds, so tenths 3 and 4 are full and tenth 7 is still.
    for (int full : {32767, 20000}) {
        // Two of the weaker ones add up to more than there is.
        EXPECT_TRUE(qiAddRumbleEffect(0, {.m_iStrength = full, .m_iDuration = 300, .m_iDelay = 200}));
        if (full < 32767) EXPECT_TRUE(qiAddRumbleEffect(0, {.m_iStrength = full, .m_iDuration = 300, .m_iDelay = 200}));
        std::vector<int> felt = Feel(8);
        EXPECT_EQ(felt[0], 0);
        EXPECT_EQ(felt[3], 100);
        EXPECT_EQ(felt[4], 100);
        EXPECT_EQ(felt[7], 0);
    }
}

TEST_F(Rumbles, SwellAndFade) {
    // It swells for 300 milliseconds, holds until 700 and fades until 1000. Weaker strengths show
    // as a motor that runs in fewer of the frames.
    qiAddRumbleEffect(0, {.m_iStrength = 32767, .m_iDuration = 1000, .m_iAttackPercent = 30, .m_iSustainPercent = 40});
    std::vector<int> felt = Feel(12);
    EXPECT_LT(felt[0], 50);
    EXPECT_EQ(felt[5], 100);
    EXPECT_LT(felt[9], 50);
    EXPECT_EQ(felt[11], 0);
}

TEST_F(Rumbles, RestInAPauseAndEndWithAReset) {
    qiAddRumbleEffect(0, {.m_iStrength = 32767, .m_iDuration = 500});
    EXPECT_EQ(Feel(3)[2], 100);
    {
        // The pause is longer than the 200 milliseconds that the effect has left, yet it runs on
        // afterwards: its time stands still meanwhile.
        qiRumblePause pause, another;
        EXPECT_EQ(Feel(6), std::vector<int>(6));
    }
    EXPECT_EQ(Feel(2)[1], 100);
    qiResetPad(-1);
    EXPECT_EQ(Feel(2), std::vector<int>(2));
}

TEST_F(Rumbles, LastWithoutAnEffectUntilTheyAreStopped) {
    for (auto stop : {qiResetPad, qiStopRumble}) {
        EXPECT_TRUE(qiRumble(0, 65535));
        EXPECT_EQ(Feel(5)[4], 100);
        stop(0);
        EXPECT_EQ(Feel(2), std::vector<int>(2));
    }
    for (int port : {-1, 3, 4}) EXPECT_FALSE(qiRumble(port, 65535)) << "there is no controller";
    Console::FollowScript("pad 4 in");
    Feel(1);
    EXPECT_EQ(testing::internal::GetCapturedStdout().find("Pad 4 rumbles"), std::string::npos);
    // The destructor ends a capture, so one must be running again.
    testing::internal::CaptureStdout();
}

TEST_F(Rumbles, HaveTheirLimits) {
    EXPECT_FALSE(qiAddRumbleEffect(0, {.m_iStrength = 0, .m_iDuration = 100}));
    EXPECT_FALSE(qiAddRumbleEffect(4, {.m_iStrength = 1, .m_iDuration = 100}));
    // Eight effects fill the pad's places. Even those without a length take one until the next
    // update clears them.
    for (int i = 0; i < 8; ++i) EXPECT_TRUE(qiAddRumbleEffect(0, {.m_iStrength = 1, .m_iDuration = 0}));
    EXPECT_FALSE(qiAddRumbleEffect(0, {.m_iStrength = 1, .m_iDuration = 100}));
    Feel(1);
    EXPECT_TRUE(qiAddRumbleEffect(0, {.m_iStrength = 1, .m_iDuration = 100})) << "effects without a length are over";
}
