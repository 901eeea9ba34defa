/*
 * Sets up the pipe for the render mode of one slot of an actor and takes it back afterwards. The
 * constructor looks the mode up in a table and runs its begin function, which writes lights,
 * materials, registers and combiner stages into the shared pipe; the destructor returns the stages
 * and channels to their defaults. Between the two, the caller asks which primitives and textures
 * the mode lets through and draws through it. Because the end restores defaults and not an earlier
 * mode, two setups must not overlap. The matrix of the environment map must be aimed beforehand.
 */
#include "Quessa/Actor/ModeSetup.h"

#include "Quessa/Display/Camera.h"
#include "Quessa/Kernel/Log.h"

using Console::AlphaInput, Console::ColourInput, Console::CombinerOperation;

namespace {

// What the beginning of a mode works on.
struct Slot {
    const qaActorInstance& m_xInstance;
    const qaRenderModeParameters& m_xParameters;
    std::deque<qdStateChange>& m_axStates;  // until the end of the mode

    void SetState(qdRenderState state, int value, int extra = 0) const {
        m_axStates.emplace_back(state, value, extra, true);
    }
    // So that the mesh cannot put its own texture there.
    void CloseStage(int stage) const { m_axStates.emplace_back(QRENDERSTATE_TEXTURESTAGE, stage, 0); }
};

struct Mode {
    int m_iTextures;  // of the mesh's own
    void (*m_fnBegin)(const Slot&) = nullptr;
    bool m_bLeavesOutSkippable = false;
};

}  // namespace

// ---- Parts that modes are made of

// The last light of the pipe belongs to the modes.
static constexpr size_t s_iLight = 7;
static constexpr Console::ColourChannel s_xUnlit{};

static Console::ColourChannel LitChannel(Console::Diffuse diffuse, Console::Attenuation attenuation) {
    return {.m_bLit = true,
            .m_bVertexMaterial = false,
            .m_eDiffuse = diffuse,
            .m_eAttenuation = attenuation,
            .m_iLights = 1 << s_iLight};
}

static Console::PipeConstants& GetConstants() {
    return qdGetPipe().m_xState.m_xConstants;
}
// Register 0 is not put back at the end, so a mode that reads it must set it first.
static void SetRegister(const qColour& colour) {
    GetConstants().m_aiRegisters[0] = {colour.r, colour.g, colour.b, colour.a};
}
static void SetMaterial(const qColour& ambient, const qColour& material) {
    GetConstants().m_axAmbient[0] = ambient;
    GetConstants().m_axMaterial[0] = material;
}
static std::array<float, 3> ToArray(const qmVector& v) {
    return {v.x, v.y, v.z};
}

// One that shines from the camera at the actor, and is brightest in its middle.
static void LightFromCamera(const Slot& slot, const qColour& colour) {
    qmVector beam = qmMatrixRotateVector(qdViewMatrix(), slot.m_xInstance.m_xPosition - qdGetView().m_xEye);
    GetConstants().m_axLights[s_iLight] = {
        .m_xColour = colour, .m_afDirection = ToArray(qmVectorNormalise(beam)), .m_afAngle = {0, 1, 0}};
}

static void CombineFirst(const qdColourCombination& colour, const qdAlphaCombination& alpha) {
    qdStage& stage = qdGetPipe().m_axStages[0];
    stage.m_xColour = colour;
    stage.m_xAlpha = alpha;
}

// ---- Modes that replace the light

// Red says how bright a point is, green which row of the ramp counts: together they are the place in its texture.
static void BeginToon(const Slot& slot) {
    const qaRenderModeParameters& parameters = slot.m_xParameters;
    qdSetTexture(1, parameters.m_pxTexture);
    slot.CloseStage(1);

    int height = parameters.m_pxTexture ? parameters.m_pxTexture->m_iHeight : 0;
    // The middle of the row, so that rounding cannot slip into the next: in a ramp of 8 rows, row
    // 3 gives 96 + 16 = 112, and 112 / 256 of the height is 3.5 rows.
    int row = height > 0 ? parameters.m_iRampRow * 256 / height + 256 / height / 2 : 0;
    // Ambient light puts the row into green, and the light below is pure red, so that brightness
    // moves only red and leaves the row alone.
    SetMaterial({0, uint8_t(row), 0, 255}, {255, 255, 0, 255});
    Console::ColourChannel place = LitChannel(Console::Diffuse::Signed, Console::Attenuation::None);
    if (parameters.m_pxLight) {
        GetConstants().m_axLights[s_iLight] = qaMakePipeLight(*parameters.m_pxLight);
        GetConstants().m_axLights[s_iLight].m_xColour = {255, 0, 0, 255};
    } else {
        place.m_iLights = 0;
    }

    qdPipe& pipe = qdGetPipe();
    pipe.m_xShade = {.m_iCount = 2, .m_iLit = 1, .m_axColour = {place, s_xUnlit}, .m_axAlpha = {s_xUnlit, s_xUnlit}};
    qdStage& ramp = pipe.m_axStages[1];
    ramp.m_eGeneration = qdTexCoordGen::Colour;
    // Hard steps: the nearest texel keeps neighbouring shades and rows from blending, and without
    // repeat the bright end cannot run into the dark one.
    ramp.m_bRepeatS = ramp.m_bRepeatT = false;
    ramp.m_bNearest = true;
    // A combiner gives d + a * (1 - c) + b * c, with inputs left out as 0; here that is the colour
    // so far times the ramp.
    ramp.m_xColour = {.b = ColourInput::Previous, .c = ColourInput::Texture};
    ramp.m_xAlpha = {.d = AlphaInput::Previous};
    pipe.m_iStages = 2;
}

