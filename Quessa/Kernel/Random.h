// The random generator that everybody shares, so that a run can be repeated from its start state. Numbers from a seed
// of one's own don't depend on what else draws them.
#pragma once

#include <cstdint>

inline uint32_t qkRandomSeed = 0;

// 0 to 32767.
inline int qkRandom(uint32_t& seed = qkRandomSeed) {
    seed = seed * 214013 + 2531011;
    return int(seed >> 16 & 0x7fff);
}

// From 0 to 1.
inline float qkRandomPart(uint32_t& seed = qkRandomSeed) {
    return float(qkRandom(seed)) / 32767;
}

// From -1 to 1.
inline float qkRandomOffset(uint32_t& seed = qkRandomSeed) {
    return 2 * qkRandomPart(seed) - 1;
}
