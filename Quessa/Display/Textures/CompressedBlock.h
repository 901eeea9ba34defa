// Packs pictures into compressed textures, a block of 4 x 4 texels at a time (Console/Graphics/Texels.h).
#pragma once

#include <array>
#include <cstdint>

#include "Quessa/Display/Colour.h"

using qdBlockColours = std::array<qColour, 16>;  // row by row

// Texels become clear or opaque, whichever is nearer.
std::array<uint8_t, 8> qdCompressBlock(const qdBlockColours& colours);