// Where the camera's light falls too flat the threshold wins.
static void BeginEdges(const Slot& slot) {
    auto threshold = uint8_t(slot.m_xParameters.m_iThreshold);
    SetRegister({threshold, threshold, threshold, threshold});
    LightFromCamera(slot, {255, 0, 0, 255});
    SetMaterial({0, 0, 0, 0}, {255, 255, 255, 255});
    qdSetTexture(1, nullptr);
    slot.CloseStage(1);

    qdPipe& pipe = qdGetPipe();
    pipe.m_xShade = {.m_iCount = 2,
                     .m_iLit = 1,
                     .m_axColour = {LitChannel(Console::Diffuse::Clamped, Console::Attenuation::Spot), s_xUnlit},
                     .m_axAlpha = {s_xUnlit, s_xUnlit}};
    qdStage& edges = pipe.m_axStages[1];
    edges.m_iChannel = 0;
    // Compares red alone, hence the red light. With a threshold of 64, a red of 65 keeps the
    // colour so far; 64 or less gives black.
    edges.m_xColour = {.a = ColourInput::Raster,
                       .b = ColourInput::Register0,
                       .c = ColourInput::Previous,
                       .m_eOperation = CombinerOperation::IfRedGreater};
    edges.m_xAlpha = {.d = AlphaInput::Previous};
    pipe.m_iStages = 2;
}

static Console::Light MakeAlphaLight(const Slot& slot) {
    // So distant that the light falls in the same direction on the whole actor, as if it had only
    // a direction.
    constexpr float FarAway = 1 << 20;
    const qaRenderModeParameters& parameters = slot.m_xParameters;
    const qmMatrix& view = qdViewMatrix();
    // Only the span above the minimum, which BeginLitAlpha adds as ambient: 20 and 100 give a
    // light of 80, so a surface that faces it gets 100 and one turned away 20. The maximum must
    // not be less than the minimum, since the difference is cut to a byte.
    Console::Light light{.m_xColour = {0, 0, 0, uint8_t(parameters.m_iMaximumAlpha - parameters.m_iMinimumAlpha)}};
    auto shineFrom = [&](const qmVector& direction) {
        light.m_afPosition = ToArray(qmVectorNormalise(direction) * FarAway);
    };
    switch (parameters.m_eAlphaLight) {
        case qaAlphaLight::None:
            break;
        case qaAlphaLight::Ahead:
            shineFrom({0, 0, 1});
            break;
        case qaAlphaLight::Direction:
            shineFrom(qmMatrixRotateVector(view, parameters.m_xVector));
            break;
        case qaAlphaLight::Position:
            light.m_afPosition = ToArray(qmMatrixTransformPoint(view, parameters.m_xVector));
            break;
        case qaAlphaLight::Camera:
            // From the actor to the eye, as this is where the light stands and not where it
            // shines.
            shineFrom(qmMatrixRotateVector(view, qdGetView().m_xEye - slot.m_xInstance.m_xPosition));
            break;
    }
    return light;
}

static void BeginLitAlpha(const Slot& slot) {
    slot.SetState(QRENDERSTATE_ALPHABLEND, 1);
    slot.SetState(QRENDERSTATE_BLENDMODE, qdBlendAlpha);
    GetConstants().m_axLights[s_iLight] = MakeAlphaLight(slot);
    SetMaterial({0, 0, 0, uint8_t(slot.m_xParameters.m_iMinimumAlpha)}, {255, 255, 255, 255});
    qdPipe& pipe = qdGetPipe();
    pipe.m_xShade = {.m_axColour = {s_xUnlit},
                     .m_axAlpha = {LitChannel(Console::Diffuse::Clamped, Console::Attenuation::None)}};
    // The shift doubles the lit alpha: 64 becomes 128, and from 128 on it is full.
    pipe.m_axStages[0].m_xAlpha = {.d = AlphaInput::Raster, .m_iScaleShift = 1};
}

