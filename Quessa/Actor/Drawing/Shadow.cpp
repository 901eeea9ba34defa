#include "Quessa/Actor/Drawing/Shadow.h"

#include <algorithm>
#include <cfloat>
#include <vector>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Pipe.h"
#include "Quessa/Display/RenderState.h"

// The alpha of the frame counts in how many volumes a pixel lies. One is enough to set the highest bit.
static constexpr uint8_t s_iStep = 4, s_iShadow = 128;
static constexpr qColour s_xNoVolume{0, 0, 0, 63};  // 126 in the frame

static bool s_bEnabled, s_bBegun;

// The part of the view that the volumes may darken, in pixels from its centre, y up.
struct Area {
    float m_fLeft, m_fBottom, m_fRight, m_fTop;
};
static constexpr Area s_xNowhere{FLT_MAX, FLT_MAX, -FLT_MAX, -FLT_MAX},
    s_xEverywhere{-FLT_MAX, -FLT_MAX, FLT_MAX, FLT_MAX};
static Area s_xArea;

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
    s_xArea = s_xNowhere;
    s_bBegun = true;
}

// ---- Volumes

// A pixel more on each side makes up for rounding.
static void WidenArea(std::span<const qdVertex> vertices) {
    std::vector<qmVector> points;
    for (const qdVertex& vertex : vertices) points.push_back({vertex.x, vertex.y, vertex.z});
    bool isNear = qdProjectPointsClip(points, points).m_iAny & qdClipNear;
    for (const qmVector& point : points) {
        if (isNear || point.w <= 0) {  // a corner beside or behind the eye can be seen anywhere
            s_xArea = s_xEverywhere;
            return;
        }
        s_xArea = {std::min(s_xArea.m_fLeft, point.x - 1), std::min(s_xArea.m_fBottom, point.y - 1),
                   std::max(s_xArea.m_fRight, point.x + 1), std::max(s_xArea.m_fTop, point.y + 1)};
    }
}

// Only what lies behind the scene counts: inside the volume that is its back, but not its front.
bool qaDrawShadowVolume(const qaMesh& mesh, std::span<const qdVertex> vertices) {
    if (!s_bEnabled) return false;
    if (!s_bBegun) return true;
    WidenArea(vertices);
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

// Black over the area, blended with the frame by its alpha.
static void DrawOver(const Area& area, uint8_t alpha, Console::BlendKind blend, bool colour) {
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
    const float left = std::max(-right, area.m_fLeft), bottom = std::max(-top, area.m_fBottom);
    right = std::min(right, area.m_fRight);
    top = std::min(top, area.m_fTop);
    if (left >= right || bottom >= top) return;
    qdVertex2D corners[] = {{left, top}, {left, bottom}, {right, top}, {right, bottom}};
    qdDraw(state, QPRIM_TRISTRIP, corners);
}

void qaFillStencilShadows(int darkness) {
    if (!s_bBegun) return;
    s_bBegun = false;
    DrawOver(s_xEverywhere, s_iShadow, Console::BlendKind::LogicAnd, false);  // nothing is left of the counting
    DrawOver(s_xArea, uint8_t(s_iShadow - darkness), Console::BlendKind::Subtract, false);
    DrawOver(s_xArea, 0, Console::BlendKind::Blend, true);
}
