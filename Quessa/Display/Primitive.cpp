/*
 * Hands vertices to the pipe with the layout and in the order that it expects. The drawing
 * functions ask qdIsSeen first, take their state from qdPreparePipe or, in qdDraw, from the
 * caller, and pass it to one of two Draw templates, plain or indexed. There the vertex type picks
 * the layout, and quads that stand as strips are turned to go around their edge. The other ways to
 * show a mesh build vertices of their own and then draw them like any others.
 */
#include "Quessa/Display/Primitive.h"

#include <vector>

#include "Quessa/Display/Display.h"
#include "Quessa/Display/Pipe.h"

size_t qdGetVertexSize(int type) {
    // In the order of qdVertexType. The first, 36, is six floats, four bytes of colour and two
    // floats.
    constexpr uint8_t Sizes[] = {36, 24, 44, 32, 52, 40, 60, 48, 52, 60, 68, 76, 16, 0,
                                 0,  0,  0,  0,  0,  0,  0,  0,  0,  0,  0,  0,  36};
    // A negative number becomes a huge size_t and so gives 0 too.
    return size_t(type) < std::size(Sizes) ? Sizes[type] : 0;
}

static constexpr Console::VertexLayout s_xLayout{.m_iStride = sizeof(qdVertex),
                                                 .m_iNormal = offsetof(qdVertex, nx),
                                                 .m_iColour = offsetof(qdVertex, m_xColour),
                                                 .m_aiTexCoords = {offsetof(qdVertex, u), -1}};

// The pointer only picks the overload and is never read, so an empty span will do.
static constexpr Console::VertexLayout GetLayout(const qdVertex*) {
    return s_xLayout;
}
static constexpr Console::VertexLayout GetLayout(const qdVertex2D*) {
    return {.m_iStride = sizeof(qdVertex2D),
            .m_iColour = offsetof(qdVertex2D, m_xColour),
            .m_aiTexCoords = {offsetof(qdVertex2D, u), -1}};
}
// The second pair stands behind what a plain vertex has.
static constexpr Console::VertexLayout GetLayout(const qdDualVertex*) {
    Console::VertexLayout layout = s_xLayout;
    layout.m_iStride = sizeof(qdDualVertex);
    layout.m_aiTexCoords[1] = sizeof(qdVertex);
    return layout;
}

static constexpr Console::Primitive GetPrimitive(qdPrimitiveType type) {
    using enum Console::Primitive;
    // In the order of qdPrimitiveType, with no check of the range. A quad strip has its corners in
    // the same order as a triangle strip and is drawn as one.
    constexpr Console::Primitive Primitives[] = {Points,      Lines, LineStrip,     Triangles, TriangleStrip,
                                                 TriangleFan, Quads, TriangleStrip, Quads};
    return Primitives[type];
}

// The pipe wants the corners of a quad around its edge.
template <class Item>
static std::vector<Item> GoAround(std::span<const Item> strips) {
    std::vector<Item> corners;
    corners.reserve(strips.size());
    for (size_t quad = 0; quad + 4 <= strips.size(); quad += 4) {
        // For 0 1 above 2 3 this goes top right, bottom right, bottom left, top left, which keeps
        // the front clockwise. The indices 4 5 6 7 become 5 7 6 4. Corners left over after the
        // last whole quad are dropped.
        for (size_t corner : {1, 3, 2, 0}) corners.push_back(strips[quad + corner]);
    }
    return corners;
}

template <class Vertex>
static void Draw(const Console::PipeState& state, qdPrimitiveType type, std::span<const Vertex> vertices) {
    if (type == QPRIM_QUADLIST) {
        // The new type ends the recursion after one step. Vertex is spelled out because a vector
        // does not let the template deduce it, and the temporary lives until the inner call
        // returns.
        Draw<Vertex>(state, QPRIM_QUADLIST_LOOP, GoAround(vertices));
        return;
    }
    Console::Draw(state, GetPrimitive(type), GetLayout(vertices.data()), vertices.data(), int(vertices.size()));
}

