#include "Console/Graphics/Sampling.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace Console {

// Along one axis: the two texels between which a place lies, and how far it is to the second one, of 256.
struct Neighbours {
    Lane<int32_t> m_aiFirst, m_aiSecond, m_aiPart;
};

// Places count from the texels' middles for linear filters and from their edges for nearest ones.
VECTORISED static void FindNeighbours(const float* places, int count, int size, bool repeat, Filter filter,
                                      Neighbours& out) {
    const int toMiddle = filter == Filter::Linear ? 128 : 0;
    const float scale = float(size) * 256;
    const int last = size - 1;
    if (repeat) {
        for (int i = 0; i < count; ++i) {
            int place = int((places[i] - std::floor(places[i])) * scale + 0.5f) - toMiddle;
            int texel = place >> 8;
            int first = texel < 0 ? last : texel > last ? 0 : texel;
            out.m_aiFirst[i] = first;
            out.m_aiSecond[i] = first == last ? 0 : first + 1;
            out.m_aiPart[i] = place & 255;
        }
    } else {
        for (int i = 0; i < count; ++i) {
            int place = int(std::min(std::max(places[i], 0.0f), 1.0f) * scale + 0.5f) - toMiddle;
            int texel = place >> 8;
            out.m_aiFirst[i] = std::min(std::max(texel, 0), last);
            out.m_aiSecond[i] = std::min(texel + 1, last);
            out.m_aiPart[i] = place & 255;
        }
    }
}

// Two colours at once, each channel in a half word of its own while it is multiplied.
static inline uint32_t Mix(uint32_t a, uint32_t b, uint32_t part) {
    constexpr uint32_t Halves = 0x00ff00ff, Round = 0x00800080;
    uint32_t even = (a & Halves) * (256 - part) + (b & Halves) * part + Round;
    uint32_t odd = (a >> 8 & Halves) * (256 - part) + (b >> 8 & Halves) * part + Round;
    return (even >> 8 & Halves) | (odd & ~Halves);
}

VECTORISED static void FetchNearest(const Colour* texels, int width, const Neighbours& x, const Neighbours& y,
                                    int count, uint32_t* out) {
    for (int i = 0; i < count; ++i) {
        out[i] = std::bit_cast<uint32_t>(texels[y.m_aiFirst[i] * width + x.m_aiFirst[i]]);
    }
}

VECTORISED static void FetchLinear(const Colour* texels, int width, const Neighbours& x, const Neighbours& y, int count,
                                   uint32_t* out) {
    Lane<uint32_t> corners[4];
    for (int i = 0; i < count; ++i) {
        const Colour *upper = texels + y.m_aiFirst[i] * width, *lower = texels + y.m_aiSecond[i] * width;
        corners[0][i] = std::bit_cast<uint32_t>(upper[x.m_aiFirst[i]]);
        corners[1][i] = std::bit_cast<uint32_t>(upper[x.m_aiSecond[i]]);
        corners[2][i] = std::bit_cast<uint32_t>(lower[x.m_aiFirst[i]]);
        corners[3][i] = std::bit_cast<uint32_t>(lower[x.m_aiSecond[i]]);
    }
    for (int i = 0; i < count; ++i) {
        uint32_t above = Mix(corners[0][i], corners[1][i], uint32_t(x.m_aiPart[i]));
        uint32_t below = Mix(corners[2][i], corners[3][i], uint32_t(x.m_aiPart[i]));
        out[i] = Mix(above, below, uint32_t(y.m_aiPart[i]));
    }
}

static void SampleLevel(const BoundImage& image, size_t number, const TexturePlaces& places, int count, uint32_t* out) {
    const Image::Level& level = image.m_pxImage->m_axLevels[number];
    Neighbours x, y;
    FindNeighbours(places.m_afS.data(), count, level.m_iWidth, image.m_bRepeatS, image.m_eFilter, x);
    FindNeighbours(places.m_afT.data(), count, level.m_iHeight, image.m_bRepeatT, image.m_eFilter, y);
    auto fetch = image.m_eFilter == Filter::Linear ? FetchLinear : FetchNearest;
    fetch(level.m_pxColours, level.m_iWidth, x, y, count, out);
}

// Lays a smaller level over the larger ones, as far as each pixel's own level reaches into it.
VECTORISED static void CoverWithLevel(uint32_t* out, const uint32_t* texels, const float* levels, float level,
                                      int count) {
    for (int i = 0; i < count; ++i) {
        float part = std::min(std::max(levels[i] - (level - 1), 0.0f), 1.0f);
        out[i] = Mix(out[i], texels[i], uint32_t(part * 256 + 0.5f));
    }
}

static void SampleLevels(const BoundImage& image, const TexturePlaces& places, int count, uint32_t* out) {
    Lane<float> levels;
    float first = float(image.m_pxImage->m_axLevels.size() - 1), last = 0;
    for (int i = 0; i < count; ++i) {
        float level = places.m_afLevel[i] + image.m_fLevelBias;
        if (image.m_eBetweenLevels == Filter::Nearest) level = std::floor(level + 0.5f);
        levels[i] = std::clamp(level, 0.0f, float(image.m_pxImage->m_axLevels.size() - 1));
        first = std::min(first, levels[i]);
        last = std::max(last, levels[i]);
    }
    SampleLevel(image, size_t(first), places, count, out);
    for (size_t level = size_t(first) + 1; float(level) < last + 1; ++level) {
        Lane<uint32_t> texels;
        SampleLevel(image, level, places, count, texels.data());
        CoverWithLevel(out, texels.data(), levels.data(), float(level), count);
    }
}

VECTORISED static void Unpack(const uint32_t* texels, int count, ColourPlanes& out) {
    for (int i = 0; i < count; ++i) {
        out[0][i] = int16_t(texels[i] & 255);
        out[1][i] = int16_t(texels[i] >> 8 & 255);
        out[2][i] = int16_t(texels[i] >> 16 & 255);
        out[3][i] = int16_t(texels[i] >> 24);
    }
}

void SampleImage(const BoundImage& image, const TexturePlaces& places, int count, ColourPlanes& out) {
    Lane<uint32_t> texels;
    if (image.m_pxImage->m_axLevels.size() > 1) {
        SampleLevels(image, places, count, texels.data());
    } else {
        SampleLevel(image, 0, places, count, texels.data());
    }
    Unpack(texels.data(), count, out);
}

}  // namespace Console
