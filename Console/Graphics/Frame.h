// The frame buffer.
#pragma once

#include <algorithm>
#include <vector>

#include "Console/Graphics.h"

namespace Console {

// Depths have 24 bits, and a new frame starts with this one everywhere.
constexpr uint32_t FarthestDepth = 0xffffff;

struct Frame {
    std::vector<uint32_t> m_aiColours = std::vector<uint32_t>(FrameWidth * FrameHeight);  // the bytes of a Colour
    std::vector<uint32_t> m_aiDepths = std::vector<uint32_t>(FrameWidth * FrameHeight, FarthestDepth);

    // Nothing is checked: an x outside the width falls into another row.
    static size_t Place(int x, int y) { return size_t(y) * FrameWidth + size_t(x); }
};

Frame& GetFrame();
void ClearFrame(const Rectangle& area, const ClearValues& values);

constexpr Rectangle WholeFrame{0, 0, FrameWidth, FrameHeight};

// Where they don't meet, a side becomes 0, not negative: columns 0 to 10 and 20 to 30 give left
// 20, right 10 and width 0.
inline Rectangle Intersect(const Rectangle& a, const Rectangle& b) {
    int left = std::max(a.m_iX, b.m_iX), top = std::max(a.m_iY, b.m_iY);
    int right = std::min(a.m_iX + a.m_iWidth, b.m_iX + b.m_iWidth);
    int bottom = std::min(a.m_iY + a.m_iHeight, b.m_iY + b.m_iHeight);
    return {left, top, std::max(0, right - left), std::max(0, bottom - top)};
}

inline bool Covers(const Rectangle& a, const Rectangle& b) {
    return a.m_iX <= b.m_iX && a.m_iX + a.m_iWidth >= b.m_iX + b.m_iWidth && a.m_iY <= b.m_iY &&
           a.m_iY + a.m_iHeight >= b.m_iY + b.m_iHeight;
}

// An empty rectangle counts by its corner too: {0, 0, 0, 0} and {10, 10, 5, 5} give {0, 0, 15,
// 15}.
inline Rectangle Unite(const Rectangle& a, const Rectangle& b) {
    int left = std::min(a.m_iX, b.m_iX), top = std::min(a.m_iY, b.m_iY);
    return {left, top, std::max(a.m_iX + a.m_iWidth, b.m_iX + b.m_iWidth) - left,
            std::max(a.m_iY + a.m_iHeight, b.m_iY + b.m_iHeight) - top};
}

// Ends are not included, so neighbouring tiles that only share a border don't overlap.
inline bool Overlap(const Rectangle& a, const Rectangle& b) {
    return a.m_iX < b.m_iX + b.m_iWidth && b.m_iX < a.m_iX + a.m_iWidth && a.m_iY < b.m_iY + b.m_iHeight &&
           b.m_iY < a.m_iY + a.m_iHeight;
}

}  // namespace Console
