// The one random generator that everybody shares, so that a run can be repeated from its start state.
#pragma once

#include <cstdint>

inline uint32_t qkRandomSeed = 0;

// 0 to 32767.
inline int qkRandom() {
    qkRandomSeed = qkRandomSeed * 214013 + 2531011;
    return int(qkRandomSeed >> 16 & 0x7fff);
}
