#include "Quessa/Physics/Joint.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Quessa/Actor/Motion/Sampling.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/JointPart.h"
#include "Quessa/Physics/System.h"

// ---- Making and ending

// Whether a vector of the joint's parameters belongs to the second body: most belong to the first.
static bool IsOfBody2(qcJointType type, int vector) {
    using enum qcJointType;
    if (type == Wheel) return vector == 0;
    if (type == LimitedBallAndSocket) return vector == 1;
    return vector == 2 && (type == TwistingHinge || type == LimitedLine || type == LimitedPlanar);
}

// Vectors that hold numbers are not turned.
static bool IsDirection(qcJointType type, int vector) {
    using enum qcJointType;
    if (type == Spring || type == FastSpring) return false;
    if (vector == 0) return true;
    if (vector == 1) {
        return type == LimitedBallAndSocket || type == SlidingHinge || type == TwistingHinge || type == Wheel ||
               type == LimitedLine || type == LimitedPlanar || type == Box;
    }
    return type == TwistingHinge || type == LimitedLine || type == LimitedPlanar;
}

static qmVector ToBody(const qcBody* body, const qmVector& v) {
    if (!body) return v;
    return qmMatrixRotateVector(qmMatrixTranspose(body->m_xRotation), v);
}

qcJointPtr qcCreateJoint(qcJointType type, qcBody* body1, qcBody* body2, const qmVector& anchor1,
                         const qmVector& anchor2, uint32_t flags, const qcJointParams& parameters) {
    if (int(type) < 0 || int(type) >= qcJointTypeCount || (!body1 && !body2)) {
        qkPrintf("A joint of type %d without bodies, or unknown, is refused\n", int(type));
        return nullptr;
    }
    qcJointPtr joint(new qcJoint);
    joint->m_eType = type;
    joint->m_iFlags = flags;
    joint->m_pxBody1 = body1;
    joint->m_pxBody2 = body2;
    for (qcBody* body : {body1, body2}) {
        if (body) body->m_apxJoints.push_back(joint.get());
    }
    joint->m_fLength = qcJointOffsetScale::s_fUnits;
    qcJointParams own = parameters;
    if (flags & qcJointWorldParameters) {
        for (int i = 0; i < 3; ++i) {
            if (IsDirection(type, i))
                own.m_axVectors[i] = ToBody(IsOfBody2(type, i) ? body2 : body1, own.m_axVectors[i]);
        }
    }
    const bool inWorld = flags & qcJointWorldOffsets;
    qcBuildJointParts(*joint, inWorld ? ToBody(body1, anchor1) : anchor1, inWorld ? ToBody(body2, anchor2) : anchor2,
                      own);
    if (flags & qcJointMovementSphere) {
        for (qcSubJoint& part : joint->m_axParts) part.m_iFlags |= qcPartWithinSphere;
    }
    if (flags & qcJointWorldAxes) {
        for (qcSubJoint& part : joint->m_axParts) part.m_iFlags |= qcPartWorldFrame;
    }
    return joint;
}

template <>
void qcDeleter<qcJoint>::operator()(qcJoint* joint) const {
    joint->m_iFlags &= ~qcJointActive;
    qcAfterMove(joint->m_pxWorld, [joint] {
        qcLoseBodies(*joint);
        delete joint;
    });
}

// ---- In a world

static void WakeBodies(const qcJoint& joint) {
    for (qcBody* body : {joint.m_pxBody1, joint.m_pxBody2}) {
        if (body) qcWakeBody(*body);
    }
}

void qcForEachJoint(const qcSimulation& world, const qcJointVisit& visit) {
    auto show = [&](const qcJoint& joint) {
        if (joint.m_iFlags & qcJointActive) visit(joint.m_pxBody1, joint.m_pxBody2);
    };
    for (const qcJoint* joint : world.m_apxJoints) show(*joint);
    for (const qcSystem* system : world.m_apxSystems) {
        for (const qcJointPtr& joint : system->m_apxJoints) {
            if (!joint->m_pxWorld) show(*joint);
        }
    }
}

