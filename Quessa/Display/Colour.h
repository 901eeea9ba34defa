// Colours on the platform. Where a texture is drawn with them 127 is full intensity, and 128 to 255 are brighter than
// the texture itself. Without a texture, and for clearing, they are shown as they are. An alpha of 127 is always
// opaque.
#pragma once

#include "Console/Colour.h"

using qColour = Console::Colour;

constexpr qColour qWhite{127, 127, 127, 127};

// An alpha of the platform as the frame and its textures hold it.
constexpr uint8_t qdFullAlpha(int alpha) {
    return alpha < 128 ? uint8_t(alpha * 2) : 255;
}
