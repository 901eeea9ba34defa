/*
 * Measures the drawing of textured triangles and the copying of the picture to a texture. For the
 * triangles, the vertices and the state are made once, and each iteration then starts a picture,
 * sends the vertices off in 200 draws and finishes the drawing.
 */
#include "Console/Graphics.h"

#include <cmath>

#include <benchmark/benchmark.h>

#include "Console/Graphics/Workers.h"
#include "Tests/Console/FlatState.h"

using namespace Console;

constexpr int Width = 512, Height = 448, Draws = 200, Layers = 3;

// The state keeps only a pointer to the texels, so they must outlive it, and there must be 64 * 64
// * 4 bytes of them.
static PipeState MakeTexturedState(const std::vector<uint8_t>& texels) {
    PipeState state = MakeFlatState({0, 0, Width, Height});
    state.m_xKey.m_iCoordinates = 1;
    state.m_xKey.m_axStages[0] = {
        .m_iTexture = 0,
        .m_iCoordinate = 0,
        .m_iChannel = 0,
        .m_xColour = {.b = ColourInput::Texture, .c = ColourInput::Raster, .m_iScaleShift = 1},
        .m_xAlpha = {.b = AlphaInput::Texture, .c = AlphaInput::Raster, .m_iScaleShift = 1}};
    state.m_xConstants.m_axTextures[0] = {.m_pxTexels = texels.data(), .m_iWidth = 64, .m_iHeight = 64};
    return state;
}

// Squares of two triangles that cover the screen once for each layer, the nearer layers later.
static std::vector<TestVertex> MakeLayers(int triangles) {
    // 1.07 is about the root of 512 / 448, which makes the squares nearly square on the screen.
    // 20,000 triangles give 61 columns and 54 rows, squares of about 8.4 by 8.3 pixels. Rounding
    // down leaves 19,764 triangles.
    float across = std::sqrt(float(triangles) / (2 * Layers));
    int columns = int(across * 1.07f), rows = triangles / (2 * Layers * columns);
    std::vector<TestVertex> vertices;
    for (int layer = 0; layer < Layers; ++layer) {
        for (int place = 0; place < columns * rows; ++place) {
            for (auto [right, down] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 0}, {1, 1}, {0, 1}}) {
                float x = float(place % columns + right) / float(columns),
                      y = float(place / columns + down) / float(rows);
                uint8_t shade = uint8_t(60 + 60 * x * y);
                vertices.push_back({{2 * x - 1, 1 - 2 * y, 0.9f - 0.3f * float(layer)},
                                    {0, 0, 1},
                                    {127, shade, 127, 127},
                                    {x * 8, y * 8}});
            }
        }
    }
    return vertices;
}

static void DrawFrame(const PipeState& state, const std::vector<TestVertex>& vertices) {
    int triangles = int(vertices.size()) / 3;
    for (int i = 0; i < Draws; ++i) {
        // Both ends are worked out from the total, so the draws join without a gap and the
        // remainder is spread among them. Of 19,764 triangles, the first draw takes 0 to 97 and
        // the second 98 to 196.
        int first = triangles * i / Draws, last = triangles * (i + 1) / Draws;
        Draw(state, Primitive::Triangles, TestLayout, &vertices[size_t(first) * 3], (last - first) * 3);
    }
}

// Frames of 200 draws: so many triangles, which cover the screen three times, on so many cores.
static void Graphics_Triangles(benchmark::State& run) {
    LimitCores(int(run.range(1)));
    std::vector<uint8_t> texels(64 * 64 * 4, 200);
    std::vector<TestVertex> vertices = MakeLayers(int(run.range(0)));
    PipeState state = MakeTexturedState(texels);
    TexelsChange(texels);
    for (auto _ : run) {
        CopyToPicture({0, 0, Width, Height}, {}, ClearValues{});
        DrawFrame(state, vertices);
        FinishDrawing();
    }
    // The limit outlasts this run, so it is lifted for the next.
    LimitCores(AllCores);
}
// Four runs, each number of triangles on all cores and on one. Real time is what counts, as the
// processor time of the main thread would leave out the other cores.
BENCHMARK(Graphics_Triangles)
    ->ArgNames({"triangles", "cores"})
    ->ArgsProduct({{20000, 2000}, {AllCores, 1}})
    ->UseRealTime();

static void Graphics_CopyToTexture(benchmark::State& run) {
    std::vector<uint8_t> texels(Width * Height * 4);
    for (auto _ : run) CopyToTexture({0, 0, Width, Height}, CopyFormat::RGBA8, texels, ClearValues{});
}
BENCHMARK(Graphics_CopyToTexture);