// Bodies that joints connect, directly or through others, share a number; 0: no joint holds it.
static void NumberGroups(qcSimulation& world) {
    for (qcBody* body : world.m_apxBodies) body->m_iJointGroup = 0;
    int count = 0;
    for (const qcJoint* joint : world.m_apxJoints) {
        int group = ++count;
        for (const qcBody* body : {joint->m_pxBody1, joint->m_pxBody2}) {
            if (!body || body->m_iJointGroup == 0) continue;
            for (qcBody* other : world.m_apxBodies) {
                if (other != body && other->m_iJointGroup == body->m_iJointGroup) other->m_iJointGroup = group;
            }
        }
        for (qcBody* body : {joint->m_pxBody1, joint->m_pxBody2}) {
            if (body) body->m_iJointGroup = group;
        }
    }
}

static void Remove(qcJoint& joint) {
    qcSimulation* world = std::exchange(joint.m_pxWorld, nullptr);
    if (!world) return;
    WakeBodies(joint);
    std::erase(world->m_apxJoints, &joint);
    NumberGroups(*world);
}

void qcRemoveJoint(qcJoint& joint) {
    qcAfterMove(joint.m_pxWorld, [&joint] { Remove(joint); });
}

void qcAddJoint(qcSimulation& world, qcJoint& joint, int order) {
    qcAfterMove(joint.m_pxWorld, [&world, &joint, order] {
        Remove(joint);
        if (!joint.m_pxBody1 && !joint.m_pxBody2) return;
        joint.m_pxWorld = &world;
        joint.m_iOrder = order;
        auto& joints = world.m_apxJoints;
        auto place =
            std::ranges::find_if(joints, [&](const qcJoint* other) { return order == 0 || other->m_iOrder > order; });
        joints.insert(place, &joint);
        NumberGroups(world);
        WakeBodies(joint);
    });
}

void qcLoseBodies(qcJoint& joint) {
    Remove(joint);
    for (qcBody** body : {&joint.m_pxBody1, &joint.m_pxBody2}) {
        if (*body) std::erase((*body)->m_apxJoints, &joint);
        *body = nullptr;
    }
}

// ---- Settings

void qcJointSetFlags(qcJoint& joint, qcMaskedBits flags) {
    uint32_t before = joint.m_iFlags;
    joint.m_iFlags = (before & ~flags.m_iMask) | (flags.m_iValue & flags.m_iMask);
    if ((before ^ joint.m_iFlags) & qcJointActive) WakeBodies(joint);
}

void qcSetJointDamping(qcJoint& joint, float angular, float linear) {
    joint.m_fAngularDamping = angular;
    joint.m_fLinearDamping = linear;
}

void qcSetJointSpringParams(qcJoint& joint, const qcJointSprings& factors) {
    if (factors.m_fForce != 0) joint.m_fForceFactor = factors.m_fForce;
    if (factors.m_fDamping != 0) joint.m_fDampingFactor = factors.m_fDamping;
    auto set = [&](std::optional<qcJointLimitRecord>& limit, float force, float damping) {
        if (limit && factors.m_fForce != 0) limit->m_fForceFactor = force;
        if (limit && factors.m_fDamping != 0) limit->m_fDampingFactor = damping;
    };
    for (qcSubJoint& part : joint.m_axParts) {
        set(part.m_xCone, factors.m_fConeForce, factors.m_fConeDamping);
        set(part.m_xTwist, factors.m_fTwistForce, factors.m_fTwistDamping);
    }
}

void qcJointSetMotorTorque(qcJoint& joint, float torque) {
    joint.m_fMotorTorque = torque;
    WakeBodies(joint);
}

void qcJointSetLimits(qcJoint& joint, uint32_t conditions, qcJointBroken broken, float most, float least) {
    joint.m_iBreaks = conditions;
    joint.m_fnBroken = std::move(broken);
    joint.m_fMostForce = most;
    joint.m_fLeastForce = least;
}

void qcJointSetSteerAngle(qcJoint& wheel, float angle) {
    const qmVector& axis = wheel.m_xSteeringAxis;
    const qmQuat turn = qmQuatFromAxisAngle({axis.x, axis.y, axis.z, angle});
    wheel.m_axParts[2].m_xAnchor1 = qmQuatRotateVector(turn, wheel.m_xSteering);
}

