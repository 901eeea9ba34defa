// Time in the console's ticks.
#pragma once

#include <cstdint>

#include "Console/Clock.h"

using qkTicks = Console::Ticks;
constexpr qkTicks qkTicksPerSecond = Console::TicksPerSecond, qkTicksPerMillisecond = qkTicksPerSecond / 1000;

inline qkTicks qkGetTicks() {
    return Console::Now();
}

constexpr float qkTicksToMilliseconds(qkTicks ticks) {
    return float(ticks) * 1000 / float(qkTicksPerSecond);
}

// Events a second, with two decimals; 0 for no time at all.
constexpr float qkTicksToFrequency(qkTicks ticks) {
    return ticks == 0 ? 0 : float(qkTicksPerSecond * 100 / ticks) * 0.01f;
}

// Waits at least so long; with 0 for one turn of whatever else goes on.
void qkSleep(uint32_t milliseconds);
