// What a body is made of: its shape, or several that are fixed to each other, and how their mass is spread.
#pragma once

#include <memory>
#include <vector>

#include "Quessa/Collision/Mesh.h"
#include "Quessa/Kernel/Heap.h"

struct qaActorInstance;
struct qaNodeInstance;

// A mesh of a body, and where it stands there: from the centre of mass.
struct qcBodyMesh : qcMeshInstance {
    using qcMeshInstance::qcMeshInstance;

    qmVector m_xPosition;
    qmQuat m_xOrientation;
};

// The two centres are relative to the origin of the original shape; the parts are relative to the centre of mass.
struct qcGeometry : qkHeapObject<qkModule::qCollision> {
    qcGeometryType m_eType = qcGeometryType::NoCollision;  // Combined: it has several parts
    std::vector<qcShape> m_axParts;
    std::vector<std::unique_ptr<qcBodyMesh>> m_apxMeshes;  // the meshes that parts refer to

    float m_fRadius = 0;  // around the centre of mass
    float m_fVolume = 0;
    qmVector m_xCentre, m_xCentreOfMass;

    float m_fMass = 0;
    qmMatrix m_xInertia, m_xInverseInertia;  // about the centre of mass; bodies with an inverse of zero never turn
    bool m_bSameAboutAllAxes = false;

    // Of a mesh that follows an actor: the node of each piece.
    qaActorInstance* m_pxActor = nullptr;
    std::vector<const qaNodeInstance*> m_apxNodes;
};
using qcGeometryPtr = std::unique_ptr<qcGeometry>;

// Null, with a line in the log, for a shape or mass that is not finite or a size below 0.
qcGeometryPtr qcCreateGeometry(const qcShape& shape, float mass);
qcGeometryPtr qcCreateMeshGeometry(const qcMeshData& mesh, float mass);

// Balls in a row in place of a capsule; null for any other shape. Without a count there are as many as fit side by
// side, and one more.
qcGeometryPtr qcMakeSphereChainGeometry(const qcShape& capsule, float mass, int count = 0);

// Adds a part to a combined geometry, or begins a new one when that is null. The position is that of the part's origin.
qcGeometryPtr qcCreateCombinedGeometry(qcGeometryPtr combined, qcGeometryPtr part, const qmVector& position = {},
                                       const qmQuat& orientation = {});

// The parts of the mesh follow the actor's nodes from now on.
void qcBindGeometryToActor(qcGeometry& mesh, qaActorInstance* instance);

void qcSetGeometryInertia(qcGeometry& geometry, const qmMatrix& inertia);
