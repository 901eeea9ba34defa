#include "Console/Graphics/Triangles.h"

#include "Console/Graphics/Clipping.h"
#include "Console/Graphics/Frame.h"

namespace Console {

namespace {

class TriangleMaker {
public:
    explicit TriangleMaker(const RecordedDraw& draw)
        : m_xDraw(draw),
          m_xConstants(draw.m_xState.m_xConstants),
          m_iVertices(draw.m_aiVertices.size() / size_t(draw.m_xLayout.m_iStride)),
          m_iVectors(CountVertexVectors(draw.m_xState.m_xKey)),
          m_xArea(Intersect(m_xConstants.m_xScissor, WholeFrame)) {}

    ScreenTriangles Make() {
        ShadeVertices();
        ConnectVertices();
        for (size_t i = 0; i < m_axVectors.size(); i += m_iVectors) MoveToScreen(&m_axVectors[i]);
        return KeepVisible();
    }

private:
    using Corners = std::array<uint32_t, 3>;

    void ShadeVertices();
    void ConnectVertices();
    uint32_t GetCorner(int number) const;
    void AddTriangle(int a, int b, int c);
    void AddLine(int a, int b);
    void AddPoint(int a);

    void ClipAndAdd(const Corners& corners);
    void MoveToScreen(Vector4* vertex) const;
    ScreenTriangles KeepVisible();
    bool IsCulled(const Corners& corners) const;
    Rectangle GetBounds(const Corners& corners) const;

    // A corner that lies beside a vertex, by half pixels.
    struct MovedCorner {
        uint32_t m_iVertex;
        float m_fX, m_fY;
    };
    void AddQuad(const MovedCorner (&corners)[4]);