// ---- Modes of one colour

static void BeginFlat(const Slot& slot) {
    SetRegister(slot.m_xParameters.m_xColour);
    CombineFirst({.d = ColourInput::Register0}, {.d = AlphaInput::Register0});
}

static void BeginOutline(const Slot& slot) {
    BeginFlat(slot);
    slot.SetState(QRENDERSTATE_CULLMODE, 2);
    qdGetPipe().m_xShade = qdColourChannels{};
}

static void BeginOutlineVertexColour(const Slot& slot) {
    BeginOutline(slot);
    // Must follow BeginOutline, whose BeginFlat writes the same stage: only the colour is replaced
    // here, while alpha stays the register's.
    CombineFirst({.d = ColourInput::Raster, .m_iScaleShift = 1}, {.d = AlphaInput::Register0});
}

static void BeginShell(const Slot& slot) {
    SetRegister(slot.m_xParameters.m_xColour);
    slot.SetState(QRENDERSTATE_ALPHABLEND, 1);
    LightFromCamera(slot, slot.m_xParameters.m_xColour);
    SetMaterial({0, 0, 0, 0}, {255, 255, 255, 255});
    Console::ColourChannel lit = LitChannel(Console::Diffuse::Clamped, Console::Attenuation::Spot);
    // The same light works on colour and alpha, but only its alpha is used: with no ambient, the
    // shell is most solid in the middle of the beam and fades to nothing.
    qdGetPipe().m_xShade = {.m_axColour = {lit}, .m_axAlpha = {lit}};
    CombineFirst({.d = ColourInput::Register0}, {.d = AlphaInput::Raster});
}

static void BeginDepthOnly(const Slot& slot) {
    slot.SetState(QRENDERSTATE_COLOURWRITE, 0);
}

// ---- Modes that change what becomes of the mesh's texture

static void BeginVertexAlpha(const Slot&) {
    qdGetPipe().m_axStages[0].m_xAlpha = {.d = AlphaInput::Raster};
}
static void BeginOpaque(const Slot&) {
    GetConstants().m_axStageConstants[0] = {255, 255, 255, 255};
    qdGetPipe().m_axStages[0].m_xAlpha = {.d = AlphaInput::Constant};
}
static void BeginTextureOnly(const Slot&) {
    qdGetPipe().m_axStages[0].m_xColour = {.d = ColourInput::Texture, .m_iScaleShift = 1};
}

// ---- Mirrored surroundings

// Takes x and y of a unit vector to the texture, whose middle is where both are 0.
static const qmMatrix s_xProjection{{{0.5f, 0, 0, 0}, {0, -0.5f, 0, 0}, {0, 0, 0, 0}, {0.5f, 0.5f, 1, 1}}};
// One for all actors: it stays aimed until the next call aims or resets it.
static qmMatrix s_xEnvironment = s_xProjection;

void qaResetEnvironmentMap() {
    s_xEnvironment = s_xProjection;
}

void qaAimEnvironmentMap(const qmVector& direction, const qmVector* point, float blend) {
    const qdView& view = qdGetView();
    qmVector sight = point ? qmVectorNormalise(*point - view.m_xEye) : view.m_xCameraRotation.Row(2);
    // Half way between the line of sight and the reverse of the direction; a blend of 0 keeps it,
    // and a larger one draws it towards the line of sight.
    qmVector half = qmVectorNormalise(sight - direction);
    half = qmVectorNormalise(half + sight * blend);
    qmVector middle = qmVectorNormalise(qmMatrixRotateVector(view.m_xViewMatrix, half));
    // Close to the vertical, x and z nearly vanish and the usual side would have no length, so y
    // and z give it instead.
    bool upright = std::abs(middle.y) > 0.999999f;
    qmVector side = qmVectorNormalise(upright ? qmVector{0, middle.z, -middle.y} : qmVector{middle.z, 0, -middle.x});
    qmVector up = qmCross(middle, side);
    // The rows are the axes of the map in view space. A middle of (0, 0, 1) gives the side (1, 0,
    // 0) and up (0, 1, 0), so nothing turns.
    qmMatrix turn;
    turn.SetRow(0, {side.x, side.y, side.z, 0});
    turn.SetRow(1, {up.x, up.y, up.z, 0});
    turn.SetRow(2, {middle.x, middle.y, middle.z, 0});
    // The transpose of a rotation is its inverse: a normal that points along the middle becomes
    // (0, 0, 1) and so lands in the centre of the texture.
    s_xEnvironment = qmMatrixTranspose(turn) * s_xProjection;
}

