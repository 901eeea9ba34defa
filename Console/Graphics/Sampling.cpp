#include "Console/Graphics/Sampling.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace Console {

// Turns places along one side of a picture into 256ths of its texels. With a linear filter they count from the first
// texel's middle, so that a place lies between that texel and its neighbour.
struct Side {
    float m_fRepeat;  // 1 or 0
    float m_fScale, m_fShift;
    int m_iTurn;  // the way once around, for places before the first texel
    int m_iHighest;

    Side(int size, bool repeat, Filter filter)
        : m_fRepeat(repeat ? 1 : 0),
          m_fScale(float(size) * 256),
          m_fShift(filter == Filter::Linear ? 0.5f - 128 : 0.5f),
          m_iTurn(repeat ? size * 256 : 0),
          m_iHighest(repeat || filter == Filter::Nearest ? size * 256 - 1 : (size - 1) * 256) {}

    int Find(float place) const {
        place -= std::floor(place) * m_fRepeat;
        int texel = int(std::min(std::max(place, 0.0f), 1.0f) * m_fScale + m_fShift);
        texel += texel < 0 ? m_iTurn : 0;
        return std::min(std::max(texel, 0), m_iHighest);
    }
};

// The four texels between which a place lies.
struct TexelSquares {
    Lane<int32_t> m_aiFirst;             // the upper left one
    Lane<uint32_t> m_aiRight, m_aiDown;  // how far the place is from it towards the others, of 256
};

VECTORISED static void FindTexels(const Side columns, const Side rows, int rowLength, const TexturePlaces& places,
                                  int count, Out<TexelSquares> out) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        int column = columns.Find(places.m_afS[i]), row = rows.Find(places.m_afT[i]);
        out.m_aiFirst[i] = (row >> 8) * rowLength + (column >> 8);
        out.m_aiRight[i] = uint32_t(column & 255);
        out.m_aiDown[i] = uint32_t(row & 255);
    }
}

// All channels at once, two of them in a word's halves. What one half borrows from the other, it gives back.
static inline uint32_t Mix(uint32_t a, uint32_t b, uint32_t part) {
    constexpr uint32_t Halves = 0x00ff00ff, Round = 0x00800080;
    uint32_t evenA = a & Halves, oddA = a >> 8 & Halves;
    uint32_t even = (evenA << 8) + ((b & Halves) - evenA) * part + Round;
    uint32_t odd = (oddA << 8) + ((b >> 8 & Halves) - oddA) * part + Round;
    return (even >> 8 & Halves) | (odd & ~Halves);
}

static void FetchNearest(const uint32_t* texels, const TexelSquares& squares, int count, Lane<uint32_t>& out) {
    for (size_t i = 0; i < size_t(count); ++i) out[i] = texels[squares.m_aiFirst[i]];
}

// The pairs above and below, each with its left texel in the lower half.
VECTORISED static void MixSquares(const Lane<uint64_t>& above, const Lane<uint64_t>& below, const TexelSquares& squares,
                                  int count, Out<Lane<uint32_t>> out) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        uint32_t left = Mix(uint32_t(above[i]), uint32_t(below[i]), squares.m_aiDown[i]);
        uint32_t right = Mix(uint32_t(above[i] >> 32), uint32_t(below[i] >> 32), squares.m_aiDown[i]);
        out[i] = Mix(left, right, squares.m_aiRight[i]);
    }
}

static void FetchLinear(const uint32_t* texels, int rowLength, const TexelSquares& squares, int count,
                        Lane<uint32_t>& out) {
    Lane<uint64_t> above, below;
    for (size_t i = 0; i < size_t(count); ++i) {
        const uint32_t* first = texels + squares.m_aiFirst[i];
        std::memcpy(&above[i], first, sizeof(uint64_t));
        std::memcpy(&below[i], first + rowLength, sizeof(uint64_t));
    }
    MixSquares(above, below, squares, count, out);
}

static void SampleLevel(const TextureBinding& texture, const Image::Level& level, const TexturePlaces& places,
                        int count, Lane<uint32_t>& out) {
    const int rowLength = level.m_iWidth + 1;
    TexelSquares squares;
    FindTexels(Side(level.m_iWidth, texture.m_bRepeatS, texture.m_eFilter),
               Side(level.m_iHeight, texture.m_bRepeatT, texture.m_eFilter), rowLength, places, count, squares);
    if (texture.m_eFilter == Filter::Linear) {
        FetchLinear(level.m_aiTexels, rowLength, squares, count, out);
    } else {
        FetchNearest(level.m_aiTexels, squares, count, out);
    }
}

// Lays a smaller level over the larger ones, as far as each pixel's own level reaches into it.
VECTORISED static void CoverWithLevel(const Lane<uint32_t>& texels, const Lane<float>& levels, float level, int count,
                                      Out<Lane<uint32_t>> out) {
    for (int i = 0; i < RoundToVectors(count); ++i) {
        float part = std::min(std::max(levels[i] - (level - 1), 0.0f), 1.0f);
        out[i] = Mix(out[i], texels[i], uint32_t(int(part * 256 + 0.5f)));
    }
}

static void SampleLevels(const TextureBinding& texture, const Image& image, const TexturePlaces& places, int count,
                         Lane<uint32_t>& out) {
    const float highest = float(image.m_axLevels.size() - 1);
    Lane<float> levels;
    float first = highest, last = 0;
    for (size_t i = 0; i < size_t(count); ++i) {
        float level = places.m_afLevel[i] + texture.m_fLevelBias;
        if (texture.m_eBetweenLevels == Filter::Nearest) level = std::floor(level + 0.5f);
        levels[i] = std::min(std::max(level, 0.0f), highest);
        first = std::min(first, levels[i]);
        last = std::max(last, levels[i]);
    }
    SampleLevel(texture, image.m_axLevels[size_t(first)], places, count, out);
    for (size_t level = size_t(first) + 1; float(level) < last + 1; ++level) {
        Lane<uint32_t> texels;
        SampleLevel(texture, image.m_axLevels[level], places, count, texels);
        CoverWithLevel(texels, levels, float(level), count, out);
    }
}

void SampleImage(const TextureBinding& texture, const Image& image, const TexturePlaces& places, int count,
                 ColourPlanes& out) {
    Lane<uint32_t> texels;
    if (image.m_axLevels.size() > 1) {
        SampleLevels(texture, image, places, count, texels);
    } else {
        SampleLevel(texture, image.m_axLevels[0], places, count, texels);
    }
    Unpack(texels, count, out);
}

}  // namespace Console
