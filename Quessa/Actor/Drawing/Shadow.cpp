#include "Quessa/Actor/Drawing/Shadow.h"

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Pipe.h"
#include "Quessa/Display/RenderState.h"

// The alpha of the frame counts in how many volumes a pixel lies. One is enough to set the highest bit.
static constexpr uint8_t s_iStep = 4, s_iShadow = 128;
static constexpr qColour s_xNoVolume{0, 0, 0, 63};  // 126 in the frame

static bool s_bEnabled, s_bBegun;

void qaEnableStencilShadows() {
    s_bEnabled = true;
}
void qaDisableStencilShadows() {
    s_bEnabled = s_bBegun = false;
}

void qaBeginStencilShadows() {
    if (!s_bEnabled) return;
    constexpr uint32_t Alpha = 8;
    qdClear(s_xNoVolume, Alpha);
    s_bBegun = true;
}

// ---- Volumes

// Only what lies behind the scene counts: inside the volume that is its back, but not its front.
bool qaDrawShadowVolume(const qaMesh& mesh, std::span<const qdVertex> vertices) {
    if (!s_bEnabled) return false;
    if (!s_bBegun) return true;
    qdSetTexture(0, nullptr);
    qdStateChange states[] = {{QRENDERSTATE_COLOURWRITE, 0x10},
                              {QRENDERSTATE_ZWRITE, 0},
                              {QRENDERSTATE_ZFUNC, qdCompareGreaterOrEqual},
                              {QRENDERSTATE_ALPHATEST, qdCompareAlways},
                              {QRENDERSTATE_ALPHABLEND, 1},
                              {QRENDERSTATE_LIGHTING, 0}};
    qdStage& stage = qdGetPipe().m_axStages[0];
    stage.m_xAlpha = {.d = Console::AlphaInput::Register0};
    qdGetPipe().m_xState.m_xConstants.m_aiRegisters[0] = {0, 0, 0, s_iStep};

    constexpr int CullBacks = 1, CullFronts = 2;
    for (auto [cull, blend] : {std::pair{CullFronts, qdBlendAddOne}, {CullBacks, qdBlendSubtractOne}}) {
        qdStateChange side(QRENDERSTATE_CULLMODE, cull), count(QRENDERSTATE_BLENDMODE, blend);
        for (const qaPrimitive& primitive : mesh.m_axPrimitives) {
            qdDrawPrimitive(primitive.m_eType, vertices,
                            std::span(mesh.m_aiIndices).subspan(primitive.m_iFirstIndex, primitive.m_iIndexCount));
        }
    }
    stage.m_xAlpha.reset();
    return true;
}

// ---- The darkness

// Black over the whole view, blended with the frame by its alpha.
static void DrawOverView(uint8_t alpha, Console::BlendKind blend, bool colour) {
    Console::PipeState state;
    Console::PipeKey& key = state.m_xKey;
    key.m_axStages[0] = {.m_xColour = {}, .m_xAlpha = {.d = Console::AlphaInput::Register0}};
    key.m_eDepthCompare = Console::Compare::Always;
    key.m_bDepthWrite = false;
    key.m_eBlend = blend;
    key.m_eSource = Console::BlendFactor::DestinationAlpha;
    key.m_eDestination = Console::BlendFactor::OneMinusDestinationAlpha;
    key.m_bWriteRed = key.m_bWriteGreen = key.m_bWriteBlue = colour;
    key.m_bWriteAlpha = !colour;
    state.m_xConstants.m_aiRegisters[0] = {0, 0, 0, alpha};

    qdProjectionChange projection(qdProjection::Screen);
    qdLoadCamera(state.m_xConstants);
    state.m_xConstants.m_axPositionMatrices[0] = qdMakePipeMatrix({});
    float right = float(qdGetView().m_xViewport.m_iWidth) / 2, top = float(qdGetView().m_xViewport.m_iHeight) / 2;
    qdVertex2D corners[] = {{-right, top}, {-right, -top}, {right, top}, {right, -top}};
    qdDraw(state, QPRIM_TRISTRIP, corners);
}

void qaFillStencilShadows(int darkness) {
    if (!s_bBegun) return;
    s_bBegun = false;
    DrawOverView(s_iShadow, Console::BlendKind::LogicAnd, false);
    DrawOverView(uint8_t(s_iShadow - darkness), Console::BlendKind::Subtract, false);
    DrawOverView(0, Console::BlendKind::Blend, true);
}
