#include "Console/Graphics.h"

#include <set>

#include "Console/Graphics/Edges.h"
#include "Console/Graphics/Workers.h"
#include "Tests/Console/Sheet.h"

using namespace Console;

constexpr Colour Red{255, 0, 0, 255}, Green{0, 255, 0, 255}, Blue{0, 0, 255, 255}, White{255, 255, 255, 255},
    Black{0, 0, 0, 255}, Grey{128, 128, 128, 255};

// ---- Texels

// A picture of 16 x 16 texels with smaller levels: a ring on a ground that changes from corner to corner.
struct TestTexture {
    std::vector<uint8_t> m_aiTexels;
    std::vector<uint16_t> m_aiPalette;
    TextureBinding m_xBinding;
};

static uint16_t Word(int high, int highBits, int middle, int middleBits, int low, int lowBits) {
    return uint16_t(high >> (8 - highBits) << (middleBits + lowBits) | middle >> (8 - middleBits) << lowBits |
                    low >> (8 - lowBits));
}

static uint16_t MakeWord(TexelFormat format, const Colour& c) {
    if (format == TexelFormat::RGB565) return Word(c.r, 5, c.g, 6, c.b, 5);
    if (c.a == 255) return uint16_t(0x8000 | Word(c.r, 5, c.g, 5, c.b, 5));
    return uint16_t(c.a >> 5 << 12 | Word(c.r, 4, c.g, 4, c.b, 4));
}

static Colour PaintTexel(int x, int y, int size) {
    int step = 256 / size, u = x * step, v = y * step;
    float distance = std::hypot(float(u) + float(step) / 2 - 128, float(v) + float(step) / 2 - 128);
    if (distance > 50 && distance < 90) return {255, 220, 40, 255};
    return {uint8_t(u), uint8_t(v), uint8_t(255 - u), uint8_t(distance < 50 ? 96 : 255)};
}

static TestTexture MakeTexture(TexelFormat format, TexelFormat paletteFormat = TexelFormat::RGB565, int levels = 1) {
    constexpr int Size = 16;
    TestTexture texture;
    texture.m_aiTexels.resize(GetTexelBytes(format, Size, Size, levels));
    for (int i = 0; i < 256; ++i) {
        int step = format == TexelFormat::CI4 ? 17 : 1;
        texture.m_aiPalette.push_back(
            MakeWord(paletteFormat, {uint8_t(i * step), uint8_t(255 - i * step), 128, uint8_t(i % 16 < 8 ? 255 : 96)}));
    }
    uint8_t* texels = texture.m_aiTexels.data();
    for (int level = 0; level < levels; ++level) {
        int size = Size >> level;
        for (int y = 0; y < size; ++y) {
            for (int x = 0; x < size; ++x) {
                Colour colour = PaintTexel(x, y, size);
                int place = y * size + x;
                uint16_t word = MakeWord(format, colour);
                switch (format) {
                    case TexelFormat::I4:
                    case TexelFormat::CI4:
                        texels[place / 2] |= uint8_t(colour.r >> 4 << (x % 2 ? 0 : 4));
                        break;
                    case TexelFormat::I8:
                    case TexelFormat::CI8:
                        texels[place] = colour.r;
                        break;
                    case TexelFormat::RGB565:
                    case TexelFormat::RGB5A3:
                        std::memcpy(texels + place * 2, &word, 2);
                        break;
                    case TexelFormat::RGBA8:
                        std::memcpy(texels + place * 4, &colour, 4);
                        break;
                    case TexelFormat::Compressed: {
                        // Blocks in a row go from red to blue; in every other one the last choice is clear.
                        uint8_t* block = texels + (y / 4 * (size / 4) + x / 4) * 8;
                        const uint8_t colours[2][4] = {{0xf8, 0, 0, 0x1f}, {0, 0x1f, 0xf8, 0}};
                        std::copy_n(colours[x / 4 % 2], 4, block);
                        block[4 + y % 4] |= uint8_t(x % 4 << (6 - x % 4 * 2));
                        break;
                    }
                }
            }
        }
        texels += GetTexelBytes(format, size, size);
    }
    texture.m_xBinding = {.m_pxTexels = texture.m_aiTexels.data(),
                          .m_pxPalette = texture.m_aiPalette.data(),
                          .m_iWidth = Size,
                          .m_iHeight = Size,
                          .m_eFormat = format,
                          .m_ePaletteFormat = paletteFormat,
                          .m_iLevels = uint8_t(levels)};
    return texture;
}

