// A picture of one colour, to paint on or with.
#pragma once

#include "Quessa/Display/Textures/Texels.h"

constexpr qColour Red{240, 0, 0, 255};

inline std::unique_ptr<qdTexture> Plain(int size, qdTextureFormat format, const qColour& colour) {
    auto texture = qdCreateTexture(size, size, format);
    qdTexels texels(*texture);
    for (int i = 0; i < size * size; ++i) texels.Store(i % size, i / size, colour);
    return texture;
}
