// Collision meshes: many triangles that stand still, or that follow the nodes of an actor.
#pragma once

#include <cstdint>
#include <vector>

#include "Quessa/Collision/Shape.h"
#include "Quessa/Kernel/Resources.h"

struct qcMeshTriangle {
    uint16_t m_aiCorners[3];
    uint16_t m_iNormal;
    uint32_t m_iWord;
    uint8_t m_iFlags;
};

struct qcMeshTreeNode;

struct qcMeshPiece {
    std::vector<qmVector> m_axVertices, m_axNormals;
    std::vector<qcMeshTriangle> m_axTriangles;
    std::vector<qcMeshTreeNode> m_axTree;
    qcBox m_xBounds;
    int m_iParent = -1;  // the piece whose actor node is the parent of this one's
};

struct qcMesh : qkResource {
    std::vector<qcMeshPiece> m_axPieces;  // parents first, siblings in the order of the actor's nodes
    bool m_bFollowsActor = false;         // a piece for each node; else there is only one
    bool m_bConvex = false;
    qcBox m_xBounds;
    qmVector m_xCentre;  // of rotation
    qmMatrix m_xInertia;
    float m_fVolume = 0;  // 0: unknown
};

// A piece where it stands.
struct qcMeshPart {
    const qcMeshPiece* m_pxPiece = nullptr;
    qmMatrix m_xMatrix, m_xInverse;
    bool m_bPlaced = false;                            // else both are the identity
    qmVector m_xVelocity{0, 0, 0}, m_xTurn{0, 0, 0};  // axis times angle, both a second
};

struct qcMeshInstance {
    const qcMesh* m_pxMesh = nullptr;
    std::vector<qcMeshPart> m_axParts;
};
qcMeshInstance qcMakeMeshInstance(const qcMesh& mesh);
void qcPlaceMesh(qcMeshInstance& mesh, const qmVector& position, const qmQuat& orientation);

// Moves a part that follows an actor's node. With a time, its velocities are those of the way it came.
void qcMoveMeshPart(qcMeshPart& part, const qmMatrix& matrix, float seconds = 0);

// In the world, for whoever tests many small things against them.
std::vector<qcTriangle> qcGetMeshTrianglesInBox(const qcMeshInstance& mesh, const qcBox& box);
