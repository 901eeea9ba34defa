/*
 * Measures the pixel work of two editors: one brush stamp on a face, and one poster put together
 * from its layers. Pictures are made before the loops, so that their creation isn't timed.
 */
#include <benchmark/benchmark.h>

#include "Game/Editors/FaceCanvas.h"
#include "Game/Editors/PosterImage.h"
#include "Tests/Game/PlainPicture.h"

// The largest brush: a stamp in each frame.
static void Editors_StampFace(benchmark::State& state) {
    auto skin = Plain(128, qdTextureFormat::RGBA8, {200, 160, 140, 255});
    auto brush = Plain(128, qdTextureFormat::RGBA8, {255, 255, 255, 90});
    CFaceCanvas face(*skin, nullptr, nullptr);
    for (auto _ : state) face.PaintStroke({CFaceStroke::Paint, brush.get(), 0.5f, Red, CFaceWhole}, 0.5f, 0.5f);
}
BENCHMARK(Editors_StampFace)->Unit(benchmark::kMicrosecond);

static void Editors_PosterOf32Layers(benchmark::State& state) {
    auto decal = Plain(64, qdTextureFormat::RGB5A3, Red);
    auto picture = qdCreateTexture(128, 128, qdTextureFormat::RGBA8);
    CPosterImage image;
    // All layers point to the same decal, which therefore has to outlive the image's use.
    for (CPosterLayer& layer : image.m_axLayers) layer = {decal.get(), false, 0, 0, 0.5f, 0.5f};
    for (auto _ : state) image.Compose(*picture, Red);
}
BENCHMARK(Editors_PosterOf32Layers)->Unit(benchmark::kMicrosecond);
