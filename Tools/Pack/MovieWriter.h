// Writes movies: the counterpart of Quessa/Display/Movies/MovieFile.h.
#pragma once

#include <cstdint>
#include <vector>

#include "Console/Wav.h"

struct PackedMovie {
    int m_iWidth = 0, m_iHeight = 0;
    int m_iFramesPerSecond = 30;
    std::vector<std::vector<uint8_t>> m_axPictures;  // JPEGs of that size
    Console::Wave m_xSound;                          // at the console's rate; may be empty
};

std::vector<uint8_t> WriteThp(const PackedMovie& movie);
std::vector<uint8_t> WriteHvqm(const PackedMovie& movie);
