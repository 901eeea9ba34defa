#include "Console/Graphics.h"

#include "Console/Graphics/Clipping.h"
#include "Console/Graphics/Frame.h"
#include "Console/Graphics/Painter.h"

namespace Console {

namespace {

// One call of Draw.
class Drawing {
public:
    Drawing(const PipeState& state, const VertexLayout& layout)
        : m_xPaintState(state),
          m_xConstants(state.m_xConstants),
          m_xShader(state, layout),
          m_iVectors(CountVertexVectors(state.m_xKey)),
          m_xArea(Intersect(state.m_xConstants.m_xScissor, {0, 0, FrameWidth, FrameHeight})) {}

    void AddVertex(const uint8_t* vertex) {
        m_axVertices.resize(m_axVertices.size() + size_t(m_iVectors));
        m_xShader.Shade(vertex, &*m_axVertices.end() - m_iVectors);
    }

    void Connect(Primitive primitive);

private:
    const Vector4* GetVertex(int index) const { return &m_axVertices[size_t(index * m_iVectors)]; }
    int CountVertices() const { return int(m_axVertices.size()) / m_iVectors; }

    void AddTriangle(int a, int b, int c);
    void AddLine(int a, int b);
    void AddPoint(int a);

    // Moved on the screen by half pixels.
    struct MovedVertex {
        int m_iVertex;
        float m_fX, m_fY;
    };
    void AddQuad(const MovedVertex (&corners)[4]);

    void ToScreen(Vector4* corner) const;
    void PaintOnScreen(Corners& corners);

    const PaintState m_xPaintState;
    const PipeConstants& m_xConstants;
    const VertexShader m_xShader;
    const int m_iVectors;
    const Rectangle m_xArea;
    std::vector<Vector4> m_axVertices;
};

void Drawing::Connect(Primitive primitive) {
    int count = CountVertices();
    switch (primitive) {
        case Primitive::Points:
            for (int i = 0; i < count; ++i) AddPoint(i);
            break;
        case Primitive::Lines:
            for (int i = 0; i + 1 < count; i += 2) AddLine(i, i + 1);
            break;
        case Primitive::LineStrip:
            for (int i = 0; i + 1 < count; ++i) AddLine(i, i + 1);
            break;
        case Primitive::Triangles:
            for (int i = 0; i + 2 < count; i += 3) AddTriangle(i, i + 1, i + 2);
            break;
        case Primitive::TriangleStrip:
            for (int i = 0; i + 2 < count; ++i) AddTriangle(i, i + 1 + i % 2, i + 2 - i % 2);
            break;
        case Primitive::TriangleFan:
            for (int i = 1; i + 1 < count; ++i) AddTriangle(0, i, i + 1);
            break;
        case Primitive::Quads:
            for (int i = 0; i + 3 < count; i += 4) {
                AddTriangle(i, i + 1, i + 2);
                AddTriangle(i, i + 2, i + 3);
            }
            break;
    }
}

void Drawing::ToScreen(Vector4* corner) const {
    constexpr float SubPixels = 16;
    Vector4 place = *corner;
    float scale = 1 / place[3];
    float x = m_xConstants.m_fViewportX + (0.5f + 0.5f * place[0] * scale) * m_xConstants.m_fViewportWidth;
    float y = m_xConstants.m_fViewportY + (0.5f - 0.5f * place[1] * scale) * m_xConstants.m_fViewportHeight;
    *corner = Vector4{std::round(x * SubPixels) / SubPixels, std::round(y * SubPixels) / SubPixels,
                      (1 + place[2] * scale) * float(FarthestDepth), scale};
    for (int i = 1; i < m_iVectors; ++i) corner[i] *= scale;
}

void Drawing::AddTriangle(int a, int b, int c) {
    const Vector4* corners[3] = {GetVertex(a), GetVertex(b), GetVertex(c)};
    uint8_t codes[3];
    for (size_t i = 0; i < 3; ++i) codes[i] = GetClipCodes(*corners[i]);
    if (codes[0] & codes[1] & codes[2]) return;
    std::vector<Vector4> polygon = ClipTriangle(corners, m_iVectors, codes[0] | codes[1] | codes[2]);
    for (size_t i = 0; i < polygon.size(); i += size_t(m_iVectors)) {
        if (polygon[i][3] <= 0) return;
        ToScreen(&polygon[i]);
    }
    for (size_t i = 2 * size_t(m_iVectors); i < polygon.size(); i += size_t(m_iVectors)) {
        PaintOnScreen({&polygon[0], &polygon[i - size_t(m_iVectors)], &polygon[i]});
    }
}

void Drawing::PaintOnScreen(Corners& corners) {
    Vector4 first = *corners[1] - *corners[0], second = *corners[2] - *corners[0];
    float area = first[0] * second[1] - second[0] * first[1];
    if (area == 0) return;
    bool front = area > 0;
    if (m_xPaintState.m_xKey.m_eCull == (front ? Cull::Front : Cull::Back)) return;
    static Painter painter;
    painter.Paint(m_xPaintState, corners, m_xArea);
}

// A line is a quad of one pixel's width. Widening it before it is clipped keeps it right where it ends behind the eye.
void Drawing::AddLine(int a, int b) {
    Vector4 from = *GetVertex(a), to = *GetVertex(b);
    float x = (to[0] * from[3] - from[0] * to[3]) * m_xConstants.m_fViewportWidth;
    float y = (to[1] * from[3] - from[1] * to[3]) * m_xConstants.m_fViewportHeight;
    float length = std::sqrt(x * x + y * y);
    if (length > 0)
        AddQuad({{a, -y / length, x / length},
                 {b, -y / length, x / length},
                 {b, y / length, -x / length},
                 {a, y / length, -x / length}});
}

void Drawing::AddPoint(int a) {
    AddQuad({{a, -1, 1}, {a, 1, 1}, {a, 1, -1}, {a, -1, -1}});
}

void Drawing::AddQuad(const MovedVertex (&corners)[4]) {
    int first = CountVertices();
    for (const MovedVertex& corner : corners) {
        size_t start = m_axVertices.size();
        m_axVertices.resize(start + size_t(m_iVectors));
        std::copy_n(GetVertex(corner.m_iVertex), m_iVectors, &m_axVertices[start]);
        Vector4& place = m_axVertices[start];
        place[0] += corner.m_fX / m_xConstants.m_fViewportWidth * place[3];
        place[1] += corner.m_fY / m_xConstants.m_fViewportHeight * place[3];
    }
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first, first + 2, first + 3);
    m_axVertices.resize(size_t(first * m_iVectors));
}

}  // namespace

void Draw(const PipeState& state, Primitive primitive, const VertexLayout& layout, const void* vertices, int count) {
    Drawing drawing(state, layout);
    const auto* vertex = static_cast<const uint8_t*>(vertices);
    for (int i = 0; i < count; ++i) drawing.AddVertex(vertex + i * layout.m_iStride);
    drawing.Connect(primitive);
}

void DrawIndexed(const PipeState& state, Primitive primitive, const VertexLayout& layout, const void* vertices,
                 std::span<const uint16_t> indices) {
    Drawing drawing(state, layout);
    const auto* vertex = static_cast<const uint8_t*>(vertices);
    for (uint16_t index : indices) drawing.AddVertex(vertex + index * layout.m_iStride);
    drawing.Connect(primitive);
}

void FinishDrawing() {}

}  // namespace Console
