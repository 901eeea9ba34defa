// Joints between two bodies, or a body and the world.
#pragma once

#include "Quessa/Physics/Body.h"

struct qcJoint;

enum class qcJointType {
    BallAndSocket,
    LimitedBallAndSocket,
    Perpendicular,
    FixedDirection,
    FixedOrientation,
    Hinge,
    LimitedHinge,
    SprungHinge,
    SlidingHinge,
    TwistingHinge,
    Wheel,
    Line,
    LimitedLine,
    Prismatic,
    LimitedPrismatic,
    SprungPrismatic,
    Planar,
    TwistablePlanar,
    LimitedPlanar,
    Box,
    Fixed,
    Spring,
    FastSpring,
    Suspension
};
constexpr int qcJointTypeCount = 24;

enum qcJointFlag : uint32_t {
    qcJointActive = 0x1,
    qcJointWorldAxes = 0x2,
    qcJointMovementSphere = 0x80,
    qcJointDrivesActor = 0x100,
    qcJointStretchesActor = 0x200,  // where it gives way, the limb grows longer
    qcJointRigid = 0x400,           // of a system: it neither drives its actor nor is driven
    qcJointWorldOffsets = 0x800,
    qcJointWorldParameters = 0x1000,
    qcJointNoSolver = 0x8000,
    qcJointActorDrives = 0x80000,
    qcJointRotationLimitRows = 0x20000000
};

// What they mean depends on the type (JointTypes.cpp). Angles are radians.
struct qcJointParams {
    qmVector m_axVectors[3];
    float m_afValues[5] = {};
};

using qcJointPtr = std::unique_ptr<qcJoint, qcDeleter<qcJoint>>;

// The anchors are given from the bodies' positions; that of a missing body is a place in the world.
qcJointPtr qcCreateJoint(qcJointType type, qcBody* body1, qcBody* body2, const qmVector& anchor1,
                         const qmVector& anchor2, uint32_t flags, const qcJointParams& parameters = {});
void qcAddJoint(qcSimulation& world, qcJoint& joint, int order = 0);
void qcRemoveJoint(qcJoint& joint);

// How far apart the points are that keep a hinge and its like from turning. The joints of a scene are made with that of
// its world's scale, unless somebody replaces it for a while.
class qcJointOffsetScale {
public:
    explicit qcJointOffsetScale(float units);
    ~qcJointOffsetScale();
    qcJointOffsetScale(const qcJointOffsetScale&) = delete;
    qcJointOffsetScale& operator=(const qcJointOffsetScale&) = delete;

private:
    float m_fBefore;
};

struct qcJointSprings {
    float m_fForce, m_fDamping, m_fConeForce, m_fConeDamping, m_fTwistForce, m_fTwistDamping;
};
void qcJointSetFlags(qcJoint& joint, qcMaskedBits flags);
void qcSetJointDamping(qcJoint& joint, float angular, float linear);
void qcSetJointSpringParams(qcJoint& joint, const qcJointSprings& factors);
void qcJointSetMotorTorque(qcJoint& joint, float torque);

// What a joint doesn't bear. The bits of its second and third free axis follow those of the first, two by two.
enum qcBreakFlag : uint32_t {
    qcBreakAhead = 0x2,  // torn beyond its reach by more than its reach
    qcBreakBack = 0x4,
    qcBreakMostForce = 0x2000,
    qcBreakLeastForce = 0x4000,
    qcBreakOnlyFree = 0x8000,   // its force along the free axes counts
    qcBreakOnlyHeld = 0x10000,  // or along the others
};

// A joint that breaks is switched off. Whoever keeps it may then remove or delete it, as the reason tells.
using qcJointBroken = std::function<void(qcJoint&, uint32_t reason)>;
void qcJointSetLimits(qcJoint& joint, uint32_t conditions, qcJointBroken broken, float most, float least = 0);
