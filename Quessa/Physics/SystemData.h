// What systems are made of, as it comes from the disc. Any number of systems can be made of it.
#pragma once

#include <vector>

#include "Quessa/Collision/Shape.h"
#include "Quessa/Kernel/Resources.h"
#include "Quessa/Physics/Controllers.h"
#include "Quessa/Physics/Joint.h"

struct qcSimulationData : qkResource, qkHeapObject<qkModule::qCollision> {
    enum class Kind { Basic, Ragdoll, Rope };

    struct Part {
        qcShape m_xShape;
        float m_fMass = 0;
        bool m_bOwnMass = false;      // the system's mass factor doesn't apply
        bool m_bSphereChain = false;  // the capsule is replaced by a row of balls
    };
    struct Body {
        std::vector<Part> m_axParts;
        qmVector m_xPosition;
        qmQuat m_xOrientation;
        qmVector m_xCentreOffset;  // from the middle of the shape to the centre of mass, along the axes of the system
        uint32_t m_iNode = 0, m_iPartner = 0;  // names of the actor's nodes; 0: none
        int m_iMaterial = -1;                  // below 0: that of the system
        uint32_t m_iId = 0;
        uint32_t m_iExcludedGroups = 0;
        int m_iParent = -1;  // the number of another body
        bool m_bMoves = true;
        std::optional<bool> m_bPhysics;  // whether physics or the actor moves it, if that differs from the other bodies
        std::vector<qcController> m_axControllers;
    };
    struct Joint {
        qcJointType m_eType = qcJointType::BallAndSocket;
        int m_iBody1 = -1, m_iBody2 = -1;  // below 0: the world
        int m_iOrder = 0;
        qmVector m_xAnchor1, m_xAnchor2;  // from the bodies' origins
        qcJointParams m_xParameters;
        bool m_bNoSolver = false;
        float m_fBreakingForce = 0;  // 0: never breaks
    };

    Kind m_eKind = Kind::Basic;
    std::vector<Body> m_axBodies;
    std::optional<Body> m_xRoot;  // a single body that stands for all the others
    std::vector<Joint> m_axJoints;
};
// Reads the controllers. The data must have its bodies and joints already.
void qcReadControllers(ByteReader file, size_t place, uint32_t count, qcSimulationData& data);

std::unique_ptr<qkResource> qcLoadSimulationData(ByteReader data, const qkResourceOrigin& origin);
