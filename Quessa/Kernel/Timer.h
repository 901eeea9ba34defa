// Time in the console's ticks.
#pragma once

#include <cstdint>

#include "Console/Clock.h"

using qkTicks = Console::Ticks;
constexpr qkTicks qkTicksPerSecond = Console::TicksPerSecond;

inline qkTicks qkGetTicks() {
    return Console::Now();
}

constexpr float qkTicksToMilliseconds(qkTicks ticks) {
    return float(ticks) * 1000 / float(qkTicksPerSecond);
}
constexpr qkTicks qkMillisecondsToTicks(float milliseconds) {
    return qkTicks(double(milliseconds) * qkTicksPerSecond / 1000);
}

// Events a second, with two decimals; 0 for no time at all.
constexpr float qkTicksToFrequency(qkTicks ticks) {
    return ticks == 0 ? 0 : float(qkTicksPerSecond * 100 / ticks) * 0.01f;
}

// The average time of what is done again and again, such as a frame. Who measures sets the start each time.
struct qkProfileTimer {
    int m_iPeriod;  // samples of one average
    qkTicks m_iStart = 0, m_iAverage = 0;
    qkTicks m_iTotal = 0;  // of the samples so far
    int m_iSamples = 0;
};

// Counts one sample. True when it was the last of a period: then there is a new average.
bool qkProfileTimerStop(qkProfileTimer& timer);

// Waits at least so long; with 0 for one turn of whatever else goes on.
void qkSleep(uint32_t milliseconds);
