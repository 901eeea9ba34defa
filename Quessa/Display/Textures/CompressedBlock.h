// Blocks of 4 x 4 texels in eight bytes: two colours, and for each texel which mixture of them it has. When the first
// colour is not the greater number, there is one mixture less and clear texels in its place.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "Quessa/Display/Colour.h"

using qdBlockColours = std::array<qColour, 16>;  // row by row

qdBlockColours qdExpandBlock(std::span<const uint8_t, 8> block);

// Texels become clear or opaque, whichever is nearer.
std::array<uint8_t, 8> qdCompressBlock(const qdBlockColours& colours);