static void BindTexture(PipeState& state, const TextureBinding& texture) {
    state.m_xConstants.m_axTextures[0] = texture;
    state.m_xKey.m_iCoordinates = 1;
    state.m_xKey.m_axStages[0] = {.m_iTexture = 0,
                                  .m_iCoordinate = 0,
                                  .m_iChannel = 0,
                                  .m_xColour = {.d = ColourInput::Texture},
                                  .m_xAlpha = {.d = AlphaInput::Texture}};
}

static void SetBlend(PipeState& state, BlendFactor source, BlendFactor destination) {
    state.m_xKey.m_eBlend = BlendKind::Blend;
    state.m_xKey.m_eSource = source;
    state.m_xKey.m_eDestination = destination;
}

TEST(Graphics, ReadsEveryTexelFormat) {
    std::vector<SheetCell> cells;
    auto add = [&](const char* name, const TestTexture& texture, auto change) {
        cells.push_back({name, [=](const Rectangle& area) {
                             PipeState state = MakeFlatState(area);
                             BindTexture(state, texture.m_xBinding);
                             state.m_xConstants.m_axTextures[0].m_pxTexels = texture.m_aiTexels.data();
                             state.m_xConstants.m_axTextures[0].m_pxPalette = texture.m_aiPalette.data();
                             SetBlend(state, BlendFactor::SourceAlpha, BlendFactor::OneMinusSourceAlpha);
                             auto quad = MakeQuad({White, White, White, White});
                             change(state.m_xConstants.m_axTextures[0], quad);
                             DrawQuad(state, quad);
                             TexelsChange(texture.m_aiTexels);
                         }});
    };
    auto nearest = [](TextureBinding& texture, auto&) { texture.m_eFilter = Filter::Nearest; };
    add("I4", MakeTexture(TexelFormat::I4), nearest);
    add("I8", MakeTexture(TexelFormat::I8), nearest);
    add("CI4, RGB565", MakeTexture(TexelFormat::CI4), nearest);
    add("CI4, RGB5A3", MakeTexture(TexelFormat::CI4, TexelFormat::RGB5A3), nearest);
    add("CI8, RGB565", MakeTexture(TexelFormat::CI8), nearest);
    add("CI8, RGB5A3", MakeTexture(TexelFormat::CI8, TexelFormat::RGB5A3), nearest);
    add("RGB565", MakeTexture(TexelFormat::RGB565), nearest);
    add("RGB5A3", MakeTexture(TexelFormat::RGB5A3), nearest);
    add("RGBA8", MakeTexture(TexelFormat::RGBA8), nearest);
    add("Compressed", MakeTexture(TexelFormat::Compressed), nearest);

    auto enlarge = [](float factor, bool repeat, Filter filter) {
        return [=](TextureBinding& texture, auto& quad) {
            texture.m_bRepeatS = texture.m_bRepeatT = repeat;
            texture.m_eFilter = filter;
            for (TestVertex& vertex : quad) {
                for (float& coordinate : vertex.m_afTexCoord) coordinate = (coordinate - 0.5f) * factor + 0.5f;
            }
        };
    };
    add("linear, repeated", MakeTexture(TexelFormat::RGBA8), enlarge(2, true, Filter::Linear));
    add("linear, clamped", MakeTexture(TexelFormat::RGBA8), enlarge(2, false, Filter::Linear));
    add("nearest, repeated", MakeTexture(TexelFormat::RGBA8), enlarge(2, true, Filter::Nearest));
    add("nearest, clamped", MakeTexture(TexelFormat::RGBA8), enlarge(2, false, Filter::Nearest));
    add("smaller levels", MakeTexture(TexelFormat::RGBA8, {}, 4), enlarge(16, true, Filter::Linear));
    add("mixed levels", MakeTexture(TexelFormat::RGBA8, {}, 4), [=](TextureBinding& texture, auto& quad) {
        enlarge(11, true, Filter::Linear)(texture, quad);
        texture.m_eBetweenLevels = Filter::Linear;
    });
    ExpectSheet("pipe-texels", cells, 8);
}

