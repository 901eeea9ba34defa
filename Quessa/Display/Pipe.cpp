/*
 * Works out the state of the next draw from the stages, colour channels and render states, with
 * one shared qdPipe behind it all. qdPreparePipe builds a fresh key on each call: first the stages
 * of the draw, then those that act on everything, then textures and render states. The constants
 * beside the key are not cleared, so fog and registers set between draws last until they are set
 * again. The reference it returns is to the shared state, which the next call writes over.
 */
#include "Quessa/Display/Pipe.h"

#include <tuple>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/RenderState.h"

using Console::AlphaInput, Console::ColourInput, Console::CombinerStage, Console::Compare, Console::PipeKey;

static qdPipe s_xPipe;

qdPipe& qdGetPipe() {
    return s_xPipe;
}

void qdResetPipe() {
    s_xPipe.m_axStages = {};
    qdResetRenderStates();
    qdResetCamera();
    qdSetFogRange(8000, 10000);
    qdSetFogColour({0, 0, 0});
    // 127 is full, so qaFinishStages adds no stage for it.
    qdSetGlobalAlpha(127);
}

// ---- Combiner

// A product of two colours, doubled since 127 is full intensity.
template <class Input>
static constexpr Console::Combination<Input> Multiply(Input a, Input b) {
    // A shift of 1 is a factor of two: a texture part of 200 times a vertex part of 127 is about
    // 100 out of 255, and doubled it is 199 again.
    return {.b = a, .c = b, .m_iScaleShift = 1};
}
template <class Input>
static constexpr Console::Combination<Input> Double(Input input) {
    return {.d = input, .m_iScaleShift = 1};
}

// The first stage gives texture and vertex colour, each further one darkens that by its texture. Colours that meet no
// texture stay as they are.
static qdColourCombination CombineColour(int stage, bool textured) {
    // A later stage without a texture hands on what came before it, so a gap between textured
    // stages changes nothing.
    if (!textured) return {.d = stage > 0 ? ColourInput::Previous : ColourInput::Raster};
    if (stage > 0) return Multiply(ColourInput::Previous, ColourInput::Texture);
    // With modulation off the vertex colour is left out, yet CombineAlpha still takes the vertex
    // alpha.
    if (!qdGetRenderState(QRENDERSTATE_TEXTUREMODULATE)) return {.d = ColourInput::Texture};
    return Multiply(ColourInput::Texture, ColourInput::Raster);
}
static qdAlphaCombination CombineAlpha(int stage, bool textured) {
    // Textures of further stages have no say in alpha unless the stage brings its own combination.
    if (stage > 0) return {.d = AlphaInput::Previous};
    return textured ? Multiply(AlphaInput::Texture, AlphaInput::Raster) : Double(AlphaInput::Raster);
}

static void AddStages(PipeKey& key, const qdColourChannels& channels) {
    int count = s_xPipe.m_iStages;
    for (int i = 0; i < qdStageCount; ++i) {
        const qdStage& stage = s_xPipe.m_axStages[size_t(i)];
        // This finds the last such stage rather than counting them: textures on stages 0 and 2
        // give a count of 3, so stage 1 is drawn as well.
        if (stage.m_bEnabled && stage.m_pxTexture) count = std::max(count, i + 1);
    }
    for (int i = 0; i < count; ++i) {
        const qdStage& stage = s_xPipe.m_axStages[size_t(i)];
        bool textured = stage.m_pxTexture;
        // A stage uses the texture and the coordinate of its own number, which lets AddTextures
        // fill everything by one index. -1 stands for none.
        key.m_axStages[size_t(i)] = {.m_iTexture = int8_t(textured ? i : -1),
                                     .m_iCoordinate = int8_t(textured ? i : -1),
                                     .m_iChannel = stage.m_iChannel.value_or(int8_t(channels.m_iLit)),
                                     .m_xColour = stage.m_xColour.value_or(CombineColour(i, textured)),
                                     .m_xAlpha = stage.m_xAlpha.value_or(CombineAlpha(i, textured))};
    }
    // The stages that qaFinishStages appends take no coordinates, so only m_iStages grows after
    // this.
    key.m_iStages = key.m_iCoordinates = uint8_t(count);
}

// 0 writes nothing, 1 everything, 0x0e the three colours and 0x10 alpha alone; these need no extra
// stage. 0x1e gets one too, but its limits are all 0, so it changes nothing.
static bool IsMaskOfSingleColours(int write) {
    return write != 0 && write != 1 && write != 0x0e && write != 0x10;
}

