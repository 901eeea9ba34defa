// The console's compressed sound: 14 samples in 8 bytes, each predicted from the two before it.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace Console {

constexpr size_t AdpcmBlockBytes = 8, AdpcmBlockSamples = 14;

// Pairs; each block names the one that it is predicted with.
using AdpcmCoefficients = std::array<int16_t, 16>;

// The two samples before, from which a decoder computes the next.
struct AdpcmHistory {
    int m_iLast = 0, m_iSecondLast = 0;
};

// Decodes samples from a place on, and leaves the history of the next one.
void DecodeAdpcm(const uint8_t* blocks, size_t place, const AdpcmCoefficients& coefficients, AdpcmHistory& history,
                 std::span<int16_t> samples);

}  // namespace Console
