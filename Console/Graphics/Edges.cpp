#include "Console/Graphics/Edges.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <vector>

#include "Console/Graphics/Sampling.h"
#include "Console/Graphics/Workers.h"

namespace Console {

namespace {

constexpr int Longest = 10;           // pixels that a step is followed to either side
constexpr int Least = 12, Share = 8;  // an edge differs by so much, and by this part of its brighter side
constexpr int Rows = 16;              // that one core takes at once

// Where the pixel lies that one has to be mixed with.
enum Neighbour : uint8_t { Above = 1, Below = 2, Left = 4, Right = 8 };

uint8_t Middle(uint8_t a, uint8_t b) {
    return uint8_t((a + b + 1) >> 1);
}

uint8_t Distance(uint8_t a, uint8_t b) {
    return uint8_t(std::max(a, b) - std::min(a, b));
}

VECTORISED void Measure(const Colour* colours, int count, uint8_t* __restrict out) {
    for (int i = 0; i < count; ++i) {
        out[i] = uint8_t((colours[i].r * 77 + colours[i].g * 150 + colours[i].b * 29) >> 8);
    }
}

// Looks no further than at the eight pixels around each one. That is enough for most. Whole rows leave no remainder
// that the vectors don't reach, so the outermost pixels are reckoned too, and left alone.
VECTORISED void FindEdges(const uint8_t* light, int stride, int width, uint8_t* __restrict out) {
    const uint8_t *above = light - stride, *below = light + stride;
    auto distance = [](int16_t a, int16_t b) { return int16_t(a > b ? a - b : b - a); };
    auto bend = [&](int16_t a, int16_t middle, int16_t b) { return distance(int16_t(a + b), int16_t(2 * middle)); };
    for (int x = 0; x < width; ++x) {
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
        out[x] = uint8_t(isEdge & !isDone ? (lies ? Above : Left) << (before ? 0 : 1) : 0);
    }
    out[0] = out[width - 1] = 0;
}

// Twice the number of pixels to where a pixel's step ends, and 1 more when it leads away from the pixel. Where it goes
// on, and what is across it, is told by how far apart the light of neighbours lies.
uint8_t FollowStep(const uint8_t* light, int along, int across) {
    const uint8_t middle = Middle(light[0], light[across]), isBrighter = light[0] < light[across] ? 0 : 1;
    const uint8_t leastChange = uint8_t((Distance(light[0], light[across]) + 3) >> 2);
    uint8_t end = 2 * Longest;
#pragma GCC unroll 16
    for (int way = Longest - 1; way > 0; --way) {
        const uint8_t next = Middle(light[way * along], light[way * along + across]);
        const uint8_t leadsAway = (next < middle ? 1 : 0) ^ isBrighter;
        end = Distance(next, middle) >= leastChange ? uint8_t(way * 2 | leadsAway) : end;
    }
    return end;
}

// How much each pixel takes of the one across the edge, of 256: the more, the nearer the end of its step is.
Lane<uint8_t> FindShares(const uint8_t* light, int along, int across) {
    Lane<uint8_t> before, behind, shares;
    ForEachPixel([&](int i) { before[i] = FollowStep(light + i, -along, across); });
    ForEachPixel([&](int i) { behind[i] = FollowStep(light + i, along, across); });
    ForEachPixel([&](int i) {
        const int16_t nearest = std::min(before[i], behind[i]), length = int16_t((before[i] >> 1) + (behind[i] >> 1));
        const int share = int(128 - 256 * float(nearest >> 1) / float(length));
        shares[i] = nearest & 1 ? 0 : uint8_t(share);
    });
    return shares;
}

Lane<uint32_t> Read(const Colour* colours) {
    Lane<uint32_t> words;
    std::memcpy(&words, colours, sizeof words);
    return words;
}

class EdgeSmoother {
public:
    void Run(std::span<const Colour> before, std::span<Colour> picture, int width, int height) {
        m_axBefore = before;
        m_axPicture = picture;
        m_iWidth = width;
        m_iHeight = height;
        m_iStride = width + 2 * Longest;
        m_aiLight.resize(size_t(m_iStride * (height + 2 * Longest)));
        RunOnRows(-Longest, height + Longest, [this](int y) { MeasureRow(y); });
        RunOnRows(0, height, [this](int y) { SmoothRow(y); });
    }

private:
    static void RunOnRows(int first, int end, const std::function<void(int)>& work) {
        RunOnAllCores((end - first + Rows - 1) / Rows, [&](int part) {
            const int start = first + part * Rows;
            for (int y = start; y < std::min(start + Rows, end); ++y) work(y);
        });
    }

