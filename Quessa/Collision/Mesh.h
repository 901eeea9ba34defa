// Collision meshes: many triangles that stand still, or that follow the nodes of an actor.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Quessa/Collision/BoxTree.h"
#include "Quessa/Kernel/Resources.h"

struct qcMeshTriangle {
    std::array<uint16_t, 3> m_aiCorners;
    uint8_t m_iFlags;  // qcTriangleFlag
    uint32_t m_iWord;  // its surface: a material, or a surface type of the game
    qmVector m_xNormal;
};

struct qcMeshPiece {
    std::vector<qmVector> m_axVertices;
    std::vector<qcMeshTriangle> m_axTriangles;
    qcBoxTree m_xTree;
    int m_iParent = -1;  // the piece that belongs to the parent of this one's actor node
};

struct qcMeshData : qkResource, qkHeapObject<qkModule::qCollision> {
    std::vector<qcMeshPiece> m_axPieces;  // parents first, siblings in the order of the actor's nodes
    bool m_bFollowsActor = false;         // a piece for each node; else there is only one
    bool m_bConvex = false;
    qmVector m_xCentre;   // of rotation
    qmMatrix m_xInertia;  // for a mass of 1
    float m_fVolume = 0;  // 0: unknown
};
std::unique_ptr<qkResource> qcLoadCollisionMesh(ByteReader data, const qkResourceOrigin& origin);

// A piece of a mesh, and where it stands in the world.
struct qcMeshPart {
    const qcMeshPiece* m_pxPiece = nullptr;
    qmMatrix m_xMatrix, m_xInverse;
    bool m_bPlaced = false;                           // false: both matrices are the identity
    qmVector m_xVelocity{0, 0, 0}, m_xTurn{0, 0, 0};  // in a second; the turn is axis times angle
};

struct qcMeshInstance {
    explicit qcMeshInstance(const qcMeshData& mesh);

    const qcMeshData* m_pxMesh;
    std::vector<qcMeshPart> m_axParts;
};
void qcPlaceMesh(qcMeshInstance& mesh, const qmVector& position, const qmQuat& orientation);

// Moves a part that follows an actor's node. With a time, its velocities follow from how far it has moved.
void qcMoveMeshPart(qcMeshPart& part, const qmMatrix& matrix, float seconds = 0);

qcAABoxData qcBoundsMesh(const qcMeshInstance& mesh);

// The corner of the part, where it stands in the world, that lies furthest in a direction.
qmVector qcFindFurthestCorner(const qcMeshPart& part, const qmVector& direction);
qcInterval qcProjectMesh(const qcMeshInstance& mesh, const qmVector& axis);  // a unit vector

// A triangle of the part where it stands in the world.
qcTriangleData qcGetMeshTriangle(const qcMeshPart& part, size_t number);

// Turns a sweep in the world into one in the part's own space.
qcBoxSweep qcSweepInPart(const qcMeshPart& part, const qcBoxSweep& sweep);

// Visits each triangle whose surroundings the sweep meets, as a part and the triangle's number in it.
template <class Visit>
void qcWalkMeshTree(const qcMeshInstance& mesh, const qcBoxSweep& sweep, const Visit& visit) {
    for (const qcMeshPart& part : mesh.m_axParts) {
        part.m_pxPiece->m_xTree.Find(qcSweepInPart(part, sweep), [&](uint32_t number) { visit(part, number); });
    }
}

// All triangles that meet the box, in the world.
std::vector<qcTriangleData> qcGetMeshTrianglesInBox(const qcMeshInstance& mesh, const qcAABoxData& box);
