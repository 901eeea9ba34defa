// Turns sound into the console's ADPCM: 14 samples in 8 bytes, each predicted from the two before it.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

struct AdpcmSound {
    std::array<int16_t, 16> m_aiCoefficients{};  // pairs, chosen for this sound; the first is always 0, 0
    std::vector<uint8_t> m_axBlocks;
};

// The first block needs no samples before it, so that a decoder may come to it from anywhere.
AdpcmSound EncodeAdpcm(std::span<const int16_t> samples);
