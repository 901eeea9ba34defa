// Vertices and how they are drawn. Drawing reads them at once, so the caller may change them straight afterwards.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "Quessa/Display/Colour.h"
#include "Quessa/Maths/Vector.h"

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

// What a vertex holds. The numbers stand in files.
enum qdVertexType {
    QVERTTYPE_SINGLE,  // one pair of texture coordinates; two, three or four in those that follow
    QVERTTYPE_SINGLE2D,
    QVERTTYPE_DUAL,
    QVERTTYPE_DUAL2D,
    QVERTTYPE_TRI,
    QVERTTYPE_TRI2D,
    QVERTTYPE_QUAD,
    QVERTTYPE_QUAD2D,
    QVERTTYPE_BLENDEDSINGLE,  // between up to three bones
    QVERTTYPE_BLENDEDDUAL,
    QVERTTYPE_BLENDEDTRI,
    QVERTTYPE_BLENDEDQUAD,
    QVERTTYPE_POINTSPRITE,
    QVERTTYPE_DISPLAYLIST,
    QVERTTYPE_DISPLAYLIST_2COLOUR,
    QVERTTYPE_DISPLAYLIST_ENVMAP,
    QVERTTYPE_DISPLAYLIST_INDEXED,  // its parts stand in arrays
    QVERTTYPE_DISPLAYLIST_INDEXED_2COLOUR,
    QVERTTYPE_DISPLAYLIST_1BONE,
    QVERTTYPE_DISPLAYLIST_1BONE_2COLOUR,
    QVERTTYPE_DISPLAYLIST_1BONE_ENVMAP,
    QVERTTYPE_DISPLAYLIST_1BONE_INDEXED,
    QVERTTYPE_DISPLAYLIST_1BONE_INDEXED_2COLOUR,
    QVERTTYPE_FONT,
    QVERTTYPE_DISPLAYLIST_INDEXED_ENVMAP,
    QVERTTYPE_DISPLAYLIST_1BONE_INDEXED_ENVMAP,
    QVERTTYPE_PATCHCONTROL,
};
// In bytes. 0 for what stands in display lists, and for a number that is no type.
size_t qdGetVertexSize(int type);

// The corners of a front go clockwise on the screen. The numbers stand in files.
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
void qdDrawPrimitiveIndex(qdPrimitiveType type, std::span<const qdVertex> vertices, std::span<const uint16_t> indices);

// Other ways to show a mesh: grown along its normals, its normals as lines, and the edges of its triangles or quads.
void qDrawPrimitiveScaled(qdPrimitiveType type, std::span<const qdVertex> vertices, std::span<const uint16_t> indices,
                          const qmVector& scale);
void qDrawPrimitiveNormalVector(std::span<const qdVertex> vertices, float length = 20);
void qDrawPrimitiveWireframe(qdPrimitiveType type, std::span<const qdVertex> vertices, const qColour& colour);