void qcJointTranslateEnds(qcJoint& joint, const qcBody* body, const qmVector& offset) {
    for (qcSubJoint& part : joint.m_axParts) {
        if (part.m_iFlags & qcPartOfDirections) continue;
        if (joint.m_pxBody1 == body) part.m_xAnchor1 += offset;
        if (joint.m_pxBody2 == body) part.m_xAnchor2 += offset;
    }
}

void qcJointTransform(qcJoint& joint, const qmQuat& turn, const qmVector& pivot) {
    for (qcSubJoint& part : joint.m_axParts) {
        const qmVector centre = part.m_iFlags & qcPartOfDirections ? qmVector() : pivot;
        auto turnEnd = [&](qmVector& anchor, std::initializer_list<qmVector*> directions) {
            anchor = centre + qmQuatRotateVector(turn, anchor - centre);
            for (qmVector* direction : directions) *direction = qmQuatRotateVector(turn, *direction);
        };
        auto& frame = part.m_axFrame;
        if (!joint.m_pxBody1)
            turnEnd(part.m_xAnchor1, {&frame[0], &frame[1], &frame[2], &part.m_xAxis1, &part.m_xUp1, &part.m_xForceAxis,
                                      &part.m_xTorqueAxis});
        if (!joint.m_pxBody2) turnEnd(part.m_xAnchor2, {&part.m_xAxis2, &part.m_xUp2});
    }
}

void qcSetJointSpring(qcSimulation& world, float value) {
    world.m_fJointSpring = value;
}

// ---- Where its bodies hold it

static qmVector Turn(const qcBody* body, const qmVector& v) {
    return body ? qmMatrixRotateVector(body->m_xRotation, v) : v;
}
static qmVector Place(const qcBody* body) {
    return body ? body->m_xPosition : qmVector();
}

static void UpdateLimit(qcJointLimitRecord& limit, const qmVector& arm1, const qmVector& arm2,
                        const qmVector& direction1, const qmVector& direction2, float length) {
    qmVector point1 = direction1 * (limit.m_bAcute ? length : -length), point2 = direction2 * length;
    limit.m_xPoint1 = arm1 + point1;
    limit.m_xPoint2 = arm2 + point2;
    qmVector chord = point2 - point1;
    float distance = qmVectorLength(chord), excess = distance - limit.m_fChord;
    bool broken = limit.m_bAcute ? excess > 0 : excess < 0;
    limit.m_xError = broken ? (distance > 0 ? chord * (1 / distance) : qmVector{1, 0, 0}) * excess : qmVector();
}

static void UpdateLimits(const qcJoint& joint, qcSubJoint& part) {
    const qmVector axis2 = Turn(joint.m_pxBody2, part.m_xAxis2);
    if (part.m_xCone)
        UpdateLimit(*part.m_xCone, part.m_xArm1, part.m_xArm2, Turn(joint.m_pxBody1, part.m_xAxis1), axis2,
                    joint.m_fLength);
    if (!part.m_xTwist) return;
    qmVector up1 = Turn(joint.m_pxBody1, part.m_xUp1);
    qmVector across = qmVectorNormalise(qmCross(qmCross(axis2, up1), axis2));
    UpdateLimit(*part.m_xTwist, part.m_xArm1, part.m_xArm2, across, Turn(joint.m_pxBody2, part.m_xUp2),
                joint.m_fLength);
}

// What is left of the separation is what has to be closed.
static void FreeSphere(qcSubJoint& part) {
    const int first = 3 - part.m_iFree;
    const float radius = part.m_afReach[size_t(first)];
    qmVector held;
    for (int i = 0; i < first; ++i)
        held += part.m_axAxes[size_t(i)] * qmDot(part.m_xSeparation, part.m_axAxes[size_t(i)]);
    qmVector free = part.m_xSeparation - held;
    float distance = qmVectorLength(free);
    if (distance > radius) held += free * ((distance - radius) / distance);
    part.m_xSeparation = held;
}

