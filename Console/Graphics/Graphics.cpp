// The way of a draw to the screen: Draw keeps a copy of all that it was given. When somebody needs the picture,
// FinishDrawing turns each recorded draw into triangles on the screen (Triangles.cpp, with Vertices.cpp and
// Clipping.cpp), all draws at once on all cores. Then the screen is cut into tiles, and each core takes one tile after
// the other and paints into it what touches it, in the order of the draws (Painter.cpp, with Sampling.h, Combiner.h
// and Blending.h). No pixel depends on which core painted it, so pictures are the same everywhere.
#include "Console/Graphics.h"

#include "Console/Graphics/Frame.h"
#include "Console/Graphics/Painter.h"
#include "Console/Graphics/Workers.h"
#include "Console/Internal.h"

namespace Console {

// More is painted at once, even when nobody has asked for it yet.
constexpr size_t RecordedBytesLimit = 64 << 20;

static std::vector<RecordedDraw> s_axDraws;
static std::vector<ScreenTriangles> s_axTriangles;  // of each draw; there may be more from earlier frames
static size_t s_iRecordedBytes = 0;

// The shown frame, while nobody has looked at it: without a window most are never painted at all.
static struct {
    bool m_bWaits = false;
    std::vector<RecordedDraw> m_axDraws;
    Rectangle m_xArea;
    ClearValues m_xClear;
} s_xShown;

// What is still to be cleared before anything is painted.
static std::optional<std::pair<Rectangle, ClearValues>> s_xClear;

static RecordedDraw& Record(const PipeState& state, Primitive primitive, const VertexLayout& layout,
                            std::span<const uint8_t> vertices) {
    if (s_iRecordedBytes > RecordedBytesLimit) FinishDrawing();
    s_iRecordedBytes += sizeof(RecordedDraw) + vertices.size();
    RecordedDraw& draw = s_axDraws.emplace_back(RecordedDraw{.m_xState = state,
                                                             .m_ePrimitive = primitive,
                                                             .m_xLayout = layout,
                                                             .m_aiVertices = {vertices.begin(), vertices.end()}});
    for (size_t i = 0; i < state.m_xKey.m_iStages; ++i) {
        int slot = state.m_xKey.m_axStages[i].m_iTexture;
        if (slot >= 0) draw.m_apxImages[size_t(slot)] = GetImage(state.m_xConstants.m_axTextures[size_t(slot)]);
    }
    return draw;
}

void Draw(const PipeState& state, Primitive primitive, const VertexLayout& layout, const void* vertices, int count) {
    if (count <= 0) return;
    Record(state, primitive, layout, {static_cast<const uint8_t*>(vertices), size_t(count * layout.m_iStride)});
}

void DrawIndexed(const PipeState& state, Primitive primitive, const VertexLayout& layout, const void* vertices,
                 std::span<const uint16_t> indices) {
    if (indices.empty()) return;
    uint16_t lowest = indices[0], highest = indices[0];
    for (uint16_t index : indices) {
        lowest = std::min(lowest, index);
        highest = std::max(highest, index);
    }
    auto stride = size_t(layout.m_iStride);
    const uint8_t* first = static_cast<const uint8_t*>(vertices) + lowest * stride;
    RecordedDraw& draw = Record(state, primitive, layout, {first, size_t(highest - lowest + 1) * stride});
    draw.m_aiIndices.assign(indices.begin(), indices.end());
    for (uint16_t& index : draw.m_aiIndices) index = uint16_t(index - lowest);
}

static void PaintTile(const Rectangle& tile) {
    if (s_xClear) ClearFrame(Intersect(tile, s_xClear->first), s_xClear->second);
    const auto triangles = std::span(s_axTriangles).first(s_axDraws.size());
    thread_local Painter painter;
    auto touches = [&](const auto& drawn) { return Overlap(tile, drawn.m_xBounds); };
    if (std::none_of(triangles.begin(), triangles.end(), touches)) return;

    painter.BeginTile(tile);
    for (size_t i = 0; i < triangles.size(); ++i) {
        if (touches(triangles[i])) painter.Paint(s_axDraws[i], triangles[i]);
    }
    painter.EndTile();
}

static void FinishClearing() {
    if (s_xClear) ClearFrame(s_xClear->first, s_xClear->second);
    s_xClear.reset();
}

static void ForgetShownFrame() {
    if (!std::exchange(s_xShown.m_bWaits, false)) return;
    if (s_xClear && !Covers(s_xShown.m_xArea, s_xClear->first)) FinishClearing();
    s_xClear = {s_xShown.m_xArea, s_xShown.m_xClear};
}

// What was drawn since is not in it yet.
static void PaintShownFrame(std::span<Colour> picture) {
    if (!std::exchange(s_xShown.m_bWaits, false)) return;
    std::swap(s_axDraws, s_xShown.m_axDraws);
    size_t recordedBytes = s_iRecordedBytes;
    CopyToPicture(s_xShown.m_xArea, picture);
    s_xClear = {s_xShown.m_xArea, s_xShown.m_xClear};
    std::swap(s_axDraws, s_xShown.m_axDraws);
    s_iRecordedBytes = recordedBytes;
}

void ShowFrame(int width, int height, const std::optional<ClearValues>& clear) {
    const Rectangle area = Intersect({0, 0, width, height}, WholeFrame);
    ForgetShownFrame();
    AgeImages();
    bool leavesNothing =
        clear && clear->m_bRed && clear->m_bGreen && clear->m_bBlue && clear->m_bAlpha && clear->m_bDepth;
    if (!leavesNothing) {
        std::vector<Colour> picture(size_t(width) * size_t(height));
        CopyToPicture(area, picture, clear);
        return ShowPicture(width, height, [=](std::span<Colour> out) { std::ranges::copy(picture, out.begin()); });
    }
    s_xShown.m_axDraws.clear();
    std::swap(s_axDraws, s_xShown.m_axDraws);
    s_iRecordedBytes = 0;
    s_xShown.m_bWaits = true;
    s_xShown.m_xArea = area;
    s_xShown.m_xClear = *clear;
    ShowPicture(width, height, PaintShownFrame);
}

void FinishDrawing() {
    ForgetShownFrame();
    if (s_axDraws.empty()) return FinishClearing();
    s_axTriangles.resize(std::max(s_axTriangles.size(), s_axDraws.size()));
    RunOnAllCores(int(s_axDraws.size()), [](int i) { MakeTriangles(s_axDraws[size_t(i)], s_axTriangles[size_t(i)]); });

    constexpr int Columns = (FrameWidth + TileWidth - 1) / TileWidth,
                  Rows = (FrameHeight + TileHeight - 1) / TileHeight;
    RunOnAllCores(Columns * Rows, [](int i) {
        PaintTile(Intersect({i % Columns * TileWidth, i / Columns * TileHeight, TileWidth, TileHeight}, WholeFrame));
    });
    s_xClear.reset();
    s_axDraws.clear();
    s_iRecordedBytes = 0;
}

}  // namespace Console
