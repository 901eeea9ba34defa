// Joints between two bodies, or a body and the world.
#pragma once

#include <utility>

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
    qcJointWorldAxes = 0x2,        // the axes don't turn with the first body
    qcJointLimitedRotation = 0x4,  // set from the start: the joint's angles are kept within their limits
    qcJointMovementSphere = 0x80,  // the limit of the first free axis is a radius for all of them
    qcJointDrivesActor = 0x100,
    qcJointStretchesActor = 0x200,  // the limb is stretched when the joint gives way
    qcJointRigid = 0x400,           // in a system: neither drives the actor nor is driven by it
    qcJointWorldOffsets = 0x800,
    qcJointWorldParameters = 0x1000,
    qcJointNoSolver = 0x8000,
    qcJointActorDrives = 0x80000,
    qcJointRotationLimitRows = 0x20000000,

    // Of fast springs:
    qcFastSpringOwnForce = 0x8,        // it pulls no harder at heavier bodies
    qcFastSpringOwnDamping = 0x400000  // its damping isn't that of the world
};

// The meaning of the vectors and values depends on the type: see the table in JointTypes.cpp. Angles are in radians.
struct qcJointParams {
    qmVector m_axVectors[3];
    float m_afValues[5] = {};
};

void qcDeleteJoint(qcJoint* joint);
using qcJointPtr = std::unique_ptr<qcJoint, qcDeleter<qcDeleteJoint>>;

// Each anchor is an offset from its body's position, or without a body a place in the world.
qcJointPtr qcCreateJoint(qcJointType type, qcBody* body1, qcBody* body2, const qmVector& anchor1,
                         const qmVector& anchor2, uint32_t flags, const qcJointParams& parameters = {},
                         void* userData = nullptr);
void qcAddJoint(qcSimulation& world, qcJoint& joint, int order = 0);
void qcRemoveJoint(qcJoint& joint);

// Hinges and similar joints hold the bodies at several points, so that they can't turn freely. New joints have these
// points so far apart; while this object exists it is another distance.
class qcJointOffsetScale {
public:
    explicit qcJointOffsetScale(float units) : m_fBefore(std::exchange(s_fUnits, units)) {}
    ~qcJointOffsetScale() { s_fUnits = m_fBefore; }
    qcJointOffsetScale(const qcJointOffsetScale&) = delete;
    qcJointOffsetScale& operator=(const qcJointOffsetScale&) = delete;

    static inline float s_fUnits = 0.25f;  // the preset of a world sets it to a quarter of a metre

private:
    float m_fBefore;
};

struct qcJointSprings {
    float m_fForce, m_fDamping, m_fConeForce, m_fConeDamping, m_fTwistForce, m_fTwistDamping;
};
void qcJointSetFlags(qcJoint& joint, qcMaskedBits flags);  // fast springs keep theirs
void qcSetJointDamping(qcJoint& joint, float angular, float linear);
void qcSetJointSpringParams(qcJoint& joint, const qcJointSprings& factors);

// A motor turns the bodies about the joint's axis, or drives them along it: in each move, or just in the next one.
void qcJointSetMotorTorque(qcJoint& joint, float torque);
void qcJointSetMotorForce(qcJoint& joint, float force);
void qcJointApplyMotorTorque(const qcJoint& joint, float magnitude);
void qcJointApplyMotorForce(const qcJoint& joint, float magnitude);

// When a joint breaks. qcBreakAhead and qcBreakBack are for the first free axis; shifted by two bits they are for the
// second one, by four for the third.
enum qcBreakFlag : uint32_t {
    qcBreakAhead = 0x2,  // the bodies are further beyond the limit of the axis than the limit itself
    qcBreakBack = 0x4,
    qcBreakMostForce = 0x2000,
    qcBreakLeastForce = 0x4000,
    qcBreakOnlyFree = 0x8000,   // only the force along the free axes counts
    qcBreakOnlyHeld = 0x10000,  // only the force along the other axes counts
    qcBreakRemoves = 0x40000    // a broken joint leaves its world
};

// Called when a joint has broken and was switched off. The reason is one of the conditions. The joint may be deleted
// here.
using qcJointBroken = std::function<void(qcJoint&, uint32_t reason)>;
// Fast springs never break.
void qcJointSetLimits(qcJoint& joint, uint32_t conditions, qcJointBroken broken, float most, float least = 0);