// ---- Blending

TEST(Graphics, BlendsInEveryMode) {
    std::vector<SheetCell> cells;
    auto add = [&](const char* name, auto change) {
        cells.push_back({name, [=](const Rectangle& area) {
                             PipeState state = MakeFlatState(area);
                             DrawQuad(state, MakeQuad({Red, Colour{200, 200, 200, 0}, Blue, Colour{0, 90, 0, 0}}));
                             change(state);
                             DrawQuad(state, MakeQuad({White, Colour{255, 128, 0, 255}, Colour{0, 200, 255, 0},
                                                       Colour{128, 128, 128, 0}},
                                                      0.75f));
                         }});
    };
    using enum BlendFactor;
    const struct {
        const char* m_sName;
        BlendFactor m_eSource, m_eDestination;
    } modes[] = {
        {"alpha", SourceAlpha, OneMinusSourceAlpha},
        {"add", SourceAlpha, One},
        {"multiply", DestinationColour, SourceColour},
        {"opaque", One, Zero},
        {"destination alpha", DestinationAlpha, OneMinusDestinationAlpha},
        {"add by destination alpha", DestinationAlpha, One},
        {"add whole", One, One},
        {"keep", Zero, One},
        {"one, source alpha", One, SourceAlpha},
        {"inverse colours", OneMinusDestinationColour, OneMinusSourceColour},
    };
    for (const auto& mode : modes) {
        add(mode.m_sName, [=](PipeState& state) { SetBlend(state, mode.m_eSource, mode.m_eDestination); });
    }
    add("subtract", [](PipeState& state) { state.m_xKey.m_eBlend = BlendKind::Subtract; });
    add("logic and", [](PipeState& state) { state.m_xKey.m_eBlend = BlendKind::LogicAnd; });
    add("red and alpha only", [](PipeState& state) { state.m_xKey.m_bWriteGreen = state.m_xKey.m_bWriteBlue = false; });
    add("no destination alpha", [](PipeState& state) {
        SetBlend(state, DestinationAlpha, OneMinusDestinationAlpha);
        state.m_xKey.m_bFrameHasAlpha = false;
    });
    add("fog", [](PipeState& state) {
        state.m_xKey.m_bFog = true;
        state.m_xConstants.m_fFogEnd = 2;  // half of it at the nearest depth
        state.m_xConstants.m_xFogColour = {255, 0, 255, 255};
    });
    ExpectSheet("pipe-blending", cells, 5);
}

// ---- Comparisons

// Each cell shows three bars before a blue ground. In the upper row they are nearer, as near and farther, in the lower
// one their alpha is less than the reference, equal and greater.
TEST(Graphics, ComparesDepthAndAlpha) {
    std::vector<SheetCell> cells;
    for (int i = 0; i < 16; ++i) {
        cells.push_back(
            {"", [=](const Rectangle& area) {
                 PipeState state = MakeFlatState(area);
                 DrawQuad(state, MakeQuad({Blue, Blue, Blue, Blue}, 1, 0.5f));
                 state.m_xConstants.m_iAlphaReference = 128;
                 if (i >= 8) state.m_xKey.m_eAlphaCompare = Compare(i - 8);
                 for (int bar = 0; bar < 3; ++bar) {
                     state.m_xKey.m_eDepthCompare = i < 8 ? Compare(i) : Compare::Always;
                     Colour colour{255, uint8_t(100 * bar), 0, uint8_t(127 + bar)};
                     auto quad = MakeQuad({colour, colour, colour, colour}, 0.2f, 0.25f + 0.25f * float(bar));
                     for (TestVertex& vertex : quad) vertex.m_afPosition[0] += 0.6f * float(bar - 1);
                     DrawQuad(state, quad);
                 }
             }});
    }
    ExpectSheet("pipe-comparisons", cells, 8);
}

