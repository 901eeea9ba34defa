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

// What is known of a pixel's edge; 0 when there is none, or none that this pixel has to be mixed for.
enum EdgeBits : uint8_t {
    IsEdge = 1,
    Lies = 2,   // the pixel across it is above or below, else left or right
    Before = 4  // it is the one above or left
};

// Looks no further than at the eight pixels around each one. That is enough for most.
VECTORISED void FindEdges(const uint8_t* light, int width, uint8_t* __restrict out) {
    const uint8_t *above = light - width, *below = light + width;
    auto distance = [](int16_t a, int16_t b) { return int16_t(a > b ? a - b : b - a); };
    auto bend = [&](int16_t a, int16_t middle, int16_t b) { return distance(int16_t(a + b), int16_t(2 * middle)); };
    for (int x = 1; x < width - 1; ++x) {
        const int16_t own = light[x], left = light[x - 1], right = light[x + 1], up = above[x], down = below[x];
        const int16_t upLeft = above[x - 1], upRight = above[x + 1], downLeft = below[x - 1], downRight = below[x + 1];
        const int16_t high = std::max(std::max(std::max(up, down), std::max(left, right)), own);
        const int16_t low = std::min(std::min(std::min(up, down), std::min(left, right)), own);
        const bool isEdge = int16_t(high - low) > std::max(int16_t(Least), int16_t(high / Share));

        const bool lies =
            int16_t(bend(upLeft, left, downLeft) + 2 * bend(up, own, down) + bend(upRight, right, downRight)) >=
            int16_t(bend(upLeft, up, upRight) + 2 * bend(left, own, right) + bend(downLeft, down, downRight));
        const int16_t one = lies ? up : left, another = lies ? down : right;
        const bool before = distance(one, own) >= distance(another, own);
        const int16_t other = before ? one : another, step = distance(other, own), middle = int16_t(own + other);

        // Whether the step ends right beside the pixel, and on which side of it.
        const int16_t nextToFirst = before ? upLeft : lies ? downLeft : upRight;
        const int16_t nextToSecond = !before ? downRight : lies ? upRight : downLeft;
        const int16_t first = int16_t((lies ? left : up) + nextToFirst - middle);
        const int16_t second = int16_t((lies ? right : down) + nextToSecond - middle);
        const bool firstEnds = distance(first, 0) * 2 >= step, secondEnds = distance(second, 0) * 2 >= step;
        const bool leadsAway = ((secondEnds ? second : first) < 0) == (own < other);
        const bool isDone = (firstEnds & secondEnds) | ((firstEnds | secondEnds) & leadsAway);
        out[x] = uint8_t(isEdge & !isDone ? IsEdge | (lies ? Lies : 0) | (before ? Before : 0) : 0);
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
            std::vector<uint8_t> edges(size_t(m_iWidth), 0);
            for (int y = std::max(part * Rows, 1); y < std::min((part + 1) * Rows, m_iHeight - 1); ++y) {
                FindEdges(&m_aiLight[Place(0, y)], m_iWidth, edges.data());
                for (int x = 1; x < m_iWidth - 1; ++x) {
                    if (edges[size_t(x)]) SmoothPixel(x, y, edges[size_t(x)]);
                }
            }
        });
    }

private:
    size_t Place(int x, int y) const { return size_t(y) * size_t(m_iWidth) + size_t(x); }

    // Mixes a pixel with the one across the edge: the more, the nearer the end of its step is.
    void SmoothPixel(int x, int y, uint8_t edge) {
        const ptrdiff_t row = m_iWidth;
        const uint8_t* at = &m_aiLight[Place(x, y)];
        const bool lies = edge & Lies;
        const ptrdiff_t along = lies ? 1 : row, beside = lies ? row : 1, across = edge & Before ? -beside : beside;
        const int step = std::abs(at[across] - *at), middle = at[across] + *at;
        const int mostBefore = std::min(Longest, lies ? x : y),
                  mostBehind = std::min(Longest, (lies ? m_iWidth - x : m_iHeight - y) - 1);
        auto differ = [&](ptrdiff_t shift) { return at[shift] + at[shift + across] - middle; };
        auto ends = [&](int difference) { return std::abs(difference) * 2 >= step; };

        // Goes to both sides at once: most pixels are done with where the step ends first.
        int near = 1, nearest;
        bool before = false, behind = false;
        for (;; ++near) {
            const int first = differ(-along * near), second = differ(along * near);
            before = near >= mostBefore || ends(first);
            behind = near >= mostBehind || ends(second);
            nearest = behind ? second : first;
            if (before || behind) break;
        }
        if (!ends(nearest)) return;                           // the picture ends before the step does
        if ((nearest < 0) == (2 * *at - middle < 0)) return;  // the step leads away from this side
        if (before && behind) return;
        const ptrdiff_t way = before ? along : -along;
        const int most = before ? mostBehind : mostBefore;
        int far = near + 1;
        while (far < most && !ends(differ(way * far))) ++far;
        const int share = 128 - 256 * near / (near + far);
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
