// Colours on the platform: 127 is full intensity and 127 is opaque. Drawing doubles them, so 128 to 255 are brighter
// than a texture's own colours.
#pragma once

#include "Console/Colour.h"

using qColour = Console::Colour;

constexpr qColour qWhite{127, 127, 127, 127};

// An alpha of the platform as the frame and its textures hold it.
constexpr uint8_t qdFullAlpha(int alpha) {
    return alpha < 128 ? uint8_t(alpha * 2) : 255;
}
