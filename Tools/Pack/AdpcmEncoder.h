// Turns sound into the console's ADPCM: 14 samples in 8 bytes, each predicted from the two before it.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "Console/Adpcm.h"
#include "Console/Wav.h"

struct AdpcmSound {
    Console::AdpcmCoefficients m_aiCoefficients{};  // the first pair is 0, 0: empty blocks are silent
    Console::AdpcmHistory m_xHistory;               // that the decoder begins with
    std::vector<uint8_t> m_axBlocks;
};

// One that loops begins as if its end stood before it.
AdpcmSound EncodeAdpcm(std::span<const int16_t> samples, bool loops = false);

// Each channel by itself.
std::vector<AdpcmSound> EncodeChannels(const Console::Wave& wave, bool loops = false);
