// Few colours for a picture of many.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Console/Colour.h"

// At most so many. A picture that has no more keeps its own.
std::vector<Console::Colour> ChoosePalette(std::span<const Console::Colour> pixels, size_t count);

// For each pixel the place of the nearest colour.
std::vector<size_t> MatchPalette(std::span<const Console::Colour> palette, std::span<const Console::Colour> pixels);
