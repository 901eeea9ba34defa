// Writes collision meshes: the counterpart of Quessa/Collision/Mesh.h.
#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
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

// The names of the materials are those of the surfaces: default, water, snow, grass, dirt, wood, ice, concrete, stone,
// glass, metal, rubber, treacle, velcro, hair, marble, carpet, sand. With pieces, each node of the file follows the
// node of an actor that stands at the same place in its tree; else they are all one.
CollisionPiece ReadGltfCollision(const std::filesystem::path& path, bool pieces);

// Edges that a neighbour covers are marked, so that nothing trips over the inner edges of flat ground.
std::vector<uint8_t> WriteCollisionMesh(const CollisionPiece& mesh, bool pieces);
