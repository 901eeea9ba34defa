// Vertices and how they are drawn. Drawing reads them at once, so the caller may change them straight afterwards.
#pragma once

#include <cstdint>
#include <span>

#include "Quessa/Display/Colour.h"

struct qdVertex {
    float x = 0, y = 0, z = 0;
    float nx = 0, ny = 0, nz = 0;
    qColour m_xColour = qWhite;
    float u = 0, v = 0;
};

struct qdVertex2D {
    float x = 0, y = 0, z = 0;
    qColour m_xColour = qWhite;
    float u = 0, v = 0;
};

struct qdDualVertex : qdVertex {
    float u2 = 0, v2 = 0;
};

// Moved by up to three bones. A slot is the place of a bone's matrix in the palette of its primitive.
struct qdBlendedVertex : qdVertex {
    float m_afWeights[3] = {1, 0, 0};
    uint8_t m_aiSlots[3] = {};
};

// The numbers stand in files.
enum qdPrimitiveType {
    QPRIM_POINTLIST,
    QPRIM_LINELIST,
    QPRIM_LINESTRIP,
    QPRIM_TRILIST,
    QPRIM_TRISTRIP,
    QPRIM_TRIFAN,
    QPRIM_QUADLIST,  // each as a strip of its own: 0 1 above 2 3, or left to right
    QPRIM_QUADSTRIP,
    QPRIM_QUADLIST_LOOP,  // each around its edge
};

void qdDrawPrimitive(qdPrimitiveType type, std::span<const qdVertex> vertices);
void qdDrawPrimitive(qdPrimitiveType type, std::span<const qdVertex2D> vertices);
void qdDrawPrimitive(qdPrimitiveType type, std::span<const qdDualVertex> vertices);
void qdDrawPrimitive(qdPrimitiveType type, std::span<const qdVertex> vertices, std::span<const uint16_t> indices);