template <class Vertex>
static void Draw(const Console::PipeState& state, qdPrimitiveType type, std::span<const Vertex> vertices,
                 std::span<const uint16_t> indices) {
    if (type == QPRIM_QUADLIST) {
        // Only the indices are put in a new order; the vertices stay as they are.
        Draw<Vertex>(state, QPRIM_QUADLIST_LOOP, vertices, GoAround(indices));
        return;
    }
    Console::DrawIndexed(state, GetPrimitive(type), GetLayout(vertices.data()), vertices.data(), indices);
}

void qdDraw(const Console::PipeState& state, qdPrimitiveType type, std::span<const qdVertex2D> vertices) {
    if (qdIsSeen()) Draw(state, type, vertices);
}

void qdDrawPrimitive(qdPrimitiveType type, std::span<const qdVertex> vertices) {
    if (qdIsSeen()) Draw(qdPreparePipe(), type, vertices);
}
void qdDrawPrimitive(qdPrimitiveType type, std::span<const qdVertex2D> vertices) {
    if (qdIsSeen()) Draw(qdPreparePipe(), type, vertices);
}
void qdDrawPrimitive(qdPrimitiveType type, std::span<const qdDualVertex> vertices) {
    // Stages after the first then take the second pair of coordinates.
    if (qdIsSeen()) Draw(qdPreparePipe(true), type, vertices);
}
void qdDrawPrimitiveIndex(qdPrimitiveType type, std::span<const qdVertex> vertices, std::span<const uint16_t> indices) {
    if (qdIsSeen()) Draw(qdPreparePipe(), type, vertices, indices);
}

// ---- Other ways to show a mesh

void qDrawPrimitiveScaled(qdPrimitiveType type, std::span<const qdVertex> vertices, std::span<const uint16_t> indices,
                          const qmVector& scale) {
    // A copy, so the caller's vertices stay put. The scale is a distance along the normal, not a
    // factor: a normal of 0, 0, 1 and a scale of 5 move the vertex by 5 in z, and a scale of 0
    // leaves it in place.
    std::vector<qdVertex> moved(vertices.begin(), vertices.end());
    for (qdVertex& vertex : moved) {
        vertex.x += vertex.nx * scale.x;
        vertex.y += vertex.ny * scale.y;
        vertex.z += vertex.nz * scale.z;
    }
    qdDrawPrimitiveIndex(type, moved, indices);
}

void qDrawPrimitiveNormalVector(std::span<const qdVertex> vertices, float length) {
    std::vector<qdVertex> lines;
    for (const qdVertex& vertex : vertices) {
        // Two copies make one line: the first stays on the vertex, and the second is moved out
        // along the normal.
        lines.insert(lines.end(), 2, vertex);
        qdVertex& end = lines.back();
        end.x += vertex.nx * length;
        end.y += vertex.ny * length;
        end.z += vertex.nz * length;
    }
    qdDrawPrimitive(QPRIM_LINELIST, lines);
}

void qDrawPrimitiveWireframe(qdPrimitiveType type, std::span<const qdVertex> vertices, const qColour& colour) {
    std::vector<qdVertex> lines;
    // Vertices are copied for each edge, as the colour is replaced in the copy. Other types than
    // the three below add no edges.
    auto add = [&](size_t from, size_t to) {
        for (size_t end : {from, to}) {
            lines.push_back(vertices[end]);
            lines.back().m_xColour = colour;
        }
    };
    if (type == QPRIM_TRILIST) {
        for (size_t i = 0; i + 3 <= vertices.size(); i += 3) add(i, i + 1), add(i + 1, i + 2), add(i + 2, i);
    } else if (type == QPRIM_QUADLIST) {
        for (size_t i = 0; i + 4 <= vertices.size(); i += 4)
            add(i, i + 1), add(i + 1, i + 3), add(i + 3, i + 2), add(i + 2, i);
    } else if (type == QPRIM_TRISTRIP) {
        // Each vertex is joined to the one before it and, from the third on, to the one before
        // that. Four vertices give five edges.
        for (size_t i = 1; i < vertices.size(); ++i) {
            add(i - 1, i);
            if (i > 1) add(i, i - 2);
        }
    }
    qdDrawPrimitive(QPRIM_LINELIST, lines);
}
