#include "Quessa/Kernel/Timer.h"

#include <gtest/gtest.h>

TEST(Timer, CountsInTicksOfTheConsole) {
    EXPECT_FLOAT_EQ(qkTicksToMilliseconds(qkTicksPerSecond / 2), 500);
    EXPECT_FLOAT_EQ(qkTicksToFrequency(qkTicksPerSecond * 1001 / 60'000), 59.94f);
    EXPECT_EQ(qkTicksToFrequency(0), 0);
}

TEST(Timer, SleepsLongEnough) {
    qkTicks start = qkGetTicks();
    qkSleep(100);
    EXPECT_GE(qkTicksToMilliseconds(qkGetTicks() - start), 100);
    EXPECT_LE(qkTicksToMilliseconds(qkGetTicks() - start), 120);
}
