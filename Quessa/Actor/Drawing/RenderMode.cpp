/*
 * Sets up the shared pipe for the ways an actor can be drawn and finds them by number.
 * qaSetRenderMode notes a number and its parameters in the instance; qaGetModeKind turns such a
 * number into a row of the table, which may name a Begin function. Those that change stages,
 * lights or colours write straight into the pipe, and several use the same light, combiner
 * register 0 and first ambient and material colours, so what one leaves there stands until it is
 * overwritten or put back. Render states go through the slot's SetState instead.
 */
#include "Quessa/Actor/Drawing/RenderMode.h"

#include "Quessa/Actor/Drawing/EnvironmentMap.h"
#include "Quessa/Actor/Drawing/ModeKind.h"
#include "Quessa/Display/Camera.h"

using Console::AlphaInput, Console::ColourInput, Console::CombinerOperation;

// The mode is not checked here: a number without a row is caught by qaGetModeKind. The slot is
// used as an index as it is, so it has to be 0 to 2.
void qaSetRenderMode(qaActorInstance& instance, int slot, int mode, const qaRenderModeParameters* parameters) {
    instance.m_axRenderModes[size_t(slot)] = {mode, parameters};
}

// ---- Parts that modes are made of

// The last light of the pipe belongs to the modes.
static constexpr size_t s_iLight = 7;
static constexpr Console::ColourChannel s_xUnlit{};

// The lights are a mask of bits, here 1 << 7 = 128, so no other light of the pipe reaches the
// channel. As the material does not come from the vertices, callers choose it with SetMaterial.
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
void qaSetCombinerRegister(const qColour& colour) {
    GetConstants().m_aiRegisters[0] = {colour.r, colour.g, colour.b, colour.a};
}
static void SetMaterial(const qColour& ambient, const qColour& material) {
    GetConstants().m_axAmbient[0] = ambient;
    GetConstants().m_axMaterial[0] = material;
}

// A light that shines from the camera at the actor, and is brightest in the actor's middle.
static void LightFromCamera(const qaModeSlot& slot, const qColour& colour) {
    // From the eye to the actor, and only rotated into the view, since a direction must not pick
    // up the camera's place. The whole light is replaced, so nothing of an earlier mode's light
    // remains.
    qmVector beam = qmMatrixRotateVector(qdViewMatrix(), slot.m_xInstance.m_xPosition - qdGetView().m_xEye);
    GetConstants().m_axLights[s_iLight] = {
        .m_xColour = colour, .m_afDirection = qaToArray(qmVectorNormalise(beam)), .m_afAngle = {0, 1, 0}};
}

static void CombineFirst(const qdColourCombination& colour, const qdAlphaCombination& alpha) {
    qdStage& stage = qdGetPipe().m_axStages[0];
    stage.m_xColour = colour;
    stage.m_xAlpha = alpha;
}

// ---- Modes that replace the light

static bool KeepsLight(const qaModeSlot& slot) {
    // The skin decides for the whole actor, its node meshes included. An actor without a skin
    // never keeps its light.
    const qaMeshBlock* skin = slot.m_xInstance.m_pxActor->m_pxSkin.get();
    return skin && skin->m_bKeepsLight;
}

// Red says how bright a point is, green which row of the ramp counts: together they are the place in its texture.
static void BeginToon(const qaModeSlot& slot) {
    // Leaves before anything is touched, so the pipe stays as it was set for the mesh.
    if (KeepsLight(slot)) return;
    const qaRenderModeParameters& parameters = slot.m_xParameters;
    qdSetTexture(1, parameters.m_pxTexture);
    slot.CloseStage(1);

    int height = parameters.m_pxTexture ? parameters.m_pxTexture->m_iHeight : 0;
    // The middle of the row, in 256ths of the texture's height: row 1 of 4 gives 64 + 32 = 96,
    // halfway between 64 and 128. The row has to be below the height, or the byte wraps: row 4 of
    // 4 gives 288, which becomes 32, the middle of row 0.
    int row = height > 0 ? parameters.m_iRampRow * 256 / height + 256 / height / 2 : 0;
    // The ambient colour brings the row in green and nothing in red; the material lets both
    // through.
    SetMaterial({0, uint8_t(row), 0, 255}, {255, 255, 0, 255});
    Console::ColourChannel place = LitChannel(Console::Diffuse::Signed, Console::Attenuation::None);
    if (parameters.m_pxLight) {
        GetConstants().m_axLights[s_iLight] = qaLoadLight(*parameters.m_pxLight);
        // Red alone, whatever colour the light had: green in it would shift the row.
        GetConstants().m_axLights[s_iLight].m_xColour = {255, 0, 0, 255};
    } else {
        // With no light red stays at the ambient 0, the dark end of the ramp.
        place.m_iLights = 0;
    }

    qdPipe& pipe = qdGetPipe();
    pipe.m_xShade = {.m_iCount = 2, .m_iLit = 1, .m_axColour = {place, s_xUnlit}, .m_axAlpha = {s_xUnlit, s_xUnlit}};
    qdStage& ramp = pipe.m_axStages[1];
    ramp.m_eGeneration = qdTexCoordGen::Colour;
    // Without repeating, the brightest points cannot run over into the dark end. Taking the
    // nearest texel keeps the steps hard and neighbouring rows apart.
    ramp.m_bRepeatS = ramp.m_bRepeatT = false;
    ramp.m_bNearest = pipe.m_axStages[0].m_bNearest = true;
    ramp.m_xColour = {.b = ColourInput::Previous, .c = ColourInput::Texture};
    ramp.m_xAlpha = {.d = AlphaInput::Previous};
    pipe.m_iStages = 2;
}