// The part says how much of the map is taken. From 100 so far, a map of 200 and a part of one
// half, type 0 gives 150, type 1 gives 200 and type 3 gives 0. Types 5 and 6 are 0 and 1 with the
// alpha so far as the part; types not listed show the map alone.
static qdColourCombination MixColour(int type, ColourInput part) {
    using enum ColourInput;
    switch (type) {
        case 0:
            return {.a = Previous, .b = Texture, .c = part};
        case 1:
            return {.b = Texture, .c = part, .d = Previous};
        case 2:
            return {.b = Previous, .c = Texture, .m_iScaleShift = 1};
        case 3:
            return {.b = Texture, .c = part, .d = Previous, .m_eOperation = CombinerOperation::Subtract};
        case 5:
            return {.a = Previous, .b = Texture, .c = PreviousAlpha};
        case 6:
            return {.b = Texture, .c = PreviousAlpha, .d = Previous};
        default:
            return {.d = Texture};
    }
}

static void MixInOneDraw(const Slot& slot, qdStage& stage) {
    uint32_t flags = slot.m_xParameters.m_iMixFlags;
    slot.SetState(QRENDERSTATE_BLENDMODE, qdBlendOpaque);
    bool byAlpha = flags & (qaMixByAlpha | qaMixKeepsAlpha);
    stage.m_xColour =
        MixColour(slot.m_xParameters.m_iMixType, byAlpha ? ColourInput::PreviousAlpha : ColourInput::Register0Alpha);
    if (flags & qaMixByAlpha) {
        stage.m_xAlpha = {.d = AlphaInput::Constant};
    } else if (flags & qaMixKeepsAlpha) {
        // An alpha of 0 equals the input left out and gets the 255 added; 80 stays 80.
        stage.m_xAlpha = {.a = AlphaInput::Previous,
                          .c = AlphaInput::Constant,
                          .d = AlphaInput::Previous,
                          .m_eOperation = CombinerOperation::IfEqual};
    } else {
        stage.m_xAlpha = {.d = AlphaInput::Previous};
    }
}

static void MixWithFrame(const Slot& slot, qdStage& stage) {
    // Here the type is a blend mode for the frame and not one of MixColour's cases.
    slot.SetState(QRENDERSTATE_BLENDMODE, slot.m_xParameters.m_iMixType);
    // Lets a surface through that lies exactly as deep as what was drawn before it.
    slot.SetState(QRENDERSTATE_ZFUNC, qdCompareLessOrEqual);
    stage.m_xColour = {.d = ColourInput::Texture};
    bool byAlpha = slot.m_xParameters.m_iMixFlags & (qaMixByAlpha | qaMixKeepsAlpha);
    stage.m_xAlpha = {.d = byAlpha ? AlphaInput::Previous : AlphaInput::Register0};
}

static void BeginEnvironment(const Slot& slot) {
    const qaRenderModeParameters& parameters = slot.m_xParameters;
    int number = std::clamp(parameters.m_iStage, 0, qdStageCount - 1);
    if (!qdSetTexture(number, parameters.m_pxTexture)) {
        qkPrintf("Failed to set environment texture on stage %d\n", number);
    }
    slot.CloseStage(number);
    if (number == 0) slot.SetState(QRENDERSTATE_TEXTUREWRAP, 0);

    qdPipe& pipe = qdGetPipe();
    auto place = size_t(number);
    qdStage& stage = pipe.m_axStages[place];
    stage.m_bRepeatS = stage.m_bRepeatT = false;
    stage.m_eGeneration = qdTexCoordGen::NormalNormalised;
    stage.m_bMirror = true;
    // Copied now: a later aim does not reach a mode that has begun.
    stage.m_xPostMatrix = qdMakePipeMatrix(s_xEnvironment);
    pipe.m_iStages = number + 1;

    SetRegister({0, 0, 0, qdFullAlpha(parameters.m_iIntensity)});
    GetConstants().m_axStageConstants[place] = {255, 255, 255, 255};
    slot.SetState(QRENDERSTATE_ALPHABLEND, 1);
    if (parameters.m_iMixFlags & qaMixInOneDraw) {
        MixInOneDraw(slot, stage);
    } else {
        MixWithFrame(slot, stage);
    }
}

