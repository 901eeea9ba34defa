/*
 * Turns a recorded draw into triangles on the screen, each with the rectangle of pixels that it
 * may touch. All vertices are first moved and given clip codes, then joined as the primitive
 * demands, with lines and points widened into quads. Triangles without any code share their shaded
 * vertices through KeepVertex; the others, and all quads, get corners of their own in ClipAndAdd.
 * Both ways end in FindVisible and Keep. Corners are named by number, not by pointer, because the
 * list of vectors can move as it grows.
 */
#include "Console/Graphics/Triangles.h"

#include <optional>

#include "Console/Graphics/Batch.h"
#include "Console/Graphics/Clipping.h"
#include "Console/Graphics/Frame.h"

namespace Console {

namespace {

// Serves one draw. Members are set up in the order of their declaration, and m_xArea reads
// m_xConstants, which must stay before it.
class TriangleMaker {
public:
    TriangleMaker(const RecordedDraw& draw, ScreenTriangles& result)
        : m_xDraw(draw),
          m_xConstants(draw.m_xState.m_xConstants),
          m_xShader(draw.m_xState, draw.m_xLayout),
          m_iVectors(CountVertexVectors(draw.m_xState.m_xKey)),
          m_xArea(Intersect(m_xConstants.m_xScissor, WholeFrame)),
          m_xResult(result) {}

    void Make() {
        m_xResult.m_axVectors.clear();
        m_xResult.m_axTriangles.clear();
        m_xResult.m_xBounds = {};
        MoveVertices();
        ConnectVertices();
    }

private:
    // Most vertices belong to nothing that is seen. They are moved, but neither lit nor kept.
    struct Vertex {
        Vector4 m_xClipPosition, m_xPlace;  // the place only when no code is set
        uint8_t m_iClipCodes;
        uint32_t m_iRow;  // in the result, or NoRow
    };
    static constexpr uint32_t NoRow = ~0u;

    void MoveVertices();
    void ConnectVertices();
    size_t GetVertex(int number) const;
    void AddTriangle(int a, int b, int c);
    void AddLine(int a, int b);
    void AddPoint(int a);

    // A corner that lies beside a vertex, by half pixels.
    struct MovedCorner {
        size_t m_iVertex;
        float m_fX, m_fY;
    };
    void AddQuad(const MovedCorner (&corners)[4]);

    const uint8_t* GetBytes(size_t vertex) const {
        return &m_xDraw.m_aiVertices[vertex * size_t(m_xDraw.m_xLayout.m_iStride)];
    }
    uint32_t KeepVertex(size_t vertex);
    std::vector<Vector4> ShadeForClipping(size_t vertex) const;
    void ClipAndAdd(const Vector4* const (&corners)[3], uint8_t codes);

    Vector4 MoveToScreen(Vector4 position) const;
    std::optional<Rectangle> FindVisible(Vector4 a, Vector4 b, Vector4 c) const;
    void Keep(const std::array<uint32_t, 3>& rows, const Rectangle& bounds);

