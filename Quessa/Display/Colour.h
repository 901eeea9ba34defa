// Colours on the platform. Where a texture is drawn with them 127 is full intensity, and 128 to 255 are brighter than
// the texture itself. Without a texture, and for clearing, they are shown as they are. An alpha of 127 is always
// opaque.
#pragma once

#include "Console/Colour.h"
#include "Quessa/Kernel/ByteReader.h"

using qColour = Console::Colour;

constexpr qColour qWhite{127, 127, 127, 127};

inline qColour qdReadColour(ByteReader& file) {
    std::span<const uint8_t> bytes = file.ReadBytes(4);
    return {bytes[0], bytes[1], bytes[2], bytes[3]};
}

// An alpha of the platform as the frame and its textures hold it.
constexpr uint8_t qdFullAlpha(int alpha) {
    return alpha < 128 ? uint8_t(alpha * 2) : 255;
}
