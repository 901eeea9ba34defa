#include "Console/Graphics/Edges.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "Console/Graphics/Batch.h"
#include "Console/Graphics/Workers.h"

namespace Console {

namespace {

constexpr int Longest = 10;           // pixels that a step is followed to either side
constexpr int Least = 12, Share = 8;  // an edge differs by so much, and by this part of its brighter side
constexpr int Rows = 16;              // that one core takes at once

VECTORISED void Measure(const Colour* colours, int count, uint8_t* __restrict out) {
    for (int i = 0; i < count; ++i) {
        out[i] = uint8_t((colours[i].r * 77 + colours[i].g * 150 + colours[i].b * 29) >> 8);
    }
}

// Marks the pixels that differ from one beside, above or below them.
VECTORISED void FindEdges(const uint8_t* light, int width, uint8_t* __restrict out) {
    const uint8_t *above = light - width, *below = light + width;
    for (int x = 1; x < width - 1; ++x) {
        uint8_t high = std::max(std::max(std::max(above[x], below[x]), std::max(light[x - 1], light[x + 1])), light[x]);
        uint8_t low = std::min(std::min(std::min(above[x], below[x]), std::min(light[x - 1], light[x + 1])), light[x]);
        out[x] = uint8_t(high - low) > std::max(uint8_t(Least), uint8_t(high / Share));
    }
}

class EdgeSmoother {
public:
    void Run(std::span<const Colour> before, std::span<Colour> picture, int width, int height) {
        m_axBefore = before;
        m_axPicture = picture;
        m_iWidth = width;
        m_iHeight = height;
        m_aiLight.resize(before.size());
        const int parts = (m_iHeight + Rows - 1) / Rows;
        RunOnAllCores(parts, [this](int part) {
            int first = part * Rows, rows = std::min(Rows, m_iHeight - first);
            Measure(&m_axBefore[Place(0, first)], rows * m_iWidth, &m_aiLight[Place(0, first)]);
        });
        RunOnAllCores(parts, [this](int part) {
            std::vector<uint8_t> isEdge(size_t(m_iWidth), 0);
            for (int y = std::max(part * Rows, 1); y < std::min((part + 1) * Rows, m_iHeight - 1); ++y) {
                FindEdges(&m_aiLight[Place(0, y)], m_iWidth, isEdge.data());
                for (int x = 1; x < m_iWidth - 1; ++x) {
                    if (isEdge[size_t(x)]) SmoothPixel(x, y);
                }
            }
        });
    }

private:
    size_t Place(int x, int y) const { return size_t(y) * size_t(m_iWidth) + size_t(x); }

    // Mixes a pixel with the one across the edge: the more, the nearer the end of its step is.
    void SmoothPixel(int x, int y) {
        const ptrdiff_t row = m_iWidth;
        const uint8_t* at = &m_aiLight[Place(x, y)];
        auto bend = [&](ptrdiff_t along, ptrdiff_t across) {
            auto at3 = [&](ptrdiff_t shift) {
                return std::abs(at[shift - across] + at[shift + across] - 2 * at[shift]);
            };
            return at3(-along) + 2 * at3(0) + at3(along);
        };
        const bool lies = bend(1, row) >= bend(row, 1);
        const ptrdiff_t along = lies ? 1 : row;
        ptrdiff_t across = lies ? row : 1;
        if (std::abs(at[-across] - *at) >= std::abs(at[across] - *at)) across = -across;

        const int step = std::abs(at[across] - *at), middle = at[across] + *at;
        const int before = std::min(Longest, lies ? x : y),
                  behind = std::min(Longest, (lies ? m_iWidth - x : m_iHeight - y) - 1);
        auto follow = [&](ptrdiff_t way, int most, int& difference) {
            int count = 1;
            for (;; ++count) {
                const uint8_t* there = at + way * count;
                difference = there[0] + there[across] - middle;
                if (count >= most || std::abs(difference) * 2 >= step) return count;
            }
        };
        int first = 0, second = 0;
        const int toFirst = follow(-along, before, first), toSecond = follow(along, behind, second);
        const int nearer = toFirst < toSecond ? first : second;
        if (std::abs(nearer) * 2 < step) return;             // the picture ends before the step does
        if ((nearer < 0) == (2 * *at - middle < 0)) return;  // the step leads away from this side
        const int share = 128 - 256 * std::min(toFirst, toSecond) / (toFirst + toSecond);
        if (share <= 0) return;
        const Colour &own = m_axBefore[Place(x, y)], &other = m_axBefore[size_t(ptrdiff_t(Place(x, y)) + across)];
        auto mix = [&](int a, int b) { return uint8_t(a + ((b - a) * share + 128) / 256); };
        m_axPicture[Place(x, y)] = {mix(own.r, other.r), mix(own.g, other.g), mix(own.b, other.b), own.a};
    }

    std::span<const Colour> m_axBefore;
    std::span<Colour> m_axPicture;
    int m_iWidth = 0, m_iHeight = 0;
    std::vector<uint8_t> m_aiLight;
};

}  // namespace

void SmoothEdges(std::span<const Colour> before, std::span<Colour> picture, int width, int height) {
    static EdgeSmoother smoother;  // its memory serves every frame
    const size_t size = size_t(width) * size_t(height);
    if (width >= 3 && height >= 3 && before.size() == size && picture.size() == size)
        smoother.Run(before, picture, width, height);
}

}  // namespace Console