// ---- A slot

// In the order of their numbers.
static constexpr Mode s_axModes[] = {{0},
                                     {2},
                                     {1, BeginToon},
                                     {0, BeginDepthOnly},
                                     {0, BeginOutline, true},
                                     {0, BeginOutlineVertexColour, true},
                                     {0, BeginShell},
                                     {2, BeginEnvironment},
                                     {2},
                                     {0, BeginFlat},
                                     {2, BeginEdges},
                                     {0},
                                     {0},
                                     {2, BeginVertexAlpha},
                                     {2, BeginOpaque},
                                     {2, BeginTextureOnly},
                                     {2, BeginLitAlpha}};

static const qaRenderModeParameters s_xNoParameters;

// Keeps the pointer, so the parameters must live as long as the slot uses them. The slot must
// exist; the mode is checked only when a setup begins.
void qaSetRenderMode(qaActorInstance& instance, int slot, int mode, const qaRenderModeParameters* parameters) {
    instance.m_axRenderModes[size_t(slot)] = {mode, parameters};
}

qaModeSetup::qaModeSetup(const qaActorInstance& instance, int slot)
    : m_iMode(instance.m_axRenderModes[size_t(slot)].m_iMode),
      m_xParameters(instance.m_axRenderModes[size_t(slot)].m_pxParameters
                        ? *instance.m_axRenderModes[size_t(slot)].m_pxParameters
                        : s_xNoParameters),
      m_axAmbient(GetConstants().m_axAmbient),
      m_axMaterial(GetConstants().m_axMaterial) {
    // A number outside the table counts as normal, and it is corrected here because the other
    // methods index the table without a check.
    if (m_iMode < 0 || m_iMode >= int(std::size(s_axModes))) m_iMode = qaRenderNormal;
    if (auto begin = s_axModes[m_iMode].m_fnBegin) begin({instance, m_xParameters, m_axStates});
}

// Steps back in a fixed order: the stages must open before their textures go, and they are counted
// before that number returns to 1. A mode without a begin function has changed nothing. Light 7
// and register 0 stay as they are.
qaModeSetup::~qaModeSetup() {
    if (!s_axModes[m_iMode].m_fnBegin) return;
    m_axStates.clear();  // opens the stages again
    qdPipe& pipe = qdGetPipe();
    for (int i = 0; i < pipe.m_iStages; ++i) {
        if (i > 0) qdSetTexture(i, nullptr);
        qdStage& stage = pipe.m_axStages[size_t(i)];
        stage.m_xColour.reset();
        stage.m_xAlpha.reset();
        stage.m_iChannel.reset();
        stage.m_eGeneration = qdTexCoordGen::Plain;
        stage.m_bMirror = stage.m_bNearest = false;
        stage.m_bRepeatS = stage.m_bRepeatT = true;
    }
    pipe.m_iStages = 1;
    pipe.m_xShade.reset();
    GetConstants().m_axAmbient = m_axAmbient;
    GetConstants().m_axMaterial = m_axMaterial;
}

bool qaModeSetup::Draws(const qaPrimitive& primitive) const {
    return !primitive.m_bSkippable || !s_axModes[m_iMode].m_bLeavesOutSkippable;
}

bool qaModeSetup::TakesTexture(int stage) const {
    // With 2, the mesh may fill stages 0 and 1; with 0, none.
    return stage < s_axModes[m_iMode].m_iTextures;
}

void qaModeSetup::Draw(const qaPrimitive& primitive, const qaMesh& mesh, std::span<const qdVertex> vertices) const {
    auto indices = std::span(mesh.m_aiIndices).subspan(primitive.m_iFirstIndex, primitive.m_iIndexCount);
    float width = m_xParameters.m_fWidth;
    switch (m_iMode) {
        case qaRenderOutline:
        case qaRenderOutlineVertexColour:
        case qaRenderShell:
            qDrawPrimitiveScaled(primitive.m_eType, vertices, indices, {width, width, width});
            break;
        case qaRenderWireframe:
            if (primitive.m_eType == QPRIM_TRILIST) {
                qDrawPrimitiveWireframe(vertices, indices, m_xParameters.m_xColour);
            }
            break;
        case qaRenderNormalVectors: {
            std::vector<qdVertex> corners;
            // Laid out corner by corner, since the call takes no indices; a shared vertex appears
            // once for each use.
            for (uint16_t index : indices) corners.push_back(vertices[index]);
            qDrawPrimitiveNormalVector(corners, width);
            break;
        }
        default:
            qdDrawPrimitive(primitive.m_eType, vertices, indices);
    }
}