// ---- Combiner

TEST(Graphics, CombinesByFormula) {
    using Colours = Combination<ColourInput>;
    using Alphas = Combination<AlphaInput>;
    constexpr Colours Raster{.d = ColourInput::Raster}, Texture{.d = ColourInput::Texture};
    const std::vector<std::pair<const char*, std::vector<Colours>>> formulas = {
        {"V", {Raster}},
        {"T", {Texture}},
        {"2 T V", {{.b = ColourInput::Texture, .c = ColourInput::Raster, .m_iScaleShift = 1}}},
        {"2 V", {{.d = ColourInput::Raster, .m_iScaleShift = 1}}},
        {"V / 2", {{.d = ColourInput::Raster, .m_iScaleShift = 3}}},
        {"V - half", {{.d = ColourInput::Raster, .m_iBias = -1}}},
        {"R0", {{.d = ColourInput::Register0}}},
        {"P + V", {Texture, {.a = ColourInput::Raster, .d = ColourInput::Previous}}},
        {"P - k T",
         {Raster,
          {.b = ColourInput::Texture,
           .c = ColourInput::Constant,
           .d = ColourInput::Previous,
           .m_eOperation = CombinerOperation::Subtract}}},
        {"mix (P, T, k)",
         {Raster, {.a = ColourInput::Previous, .b = ColourInput::Texture, .c = ColourInput::Constant}}},
        {"mix (P, T, P alpha)",
         {Raster, {.a = ColourInput::Previous, .b = ColourInput::Texture, .c = ColourInput::PreviousAlpha}}},
        {"P where P > R2",
         {Texture,
          {.a = ColourInput::Previous,
           .b = ColourInput::Register2,
           .c = ColourInput::Previous,
           .m_eOperation = CombinerOperation::IfGreater}}},
        {"P where V red > R0 red",
         {Texture,
          {.a = ColourInput::Raster,
           .b = ColourInput::Register0,
           .c = ColourInput::Previous,
           .m_eOperation = CombinerOperation::IfRedGreater}}},
        {"one where T = R1",
         {{.a = ColourInput::Texture,
           .b = ColourInput::Register1,
           .c = ColourInput::One,
           .m_eOperation = CombinerOperation::IfEqual}}},
    };
    TestTexture texture = MakeTexture(TexelFormat::RGBA8);
    std::vector<SheetCell> cells;
    for (const auto& [name, stages] : formulas) {
        cells.push_back(
            {name, [&](const Rectangle& area) {
                 PipeState state = MakeFlatState(area);
                 BindTexture(state, texture.m_xBinding);
                 state.m_xConstants.m_axTextures[0].m_eFilter = Filter::Nearest;
                 state.m_xKey.m_iStages = uint8_t(stages.size());
                 state.m_xConstants.m_aiRegisters = {{{100, 200, 50, 255}, {255, 220, 40, 0}, {127, 127, 127, 127}}};
                 for (size_t i = 0; i < stages.size(); ++i) {
                     CombinerStage& stage = state.m_xKey.m_axStages[i];
                     stage = state.m_xKey.m_axStages[0];
                     stage.m_xColour = stages[i];
                     stage.m_xAlpha = Alphas{.d = AlphaInput::Raster};
                     state.m_xConstants.m_axStageConstants[i] = {64, 128, 255, 255};
                 }
                 DrawQuad(state, MakeQuad({Red, Green, Colour{0, 0, 255, 0}, Grey}));
             }});
    }
    ExpectSheet("pipe-combiner", cells, 7);
    TexelsChange(texture.m_aiTexels);
}

// ---- A cube

