// The random generator that everybody shares, so that a run can be repeated from its start state. Who keeps a seed of
// his own does the same whatever happens around him.
#pragma once

#include <cstdint>

inline uint32_t qkRandomSeed = 0;

// 0 to 32767.
inline int qkRandom(uint32_t& seed = qkRandomSeed) {
    seed = seed * 214013 + 2531011;
    return int(seed >> 16 & 0x7fff);
}
