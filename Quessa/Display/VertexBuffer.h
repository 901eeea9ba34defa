// Vertices that stay from draw to draw, with their memory. They are drawn whole or in part.
#pragma once

#include <vector>

#include "Quessa/Display/Primitive.h"

template <class Vertex>
using qdVertexBuffer = std::vector<Vertex>;

// So many from the first on. None when there are fewer, and then nothing is drawn.
template <class Vertex>
std::span<const Vertex> qdGetVertices(const qdVertexBuffer<Vertex>& buffer, size_t first, size_t count) {
    if (first > buffer.size() || count > buffer.size() - first) return {};
    return std::span(buffer).subspan(first, count);
}

template <class Vertex>
void qdDrawVertexBuffer(qdPrimitiveType type, const qdVertexBuffer<Vertex>& buffer, size_t first, size_t count) {
    qdDrawPrimitive(type, qdGetVertices(buffer, first, count));
}
inline void qdDrawVertexBufferNormals(const qdVertexBuffer<qdVertex>& buffer, size_t first, size_t count) {
    qDrawPrimitiveNormalVector(qdGetVertices(buffer, first, count));
}
inline void qdDrawVertexBufferWireframe(qdPrimitiveType type, const qdVertexBuffer<qdVertex>& buffer, size_t first,
                                        size_t count, const qColour& colour) {
    qDrawPrimitiveWireframe(type, qdGetVertices(buffer, first, count), colour);
}