// What acts on everything that is drawn comes after the stages of the draw itself.
static void qaFinishStages(PipeKey& key, const qdColourChannels& channels) {
    // AddStages has to come first, as the stages here read Previous. Up to three are added, for
    // which the key needs room beyond qdStageCount. This product is not doubled as in Multiply,
    // because the register holds what qdFullAlpha gave.
    if (s_xPipe.m_iGlobalAlpha != 127) {
        key.m_axStages[key.m_iStages++] = {.m_xAlpha = {.b = AlphaInput::Previous, .c = AlphaInput::Register1}};
    }
    // This reads the second channel, so whoever sets m_bSpecular must also ask for two in
    // m_iCount. It comes before the mask: added later, it would bring back colours that the mask
    // had taken out.
    if (channels.m_bSpecular) {
        key.m_axStages[key.m_iStages++] = {.m_iChannel = 1,
                                           .m_xColour = {.a = ColourInput::Raster, .d = ColourInput::Previous}};
    }
    // The frame takes all colours or none: single ones that are left out turn black.
    if (int write = qdGetRenderState(QRENDERSTATE_COLOURWRITE); IsMaskOfSingleColours(write)) {
        // A part passes only where it is greater than its limit. Nothing is greater than 255, so
        // that part turns 0, while a limit of 0 lets everything through. A mask of 6 gives 0, 0,
        // 255 and takes out blue.
        auto limit = [&](int channel) { return int16_t(write & channel ? 0 : 255); };
        // Register 2 is overwritten here and keeps the limits after the draw, so a stage that
        // reads it does not go together with such a mask.
        s_xPipe.m_xState.m_xConstants.m_aiRegisters[2] = {limit(2), limit(4), limit(8), 0};
        key.m_axStages[key.m_iStages++] = {.m_xColour = {.a = ColourInput::Previous,
                                                         .b = ColourInput::Register2,
                                                         .c = ColourInput::Previous,
                                                         .m_eOperation = Console::CombinerOperation::IfGreater}};
    }
}

// ---- Textures

static bool Scrolls(const qdStage& stage) {
    // Generation, binding and matrix all ask this one question, so that the matrix, the repeating
    // and the offset are switched on together.
    return stage.m_eGeneration == qdTexCoordGen::Plain && stage.m_pxTexture &&
           (stage.m_pxTexture->m_fScrollU != 0 || stage.m_pxTexture->m_fScrollV != 0);
}

static Console::CoordinateGeneration GetGeneration(const qdStage& stage, Console::CoordinateSource own) {
    using Console::CoordinateSource;
    switch (stage.m_eGeneration) {
        case qdTexCoordGen::Position:
            return {CoordinateSource::Position, true};
        case qdTexCoordGen::Normal:
            return {CoordinateSource::Normal, true};
        case qdTexCoordGen::PositionNormalised:
            return {CoordinateSource::Position, true, true, true};
        case qdTexCoordGen::NormalNormalised:
            return {CoordinateSource::Normal, true, true, true};
        case qdTexCoordGen::Matrix:
            return {own, true};
        case qdTexCoordGen::MatrixNormalised:
            return {own, true, true, true};
        case qdTexCoordGen::Colour:
            return {CoordinateSource::RasterRedGreen};
        default:
            // A plain stage uses a matrix only while its texture scrolls; at rest its m_xMatrix
            // has no effect.
            return {own, Scrolls(stage)};
    }
}

static Console::TexelFormat GetFormat(qdTextureFormat format) {
    using Console::TexelFormat;
    switch (format) {
        case qdTextureFormat::RGBA8:
            return TexelFormat::RGBA8;
        case qdTextureFormat::RGB5A3:
            return TexelFormat::RGB5A3;
        case qdTextureFormat::RGB565:
            return TexelFormat::RGB565;
        case qdTextureFormat::CI8_RGB565:
        case qdTextureFormat::CI8_RGB5A3:
            return TexelFormat::CI8;
        case qdTextureFormat::CI4_RGB565:
        case qdTextureFormat::CI4_RGB5A3:
            return TexelFormat::CI4;
        case qdTextureFormat::Compressed:
            return TexelFormat::Compressed;
        case qdTextureFormat::I4:
            return TexelFormat::I4;
        case qdTextureFormat::I8:
        case qdTextureFormat::I8Alpha:
            break;
    }
    return TexelFormat::I8;
}

