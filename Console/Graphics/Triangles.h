// The way of a draw from its vertices to triangles on the screen.
#pragma once

#include <vector>

#include "Console/Graphics/Recording.h"
#include "Console/Graphics/Vertices.h"

namespace Console {

// A vertex is a row of vectors. The first one is its place in pixels, its depth, and 1 / w; the others are its colours
// and coordinates. Multiplied by 1 / w they change evenly over the screen.
struct ScreenTriangles {
    struct Triangle {
        std::array<uint32_t, 3> m_aiCorners;  // the places of their rows
        Rectangle m_xBounds;
    };
    std::vector<Vector4> m_axVectors;
    std::vector<Triangle> m_axTriangles;
    Rectangle m_xBounds;  // of them all
};

// Writes over the triangles of an earlier draw, whose memory is used again.
void MakeTriangles(const RecordedDraw& draw, ScreenTriangles& triangles);

}  // namespace Console