static Matrix4x4 Perspective(float nearPlane, float farPlane) {
    float depth = farPlane - nearPlane;
    return {{{2, 0, 0, 0}, {0, 2, 0, 0}, {0, 0, -nearPlane / depth, -farPlane * nearPlane / depth}, {0, 0, -1, 0}}};
}

// Every face is seen from outside, its corners going clockwise.
static std::vector<TestVertex> MakeCube(int tiles) {
    std::vector<TestVertex> vertices;
    for (int face = 0; face < 6; ++face) {
        int axis = face / 2;
        float side = face % 2 ? 1 : -1;
        for (int tile = 0; tile < tiles * tiles; ++tile) {
            for (auto [u, v] : {std::pair{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
                float s = float(tile % tiles + u) / float(tiles), t = float(tile / tiles + v) / float(tiles);
                TestVertex vertex{{}, {}, White, {s, 1 - t}};
                vertex.m_afPosition[axis] = vertex.m_afNormal[axis] = side;
                vertex.m_afPosition[(axis + 1) % 3] = (2 * s - 1) * side;
                vertex.m_afPosition[(axis + 2) % 3] = 2 * t - 1;
                vertices.push_back(vertex);
            }
        }
    }
    return vertices;
}

static PipeState MakeCubeState(const Rectangle& area, float distance) {
    PipeState state = MakeFlatState(area);
    state.m_xKey.m_eCull = Cull::Back;
    constexpr float C = 0.8f, S = 0.6f;
    state.m_xConstants.m_axPositionMatrices[0] = {
        {{C, 0, S, 0}, {-S * S, C, S * C, 0}, {-S * C, -S, C * C, -distance}}};
    state.m_xConstants.m_axNormalMatrices[0] = {{{C, 0, S}, {-S * S, C, S * C}, {-S * C, -S, C * C}}};
    state.m_xConstants.m_xProjection = Perspective(1, 20);
    state.m_xConstants.m_axAmbient[0] = {50, 50, 70, 255};
    return state;
}

TEST(Graphics, LightsACube) {
    TestTexture texture = MakeTexture(TexelFormat::RGBA8);
    std::vector<TestVertex> cube = MakeCube(8);
    auto cell = [&](const char* name, float distance, auto change) {
        return SheetCell{name, [=, &texture, &cube](const Rectangle& area) {
                             PipeState state = MakeCubeState(area, distance);
                             state.m_xKey.m_axColourChannels[0] = {.m_bLit = true,
                                                                   .m_eDiffuse = Diffuse::Clamped,
                                                                   .m_eAttenuation = Attenuation::Spot,
                                                                   .m_iLights = 1};
                             change(state);
                             std::vector<TestVertex> vertices = cube;
                             if (state.m_xKey.m_axColourChannels[0].m_eAttenuation == Attenuation::Specular) {
                                 for (TestVertex& vertex : vertices)
                                     std::copy_n(vertex.m_afPosition, 3, vertex.m_afNormal);
                             }
                             Draw(state, Primitive::Quads, TestLayout, vertices.data(), int(vertices.size()));
                         }};
    };
    auto shineFrom = [](float x, float y, float z) {
        return Light{.m_xColour = {255, 240, 200, 255}, .m_afPosition = {x, y, z}};
    };
    auto addTexture = [&](PipeState& state) {
        BindTexture(state, texture.m_xBinding);
        state.m_xKey.m_axStages[0].m_xColour = {.b = ColourInput::Texture, .c = ColourInput::Raster};
        state.m_xConstants.m_axLights[0] = Light{.m_xColour = White, .m_afPosition = {-1e6f, 2e6f, 1e6f}};
    };
    std::vector<SheetCell> cells = {
        cell("from far away", 5,
             [=](PipeState& state) { state.m_xConstants.m_axLights[0] = shineFrom(-1e6f, 2e6f, 1e6f); }),
        cell("a lamp", 5,
             [=](PipeState& state) {
                 state.m_xConstants.m_axLights[0] = shineFrom(-1, 1, -2);
                 state.m_xConstants.m_axLights[0].m_afDistance = {0, 1, 0};
             }),
        cell("a spot", 5,
             [=](PipeState& state) {
                 Light light = shineFrom(0, 0, 0);
                 constexpr float Edge = 0.98f;
                 light.m_afDirection = {0, 0, -1};
                 light.m_afAngle = {-Edge / (1 - Edge), 1 / (1 - Edge), 0};
                 state.m_xConstants.m_axLights[0] = light;
             }),
        cell("a highlight, as if it were round", 5,
             [=](PipeState& state) {
                 state.m_xKey.m_axColourChannels[0].m_eDiffuse = Diffuse::None;
                 state.m_xKey.m_axColourChannels[0].m_eAttenuation = Attenuation::Specular;
                 Light light = shineFrom(0, 0, 0);
                 light.m_afDirection = {0.6f, 0, -0.8f};
                 light.m_afAngle = {0, 0, 1};
                 light.m_afDistance = {8, 0, -7};
                 state.m_xConstants.m_axLights[0] = light;
             }),
        cell("textured", 5, addTexture),
        cell("in fog", 5,
             [=](PipeState& state) {
                 addTexture(state);
                 state.m_xKey.m_bFog = true;
                 state.m_xConstants.m_fFogStart = 3;
                 state.m_xConstants.m_fFogEnd = 6;
                 state.m_xConstants.m_fFogFar = 20;
                 state.m_xConstants.m_xFogColour = {30, 30, 40, 255};
             }),
        cell("cut by the near plane", 2.3f,
             [=](PipeState& state) {
                 addTexture(state);
                 state.m_xKey.m_eCull = Cull::None;
             }),
        cell("its environment", 5,
             [=](PipeState& state) {
                 addTexture(state);
                 state.m_xKey.m_axCoordinates[0] = {CoordinateSource::Position, true, true, true};
                 state.m_xConstants.m_axTextureMatrices[0] = {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}};
                 state.m_xConstants.m_axPostMatrices[0] = {{{0.5f, 0, 0, 0.5f}, {0, -0.5f, 0, 0.5f}, {0, 0, 0, 1}}};
             }),
    };
    ExpectSheet("pipe-cube", cells, 4, 128);
    TexelsChange(texture.m_aiTexels);
}

// ---- Lines, clipping, copies

TEST(Graphics, DrawsLinesAndPoints) {
    std::vector<TestVertex> star;
    for (int i = 0; i < 24; ++i) {
        float angle = float(i) * 0.2618f, radius = i % 2 ? 0.9f : 0.4f;
        star.push_back({{std::cos(angle) * radius, std::sin(angle) * radius, 0}, {}, i % 3 ? White : Red, {}});
    }
    std::vector<SheetCell> cells;
    for (Primitive primitive : {Primitive::Points, Primitive::Lines, Primitive::LineStrip, Primitive::Triangles,
                                Primitive::TriangleStrip, Primitive::TriangleFan, Primitive::Quads}) {
        cells.push_back({"", [=](const Rectangle& area) {
                             Draw(MakeFlatState(area), primitive, TestLayout, star.data(), int(star.size()));
                         }});
    }
    ExpectSheet("pipe-primitives", cells, 7);
}

// Corners in pixels from the left top, as menus and texts are drawn.
static PipeState MakePixelState(int width, int height) {
    PipeState state = MakeFlatState({0, 0, width, height});
    state.m_xConstants.m_xProjection = {
        {{2 / float(width), 0, 0, -1}, {0, -2 / float(height), 0, 1}, {0, 0, 1, -1}, {0, 0, 0, 1}}};
    return state;
}

static std::vector<Colour> CopyFrame(int width, int height, const std::optional<ClearValues>& clear = {}) {
    std::vector<Colour> picture(size_t(width * height));
    CopyToPicture({0, 0, width, height}, picture, clear);
    return picture;
}

TEST(Graphics, PaintsPixelForPixelWhatFits) {
    TestTexture texture = MakeTexture(TexelFormat::RGBA8);
    PipeState state = MakePixelState(40, 30);
    BindTexture(state, texture.m_xBinding);
    CopyFrame(40, 30, ClearValues{Black});
    auto quad = MakeQuad({White, White, White, White});
    const float corners[4][2] = {{5, 7}, {21, 7}, {21, 23}, {5, 23}};
    for (size_t i = 0; i < 4; ++i) std::copy_n(corners[i], 2, quad[i].m_afPosition);
    DrawQuad(state, quad);
    std::vector<Colour> picture = CopyFrame(40, 30);
    for (int y = 0; y < 30; ++y) {
        for (int x = 0; x < 40; ++x) {
            bool inside = x >= 5 && x < 21 && y >= 7 && y < 23;
            ASSERT_EQ(picture[size_t(y * 40 + x)], inside ? PaintTexel(x - 5, y - 7, 16) : Black) << x << ", " << y;
        }
    }
    TexelsChange(texture.m_aiTexels);
}

// Each of four draws sees texel, palette and vertices as they were when it was called.
TEST(Graphics, TakesEverythingAsItIsAtTheCall) {
    uint8_t texel = 0x10;
    std::array<uint16_t, 16> palette{0, 0xf800, 0x07e0};
    PipeState state = MakePixelState(4, 1);
    BindTexture(state, {.m_pxTexels = &texel,
                        .m_pxPalette = palette.data(),
                        .m_iWidth = 1,
                        .m_iHeight = 1,
                        .m_eFormat = TexelFormat::CI4,
                        .m_ePaletteFormat = TexelFormat::RGB565});
    std::array<TestVertex, 4> quad = MakeQuad({White, White, White, White});
    auto drawPixel = [&](int x) {
        const float corners[4][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
        for (size_t i = 0; i < 4; ++i) {
            quad[i].m_afPosition[0] = corners[i][0] + float(x);
            quad[i].m_afPosition[1] = corners[i][1];
        }
        DrawQuad(state, quad);
    };
    CopyFrame(4, 1, ClearValues{Black});
    drawPixel(0);
    texel = 0x20;
    TexelsChange({&texel, 1});
    drawPixel(1);
    palette[2] = 0x001f;
    drawPixel(2);
    palette[2] = 0x07e0;
    drawPixel(3);
    texel = 0;
    EXPECT_EQ(CopyFrame(4, 1), (std::vector<Colour>{Red, Green, Blue, Green}));
    TexelsChange({&texel, 1});
}

// Triangles around points of an uneven grid: each pixel is painted by one of them, whatever the shared corners are.
TEST(Graphics, NeighboursLeaveNeitherGapNorOverlap) {
    constexpr int Size = 200, Steps = 12;
    PipeState state = MakePixelState(Size, Size);
    SetBlend(state, BlendFactor::One, BlendFactor::One);
    state.m_xKey.m_eDepthCompare = Compare::Always;
    CopyFrame(Size, Size, ClearValues{Black});
    auto makeCorner = [](int x, int y) {
        bool atEdge = x == 0 || y == 0 || x == Steps || y == Steps;
        float shift = atEdge ? 0 : 0.37f * float((x * 7 + y * 5) % 11 - 5);
        TestVertex vertex{};
        vertex.m_afPosition[0] = float(x * Size) / Steps + shift;
        vertex.m_afPosition[1] = float(y * Size) / Steps - shift * 1.3f;
        vertex.m_xColour = {50, 50, 50, 0};
        return vertex;
    };
    std::vector<TestVertex> quads;
    for (int y = 0; y < Steps; ++y) {
        for (int x = 0; x < Steps; ++x) {
            for (auto [right, down] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}})
                quads.push_back(makeCorner(x + right, y + down));
        }
    }
    Draw(state, Primitive::Quads, TestLayout, quads.data(), int(quads.size()));
    for (const Colour& pixel : CopyFrame(Size, Size)) ASSERT_EQ(pixel.r, 50);
}

