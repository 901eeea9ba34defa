// Writes streams: the counterpart of Quessa/Sound/Stream.h.
#pragma once

#include <cstdint>
#include <vector>

#include "Console/Wav.h"

struct PackedStreamSettings {
    int m_iTracks = 1;  // that share the channels
    bool m_bLoops = false;
    std::vector<float> m_afMarkers;  // seconds
};

// The stream's record, and behind it the sound, which stays on the disc: the package tells the record where.
std::vector<uint8_t> WriteAudioStream(const Console::Wave& wave, const PackedStreamSettings& settings);
constexpr size_t StreamPlaceWord = 56;  // in blocks
