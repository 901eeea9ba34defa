/*
 * Keeps two rolling rows of values and draws them as curves over the picture. qdEnableGraphs sets
 * up both graphs or drops them, and their list doubles as the switch: qdDrawGraphs does nothing
 * while it is empty. Each further call adds one value to each row, so a step in x is one call and
 * not a fixed time.
 */
#include "Quessa/Display/Graphs.h"

#include <cmath>
#include <deque>
#include <string>
#include <vector>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Text/ROMFont.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Kernel/Heap.h"
#include "Quessa/Kernel/Timer.h"

namespace {
struct qdGraph {
    float m_fBottom, m_fUnit;  // where 0 lies, and pixels for each unit
    float m_fGuide;            // a line at so many units
    qColour m_xColour;
    std::deque<float> m_afValues{};
};
}  // namespace

constexpr size_t Width = 320;
static constexpr qColour s_xGrey{150, 150, 150, 127}, s_xYellow{255, 220, 80, 127}, s_xBlue{110, 190, 255, 127};
static std::vector<qdGraph> s_axGraphs;

void qdEnableGraphs(bool enable) {
    s_axGraphs.clear();
    if (!enable) return;
    // qdDrawGraphs takes the graphs by number, so this order must stay. A frame of 16.7 ms lies
    // about 67 pixels above the bottom, on the guide.
    s_axGraphs.push_back({-200, 4, 1000 / 60.f, s_xYellow});  // milliseconds of a frame
    s_axGraphs.push_back({-100, 0.25f, 256, s_xBlue});        // free megabytes of the heap
}

static void DrawLevel(const qdGraph& graph, float value) {
    float y = graph.m_fBottom + value * graph.m_fUnit;
    qdVertex2D ends[] = {{-float(Width) / 2, y, 0, s_xGrey}, {float(Width) / 2, y, 0, s_xGrey}};
    qdDrawPrimitive(QPRIM_LINESTRIP, std::span<const qdVertex2D>(ends));
}

static void AddAndDraw(qdGraph& graph, float value) {
    graph.m_afValues.push_back(value);
    if (graph.m_afValues.size() > Width) graph.m_afValues.pop_front();
    DrawLevel(graph, 0);
    DrawLevel(graph, graph.m_fGuide);
    std::vector<qdVertex2D> curve;
    for (float each : graph.m_afValues) {
        // One pixel for each value: the oldest lies at x = -160, and the newest of a full row at
        // 159.
        float x = float(curve.size()) - float(Width) / 2;
        curve.push_back({x, graph.m_fBottom + each * graph.m_fUnit, 0, graph.m_xColour});
    }
    qdDrawPrimitive(QPRIM_LINESTRIP, std::span<const qdVertex2D>(curve));
}

void qdDrawGraphs() {
    if (s_axGraphs.empty()) return;
    qdProjectionChange projection(qdProjection::Screen);
    // Drawn whatever depth the scene left behind, and without changing that depth.
    qdStateChange inFront(QRENDERSTATE_ZFUNC, qdCompareAlways), noDepth(QRENDERSTATE_ZWRITE, 0);
    qdStateChange unlit(QRENDERSTATE_LIGHTING, 0), blending(QRENDERSTATE_ALPHABLEND, 1);
    qdSetTexture(0, nullptr);
    AddAndDraw(s_axGraphs[0], qkTicksToMilliseconds(qdLastFrameTime()));
    // In units of 1 << 20 bytes: 256 of them reach the guide, 64 pixels up at y = -36.
    AddAndDraw(s_axGraphs[1], float(qkHeapFreeSpace()) / (1 << 20));
    std::string rate = std::to_string(std::lround(qdGetFrameRate()));
    qdDrawROMFontText(std::u16string(rate.begin(), rate.end()), float(Width) / 2 + 8, s_axGraphs[0].m_fBottom + 16,
                      s_xYellow, 12);
}
