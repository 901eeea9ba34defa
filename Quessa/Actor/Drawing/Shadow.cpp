#include "Quessa/Actor/Drawing/Shadow.h"

#include <algorithm>
#include <cfloat>
#include <utility>
#include <vector>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Pipe.h"
#include "Quessa/Display/RenderState.h"

// The alpha of the frame counts in how many volumes a pixel lies. One is enough to set the highest bit.
static constexpr uint8_t s_iNoVolume = 126, s_iStep = 4, s_iShadow = 128;

struct Volume {
    qmMatrix m_xObjectMatrix;
    std::vector<qdVertex> m_axVertices;
    std::vector<uint16_t> m_aiTriangles;
};
// Since the beginning. They are drawn in the end, when it is known how much of the screen they can darken.
static std::vector<Volume> s_axVolumes;

static bool s_bEnabled, s_bBegun;

void qaEnableStencilShadows() {
    s_bEnabled = true;
}
void qaDisableStencilShadows() {
    s_bEnabled = s_bBegun = false;
}

void qaBeginStencilShadows() {
    s_axVolumes.clear();
    s_bBegun = s_bEnabled;
}

bool qaRenderShadowVolume(const qaMeshBlock& mesh, std::span<const qdVertex> vertices) {
    if (!mesh.m_axBones.empty()) return s_bBegun;  // a skin is no volume, and nothing else is seen between them
    if (!s_bEnabled) return false;
    if (s_bBegun) {
        s_axVolumes.push_back({qdGetView().m_xObjectMatrix, {vertices.begin(), vertices.end()}, mesh.m_aiIndices});
    }
    return true;
}

// ---- Volumes

// A part of the view, in pixels from its centre, y up.
struct Area {
    float m_fLeft, m_fBottom, m_fRight, m_fTop;
};

// A pixel more on each side makes up for rounding.
static Area FindArea() {
    constexpr float Far = FLT_MAX;
    Area area{Far, Far, -Far, -Far};
    for (const Volume& volume : s_axVolumes) {
        std::vector<qmVector> points;
        for (const qdVertex& vertex : volume.m_axVertices) points.push_back({vertex.x, vertex.y, vertex.z});
        qdSetObjectMatrix(volume.m_xObjectMatrix);
        const auto sides = qdProjectPointsClip(points, points);
        if (sides.m_iAll) continue;  // out of the view
        bool isNear = sides.m_iAny & qdClipNear;
        for (const qmVector& point : points) {
            // A corner beside or behind the eye can be seen anywhere.
            if (isNear || point.w <= 0) return {-Far, -Far, Far, Far};
            area = {std::min(area.m_fLeft, point.x - 1), std::min(area.m_fBottom, point.y - 1),
                    std::max(area.m_fRight, point.x + 1), std::max(area.m_fTop, point.y + 1)};
        }
    }
    return area;
}

// Only what lies behind the scene counts: inside the volume that is its back, but not its front.
static void CountVolumes() {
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
    for (const Volume& volume : s_axVolumes) {
        qdSetObjectMatrix(volume.m_xObjectMatrix);
        for (auto [cull, blend] : {std::pair{CullFronts, qdBlendAddOne}, {CullBacks, qdBlendSubtractOne}}) {
            qdStateChange side(QRENDERSTATE_CULLMODE, cull), count(QRENDERSTATE_BLENDMODE, blend);
            qdDrawPrimitiveIndex(QPRIM_TRILIST, volume.m_axVertices, volume.m_aiTriangles);
        }
    }
    stage.m_xAlpha.reset();
}

// ---- The darkness

// The colour over the area, blended with the frame by its alpha; or only alpha.
static void DrawOver(const Area& area, const qColour& colour, Console::BlendKind blend, bool isColour) {
    Console::PipeState state;
    Console::PipeKey& key = state.m_xKey;
    key.m_axStages[0] = {.m_xColour = {.d = Console::ColourInput::Register0},
                         .m_xAlpha = {.d = Console::AlphaInput::Register0}};
    key.m_eDepthCompare = Console::Compare::Always;
    key.m_bDepthWrite = false;
    key.m_eBlend = blend;
    key.m_eSource = Console::BlendFactor::DestinationAlpha;
    key.m_eDestination = Console::BlendFactor::OneMinusDestinationAlpha;
    key.m_bWriteRed = key.m_bWriteGreen = key.m_bWriteBlue = isColour;
    key.m_bWriteAlpha = !isColour;
    state.m_xConstants.m_aiRegisters[0] = {colour.r, colour.g, colour.b, colour.a};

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
    if (!std::exchange(s_bBegun, false)) return;
    const qmMatrix objectMatrix = qdGetView().m_xObjectMatrix;
    const Area area = FindArea();
    if (area.m_fLeft < area.m_fRight) {
        DrawOver(area, {0, 0, 0, s_iNoVolume}, Console::BlendKind::None, false);
        CountVolumes();
        DrawOver(area, {0, 0, 0, s_iShadow}, Console::BlendKind::LogicAnd, false);  // nothing is left of the counting
        DrawOver(area, {0, 0, 0, uint8_t(s_iShadow - darkness)}, Console::BlendKind::Subtract, false);
        DrawOver(area, {0, 0, 0, 0}, Console::BlendKind::Blend, true);
    }
    qdSetObjectMatrix(objectMatrix);
}