// No texels are copied. The binding points into the texture and perhaps into the stage's palette,
// so both must stay in place until the draw has read them.
static Console::TextureBinding qdUploadTextureObject(const qdStage& stage, bool repeatS, bool repeatT) {
    const qdTexture& texture = *stage.m_pxTexture;
    const qdTextureFormat palette = stage.m_aiPalette.empty() ? texture.m_eFormat : stage.m_ePaletteFormat;
    // Below 3 a single level is used. 1 and 3 take the nearest texel, the others blend texels, and
    // only 5 blends between levels: 4 uses all levels with blended texels, but the nearest level.
    int filter = stage.m_bNearest ? 1 : qdGetRenderState(QRENDERSTATE_TEXTUREFILTER);
    return {.m_pxTexels = texture.m_aiTexels.data() + texture.m_iFrame * texture.m_iFrameBytes,
            .m_pxPalette = stage.m_aiPalette.empty() ? texture.m_aiPalette.data() : stage.m_aiPalette.data(),
            .m_iWidth = int16_t(texture.m_iWidth),
            .m_iHeight = int16_t(texture.m_iHeight),
            .m_eFormat = GetFormat(texture.m_eFormat),
            .m_ePaletteFormat = qdHasRGB565(palette) ? Console::TexelFormat::RGB565 : Console::TexelFormat::RGB5A3,
            .m_iLevels = uint8_t(filter >= 3 ? texture.m_iLevels : 1),
            .m_bRepeatS = repeatS || Scrolls(stage),
            .m_bRepeatT = repeatT || Scrolls(stage),
            .m_eFilter = filter == 1 || filter == 3 ? Console::Filter::Nearest : Console::Filter::Linear,
            .m_eBetweenLevels = filter == 5 ? Console::Filter::Linear : Console::Filter::Nearest};
}

static Console::Matrix3x4 GetTextureMatrix(const qdStage& stage, const Console::PipeConstants& constants) {
    Console::Matrix3x4 matrix = stage.m_xMatrix;
    if (Scrolls(stage)) {
        // The offset takes the place of the stage's own matrix. It carries coordinates past the
        // edge, which is why the binding repeats a scrolling texture whatever the wrap says.
        matrix =
            qdMakePipeMatrix(qmMatrixSetTranslation({stage.m_pxTexture->m_fScrollU, stage.m_pxTexture->m_fScrollV, 0}));
    }
    for (size_t row = 0; stage.m_bMirror && row < 3; ++row) {
        // These are the constants of the current draw, so qdLoadCamera has to run before
        // AddTextures.
        const std::array<float, 3>& normal = constants.m_axNormalMatrices[0][row];
        matrix[row] = {normal[0], normal[1], normal[2], 0};
    }
    // The pipe divides by the third result. Only what goes on to a post matrix has a use for it.
    if (stage.m_eGeneration < qdTexCoordGen::PositionNormalised || stage.m_eGeneration == qdTexCoordGen::Matrix) {
        // With this row the third result is 1 whatever goes in, so the division changes nothing.
        // The test leans on the order of qdTexCoordGen: a kind put in before PositionNormalised
        // loses its third row.
        matrix[2] = {0, 0, 0, 1};
    }
    return matrix;
}

static void AddTextures(PipeKey& key, Console::PipeConstants& constants, bool secondCoordinates) {
    for (size_t i = 0; i < key.m_iCoordinates; ++i) {
        const qdStage& stage = s_xPipe.m_axStages[i];
        // The key names no texture for such a stage, so its constants may keep what an earlier
        // draw left there.
        if (!stage.m_pxTexture) continue;
        bool second = i > 0 && secondCoordinates;
        key.m_axCoordinates[i] =
            GetGeneration(stage, second ? Console::CoordinateSource::TexCoord1 : Console::CoordinateSource::TexCoord0);
        // Bit 1 repeats in S and bit 2 in T, so a stage that repeats only in T gives 2. The first
        // stage goes by the render state, and its own two flags are not read.
        int wrap = i == 0 ? qdGetRenderState(QRENDERSTATE_TEXTUREWRAP) : stage.m_bRepeatS | stage.m_bRepeatT << 1;
        constants.m_axTextures[i] = qdUploadTextureObject(stage, wrap & 1, wrap & 2);
        constants.m_axTextureMatrices[i] = GetTextureMatrix(stage, constants);
        constants.m_axPostMatrices[i] = stage.m_xPostMatrix;
    }
}

// ---- Render states

static Compare GetCompare(qdRenderState state) {
    static constexpr Compare Compares[] = {Compare::Never, Compare::Always,         Compare::LessOrEqual,
                                           Compare::Less,  Compare::GreaterOrEqual, Compare::Greater,
                                           Compare::Equal, Compare::NotEqual};
    // The mask keeps the index inside the eight entries: 2 gives LessOrEqual, and so does 10.
    return Compares[qdGetRenderState(state) & 7];
}

