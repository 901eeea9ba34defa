/*
 * Lays a picture over a mesh by the direction of its normals, which looks like a reflection.
 * qaAimEnvironmentMap leaves a matrix in s_xEnvironment, and qaSetEnvironmentStage copies it into
 * a pipe stage when the mode begins, so aiming has to come before drawing. The texture is then
 * mixed with the mesh's colour inside the combiner, or blended with what the frame already holds.
 */
#include "Quessa/Actor/Drawing/EnvironmentMap.h"

#include <algorithm>

#include "Quessa/Display/Camera.h"
#include "Quessa/Kernel/Log.h"

using Console::AlphaInput, Console::ColourInput, Console::CombinerOperation;

// Takes x and y of a unit vector to the texture, whose middle is where both are 0.
static const qmMatrix s_xProjection{{{0.5f, 0, 0, 0}, {0, -0.5f, 0, 0}, {0, 0, 0, 0}, {0.5f, 0.5f, 1, 1}}};
// Shared by all actors; an aim holds until the next one or until qaInitTextureProjection.
static qmMatrix s_xEnvironment = s_xProjection;

void qaInitTextureProjection() {
    s_xEnvironment = s_xProjection;
}

void qaAimEnvironmentMap(const qmVector& direction, const qmVector* point, float blend) {
    const qdView& view = qdGetView();
    qmVector sight = point ? qmVectorNormalise(*point - view.m_xEye) : view.m_xCameraRotation.Row(2);
    // The difference lies along the normal that mirrors the line of sight into "direction";
    // surfaces turned that way show the middle of the picture.
    qmVector half = qmVectorNormalise(sight - direction);
    // A blend of 0 changes nothing; the larger it is, the nearer the middle comes to the line of
    // sight.
    half = qmVectorNormalise(half + sight * blend);
    qmVector middle = qmVectorNormalise(qmMatrixRotateVector(view.m_xViewMatrix, half));
    // Close to the y axis, x and z nearly vanish and the usual side vector would have no length,
    // so one in the y-z plane is taken.
    bool upright = std::abs(middle.y) > 0.999999f;
    qmVector side = qmVectorNormalise(upright ? qmVector{0, middle.z, -middle.y} : qmVector{middle.z, 0, -middle.x});
    qmVector up = qmCross(middle, side);
    qmMatrix turn;
    turn.SetRow(0, {side.x, side.y, side.z, 0});
    turn.SetRow(1, {up.x, up.y, up.z, 0});
    turn.SetRow(2, {middle.x, middle.y, middle.z, 0});
    // Transposed, the turn gives a normal's shares along side, up and middle. A middle of (0, 0,
    // 1) gives side (1, 0, 0) and up (0, 1, 0), which leaves the plain projection.
    s_xEnvironment = qmMatrixTranspose(turn) * s_xProjection;
}

// Types 5 and 6 are 0 and 1 with the previous alpha as the fixed part. Type 2 and the default make
// no use of "part".
static qdColourCombination qaCombineStage(int type, ColourInput part) {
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

static void MixInOneDraw(const qaModeSlot& slot, qdStage& stage) {
    uint32_t flags = slot.m_xParameters.m_iMixFlags;
    // The combiner does the mixing, so the result replaces what is in the frame.
    slot.SetState(QRENDERSTATE_BLENDMODE, qdBlendOpaque);
    bool byAlpha = flags & (qaMixByAlpha | qaMixKeepsAlpha);
    stage.m_xColour = qaCombineStage(slot.m_xParameters.m_iMixType,
                                     byAlpha ? ColourInput::PreviousAlpha : ColourInput::Register0Alpha);
    if (flags & qaMixByAlpha) {
        // The mesh's alpha has served as the mixing factor; the constant, set to 255 by
        // qaSetEnvironmentStage, takes its place.
        stage.m_xAlpha = {.d = AlphaInput::Constant};
    } else if (flags & qaMixKeepsAlpha) {
        stage.m_xAlpha = {.a = AlphaInput::Previous,
                          .c = AlphaInput::Constant,
                          .d = AlphaInput::Previous,
                          .m_eOperation = CombinerOperation::IfEqual};
    } else {
        stage.m_xAlpha = {.d = AlphaInput::Previous};
    }
}

static void MixWithFrame(const qaModeSlot& slot, qdStage& stage) {
    // Here m_iMixType is a blend mode, not a combiner type as in MixInOneDraw.
    slot.SetState(QRENDERSTATE_BLENDMODE, slot.m_xParameters.m_iMixType);
    // Lets the picture through on surfaces that an earlier slot drew at the same depth.
    slot.SetState(QRENDERSTATE_ZFUNC, qdCompareLessOrEqual);
    stage.m_xColour = {.d = ColourInput::Texture};
    bool byAlpha = slot.m_xParameters.m_iMixFlags & (qaMixByAlpha | qaMixKeepsAlpha);
    stage.m_xAlpha = {.d = byAlpha ? AlphaInput::Previous : AlphaInput::Register0};
}

void qaSetEnvironmentStage(const qaModeSlot& slot) {
    const qaRenderModeParameters& parameters = slot.m_xParameters;
    int number = std::clamp(parameters.m_iStage, 0, qdStageCount - 1);
    if (!qdSetTexture(number, parameters.m_pxTexture)) {
        qkPrintf("Failed to set environment texture on stage %d\n", number);
    }
    slot.CloseStage(number);
    // On stage 0 the picture takes the place of the mesh's textures, so the mesh's second stage is
    // closed as well.
    if (number == 0) {
        slot.CloseStage(1);
        slot.SetState(QRENDERSTATE_TEXTUREWRAP, 0);
    }

    qdPipe& pipe = qdGetPipe();
    auto place = size_t(number);
    qdStage& stage = pipe.m_axStages[place];
    stage.m_bRepeatS = stage.m_bRepeatT = false;
    stage.m_eGeneration = qdTexCoordGen::NormalNormalised;
    stage.m_bMirror = true;
    stage.m_xPostMatrix = qdMakePipeMatrix(s_xEnvironment);
    pipe.m_iStages = number + 1;

    // The intensity travels in the register's alpha, which both ways of mixing read when neither
    // alpha flag is set.
    qaSetCombinerRegister({0, 0, 0, qdFullAlpha(parameters.m_iIntensity)});
    pipe.m_xState.m_xConstants.m_axStageConstants[place] = {255, 255, 255, 255};
    slot.SetState(QRENDERSTATE_ALPHABLEND, 1);
    if (parameters.m_iMixFlags & qaMixInOneDraw) {
        MixInOneDraw(slot, stage);
    } else {
        MixWithFrame(slot, stage);
    }
}