static void FreeAxes(qcSubJoint& part) {
    for (size_t i = size_t(3 - part.m_iFree); i < 3; ++i) {
        float along = qmDot(part.m_xSeparation, part.m_axAxes[i]), reach = part.m_afReach[i];
        part.m_afAlong[i] = std::clamp(along, -reach, reach);
        part.m_xSeparation -= part.m_axAxes[i] * part.m_afAlong[i];
    }
}

void qcJointUpdate(qcJoint& joint) {
    const qcBody *body1 = joint.m_pxBody1, *body2 = joint.m_pxBody2;
    for (qcSubJoint& part : joint.m_axParts) {
        part.m_xArm1 = Turn(body1, part.m_xAnchor1);
        part.m_xArm2 = Turn(body2, part.m_xAnchor2);
        const qcBody* frame = part.m_iFlags & qcPartWorldFrame ? nullptr : body1;
        for (size_t i = 0; i < 3; ++i) part.m_axAxes[i] = Turn(frame, part.m_axFrame[i]);
        UpdateLimits(joint, part);
        part.m_xSeparation = part.m_xArm2 - part.m_xArm1;
        if (!(part.m_iFlags & qcPartOfDirections)) part.m_xSeparation += Place(body2) - Place(body1);
        const qmVector whole = part.m_xSeparation;
        part.m_iFlags& qcPartWithinSphere&& part.m_iFree > 1 ? FreeSphere(part) : FreeAxes(part);
        if (frame) part.m_xArm1 += whole - part.m_xSeparation;
        if (part.m_fRestLength != 0) {
            float length = qmVectorLength(part.m_xSeparation);
            if (length > 0) part.m_xSeparation *= (length - part.m_fRestLength) / length;
        }
        for (size_t i = 0; i < 3; ++i) part.m_afError[i] = qmDot(part.m_xSeparation, part.m_axAxes[i]);
    }
}

bool qcJointActs(const qcJoint& joint) {
    auto sleeps = [](const qcBody* body) { return !body || !qcIsAwake(*body); };
    auto isElsewhere = [&](const qcBody* body) {
        return body && joint.m_pxWorld && body->m_pxWorld != joint.m_pxWorld;
    };
    return joint.m_iFlags & qcJointActive && !(sleeps(joint.m_pxBody1) && sleeps(joint.m_pxBody2)) &&
           !isElsewhere(joint.m_pxBody1) && !isElsewhere(joint.m_pxBody2);
}

void qcUpdateJoints(qcSimulation& world) {
    for (qcJoint* joint : world.m_apxJoints) {
        if (qcJointActs(*joint)) qcJointUpdate(*joint);
    }
}

// ---- Forces

namespace {
// The two ends of a joint, one of which may be the world.
struct Pair {
    // Where it is measured how the two move against each other.
    qmVector GetPlace(const qmVector& arm1, const qmVector& arm2) const {
        return m_pxBody2 ? m_pxBody2->m_xPosition + arm2 : Place(m_pxBody1) + arm1;
    }
    qmVector GetVelocity(const qmVector& place) const {
        auto get = [&](const qcBody* body) { return body ? qcPointVelocity(*body, place) : qmVector(); };
        return get(m_pxBody1) - get(m_pxBody2);
    }
    void Push(const qmVector& force, const qmVector& arm1, const qmVector& arm2) const {
        if (m_pxBody1) qcAccumulateForce(*m_pxBody1, force, &arm1);
        if (m_pxBody2) qcAccumulateForce(*m_pxBody2, -force, &arm2);
    }
    // The speed between them that an impulse of 1 gives.
    float GetEase(const qmVector& direction, const qmVector& arm1, const qmVector& arm2) const {
        return (m_pxBody1 ? qcBodyInverseEffectiveMass(*m_pxBody1, arm1, direction) : 0) +
               (m_pxBody2 ? qcBodyInverseEffectiveMass(*m_pxBody2, arm2, direction) : 0);
    }
    // The harder a spring is, the sooner it closes a gap; one that would do more within a move throws the bodies about.
    float Soften(float spring, float ease) const {
        return ease > 0 ? std::min(spring, 1 / (ease * m_fTime * m_fTime)) : 0;
    }
    // Returns the force.
    qmVector Pull(const qmVector& gap, float spring, const qmVector& arm1, const qmVector& arm2) const {
        const qmVector force = gap * Soften(spring, GetEase(qmVectorNormalise(gap), arm1, arm2));
        Push(force, arm1, arm2);
        return force;
    }
    void SlowDown(const qmVector& velocity, const qmVector& place, float part) const {
        qcApplyVelocityImpulse(m_pxBody1, m_pxBody2, place, velocity, std::min(part, 1.0f));
    }
    // Slows the two bodies down while the joint's error grows.
    void Damp(const qmVector& error, const qmVector& place, float part) const {
        constexpr float Little = 0.001f;
        const float square = qmDot(error, error);
        if (square <= Little) return;
        const float growth = qmDot(error, GetVelocity(place)) / square;
        if (growth < 0) SlowDown(error * growth, place, part);
    }

