// Writes samples: the counterpart of Quessa/Sound/Sample.h.
#pragma once

#include <cstdint>
#include <vector>

#include "Console/Wav.h"

enum class PackedSampleFormat { Adpcm, Pcm16, Pcm8 };

struct PackedSampleSettings {
    PackedSampleFormat m_eFormat = PackedSampleFormat::Adpcm;
    uint32_t m_iFlags = 0;  // of qsPlayFlag
    uint16_t m_iGroup = 0;
};

// Several channels are mixed into one.
std::vector<uint8_t> WriteSample(const Console::Wave& wave, const PackedSampleSettings& settings);
