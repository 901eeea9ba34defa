// The frame buffer.
#pragma once

#include <vector>

#include "Console/Graphics.h"

namespace Console {

constexpr uint32_t FarthestDepth = 0xffffff;

struct Frame {
    std::vector<Colour> m_axColours = std::vector<Colour>(FrameWidth * FrameHeight, Colour{0, 0, 0, 0});
    std::vector<uint32_t> m_aiDepths = std::vector<uint32_t>(FrameWidth * FrameHeight, FarthestDepth);

    static size_t Place(int x, int y) { return size_t(y) * FrameWidth + size_t(x); }
};

Frame& GetFrame();

Rectangle Intersect(const Rectangle& a, const Rectangle& b);

}  // namespace Console