    qcBody* m_pxBody1;
    qcBody* m_pxBody2;
    float m_fTime;  // of the move
};
}  // namespace

static void qcJointApplyMotorTorque(const qcJoint& joint) {
    const qmVector torque = Turn(joint.m_pxBody1, joint.m_axParts.front().m_xTorqueAxis) * joint.m_fMotorTorque;
    if (joint.m_pxBody1) qcAddTorque(*joint.m_pxBody1, torque);
    if (joint.m_pxBody2) qcAddTorque(*joint.m_pxBody2, -torque);
}

static void qcJointApplyMotorForce(const qcJoint& joint, const Pair& pair) {
    const qcSubJoint& part = joint.m_axParts.front();
    pair.Push(Turn(joint.m_pxBody1, part.m_xForceAxis) * -joint.m_fMotorForce, part.m_xArm1, part.m_xArm2);
}

// How fast each body turns by a torque of 1 about the axis.
static std::pair<qmVector, qmVector> GetTurnEase(const Pair& pair, const qmVector& axis) {
    auto get = [&](const qcBody* body) {
        return body ? qmMatrixRotateVector(body->m_xInverseInertia, axis) : qmVector();
    };
    return {get(pair.m_pxBody1), get(pair.m_pxBody2)};
}

// How the second body turns against the first one.
static qmVector GetTurn(const Pair& pair) {
    auto get = [](const qcBody* body) { return body ? body->m_xAngularVelocity : qmVector(); };
    return get(pair.m_pxBody2) - get(pair.m_pxBody1);
}

static void SlowTurn(const Pair& pair, const qmVector& turn, float part) {
    const float speed = qmVectorLength(turn);
    if (speed == 0) return;
    const qmVector axis = turn * (1 / speed);
    const auto [ease1, ease2] = GetTurnEase(pair, axis);
    const float ease = qmDot(axis, ease1 + ease2);
    if (ease == 0) return;
    const float impulse = speed * std::min(part, 1.0f) / ease;
    if (pair.m_pxBody1) pair.m_pxBody1->m_xAngularVelocity += ease1 * impulse;
    if (pair.m_pxBody2) pair.m_pxBody2->m_xAngularVelocity -= ease2 * impulse;
}

static void RubTurning(const Pair& pair, float part) {
    if (pair.m_pxBody1 && pair.m_pxBody2) return SlowTurn(pair, GetTurn(pair), part);
    (pair.m_pxBody1 ? pair.m_pxBody1 : pair.m_pxBody2)->m_xAngularVelocity *= 1 - std::min(part, 1.0f);
}

// Turns the directions in the two bodies towards each other.
static void Align(qcSubJoint& part, const Pair& pair, float spring, float damping) {
    const qmVector axis = qmVectorNormalise(qmCross(part.m_xSeparation, part.m_xArm2));
    const float away = qmDot(axis, GetTurn(pair));
    if (away > 0) SlowTurn(pair, axis * away, damping);
    const auto [ease1, ease2] = GetTurnEase(pair, axis);
    const float ease = qmDot(axis, ease1 + ease2) * qmDot(part.m_xArm2, part.m_xArm2);
    part.m_xForce = part.m_xSeparation * pair.Soften(spring, ease);
    const qmVector torque = qmCross(part.m_xForce, part.m_xArm2);
    if (pair.m_pxBody1) pair.m_pxBody1->m_xTorque += torque;
    if (pair.m_pxBody2) pair.m_pxBody2->m_xTorque -= torque;
}

