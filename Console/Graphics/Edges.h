// What a console's copy filter does for the shown picture: steps along slanting edges turn into slopes.
#pragma once

#include <span>

#include "Console/Colour.h"

namespace Console {

// Changes only pixels at edges: the second picture begins as a copy of the first.
void SmoothEdges(std::span<const Colour> before, std::span<Colour> picture, int width, int height);

}  // namespace Console
