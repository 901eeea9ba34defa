// Pixels are painted in batches: the rows of one triangle lie one behind the other in short arrays, the lanes, and each
// step of the work is a plain loop over all of them, which the compiler turns into vector instructions.
#pragma once

#include <array>
#include <cstdint>

namespace Console {

// Compiled twice, and the machine's better one is chosen at the start. Both give the same results.
#define VECTORISED [[gnu::target_clones("avx2", "default")]]

constexpr int BatchSize = 128;

// Loops run over whole vectors. What they compute behind the last pixel is never used.
constexpr int RoundToVectors(int count) {
    return (count + 15) & ~15;
}

template <class T>
struct alignas(32) Lane : std::array<T, BatchSize> {};

// What a loop writes. It reads nothing there by another way.
template <class T>
using Out = T& __restrict;

// A channel of each pixel. Colours are 0 to 255; between the stages of the combiner they can be more or less.
using Plane = Lane<int16_t>;
using ColourPlanes = std::array<Plane, 4>;

// Takes words that hold the bytes of a Colour apart.
void Unpack(const Lane<uint32_t>& colours, int count, Out<ColourPlanes> out);

// All ones where the pixel is painted, else 0.
using Mask = Plane;

}  // namespace Console
