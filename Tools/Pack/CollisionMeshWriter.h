// Writes collision meshes: the counterpart of Quessa/Collision/Mesh.h.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Quessa/Maths/Vector.h"

// Everything about a triangle that its corners don't tell.
struct CollisionTriangle {
    std::array<uint32_t, 3> m_aiCorners;
    uint32_t m_iSurface = 0;
    uint8_t m_iFlags = 0;
};
struct CollisionPiece {
    std::vector<qmVector> m_axVertices;
    std::vector<CollisionTriangle> m_axTriangles;
    std::vector<CollisionPiece> m_axChildren;
};

// Edges that a neighbour covers are marked, so that nothing trips over the inner edges of flat ground.
std::vector<uint8_t> WriteCollisionMesh(const CollisionPiece& mesh, bool pieces);