// Where the camera's light falls too flat the threshold wins.
static void BeginEdges(const qaModeSlot& slot) {
    if (KeepsLight(slot)) return;
    auto threshold = uint8_t(slot.m_xParameters.m_iThreshold);
    qaSetCombinerRegister({threshold, threshold, threshold, threshold});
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
    // Red is how squarely a point faces the camera. Above the threshold the colour of the stage
    // before is kept, else the result is black: with a threshold of 100, a red of 101 keeps the
    // colour and 100 does not.
    edges.m_xColour = {.a = ColourInput::Raster,
                       .b = ColourInput::Register0,
                       .c = ColourInput::Previous,
                       .m_eOperation = CombinerOperation::IfRedGreater};
    // The alpha is 255 throughout, so the black parts are as opaque as the rest, whatever the
    // texture holds.
    edges.m_xAlpha = {.d = AlphaInput::Constant};
    GetConstants().m_axStageConstants[1] = {255, 255, 255, 255};
    pipe.m_axStages[0].m_bNearest = true;
    pipe.m_iStages = 2;
}

static Console::Light MakeAlphaLight(const qaModeSlot& slot) {
    // A direction is made into a position so far off that all points of an actor see the light
    // from nearly the same side.
    constexpr float FarAway = 1 << 20;
    const qaRenderModeParameters& parameters = slot.m_xParameters;
    const qmMatrix& view = qdViewMatrix();
    // Only the span goes into the light, as BeginLitAlpha puts the minimum into the ambient alpha:
    // 50 and 200 give a light of 150, and the channel runs from 50 to 50 + 150 = 200. The maximum
    // must not be less than the minimum, or the difference wraps in the byte.
    Console::Light light{.m_xColour = {0, 0, 0, uint8_t(parameters.m_iMaximumAlpha - parameters.m_iMinimumAlpha)}};
    auto shineFrom = [&](const qmVector& direction) {
        light.m_afPosition = qaToArray(qmVectorNormalise(direction) * FarAway);
    };
    switch (parameters.m_eAlphaLight) {
        case qaAlphaLight::None:
            break;
        case qaAlphaLight::Ahead:
            shineFrom({0, 0, 1});
            break;
        case qaAlphaLight::Direction:
            // The vector points towards the light, not along its beam. It is only rotated, while a
            // position below is moved into the view as well.
            shineFrom(qmMatrixRotateVector(view, parameters.m_xVector));
            break;
        case qaAlphaLight::Position:
            light.m_afPosition = qaToArray(qmMatrixTransformPoint(view, parameters.m_xVector));
            break;
        case qaAlphaLight::Camera:
            // From the actor to the eye, the reverse of LightFromCamera, since this says where the
            // light stands and not where it shines.
            shineFrom(qmMatrixRotateVector(view, qdGetView().m_xEye - slot.m_xInstance.m_xPosition));
            break;
    }
    return light;
}

static void BeginLitAlpha(const qaModeSlot& slot) {
    slot.SetState(QRENDERSTATE_ALPHABLEND, 1);
    slot.SetState(QRENDERSTATE_BLENDMODE, qdBlendAlpha);
    GetConstants().m_axLights[s_iLight] = MakeAlphaLight(slot);
    SetMaterial({0, 0, 0, uint8_t(slot.m_xParameters.m_iMinimumAlpha)}, {255, 255, 255, 255});
    qdPipe& pipe = qdGetPipe();
    pipe.m_xShade = {.m_axColour = {s_xUnlit},
                     .m_axAlpha = {LitChannel(Console::Diffuse::Clamped, Console::Attenuation::None)}};
    pipe.m_axStages[0].m_xAlpha = {.d = AlphaInput::Raster, .m_iScaleShift = 1};
}

