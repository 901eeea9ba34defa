// What a console's copy filter does for the shown picture: steps along slanting edges turn into slopes.
#pragma once

#include <span>

#include "Console/Colour.h"

namespace Console {

// Both have that size.
void SmoothEdges(std::span<const Colour> before, std::span<Colour> picture, int width, int height);

}  // namespace Console