static void RubSliding(const qcJoint& joint, const qcSubJoint& part, const Pair& pair, float time) {
    if (part.m_iFree == 0 || joint.m_fLinearDamping == 0) return;
    const qmVector place = pair.GetPlace(part.m_xArm1, part.m_xArm2);
    qmVector velocity = pair.GetVelocity(place);
    for (size_t i = 0; i < size_t(3 - part.m_iFree); ++i)
        velocity -= part.m_axAxes[i] * qmDot(velocity, part.m_axAxes[i]);
    pair.SlowDown(velocity, place, joint.m_fLinearDamping * time);
}

static void HoldLimit(const qcJointLimitRecord& limit, const Pair& pair, float spring, float damping) {
    pair.Pull(limit.m_xError, spring * limit.m_fForceFactor, limit.m_xPoint1, limit.m_xPoint2);
    pair.Damp(limit.m_xError, pair.GetPlace(limit.m_xPoint1, limit.m_xPoint2), damping * limit.m_fDampingFactor);
}

// It pulls harder at heavier bodies, so that all loads hang as low. Damping slows it in both directions.
static void PullFastSpring(qcSubJoint& part, const Pair& pair, float ease, float stiffness, float damping) {
    const float spring = part.m_iFlags & qcPartOwnSpring ? part.m_fSpring / ease : stiffness;
    part.m_xForce = pair.Pull(part.m_xSeparation, spring, part.m_xArm1, part.m_xArm2);
    const qmVector direction = qmVectorNormalise(part.m_xSeparation);
    const qmVector place = Place(pair.m_pxBody1) + part.m_xArm1;
    pair.SlowDown(direction * qmDot(direction, pair.GetVelocity(place)), place, damping);
}

// Whether the solver holds the joint, and tells its force.
static bool IsSolved(const qcSimulation& world, const qcJoint& joint) {
    auto has = [](const qcBody* body) { return !body || body->m_iContactFlags & qcSolveJointForces; };
    return world.m_iResponse & qcSolveJointForces && !(joint.m_iFlags & qcJointNoSolver) && has(joint.m_pxBody1) &&
           has(joint.m_pxBody2);
}

static void HoldPart(const qcSimulation& world, const qcJoint& joint, qcSubJoint& part, const Pair& pair, float spring,
                     float damping) {
    if (part.m_iFlags & qcPartOfDirections) return Align(part, pair, spring, damping);
    const bool damps = !(world.m_iStepFlags & qcStepNoJointDamping);
    if (damps && part.m_iFlags & qcPartOwnDamping) damping = part.m_fDamping * world.m_fMoveLength;
    pair.Damp(part.m_xSeparation, pair.GetPlace(part.m_xArm1, part.m_xArm2), damping);
    if (!(world.m_iStepFlags & qcStepNoJointFriction)) RubSliding(joint, part, pair, world.m_fMoveLength);
    const qmVector force = pair.Pull(part.m_xSeparation, part.m_iFlags & qcPartOwnSpring ? part.m_fSpring : spring,
                                     part.m_xArm1, part.m_xArm2);
    if (!IsSolved(world, joint)) part.m_xForce = force;
    if (part.m_fSuspension == 0) return;
    const float reach = part.m_fSuspension > 0 ? part.m_afReach[2] : -part.m_afReach[2];
    pair.Push(part.m_axAxes[2] * (std::fabs(part.m_fSuspension) * (reach + part.m_afAlong[2])), part.m_xArm1,
              part.m_xArm2);
}

static float GetEase(const qcJoint& joint) {
    return (joint.m_pxBody1 ? joint.m_pxBody1->m_fInverseMass : 0) +
           (joint.m_pxBody2 ? joint.m_pxBody2->m_fInverseMass : 0);
}

