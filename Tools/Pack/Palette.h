// Few colours for a picture of many.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Console/Colour.h"

// At most so many. A picture that has no more keeps its own.
std::vector<Console::Colour> ChoosePalette(std::span<const Console::Colour> pixels, size_t count);

size_t FindNearestColour(std::span<const Console::Colour> palette, const Console::Colour& colour);