    const RecordedDraw& m_xDraw;
    const PipeConstants& m_xConstants;
    const VertexShader m_xShader;
    const size_t m_iVectors;  // of each vertex
    const Rectangle m_xArea;
    // Shared by all makers on a thread, so that its memory serves draw after draw. Two of them
    // must not work on one thread at a time, as MoveVertices empties it.
    static thread_local std::vector<Vertex> m_axVertices;
    ScreenTriangles& m_xResult;
};

thread_local std::vector<TriangleMaker::Vertex> TriangleMaker::m_axVertices;

void TriangleMaker::MoveVertices() {
    const size_t count = m_xDraw.m_aiVertices.size() / size_t(m_xDraw.m_xLayout.m_iStride);
    m_axVertices.clear();
    m_axVertices.reserve(count);
    for (size_t i = 0; i < count; ++i) {
        Vector4 position = m_xShader.GetPosition(GetBytes(i));
        uint8_t codes = GetClipCodes(position);
        m_axVertices.push_back({position, codes ? Vector4{} : MoveToScreen(position), codes, NoRow});
    }
}

void TriangleMaker::ConnectVertices() {
    // Leftover vertices that fill no whole primitive are dropped: seven in Triangles make two.
    const int count = int(m_xDraw.m_aiIndices.empty() ? m_axVertices.size() : m_xDraw.m_aiIndices.size());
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
            // Every second triangle swaps its last two corners, 0 1 2 and then 1 3 2, so that all
            // turn the same way and culling treats them alike.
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

size_t TriangleMaker::GetVertex(int number) const {
    return m_xDraw.m_aiIndices.empty() ? size_t(number) : m_xDraw.m_aiIndices[size_t(number)];
}

void TriangleMaker::AddTriangle(int first, int second, int third) {
    const size_t corners[] = {GetVertex(first), GetVertex(second), GetVertex(third)};
    const Vertex &a = m_axVertices[corners[0]], &b = m_axVertices[corners[1]], &c = m_axVertices[corners[2]];
    // Codes of 1, 1 and 3 share a bit, so all corners lie beyond one border. Codes of 1, 0 and 2
    // share none and are clipped with 3.
    if (a.m_iClipCodes & b.m_iClipCodes & c.m_iClipCodes) return;
    if (uint8_t codes = a.m_iClipCodes | b.m_iClipCodes | c.m_iClipCodes) {
        auto shadedA = ShadeForClipping(corners[0]), shadedB = ShadeForClipping(corners[1]),
             shadedC = ShadeForClipping(corners[2]);
        ClipAndAdd({shadedA.data(), shadedB.data(), shadedC.data()}, codes);
    } else if (auto bounds = FindVisible(a.m_xPlace, b.m_xPlace, c.m_xPlace)) {
        Keep({KeepVertex(corners[0]), KeepVertex(corners[1]), KeepVertex(corners[2])}, *bounds);
    }
}

// A line is a quad of one pixel's width. Widening it before it is clipped keeps it right where it ends behind the eye.
void TriangleMaker::AddLine(int a, int b) {
    size_t first = GetVertex(a), second = GetVertex(b);
    Vector4 from = m_axVertices[first].m_xClipPosition, to = m_axVertices[second].m_xClipPosition;
    // The way from one end to the other on the screen, multiplied by both w so that nothing is
    // divided by them. If their product is negative the direction turns round, which only swaps
    // the sides of the quad.
    float x = (to[0] * from[3] - from[0] * to[3]) * m_xConstants.m_fViewportWidth;
    float y = (to[1] * from[3] - from[1] * to[3]) * m_xConstants.m_fViewportHeight;
    float length = std::sqrt(x * x + y * y);
    if (length == 0) return;
    x /= length;
    y /= length;
    // Steps across the line, to either side: a level one, with x = 1 and y = 0, gets corners half
    // a pixel above and below.
    AddQuad({{first, -y, x}, {second, -y, x}, {second, y, -x}, {first, y, -x}});
}

void TriangleMaker::AddPoint(int a) {
    size_t vertex = GetVertex(a);
    AddQuad({{vertex, -1, 1}, {vertex, 1, 1}, {vertex, 1, -1}, {vertex, -1, -1}});
}

void TriangleMaker::AddQuad(const MovedCorner (&corners)[4]) {
    std::vector<Vector4> shaded[4];
    uint8_t codes[4];
    for (size_t i = 0; i < 4; ++i) {
        shaded[i] = ShadeForClipping(corners[i].m_iVertex);
        Vector4& place = shaded[i][0];
        // Multiplied by w because MoveToScreen divides by it. With a width of 640 and w = 2, a
        // step of 1 adds 2 / 640 here and half a pixel on the screen.
        place[0] += corners[i].m_fX / m_xConstants.m_fViewportWidth * place[3];
        place[1] += corners[i].m_fY / m_xConstants.m_fViewportHeight * place[3];
        codes[i] = GetClipCodes(place);
    }
    for (size_t i = 1; i < 3; ++i) {
        if (codes[0] & codes[i] & codes[i + 1]) continue;
        ClipAndAdd({shaded[0].data(), shaded[i].data(), shaded[i + 1].data()}, codes[0] | codes[i] | codes[i + 1]);
    }
}

std::vector<Vector4> TriangleMaker::ShadeForClipping(size_t vertex) const {
    std::vector<Vector4> shaded(m_iVectors);
    shaded[0] = m_axVertices[vertex].m_xClipPosition;
    m_xShader.Shade(GetBytes(vertex), &shaded[1]);
    return shaded;
}

void TriangleMaker::ClipAndAdd(const Vector4* const (&corners)[3], uint8_t codes) {
    std::vector<Vector4> polygon = ClipTriangle(corners, m_iVectors, codes);
    for (size_t i = 0; i < polygon.size(); i += m_iVectors) polygon[i] = MoveToScreen(polygon[i]);
    auto first = uint32_t(m_xResult.m_axVectors.size()), step = uint32_t(m_iVectors);
    m_xResult.m_axVectors.insert(m_xResult.m_axVectors.end(), polygon.begin(), polygon.end());
    // The polygon becomes a fan around its first corner. With three vectors each and first = 30,
    // four corners end at 42 and give 30 33 36 and 30 36 39. An empty polygon gives none.
    for (uint32_t next = first + 2 * step; next < m_xResult.m_axVectors.size(); next += step) {
        const Vector4* vectors = m_xResult.m_axVectors.data();
        if (auto bounds = FindVisible(vectors[first], vectors[next - step], vectors[next])) {
            Keep({first, next - step, next}, *bounds);
        }
    }
}

// Places are rounded to sixteenths of a pixel, so that corners that are meant to be the same are.
Vector4 TriangleMaker::MoveToScreen(Vector4 position) const {
    constexpr float Parts = 16;
    // The w must not be zero. Rows count downwards while y grows upwards, hence the minus below.
    // Depth runs from 0 at z / w = -1 to FarthestDepth at 0, and 1 / w is kept as the last part.
    float scale = 1 / position[3];
    float x = m_xConstants.m_fViewportX + (0.5f + 0.5f * position[0] * scale) * m_xConstants.m_fViewportWidth;
    float y = m_xConstants.m_fViewportY + (0.5f - 0.5f * position[1] * scale) * m_xConstants.m_fViewportHeight;
    return Vector4{std::nearbyint(x * Parts) / Parts, std::nearbyint(y * Parts) / Parts,
                   (1 + position[2] * scale) * float(FarthestDepth), scale};
}

uint32_t TriangleMaker::KeepVertex(size_t number) {
    Vertex& vertex = m_axVertices[number];
    // Shades on first use only; later triangles with this vertex get the same row. The vertex must
    // have no clip code, or its place was never worked out.
    if (vertex.m_iRow == NoRow) {
        vertex.m_iRow = uint32_t(m_xResult.m_axVectors.size());
        m_xResult.m_axVectors.resize(vertex.m_iRow + m_iVectors);
        Vector4* row = &m_xResult.m_axVectors[vertex.m_iRow];
        *row = vertex.m_xPlace;
        m_xShader.Shade(GetBytes(number), row + 1);
    }
    return vertex.m_iRow;
}

// Gives the pixels whose middles may lie inside, as far as the scissor lets them; nothing when there are none or when
// this side of the triangle is not painted.
std::optional<Rectangle> TriangleMaker::FindVisible(Vector4 a, Vector4 b, Vector4 c) const {
    Vector4 first = b - a, second = c - a;
    // Twice the area, with a sign. As rows grow downwards, it is positive for corners that turn
    // clockwise: (0, 0), (1, 0), (0, 1) give 1.
    float area = first[0] * second[1] - second[0] * first[1];
    if (area == 0 || !std::isfinite(area)) return {};  // a corner may lie nowhere
    // Counts on points and lines standing before Triangles in the enumeration; their quads are
    // painted whichever way they turn.
    bool clockwise = area > 0, hasSides = m_xDraw.m_ePrimitive >= Primitive::Triangles;
    if (hasSides && m_xDraw.m_xState.m_xKey.m_eCull == (clockwise ? Cull::Front : Cull::Back)) return {};

    Vector4 low = a < b ? a : b, high = a > b ? a : b;
    low = low < c ? low : c;
    high = high > c ? high : c;
    // Columns from 10.25 to 12.4 give left 10 and width 2: the middles 10.5 and 11.5 lie inside,
    // 12.5 does not. From 10.6 to 11.4 there is no middle, and the width becomes 0.
    int left = RoundHalfDown(low[0]), top = RoundHalfDown(low[1]);
    Rectangle bounds = Intersect(m_xArea, {left, top, RoundHalfDown(high[0]) - left, RoundHalfDown(high[1]) - top});
    if (bounds.m_iWidth == 0 || bounds.m_iHeight == 0) return {};
    return bounds;
}

void TriangleMaker::Keep(const std::array<uint32_t, 3>& rows, const Rectangle& bounds) {
    // The first bounds are taken as they are, since uniting them with the initial rectangle could
    // stretch them. The test must therefore come before the triangle is added.
    m_xResult.m_xBounds = m_xResult.m_axTriangles.empty() ? bounds : Unite(m_xResult.m_xBounds, bounds);
    m_xResult.m_axTriangles.push_back({rows, bounds});
}

}  // namespace

VECTORISED void MakeTriangles(const RecordedDraw& draw, ScreenTriangles& triangles) {
    TriangleMaker(draw, triangles).Make();
}

}  // namespace Console
