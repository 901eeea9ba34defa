// What a joint is made of: points that are kept together, and limits of how far two bodies may turn against each other.
#pragma once

#include <array>
#include <limits>

#include "Quessa/Physics/Phases.h"

constexpr float qcNoLimit = std::numeric_limits<float>::max();

// Limits the angle between a direction of one body and a direction of the other. The angle is measured by the distance
// (the chord) of two points that lie along these directions.
struct qcJointLimitRecord {
    float m_fChord = 0;
    bool m_bAcute = true;  // false: the first point lies the opposite way, and the distance must not be below the chord
    float m_fForceFactor = 1, m_fDampingFactor = 1;

    // Updated in each move:
    qmVector m_xPoint1, m_xPoint2;  // arms from the bodies' centres
    qmVector m_xError;              // zero while the angle is within the limit
};

enum qcPartFlag : uint32_t {
    qcPartOfDirections = 0x1,  // the anchors are directions: it only turns the bodies, wherever they are
    qcPartNoSolver = 0x2,      // held by a spring only
    qcPartOwnSpring = 0x4,     // its spring is m_fSpring, not that of the world
    qcPartOwnDamping = 0x8,
    qcPartWorldFrame = 0x10  // the axes don't turn with the first body
};

// Holds the second anchor at the first one. Along the free axes, which are the last ones of the frame, it may move.
struct qcSubJoint {
    uint32_t m_iFlags = 0;
    qmVector m_xAnchor1, m_xAnchor2;  // in the bodies' own spaces
    std::array<qmVector, 3> m_axFrame;
    int m_iFree = 0;
    std::array<float, 3> m_afReach{qcNoLimit, qcNoLimit, qcNoLimit};  // limits along the free axes, both ways
    float m_fRestLength = 0;
    float m_fSpring = 0, m_fDamping = 0;
    float m_fSuspension = 0;  // a spring along the one free axis

    // Directions in the two bodies. The cone limits the angle between the axes, the twist that between the ups.
    qmVector m_xAxis1, m_xUp1, m_xAxis2, m_xUp2;
    std::optional<qcJointLimitRecord> m_xCone, m_xTwist;
    qmVector m_xForceAxis, m_xTorqueAxis;

    // Updated in each move. The first arm ends where the second anchor is on the free axes.
    qmVector m_xArm1, m_xArm2;
    std::array<qmVector, 3> m_axAxes;
    std::array<float, 3> m_afAlong{}, m_afError{};
    qmVector m_xSeparation;
    qmVector m_xForce;
};

// Directions between a body's own space and the world, and where its centre of mass is. Null stands for the world.
inline qmVector qcToWorld(const qcBody* body, const qmVector& v) {
    return body ? qmMatrixRotateVector(body->m_xRotation, v) : v;
}
inline qmVector qcToBody(const qcBody* body, const qmVector& v) {
    return body ? qmMatrixRotateVector(qmMatrixTranspose(body->m_xRotation), v) : v;
}
inline qmVector qcGetPlace(const qcBody* body) {
    return body ? body->m_xPosition : qmVector();
}

// The direction of a wheel that goes straight ahead, and the axis about which it is steered.
struct qcWheelSteering {
    qmVector m_xDirection, m_xAxis;
};

struct qcJoint : qkHeapObject<qkModule::qCollision> {
    qcJointType m_eType;
    uint32_t m_iFlags = 0;
    qcBody* m_pxBody1 = nullptr;
    qcBody* m_pxBody2 = nullptr;
    void* m_pxUserData = nullptr;
    std::vector<qcSubJoint> m_axParts;
    float m_fLength = 0;  // from a body to the points that its angles are measured with

    qcSimulation* m_pxWorld = nullptr;
    qcSystem* m_pxSystem = nullptr;
    int m_iOrder = 0;
    float m_fForceFactor = 1, m_fDampingFactor = 1;
    float m_fAngularDamping = 0, m_fLinearDamping = 0;
    float m_fMotorTorque = 0, m_fMotorForce = 0;
    uint32_t m_iBreaks = 0;  // qcBreakFlag
    float m_fMostForce = 0, m_fLeastForce = 0;
    qcJointBroken m_fnBroken;
    qcWheelSteering m_xSteering;
    qmVector m_xActorTurn{1, 1, 1};  // the part of each of its angles by which it turns an actor's node
};

// Gives the joint the parts that its type needs.
void qcBuildJointParts(qcJoint& joint, const qmVector& anchor1, const qmVector& anchor2,
                       const qcJointParams& parameters);

void qcJointUpdate(qcJoint& joint);
void qcJointTranslateEnds(qcJoint& joint, const qcBody* body,
                          const qmVector& offset);  // moves the anchor in it; null: world
void qcJointTransform(qcJoint& joint, const qmQuat& turn, const qmVector& pivot);  // if the world holds one
void qcJointSetSteerAngle(qcJoint& wheel, float angle);
void qcHoldLimitsOfJoint(const qcSimulation& world, const qcJoint& joint);  // and rubs, but holds no anchors
void qcJointPullToActor(const qcJoint& joint);  // turns the bodies towards the pose of the animation

// Turns the actor's node that belongs to the second body, and moves it where the joint gives way and is to show it.
void qcJointDriveActor(const qcJoint& joint, bool mayStretch = true);
bool qcJointActs(const qcJoint& joint);

// Solves the joints of a system together, apart from the world's.
void qcSolveSystemJoints(const qcSimulation& world, const std::vector<qcJointPtr>& joints);