// ---- Modes of one colour

static void BeginFlat(const qaModeSlot& slot) {
    qaSetCombinerRegister(slot.m_xParameters.m_xColour);
    // The first stage reads nothing but the register, so neither texture nor light shows.
    CombineFirst({.d = ColourInput::Register0}, {.d = AlphaInput::Register0});
}

static void BeginOutline(const qaModeSlot& slot) {
    BeginFlat(slot);
    // 2 culls the fronts, which leaves the inside of the hull to be seen around the mesh.
    slot.SetState(QRENDERSTATE_CULLMODE, 2);
    qdGetPipe().m_xShade = qdColourChannels{};
}

static void BeginOutlineVertexColour(const qaModeSlot& slot) {
    BeginOutline(slot);
    // Has to follow BeginOutline, whose flat colour it replaces. The alpha still comes from the
    // parameters through the register.
    CombineFirst({.d = ColourInput::Raster, .m_iScaleShift = 1}, {.d = AlphaInput::Register0});
}

static void BeginShell(const qaModeSlot& slot) {
    qaSetCombinerRegister(slot.m_xParameters.m_xColour);
    slot.SetState(QRENDERSTATE_ALPHABLEND, 1);
    // The colour's alpha goes into the light too. As the ambient is 0, the hull's alpha falls from
    // that value, where it faces the camera, to 0 at its sides, while the register keeps its
    // colour even.
    LightFromCamera(slot, slot.m_xParameters.m_xColour);
    SetMaterial({0, 0, 0, 0}, {255, 255, 255, 255});
    Console::ColourChannel lit = LitChannel(Console::Diffuse::Clamped, Console::Attenuation::Spot);
    qdGetPipe().m_xShade = {.m_axColour = {lit}, .m_axAlpha = {lit}};
    CombineFirst({.d = ColourInput::Register0}, {.d = AlphaInput::Raster});
}

static void BeginDepthOnly(const qaModeSlot& slot) {
    // 0 holds back the frame's alpha along with its colours; the depth states are left alone.
    slot.SetState(QRENDERSTATE_COLOURWRITE, 0);
}

// ---- Modes that change what becomes of the mesh's texture

static void BeginVertexAlpha(const qaModeSlot&) {
    qdGetPipe().m_axStages[0].m_xAlpha = {.d = AlphaInput::Raster};
}
static void BeginOpaque(const qaModeSlot&) {
    GetConstants().m_axStageConstants[0] = {255, 255, 255, 255};
    qdGetPipe().m_axStages[0].m_xAlpha = {.d = AlphaInput::Constant};
}
static void BeginTextureOnly(const qaModeSlot&) {
    qdGetPipe().m_axStages[0].m_xColour = {.d = ColourInput::Texture, .m_iScaleShift = 1};
}

// ---- All of them

static constexpr qaModeKind qaRenderModeFlags[] = {
    {0},                                  // qaRenderUntextured
    {2},                                  // qaRenderNormal
    {1, BeginToon},                       // qaRenderToon
    {0, BeginDepthOnly},                  // qaRenderDepthOnly
    {0, BeginOutline, true},              // qaRenderOutline
    {0, BeginOutlineVertexColour, true},  // qaRenderOutlineVertexColour
    {0, BeginShell},                      // qaRenderShell
    {2, qaSetEnvironmentStage},           // qaRenderEnvironment
    {2},                                  // qaRenderNormalWithNormals
    {0, BeginFlat},                       // qaRenderFlat
    {2, BeginEdges},                      // qaRenderEdges
    {0},                                  // qaRenderWireframe
    {0},                                  // qaRenderNormalVectors
    {2, BeginVertexAlpha},                // qaRenderVertexAlpha
    {2, BeginOpaque},                     // qaRenderOpaque
    {2, BeginTextureOnly},                // qaRenderTextureOnly
    {2, BeginLitAlpha},                   // qaRenderLitAlpha
};

const qaModeKind& qaGetModeKind(int mode) {
    // The number is the index, so the rows must keep the order of qaRenderModeKind, 0 to 16. Any
    // other number, such as -1 or 17, is drawn as qaRenderNormal.
    bool isKnown = mode >= 0 && mode < int(std::size(qaRenderModeFlags));
    return qaRenderModeFlags[isKnown ? mode : qaRenderNormal];
}
