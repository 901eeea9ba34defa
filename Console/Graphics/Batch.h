// Pixels are painted in batches of thirty-two. Each number that they have lies in a short array, a lane, and each step
// of the work is a plain loop over lanes, which the compiler turns into a few vector instructions. All steps are
// inline, so that Painter.cpp joins them to one way through the pipe, on which little goes to memory and back.
#pragma once

#include <array>
#include <bit>
#include <cstdint>

#include "Console/Graphics.h"

namespace Console {

// Compiled for each of these machines with all that it calls, and the best for this one is chosen at the start. All
// give the same results.
#define VECTORISED [[gnu::target_clones("arch=x86-64-v4", "avx2", "default"), gnu::flatten]]

constexpr int BatchSize = 32;

// No pixel depends on another one. A loop that the compiler unrolled at once would not become vectors.
template <int Count = BatchSize, class Step>
inline void ForEachPixel(const Step& step) {
#pragma GCC ivdep
#pragma GCC unroll 1
    for (int i = 0; i < Count; ++i) step(i);
}

template <class T>
inline T Limit(T value, T low, T high) {
    value = value < low ? low : value;
    return value > high ? high : value;
}

template <class T>
struct alignas(32) Lane : std::array<T, BatchSize> {};

// A channel of each pixel. Colours are 0 to 255; between the stages of the combiner they can be more or less.
using Plane = Lane<int16_t>;
using ColourPlanes = std::array<Plane, 4>;

// Takes words that hold the bytes of a Colour apart.
inline void Unpack(const Lane<uint32_t>& colours, ColourPlanes& out) {
    ForEachPixel([&](int i) {
        uint16_t redGreen = uint16_t(colours[i]), blueAlpha = uint16_t(colours[i] >> 16);
        out[0][i] = redGreen & 255;
        out[1][i] = int16_t(redGreen >> 8);
        out[2][i] = blueAlpha & 255;
        out[3][i] = int16_t(blueAlpha >> 8);
    });
}

// All ones where the pixel is painted, else 0.
using Mask = Plane;

// Compares a number of each pixel with another one.
template <class T>
class Comparison {
public:
    explicit Comparison(Compare compare)
        : m_iBelow(int(compare) & 1 ? -1 : 0),
          m_iAbove(int(compare) & 4 ? -1 : 0),
          m_iReach(bool(int(compare) & 2) == bool(int(compare) & 1)),
          m_bEquality(compare == Compare::Equal || compare == Compare::NotEqual) {}

    // All ones or 0.
    T operator()(T a, T b) const {
        if (m_bEquality) return a == b ? T(~m_iBelow) : m_iBelow;
        return a < T(b + m_iReach) ? m_iBelow : m_iAbove;
    }

private:
    T m_iBelow, m_iAbove;
    T m_iReach;  // 1 when equal ones count like those below
    bool m_bEquality;
};

inline bool IsAnyLeft(const Mask& mask) {
    uint64_t any = 0;
    for (uint64_t pixels : std::bit_cast<std::array<uint64_t, sizeof(Mask) / sizeof(uint64_t)>>(mask)) any |= pixels;
    return any != 0;
}

}  // namespace Console
