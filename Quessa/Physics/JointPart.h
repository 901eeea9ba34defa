// What a joint is made of: points that are kept together, and limits of how far two bodies may turn against each other.
#pragma once

#include <array>
#include <limits>

#include "Quessa/Physics/Phases.h"

constexpr float qcNoLimit = std::numeric_limits<float>::max();

// Keeps a direction of one body within an angle of a direction of the other. It measures the distance of two points at
// the ends of these directions.
struct qcAngleLimit {
    float m_fChord = 0;
    bool m_bAcute = true;  // else the first point lies behind, and they must not come closer than the chord
    float m_fForceFactor = 1, m_fDampingFactor = 1;

    // As the bodies stand.
    qmVector m_xPoint1, m_xPoint2;  // arms from the bodies' centres
    qmVector m_xError;              // zero while it holds
    qmVector m_xDirection;
};

enum qcPartFlag : uint32_t {
    qcPartOfDirections = 0x1,  // its anchors are directions, wherever the bodies are
    qcPartNoSolver = 0x2,      // only a spring
    qcPartOwnSpring = 0x4,     // its force is given, not derived from the masses
    qcPartOwnDamping = 0x8,
    qcPartWorldFrame = 0x10,   // its axes don't turn with the first body
    qcPartWithinSphere = 0x20  // its free axes share one limit, the first of theirs
};

// Holds the second anchor at the first one, but for the free axes: the last ones of its frame.
struct qcJointPart {
    uint32_t m_iFlags = 0;
    qmVector m_xAnchor1, m_xAnchor2;  // in the bodies' own spaces
    std::array<qmVector, 3> m_axFrame;
    int m_iFree = 0;
    std::array<float, 3> m_afReach{qcNoLimit, qcNoLimit, qcNoLimit};  // along free axes, both ways
    const qcJointPart* m_pxFrom = nullptr;                            // the first anchor is told from this one's second
    float m_fRestLength = 0;
    float m_fSpring = 0, m_fDamping = 0;
    float m_fSuspension = 0;  // a spring along the one free axis

    // Directions of the two bodies: the axes that a cone limits, and what shows a twist about them.
    qmVector m_xAxis1, m_xUp1, m_xAxis2, m_xUp2;
    std::optional<qcAngleLimit> m_xCone, m_xTwist;
    qmVector m_xForceAxis, m_xTorqueAxis;

    // As the bodies stand.
    qmVector m_xArm1, m_xArm2;
    std::array<qmVector, 3> m_axAxes;
    std::array<float, 3> m_afAlong{}, m_afError{};
    qmVector m_xSeparation;
    qmVector m_xForce;
};

struct qcJoint : qkHeapObject<qkModule::qCollision> {
    qcJointType m_eType;
    uint32_t m_iFlags = 0;
    qcBody* m_pxBody1 = nullptr;
    qcBody* m_pxBody2 = nullptr;
    std::vector<qcJointPart> m_axParts;
    float m_fLength = 0;  // of what its angles are measured with

    qcSimulation* m_pxWorld = nullptr;
    qcSystem* m_pxSystem = nullptr;
    int m_iOrder = 0;
    float m_fForceFactor = 1, m_fDampingFactor = 1;
    float m_fAngularDamping = 0, m_fLinearDamping = 0;
    float m_fMotorTorque = 0, m_fMotorForce = 0;
    uint32_t m_iBreaks = 0;  // qcBreakFlag
    float m_fMostForce = 0, m_fLeastForce = 0;
    qcJointBroken m_fnBroken;
    qmVector m_xSteering, m_xSteeringAxis;  // of a wheel
};

// The parts of a joint of its type.
void qcBuildJointParts(qcJoint& joint, const qmVector& anchor1, const qmVector& anchor2,
                       const qcJointParams& parameters);

void qcUpdateJoint(qcJoint& joint);
void qcMoveJointEnd(qcJoint& joint, const qcBody& body, const qmVector& offset);  // where it holds this one
void qcJointSetSteerAngle(qcJoint& wheel, float angle);
void qcApplyForcesOfJoint(const qcSimulation& world, qcJoint& joint, bool onlyLimits);
void qcTurnNodeWithJoint(const qcJoint& joint);  // the actor's node that follows the second body
bool qcJointActs(const qcJoint& joint);

// Solves the rows of these joints together, and of the contacts when asked.
void qcSolveJoints(qcSimulation& world, std::span<qcJoint* const> joints, bool contacts);
