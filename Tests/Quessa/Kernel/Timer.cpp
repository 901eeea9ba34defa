/*
 * Checks conversions of ticks, sleeping and the averages of profile timers.
 */
#include "Quessa/Kernel/Timer.h"

#include <gtest/gtest.h>

TEST(Timer, CountsInTicksOfTheConsole) {
    EXPECT_FLOAT_EQ(qkTicksToMilliseconds(qkTicksPerSecond / 2), 500);
    EXPECT_FLOAT_EQ(qkTicksToFrequency(qkTicksPerSecond * 1001 / 60'000), 59.94f);
    // No duration gives 0 instead of a division by zero.
    EXPECT_EQ(qkTicksToFrequency(0), 0);
    EXPECT_EQ(qkMillisecondsToTicks(250), qkTicksPerSecond / 4);
}

TEST(Timer, SleepsLongEnough) {
    qkTicks start = qkGetTicks();
    qkSleep(100);
    EXPECT_GE(qkTicksToMilliseconds(qkGetTicks() - start), 100);
    EXPECT_LE(qkTicksToMilliseconds(qkGetTicks() - start), 120);
}

TEST(Timer, GivesTheAverageOfEachPeriod) {
    qkProfileTimer timer{.m_iPeriod = 2};
    const bool isNew[] = {false, true, false, true};
    const float average[] = {0, 15, 15, 35};
    for (int i = 0; i < 4; ++i) {
        // Sets the start back by 10, 20, 30 and 40 milliseconds instead of sleeping. Each pair
        // makes an average, 15 and 35, which stays until the next.
        timer.m_iStart = qkGetTicks() - qkMillisecondsToTicks(float(10 + 10 * i));
        EXPECT_EQ(qkProfileTimerStop(timer), isNew[i]);
        EXPECT_FLOAT_EQ(qkTicksToMilliseconds(timer.m_iAverage), average[i]);
    }
}
