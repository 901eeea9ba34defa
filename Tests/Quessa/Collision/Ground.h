// A ground of many squares.
#pragma once

#include <cstdint>
#include <functional>

#include "Tools/Pack/CollisionMeshWriter.h"

// So many squares each way, each so wide; the height is that of each corner.
inline CollisionPiece MakeGround(int squares, float width, const std::function<float(int x, int z)>& height) {
    CollisionPiece piece;
    for (int x = 0; x <= squares; ++x) {
        for (int z = 0; z <= squares; ++z)
            piece.m_axVertices.push_back({float(x) * width, height(x, z), float(z) * width});
    }
    for (int x = 0; x < squares; ++x) {
        for (int z = 0; z < squares; ++z) {
            auto a = uint32_t(x * (squares + 1) + z), b = a + 1, c = b + uint32_t(squares + 1), d = c - 1;
            piece.m_axTriangles.push_back({{a, b, c}});
            piece.m_axTriangles.push_back({{a, c, d}});
        }
    }
    return piece;
}

// A hundred metres each way.
inline CollisionPiece MakeHills() {
    return MakeGround(100, 100, [](int x, int z) { return 30 * qmSin(float(x)) * qmSin(float(z)); });
}
