// Display lists: commands that the console's graphics processor runs straight from the file. Here only their primitives
// matter.
#pragma once

#include <functional>
#include <optional>
#include <span>

#include "Quessa/Display/Primitive.h"
#include "Quessa/Kernel/ByteReader.h"

// Where the attributes lie that a list names by their number. Without an array they stay as they are in a new vertex.
struct qaVertexArray {
    uint32_t m_iStart = 0, m_iStride = 0;
};
struct qaVertexArrays {
    qaVertexArray m_xPositions, m_xNormals, m_xCoordinates, m_xColours;
    bool m_bFloatNormals = false;  // else a byte for each axis, of which 64 is 1
};

struct qaListedVertex {
    qdVertex m_xVertex;
    uint8_t m_iSlot = 0;                  // of the bone's matrix
    std::optional<uint16_t> m_iPosition;  // its number, when it lies in an array
};

struct qaListedPrimitive {
    uint32_t m_iOffset = 0;  // in the list
    qdPrimitiveType m_eType = QPRIM_TRILIST;
    std::vector<qaListedVertex> m_axVertices;
};

// The number of the vertex type stands in the file and tells what each vertex of the list holds.
std::vector<qaListedPrimitive> qaReadDisplayList(ByteReader file, uint32_t start, uint32_t size, int vertexType,
                                                 const qaVertexArrays& arrays);
