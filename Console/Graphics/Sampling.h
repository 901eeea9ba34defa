// Reads textures for a batch of pixels.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstring>

#include "Console/Graphics/Batch.h"
#include "Console/Graphics/Images.h"

namespace Console {

struct TexturePlaces {
    Lane<float> m_afS, m_afT;
    Lane<float> m_afLevel;  // how many times the picture is to be halved; only read when it has smaller levels
};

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
        int texel = int(Limit(place * m_fScale, 0.0f, m_fScale) + m_fShift);
        texel += texel < 0 ? m_iTurn : 0;
        return Limit(texel, 0, m_iHighest);
    }
};

// All channels at once, two of them in a word's halves. What one half borrows from the other, it gives back.
inline uint32_t MixTexels(uint32_t a, uint32_t b, uint32_t part) {
    constexpr uint32_t Halves = 0x00ff00ff, Round = 0x00800080;
    uint32_t evenA = a & Halves, oddA = a >> 8 & Halves;
    uint32_t even = (evenA << 8) + ((b & Halves) - evenA) * part + Round;
    uint32_t odd = (oddA << 8) + ((b >> 8 & Halves) - oddA) * part + Round;
    return (even >> 8 & Halves) | (odd & ~Halves);
}

inline void SampleLevel(const TextureBinding& texture, const Image::Level& level, const TexturePlaces& places,
                        Lane<uint32_t>& out) {
    const int rowLength = level.m_iWidth + 1;
    const Side columns(level.m_iWidth, texture.m_bRepeatS, texture.m_eFilter);
    const Side rows(level.m_iHeight, texture.m_bRepeatT, texture.m_eFilter);
    Lane<int32_t> first;             // the upper left one of the four texels between which a place lies
    Lane<uint32_t> toRight, toDown;  // how far it is from there towards the others, of 256
    ForEachPixel([&](int i) {
        int column = columns.Find(places.m_afS[i]), row = rows.Find(places.m_afT[i]);
        first[i] = (row >> 8) * rowLength + (column >> 8);
        toRight[i] = uint32_t(column & 255);
        toDown[i] = uint32_t(row & 255);
    });
    if (texture.m_eFilter == Filter::Nearest) {
        ForEachPixel([&](int i) { out[i] = level.m_aiTexels[first[i]]; });
        return;
    }
    // The pairs above and below, each with its left texel in the lower half.
    Lane<uint64_t> above, below;
    ForEachPixel([&](int i) {
        const uint32_t* texel = level.m_aiTexels + first[i];
        std::memcpy(&above[i], texel, sizeof(uint64_t));
        std::memcpy(&below[i], texel + rowLength, sizeof(uint64_t));
    });
    ForEachPixel([&](int i) {
        uint32_t left = MixTexels(uint32_t(above[i]), uint32_t(below[i]), toDown[i]);
        uint32_t right = MixTexels(uint32_t(above[i] >> 32), uint32_t(below[i] >> 32), toDown[i]);
        out[i] = MixTexels(left, right, toRight[i]);
    });
}

// Lays the smaller levels over the larger ones, as far as each pixel's own level reaches into them. Where levels are
// not mixed, each pixel takes the smallest one that still has a texel for it.
inline void SampleLevels(const TextureBinding& texture, const Image& image, const TexturePlaces& places,
                         Lane<uint32_t>& out) {
    const float highest = float(image.m_axLevels.size() - 1);
    Lane<float> levels;
    int first = int(highest), last = 0;
    ForEachPixel([&](int i) {
        float level = places.m_afLevel[i];
        if (texture.m_eBetweenLevels == Filter::Nearest) level = std::floor(level);
        levels[i] = Limit(level, 0.0f, highest);
        first = std::min(first, int(levels[i]));
        last = std::max(last, int(std::ceil(levels[i])));
    });
    SampleLevel(texture, image.m_axLevels[size_t(first)], places, out);
    for (int level = first + 1; level <= last; ++level) {
        Lane<uint32_t> texels;
        SampleLevel(texture, image.m_axLevels[size_t(level)], places, texels);
        ForEachPixel([&](int i) {
            float part = Limit(levels[i] - (float(level) - 1), 0.0f, 1.0f);
            out[i] = MixTexels(out[i], texels[i], uint32_t(int(part * 256 + 0.5f)));
        });
    }
}

inline void SampleImage(const TextureBinding& texture, const Image& image, const TexturePlaces& places,
                        ColourPlanes& out) {
    Lane<uint32_t> texels;
    if (image.m_axLevels.size() > 1) {
        SampleLevels(texture, image, places, texels);
    } else {
        SampleLevel(texture, image.m_axLevels[0], places, texels);
    }
    Unpack(texels, out);
}

}  // namespace Console