// Each part rubs: a hinge has two.
static void RubJoint(const qcSimulation& world, const qcJoint& joint, const Pair& pair) {
    if (world.m_iStepFlags & qcStepNoJointFriction || joint.m_fAngularDamping == 0) return;
    for (size_t i = 0; i < joint.m_axParts.size(); ++i) RubTurning(pair, joint.m_fAngularDamping * world.m_fMoveLength);
}

static void HoldLimits(const qcJoint& joint, const Pair& pair, float stiffness, float damping) {
    for (const qcSubJoint& part : joint.m_axParts) {
        for (const auto* limit : {&part.m_xCone, &part.m_xTwist}) {
            if (*limit) HoldLimit(**limit, pair, stiffness, damping);
        }
    }
}

void qcHoldLimitsOfJoint(const qcSimulation& world, const qcJoint& joint) {
    const Pair pair{joint.m_pxBody1, joint.m_pxBody2, world.m_fMoveLength};
    const float ease = GetEase(joint);
    if (ease == 0) return;
    HoldLimits(joint, pair, world.m_fJointSpring / ease, 0);
    RubJoint(world, joint, pair);
}

static void ApplySoftForces(const qcSimulation& world, qcJoint& joint, const Pair& pair) {
    const float ease = GetEase(joint);
    if (ease == 0) return;
    const float stiffness = world.m_fJointSpring / ease,
                damping = world.m_iStepFlags & qcStepNoJointDamping ? 0 : world.m_fJointDamping * world.m_fMoveLength;
    if (joint.m_eType == qcJointType::FastSpring) {
        qcSubJoint& part = joint.m_axParts.front();
        const bool own = part.m_iFlags & qcPartOwnDamping && damping > 0;
        return PullFastSpring(part, pair, ease, stiffness, own ? part.m_fDamping * world.m_fMoveLength : damping);
    }
    RubJoint(world, joint, pair);
    for (qcSubJoint& part : joint.m_axParts)
        HoldPart(world, joint, part, pair, stiffness * joint.m_fForceFactor, damping * joint.m_fDampingFactor);
    HoldLimits(joint, pair, stiffness, damping);
}

static bool Responds(const qcJoint& joint) {
    auto responds = [](const qcBody* body) { return !body || body->m_iContactFlags & qcSoftJointForces; };
    return responds(joint.m_pxBody1) && responds(joint.m_pxBody2);
}

void qcApplySoftJointForces(qcSimulation& world) {
    for (qcJoint* joint : world.m_apxJoints) {
        if (!qcJointActs(*joint)) continue;
        const Pair pair{joint->m_pxBody1, joint->m_pxBody2, world.m_fMoveLength};
        if (joint->m_fMotorTorque != 0) qcJointApplyMotorTorque(*joint);
        if (joint->m_fMotorForce != 0) qcJointApplyMotorForce(*joint, pair);
        if (Responds(*joint)) ApplySoftForces(world, *joint, pair);
    }
}

// The actor's node that the second body belongs to.
static qaNodeInstance* FindNode(const qcJoint& joint) {
    if (!joint.m_pxBody1 || !joint.m_pxBody2 || !joint.m_pxBody2->m_xActorLink) return nullptr;
    const qcActorLink& link = *joint.m_pxBody2->m_xActorLink;
    const bool softSkin = link.m_pxInstance->m_pxActor->m_iFlags & qaSoftSkin;
    return softSkin && link.m_pxPartner ? link.m_pxPartner : link.m_pxNode;
}

static qmQuat TakePart(const qmQuat& turn, const qmVector& part) {
    if (part == qmVector{1, 1, 1}) return turn;
    const qmEuler angles = qmQuatToEuler(qmEulerOrder::YXZ, turn);
    return qmQuatFromEuler(qmEulerOrder::YXZ, {angles.x * part.x, angles.y * part.y, angles.z * part.z});
}

