// Writes textures: the counterpart of Quessa/Display/Texture.h.
#pragma once

#include <cstdint>
#include <vector>

#include "Quessa/Display/Colour.h"

struct Picture {
    int m_iWidth = 0, m_iHeight = 0;
    std::vector<qColour> m_axPixels;
};

std::vector<uint8_t> WriteTexture(const Picture& picture);