    size_t Place(int x, int y) const { return size_t(y * m_iWidth + x); }
    uint8_t* GetLight(int x, int y) { return &m_aiLight[size_t((y + Longest) * m_iStride + x + Longest)]; }

    // The picture's outermost pixels go on beyond its ends, and so do the steps there.
    void MeasureRow(int y) {
        uint8_t* light = GetLight(0, y);
        Measure(&m_axBefore[Place(0, Limit(y, 0, m_iHeight - 1))], m_iWidth, light);
        std::fill_n(light - Longest, Longest, light[0]);
        std::fill_n(light + m_iWidth, Longest, light[m_iWidth - 1]);
    }

    void SmoothRow(int y) {
        std::copy_n(&m_axBefore[Place(0, y)], m_iWidth, &m_axPicture[Place(0, y)]);
        if (y == 0 || y == m_iHeight - 1) return;
        std::vector<uint8_t> edges(size_t(m_iWidth), 0);
        FindEdges(GetLight(0, y), m_iStride, m_iWidth, edges.data());
        for (int x = 0; x < m_iWidth; x += BatchSize) {
            const int start = std::min(x, m_iWidth - BatchSize);
            SmoothBatch(start, y, &edges[size_t(start)]);
        }
    }

    VECTORISED void SmoothBatch(int x, int y, const uint8_t* edges) {
        uint8_t found = 0;
        for (int i = 0; i < BatchSize; ++i) found |= edges[i];
        if (found & Above) Mix(x, y, edges, Above, 0, -1);
        if (found & Below) Mix(x, y, edges, Below, 0, 1);
        if (found & Left) Mix(x, y, edges, Left, -1, 0);
        if (found & Right) Mix(x, y, edges, Right, 1, 0);
    }

    void Mix(int x, int y, const uint8_t* edges, Neighbour neighbour, int right, int down) {
        const Lane<uint8_t> shares = FindShares(GetLight(x, y), down ? 1 : m_iStride, down * m_iStride + right);
        const Lane<uint32_t> own = Read(&m_axBefore[Place(x, y)]),
                             other = Read(&m_axBefore[Place(x, y) + size_t(down * m_iWidth + right)]);
        Colour* picture = &m_axPicture[Place(x, y)];
        Lane<uint32_t> mixed = Read(picture);
        ForEachPixel([&](int i) {
            const uint32_t colour = MixTexels(own[i], other[i], shares[i]);
            mixed[i] = edges[i] & neighbour ? colour : mixed[i];
        });
        std::memcpy(static_cast<void*>(picture), &mixed, sizeof mixed);
    }

    std::span<const Colour> m_axBefore;
    std::span<Colour> m_axPicture;
    int m_iWidth = 0, m_iHeight = 0, m_iStride = 0;
    std::vector<uint8_t> m_aiLight;
};

}  // namespace

void SmoothEdges(std::span<const Colour> before, std::span<Colour> picture, int width, int height) {
    static EdgeSmoother smoother;  // its memory serves every frame
    if (width < BatchSize) {
        std::ranges::copy(before, picture.begin());
    } else {
        smoother.Run(before, picture, width, height);
    }
}

}  // namespace Console