    const RecordedDraw& m_xDraw;
    const PipeConstants& m_xConstants;
    const size_t m_iVertices;
    const size_t m_iVectors;  // of each
    const Rectangle m_xArea;
    std::vector<Vector4> m_axVectors;
    std::vector<Corners> m_aiTriangles;
};

void TriangleMaker::ShadeVertices() {
    const VertexShader shader(m_xDraw.m_xState, m_xDraw.m_xLayout);
    const auto stride = size_t(m_xDraw.m_xLayout.m_iStride);
    m_axVectors.resize(m_iVertices * m_iVectors);
    for (size_t i = 0; i < m_iVertices; ++i) {
        shader.Shade(&m_xDraw.m_aiVertices[i * stride], &m_axVectors[i * m_iVectors]);
    }
}

void TriangleMaker::ConnectVertices() {
    const int count = int(m_xDraw.m_aiIndices.empty() ? m_iVertices : m_xDraw.m_aiIndices.size());
    switch (m_xDraw.m_ePrimitive) {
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

uint32_t TriangleMaker::GetCorner(int number) const {
    size_t vertex = m_xDraw.m_aiIndices.empty() ? size_t(number) : m_xDraw.m_aiIndices[size_t(number)];
    return uint32_t(vertex * m_iVectors);
}

void TriangleMaker::AddTriangle(int a, int b, int c) {
    ClipAndAdd({GetCorner(a), GetCorner(b), GetCorner(c)});
}

// A line is a quad of one pixel's width. Widening it before it is clipped keeps it right where it ends behind the eye.
void TriangleMaker::AddLine(int a, int b) {
    uint32_t first = GetCorner(a), second = GetCorner(b);
    Vector4 from = m_axVectors[first], to = m_axVectors[second];
    float x = (to[0] * from[3] - from[0] * to[3]) * m_xConstants.m_fViewportWidth;
    float y = (to[1] * from[3] - from[1] * to[3]) * m_xConstants.m_fViewportHeight;
    float length = std::sqrt(x * x + y * y);
    if (length == 0) return;
    x /= length;
    y /= length;
    AddQuad({{first, -y, x}, {second, -y, x}, {second, y, -x}, {first, y, -x}});
}

void TriangleMaker::AddPoint(int a) {
    uint32_t vertex = GetCorner(a);
    AddQuad({{vertex, -1, 1}, {vertex, 1, 1}, {vertex, 1, -1}, {vertex, -1, -1}});
}

void TriangleMaker::AddQuad(const MovedCorner (&corners)[4]) {
    auto first = uint32_t(m_axVectors.size()), step = uint32_t(m_iVectors);
    for (const MovedCorner& corner : corners) {
        size_t start = m_axVectors.size();
        m_axVectors.resize(start + m_iVectors);
        std::copy_n(&m_axVectors[corner.m_iVertex], m_iVectors, &m_axVectors[start]);
        Vector4& place = m_axVectors[start];
        place[0] += corner.m_fX / m_xConstants.m_fViewportWidth * place[3];
        place[1] += corner.m_fY / m_xConstants.m_fViewportHeight * place[3];
    }
    ClipAndAdd({first, first + step, first + 2 * step});
    ClipAndAdd({first, first + 2 * step, first + 3 * step});
}

void TriangleMaker::ClipAndAdd(const Corners& corners) {
    uint8_t all = 0xff, any = 0;
    for (uint32_t corner : corners) {
        uint8_t codes = GetClipCodes(m_axVectors[corner]);
        all &= codes;
        any |= codes;
    }
    if (all) return;
    if (!any) {
        m_aiTriangles.push_back(corners);
        return;
    }
    std::vector<Vector4> polygon =
        ClipTriangle({&m_axVectors[corners[0]], &m_axVectors[corners[1]], &m_axVectors[corners[2]]}, m_iVectors, any);
    auto first = uint32_t(m_axVectors.size()), step = uint32_t(m_iVectors);
    m_axVectors.insert(m_axVectors.end(), polygon.begin(), polygon.end());
    for (uint32_t next = first + 2 * step; next < m_axVectors.size(); next += step) {
        m_aiTriangles.push_back({first, next - step, next});
    }
}

// Places are rounded to sixteenths of a pixel, so that corners that are meant to be the same are.
void TriangleMaker::MoveToScreen(Vector4* vertex) const {
    constexpr float Parts = 16;
    Vector4 place = *vertex;
    float scale = 1 / place[3];
    float x = m_xConstants.m_fViewportX + (0.5f + 0.5f * place[0] * scale) * m_xConstants.m_fViewportWidth;
    float y = m_xConstants.m_fViewportY + (0.5f - 0.5f * place[1] * scale) * m_xConstants.m_fViewportHeight;
    *vertex = Vector4{std::nearbyint(x * Parts) / Parts, std::nearbyint(y * Parts) / Parts,
                      (1 + place[2] * scale) * float(FarthestDepth), scale};
    for (size_t i = 1; i < m_iVectors; ++i) vertex[i] *= scale;
}

ScreenTriangles TriangleMaker::KeepVisible() {
    ScreenTriangles triangles;
    triangles.m_axTriangles.reserve(m_aiTriangles.size());
    for (const Corners& corners : m_aiTriangles) {
        Rectangle bounds = GetBounds(corners);
        if (bounds.m_iWidth == 0 || bounds.m_iHeight == 0 || IsCulled(corners)) continue;
        triangles.m_axTriangles.push_back({corners, bounds});
        triangles.m_xBounds = triangles.m_axTriangles.size() == 1 ? bounds : Unite(triangles.m_xBounds, bounds);
    }
    triangles.m_axVectors = std::move(m_axVectors);
    return triangles;
}

bool TriangleMaker::IsCulled(const Corners& corners) const {
    Vector4 start = m_axVectors[corners[0]];
    Vector4 first = m_axVectors[corners[1]] - start, second = m_axVectors[corners[2]] - start;
    float area = first[0] * second[1] - second[0] * first[1];
    if (area == 0) return true;
    if (m_xDraw.m_ePrimitive < Primitive::Triangles) return false;
    bool clockwise = area > 0;
    return m_xDraw.m_xState.m_xKey.m_eCull == (clockwise ? Cull::Front : Cull::Back);
}

// The pixels whose middles may lie inside, as far as the scissor lets them.
Rectangle TriangleMaker::GetBounds(const Corners& corners) const {
    Vector4 a = m_axVectors[corners[0]], b = m_axVectors[corners[1]], c = m_axVectors[corners[2]];
    Vector4 low = a < b ? a : b, high = a > b ? a : b;
    low = low < c ? low : c;
    high = high > c ? high : c;
    int left = RoundHalfDown(low[0]), top = RoundHalfDown(low[1]);
    return Intersect(m_xArea, {left, top, RoundHalfDown(high[0]) - left, RoundHalfDown(high[1]) - top});
}

}  // namespace

ScreenTriangles MakeTriangles(const RecordedDraw& draw) {
    return TriangleMaker(draw).Make();
}

}  // namespace Console