TEST(Graphics, CopiesToTexturesAndClears) {
    PipeState state = MakePixelState(4, 2);
    Colour colour{0x12, 0x34, 0x56, 0x78};
    CopyFrame(4, 2, ClearValues{Black});
    auto quad = MakeQuad({colour, colour, colour, colour}, 4, 0.5f);
    DrawQuad(state, quad);
    const struct {
        CopyFormat m_eFormat;
        std::vector<uint8_t> m_aiTexel;  // the last one of three in a row, of one row
    } cases[] = {
        {CopyFormat::RGBA8, {0x12, 0x34, 0x56, 0x78}},
        {CopyFormat::RGB5A3, {0x35, 0x31}},
        {CopyFormat::RGB565, {0xaa, 0x11}},
        {CopyFormat::Red4, {0x10}},
        {CopyFormat::Red8, {0x12}},
        {CopyFormat::Alpha8, {0x78}},
    };
    for (const auto& c : cases) {
        std::vector<uint8_t> texels(c.m_eFormat == CopyFormat::Red4 ? 2 : 3 * c.m_aiTexel.size());
        CopyToTexture({1, 0, 3, 1}, c.m_eFormat, texels);
        std::vector<uint8_t> last(texels.end() - ptrdiff_t(c.m_aiTexel.size()), texels.end());
        EXPECT_EQ(last, c.m_aiTexel) << "format " << int(c.m_eFormat);
    }

    // Only what is cleared changes, and only where the source lies, part of which is outside the frame here.
    std::vector<uint8_t> texels(3 * 4);
    CopyToTexture({-2, 0, 3, 1}, CopyFormat::RGBA8, texels, ClearValues{.m_xColour = White, .m_bGreen = false});
    std::vector<Colour> picture = CopyFrame(2, 1);
    EXPECT_EQ(picture[0], (Colour{255, 0x34, 255, 255}));
    EXPECT_EQ(picture[1], colour);
}