void qcJointDriveActor(const qcJoint& joint) {
    qaNodeInstance* node = FindNode(joint);
    if (!node) return;
    const qcBody &body1 = *joint.m_pxBody1, &body2 = *joint.m_pxBody2;
    const qmQuat back = qmQuatConjugate(body1.m_xOrientation);
    node->m_xOrientation = TakePart(qmQuatMultiply(body2.m_xOrientation, back), joint.m_xActorTurn);
    if (!(joint.m_iFlags & qcJointStretchesActor)) return;
    const qcSubJoint& part = joint.m_axParts.front();
    const qmVector gap = Place(&body2) + Turn(&body2, part.m_xAnchor2) - Place(&body1) - Turn(&body1, part.m_xAnchor1);
    node->m_xPosition = qaGetStartPose(*node->m_pxNode).m_xPosition + qmQuatRotateVector(back, gap);
}

// Turns the bodies towards the pose of the animation.
static void qcJointPullToActor(const qcJoint& joint) {
    constexpr float Gain = 1000;
    const qaNodeInstance* node = FindNode(joint);
    if (!node) return;
    const qmQuat now =
        qmQuatMultiply(joint.m_pxBody2->m_xOrientation, qmQuatConjugate(joint.m_pxBody1->m_xOrientation));
    const qmQuat turn = qmQuatMultiply(qmQuatConjugate(now), node->m_xOrientation);
    const float way = turn.w < 0 ? -Gain : Gain;  // the shorter one
    const qmVector wanted = Turn(joint.m_pxBody1, qmVector{turn.x, turn.y, turn.z} * way);
    const qmVector response = qmMatrixRotateVector(joint.m_pxBody1->m_xInverseInertia, wanted) +
                              qmMatrixRotateVector(joint.m_pxBody2->m_xInverseInertia, wanted);
    const float ease = qmDot(response, wanted);
    if (ease <= 0) return;
    const qmVector torque = wanted * (qmDot(wanted, wanted) / ease);
    qcAddTorque(*joint.m_pxBody2, torque);
    qcAddTorque(*joint.m_pxBody1, -torque);
}

void qcPullJointsToActors(const qcSimulation& world) {
    for (const qcJoint* joint : world.m_apxJoints) {
        if (joint->m_iFlags & qcJointActorDrives && qcJointActs(*joint)) qcJointPullToActor(*joint);
    }
}

void qcTurnNodesWithJoints(const qcSimulation& world) {
    for (const qcJoint* joint : world.m_apxJoints) {
        if (joint->m_iFlags & qcJointDrivesActor) qcJointDriveActor(*joint);
    }
}

// The first reason for which the joint breaks; 0: it holds.
static uint32_t qcJointBreakTest(const qcJoint& joint) {
    const qcSubJoint& part = joint.m_axParts.front();
    const auto held = size_t(3 - part.m_iFree);
    qmVector force = part.m_xForce;
    for (size_t i = 0; i < 3; ++i) {
        const qmVector& axis = part.m_axAxes[i];
        if (joint.m_iBreaks & (i < held ? qcBreakOnlyFree : qcBreakOnlyHeld)) force -= axis * qmDot(force, axis);
        if (i < held) continue;
        const float torn = qmDot(part.m_xSeparation, axis);
        const uint32_t reason = (torn > 0 ? qcBreakAhead : qcBreakBack) << 2 * (i - held);
        if (joint.m_iBreaks & reason && std::fabs(torn) > part.m_afReach[i]) return reason;
    }
    const float strength = qmVectorLength(force);
    if (joint.m_iBreaks & qcBreakMostForce && strength > joint.m_fMostForce) return qcBreakMostForce;
    if (joint.m_iBreaks & qcBreakLeastForce && strength < joint.m_fLeastForce) return qcBreakLeastForce;
    return 0;
}

void qcBreakJoints(qcSimulation& world) {
    for (qcJoint* joint : world.m_apxJoints) {
        if (joint->m_iBreaks == 0 || !qcJointActs(*joint)) continue;
        const uint32_t reason = qcJointBreakTest(*joint);
        if (reason == 0) continue;
        qkPrintf("A joint breaks\n");
        qcJointSetFlags(*joint, {qcJointActive, 0});
        if (joint->m_fnBroken) joint->m_fnBroken(*joint, reason);
    }
}
