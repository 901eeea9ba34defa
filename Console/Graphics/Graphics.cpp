// The way of a draw to the screen: Draw keeps a copy of all that it was given. When somebody needs the picture,
// FinishDrawing turns each recorded draw into triangles on the screen (Triangles.cpp, with Vertices.cpp and
// Clipping.cpp), all draws at once on all cores. Then the screen is cut into tiles, and each core takes one tile after
// the other and paints into it what touches it, in the order of the draws (Painter.cpp, with Sampling.cpp, Combiner.cpp
// and Blending.cpp). No pixel depends on which core painted it, so pictures are the same everywhere.
#include "Console/Graphics.h"

#include "Console/Graphics/Frame.h"
#include "Console/Graphics/Painter.h"
#include "Console/Graphics/Workers.h"

namespace Console {

// More is painted at once, even when nobody has asked for it yet.
constexpr size_t RecordedBytesLimit = 64 << 20;

static std::vector<RecordedDraw> s_axDraws;
static size_t s_iRecordedBytes = 0;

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
    auto [lowest, highest] = std::minmax_element(indices.begin(), indices.end());
    auto stride = size_t(layout.m_iStride);
    const uint8_t* first = static_cast<const uint8_t*>(vertices) + *lowest * stride;
    RecordedDraw& draw = Record(state, primitive, layout, {first, size_t(*highest - *lowest + 1) * stride});
    draw.m_aiIndices.reserve(indices.size());
    for (uint16_t index : indices) draw.m_aiIndices.push_back(uint16_t(index - *lowest));
}

static void PaintTile(const Rectangle& tile, std::span<const ScreenTriangles> triangles) {
    thread_local Painter painter;
    auto touches = [&](const auto& drawn) { return Overlap(tile, drawn.m_xBounds); };
    if (std::none_of(triangles.begin(), triangles.end(), touches)) return;

    painter.BeginTile(tile);
    for (size_t i = 0; i < triangles.size(); ++i) {
        if (!touches(triangles[i])) continue;
        for (const ScreenTriangles::Triangle& triangle : triangles[i].m_axTriangles) {
            if (touches(triangle)) painter.Paint(s_axDraws[i], triangles[i], triangle);
        }
    }
    painter.EndTile();
}

void FinishDrawing() {
    if (s_axDraws.empty()) return;
    std::vector<ScreenTriangles> triangles(s_axDraws.size());
    RunOnAllCores(int(s_axDraws.size()), [&](int i) { triangles[size_t(i)] = MakeTriangles(s_axDraws[size_t(i)]); });

    constexpr int Columns = (FrameWidth + TileWidth - 1) / TileWidth,
                  Rows = (FrameHeight + TileHeight - 1) / TileHeight;
    RunOnAllCores(Columns * Rows, [&](int i) {
        PaintTile(Intersect({i % Columns * TileWidth, i / Columns * TileHeight, TileWidth, TileHeight}, WholeFrame),
                  triangles);
    });
    s_axDraws.clear();
    s_iRecordedBytes = 0;
}

}  // namespace Console