// A new key draws without blending.
static void qdApplyBlendMode(PipeKey& key) {
    using enum Console::BlendFactor;
    using enum Console::BlendKind;
    // In the order of qdBlendMode.
    static constexpr std::tuple<Console::BlendKind, Console::BlendFactor, Console::BlendFactor> Blends[] = {
        {Blend, SourceAlpha, OneMinusSourceAlpha},
        {Blend, SourceAlpha, One},
        {Blend, DestinationColour, SourceColour},
        {Subtract, SourceAlpha, One},
        {Blend, One, Zero},
        {Blend, DestinationAlpha, OneMinusDestinationAlpha},
        {Blend, DestinationAlpha, One},
        {Blend, One, One},
        {Subtract, One, One},
        {Blend, Zero, One},
        {Blend, One, SourceAlpha},
        {Blend, DestinationAlpha, One},
    };
    // A negative mode becomes a huge size_t, so the one comparison with the table's size catches
    // it as well, and the draw goes unblended.
    auto mode = size_t(qdGetRenderState(QRENDERSTATE_BLENDMODE));
    if (!qdGetRenderState(QRENDERSTATE_ALPHABLEND) || mode >= std::size(Blends)) return;
    std::tie(key.m_eBlend, key.m_eSource, key.m_eDestination) = Blends[mode];
}

static void qdApplyRenderState(PipeKey& key, Console::PipeConstants& constants) {
    static constexpr Console::Cull Culls[] = {Console::Cull::None, Console::Cull::Back, Console::Cull::Front};
    key.m_eCull = Culls[std::clamp(qdGetRenderState(QRENDERSTATE_CULLMODE), 0, 2)];
    key.m_eDepthCompare = GetCompare(QRENDERSTATE_ZFUNC);
    key.m_bDepthWrite = qdGetRenderState(QRENDERSTATE_ZWRITE);

    int reference;
    // This state carries two numbers: the comparison is returned, and the reference comes through
    // the pointer.
    qdGetRenderState(QRENDERSTATE_ALPHATEST, &reference);
    key.m_eAlphaCompare = GetCompare(QRENDERSTATE_ALPHATEST);
    constants.m_iAlphaReference = qdFullAlpha(reference);

    qdApplyBlendMode(key);
    key.m_bFrameHasAlpha = qdGetScreenSize().m_iColourBits > 16;
    int write = qdGetRenderState(QRENDERSTATE_COLOURWRITE);
    // One single colour is enough to switch on all three, since the stage from qaFinishStages has
    // blackened the others. A mask of 0x12 writes red and alpha, with green and blue as 0.
    key.m_bWriteRed = key.m_bWriteGreen = key.m_bWriteBlue = write != 0 && write != 0x10;
    key.m_bWriteAlpha = write == 1 || write & 0x10;
    key.m_bFog = qdGetRenderState(QRENDERSTATE_FOG);
}

void qdSetFogRange(float start, float end) {
    s_xPipe.m_xState.m_xConstants.m_fFogStart = start;
    s_xPipe.m_xState.m_xConstants.m_fFogEnd = end;
}
void qdSetFogColour(const qColour& colour) {
    s_xPipe.m_xState.m_xConstants.m_xFogColour = {colour.r, colour.g, colour.b, 255};
}

void qdSetGlobalAlpha(int alpha) {
    // The number decides whether a stage is added and the register what it multiplies by, so a
    // change to the member alone would leave the old alpha in force.
    s_xPipe.m_iGlobalAlpha = alpha;
    s_xPipe.m_xState.m_xConstants.m_aiRegisters[1] = {0, 0, 0, qdFullAlpha(alpha)};
}

// ---- A draw

const Console::PipeState& qdPreparePipe(bool secondCoordinates) {
    auto& [key, constants] = s_xPipe.m_xState;
    qdColourChannels channels;
    if (qdGetRenderState(QRENDERSTATE_LIGHTING)) channels = s_xPipe.m_xLighting;
    // Comes after lighting so that it wins whether lighting is on or off. With neither, the
    // defaults give one channel.
    if (s_xPipe.m_xShade) channels = *s_xPipe.m_xShade;

    // Members not named here fall back to their defaults, so nothing of the last draw's key lives
    // on.
    key = {.m_iChannels = channels.m_iCount,
           .m_axColourChannels = channels.m_axColour,
           .m_axAlphaChannels = channels.m_axAlpha};
    qdLoadCamera(constants);
    // Sets the counts that the next two calls rely on: qaFinishStages appends at m_iStages, and
    // AddTextures walks m_iCoordinates.
    AddStages(key, channels);
    qaFinishStages(key, channels);
    AddTextures(key, constants, secondCoordinates);
    qdApplyRenderState(key, constants);
    return s_xPipe.m_xState;
}