TEST(Graphics, PaintsTheSameOnAnyNumberOfCores) {
    constexpr int Width = 300, Height = 200;
    TestTexture texture = MakeTexture(TexelFormat::RGBA8);
    std::vector<TestVertex> cube = MakeCube(3);
    auto paint = [&](int cores) {
        LimitCores(cores);
        CopyFrame(Width, Height, ClearValues{Black});
        for (int i = 0; i < 20; ++i) {
            PipeState state = MakeCubeState({0, 0, Width, Height}, 3 + float(i) * 0.2f);
            BindTexture(state, texture.m_xBinding);
            SetBlend(state, BlendFactor::SourceAlpha, BlendFactor::OneMinusSourceAlpha);
            state.m_xKey.m_eDepthCompare = Compare::Always;
            Draw(state, Primitive::Quads, TestLayout, cube.data(), int(cube.size()));
        }
        return CopyFrame(Width, Height);
    };
    std::vector<Colour> alone = paint(1);
    EXPECT_TRUE(alone == paint(AllCores));
    TexelsChange(texture.m_aiTexels);
}

TEST(Graphics, SmoothsSlantingEdgesOnly) {
    constexpr int Size = 40;
    auto smooth = [](int slope) {
        std::vector<Colour> picture(size_t(Size * Size), Black), smoothed;
        for (int i = 0; i < Size * Size; ++i) {
            if (i % Size > 10 + i / Size / slope) picture[size_t(i)] = White;
        }
        smoothed = picture;
        SmoothEdges(picture, smoothed, Size, Size);
        return std::pair{picture, smoothed};
    };
    auto [upright, same] = smooth(Size);
    EXPECT_EQ(same, upright);
    auto [steps, slope] = smooth(5);
    std::set<int> greys;
    for (int i = 0; i < Size * Size; ++i) {
        if (slope[size_t(i)] == steps[size_t(i)]) continue;
        greys.insert(slope[size_t(i)].g);
        EXPECT_NEAR(i % Size, 10.5 + i / Size / 5, 1.0) << "only beside the edge";
    }
    EXPECT_GE(greys.size(), 3u);
}
