// What systems are made of, as it comes from the disc. Any number of systems can be made of it.
#pragma once

#include <vector>

#include "Quessa/Collision/Shape.h"
#include "Quessa/Kernel/Resources.h"
#include "Quessa/Physics/Controllers.h"
#include "Quessa/Physics/Joint.h"

struct qcSimulationData : qkResource {
    enum class Kind { Basic, Ragdoll, Rope };

    struct Part {
        qcShape m_xShape;
        float m_fMass = 0;
        bool m_bOwnMass = false;      // the system's factor does not count
        bool m_bSphereChain = false;  // balls in a row stand for the capsule
        qmVector m_xPosition;         // among the parts of one body
    };
    struct Body {
        std::vector<Part> m_axParts;
        qmVector m_xPosition;
        qmQuat m_xOrientation;
        qmVector m_xCentreOffset;              // of its mass, from the middle of its shape; not turned as the body is
        uint32_t m_iNode = 0, m_iPartner = 0;  // of the actor, by name; 0: none
        int m_iMaterial = -1;                  // below 0: that of the system
        uint32_t m_iId = 0;
        uint32_t m_iExcludedGroups = 0;
        int m_iParent = -1;  // the number of another body
        bool m_bMoves = true;
        std::optional<bool> m_bPhysics;  // driven by physics, or by its actor, whatever the others are
    };
    struct Joint {
        qcJointType m_eType = qcJointType::BallAndSocket;
        int m_iBody1 = -1, m_iBody2 = -1;  // below 0: the world
        int m_iOrder = 0;
        qmVector m_xAnchor1, m_xAnchor2;  // from the bodies' origins
        qcJointParams m_xParameters;
        bool m_bNoSolver = false;
        float m_fBreakingForce = 0;  // 0: it holds
    };

    Kind m_eKind = Kind::Basic;
    std::vector<Body> m_axBodies;
    std::optional<Body> m_xRoot;  // that stands for all of them
    std::vector<Joint> m_axJoints;
    std::vector<qcController> m_axControllers;
};
// Once its bodies and joints are there.
void qcReadControllers(ByteReader file, size_t place, uint32_t count, qcSimulationData& data);

std::unique_ptr<qkResource> qcLoadSimulationData(ByteReader data, const qkResourceOrigin& origin);
