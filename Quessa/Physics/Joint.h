// Joints between two bodies, or a body and the world.
#pragma once

#include "Quessa/Physics/Body.h"

struct qcJoint;
struct qcJointParams;  // by type

enum qcJointFlag : uint32_t {
    qcJointActive = 0x1,
    qcJointWorldAxes = 0x2,
    qcJointMovementSphere = 0x80,
    qcJointWorldOffsets = 0x800,
    qcJointWorldParameters = 0x1000,
    qcJointDeleteWithSimulation = 0x2000,
    qcJointNoSolver = 0x8000
};

using qcJointPtr = std::unique_ptr<qcJoint, qcDeleter<qcJoint>>;
qcJointPtr qcCreateJoint(int type, qcBody* body1, qcBody* body2, const qmVector& anchor1, const qmVector& anchor2,
                         uint32_t flags, const qcJointParams* parameters);
void qcAddJoint(qcSimulation& world, qcJoint& joint);
void qcRemoveJoint(qcJoint& joint);

struct qcJointSprings {
    float m_fForce, m_fDamping, m_fConeForce, m_fConeDamping, m_fTwistForce, m_fTwistDamping;
};
void qcJointSetFlags(qcJoint& joint, qcMaskedBits flags);
void qcSetJointDamping(qcJoint& joint, float angular, float linear);
void qcSetJointSpringParams(qcJoint& joint, const qcJointSprings& springs);
void qcJointSetMotorTorque(qcJoint& joint, float torque);
