/*
 * Times loading a texture file and writing one, both from the same computed picture of 256 by 256.
 * The argument of a run is the number of a texture format, cast back where the file is written.
 */
#include "Quessa/Display/Textures/Texture.h"

#include <benchmark/benchmark.h>

#include "Tools/Pack/TextureWriter.h"

static Console::Picture MakePicture() {
    Console::Picture picture{256, 256, {}};
    for (int i = 0; i < 256 * 256; ++i) {
        int x = i % 256, y = i / 256;
        // Blue wraps round and so has finer detail than the two plain gradients: at 255, 255 it is
        // 1016, stored as 248.
        picture.m_axPixels.push_back({uint8_t(x), uint8_t(y), uint8_t(x * y / 64), 255});
    }
    return picture;
}

static void Texture_Load(benchmark::State& state) {
    std::vector<uint8_t> file = WriteTexture(MakePicture(), {.m_eFormat = qdTextureFormat(state.range())});
    for (auto _ : state) benchmark::DoNotOptimize(qdLoadTexture(ByteReader(file), {}));
}
BENCHMARK(Texture_Load)->Arg(int(qdTextureFormat::RGBA8))->Arg(int(qdTextureFormat::Compressed));

static void Texture_Write(benchmark::State& state) {
    Console::Picture picture = MakePicture();
    for (auto _ : state) {
        benchmark::DoNotOptimize(WriteTexture(picture, {.m_eFormat = qdTextureFormat(state.range())}));
    }
}
BENCHMARK(Texture_Write)->Arg(int(qdTextureFormat::CI8_RGB5A3))->Arg(int(qdTextureFormat::Compressed));
