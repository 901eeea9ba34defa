// What joints do to bodies: springs pull their ends together, damping and friction slow them down, motors drive them.
// One that bears too much breaks.
#include <algorithm>
#include <cmath>
#include <utility>

#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/JointPart.h"

namespace {
// The two ends of a joint, one of which may be the world.
struct Pair {
    // Where it is measured how the two move against each other.
    qmVector GetPlace(const qmVector& arm1, const qmVector& arm2) const {
        // The far end of the joint is the one measured, so body 2's arm counts whenever there is a
        // body 2. Against the world, the end of body 1's arm takes its place.
        return m_pxBody2 ? m_pxBody2->m_xPosition + arm2 : qcGetPlace(m_pxBody1) + arm1;
    }
    // Velocity of body 1 as seen from body 2, both taken at the same place; the world counts as
    // standing still. GetTurn has the opposite sign, second minus first, so the two can't be
    // mixed.
    qmVector GetVelocity(const qmVector& place) const {
        auto get = [&](const qcBody* body) { return body ? qcPointVelocity(*body, place) : qmVector(); };
        return get(m_pxBody1) - get(m_pxBody2);
    }
    // The force is meant for body 1, and body 2 gets its opposite. A missing body gets nothing, as
    // the world doesn't move.
    void Push(const qmVector& force, const qmVector& arm1, const qmVector& arm2) const {
        if (m_pxBody1) qcAccumulateForce(*m_pxBody1, force, &arm1);
        if (m_pxBody2) qcAccumulateForce(*m_pxBody2, -force, &arm2);
    }
    // The harder a spring is, the sooner it closes a gap; one that would do more within a move throws the bodies about.
    float Soften(float spring, float ease) const {
        // A force of gap * spring shifts the ends by gap * spring * ease * time² within one move.
        // The cap keeps that at the gap itself or less: with an ease of 0.5 and a move of 0.02 a
        // spring can't be harder than 1 / (0.5 * 0.0004) = 5000. An ease of 0 means that nothing
        // can give way, so there is no force either.
        return ease > 0 ? std::min(spring, 1 / (ease * m_fTime * m_fTime)) : 0;
    }
    // Returns the force.
    qmVector Pull(const qmVector& gap, float spring, const qmVector& arm1, const qmVector& arm2) const {
        // The ease depends on the arms and on the direction of the gap, so the cap in Soften has
        // to be found anew for each pull.
        const float ease = qcPointInverseMass(m_pxBody1, m_pxBody2, arm1, arm2, qmVectorNormalise(gap));
        const qmVector force = gap * Soften(spring, ease);
        Push(force, arm1, arm2);
        return force;
    }
    void SlowDown(const qmVector& velocity, const qmVector& place, float part) const {
        // The part is a damping multiplied by the length of the move and may exceed 1. Without the
        // cap a strong damping would reverse the velocity instead of stopping it.
        qcApplyVelocityImpulse(m_pxBody1, m_pxBody2, place, velocity, std::min(part, 1.0f));
    }
    // Slows the two bodies down while the joint's error grows.
    void Damp(const qmVector& error, const qmVector& place, float part) const {
        constexpr float Little = 0.001f;
        // Compared with the square of the error: those shorter than about 0.032 aren't damped.
        // This also keeps the division below away from zero.
        const float square = qmDot(error, error);
        if (square <= Little) return;
        // Pull drives body 1 along the error, so a body 1 that moves against it makes the error
        // grow, which shows as a negative growth. With an error of (0.1, 0, 0) and a velocity of
        // (-2, 0, 0) the growth is -0.2 / 0.01 = -20, and error * growth gives back (-2, 0, 0),
        // the share of the velocity along the error. Motion that closes the gap is left alone.
        const float growth = qmDot(error, GetVelocity(place)) / square;
        if (growth < 0) SlowDown(error * growth, place, part);
    }

    qcBody* m_pxBody1;
    qcBody* m_pxBody2;
    float m_fTime;  // of the move
};
}  // namespace

void qcJointApplyMotorTorque(const qcJoint& joint, float magnitude) {
    // The axis is kept in the space of body 1 and belongs to the first part, whatever other parts
    // the joint has.
    const qmVector torque = qcToWorld(joint.m_pxBody1, joint.m_axParts.front().m_xTorqueAxis) * magnitude;
    if (joint.m_pxBody1) qcAddTorque(*joint.m_pxBody1, torque);
    if (joint.m_pxBody2) qcAddTorque(*joint.m_pxBody2, -torque);
}

void qcJointApplyMotorForce(const qcJoint& joint, float magnitude) {
    const qcSubJoint& part = joint.m_axParts.front();
    // Push doesn't use the length of the move, so 0 will do here.
    const Pair pair{joint.m_pxBody1, joint.m_pxBody2, 0};
    // Push gives its force to body 1; the minus makes a positive magnitude drive body 2 along the
    // axis and body 1 back.
    pair.Push(qcToWorld(joint.m_pxBody1, part.m_xForceAxis) * -magnitude, part.m_xArm1, part.m_xArm2);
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

// Takes the given part of the turn away from the bodies, at once in their velocities rather than
// by a torque. The turn must be one of body 2 against body 1, as GetTurn tells it: body 1 is sped
// up by it and body 2 slowed down.
static void SlowTurn(const Pair& pair, const qmVector& turn, float part) {
    const float speed = qmVectorLength(turn);
    if (speed == 0) return;
    const qmVector axis = turn * (1 / speed);
    const auto [ease1, ease2] = GetTurnEase(pair, axis);
    const float ease = qmDot(axis, ease1 + ease2);
    if (ease == 0) return;
    // Shared out by how easily each body turns. With eases of 0.5 and 1.5 about the axis, a speed
    // of 4 and a part of 1, the impulse is 4 / 2 = 2: body 1 gains 1, body 2 loses 3, and nothing
    // is left of the difference of 4.
    const float impulse = speed * std::min(part, 1.0f) / ease;
    if (pair.m_pxBody1) pair.m_pxBody1->m_xAngularVelocity += ease1 * impulse;
    if (pair.m_pxBody2) pair.m_pxBody2->m_xAngularVelocity -= ease2 * impulse;
}

static void RubTurning(const Pair& pair, float part) {
    // Against the world the one body's own turning is scaled down, without its inertia. At least
    // one body must exist; RubJoint's callers have made sure of it by leaving when GetEase is 0.
    if (pair.m_pxBody1 && pair.m_pxBody2) return SlowTurn(pair, GetTurn(pair), part);
    (pair.m_pxBody1 ? pair.m_pxBody1 : pair.m_pxBody2)->m_xAngularVelocity *= 1 - std::min(part, 1.0f);
}

// Turns the directions in the two bodies towards each other.
static void Align(qcSubJoint& part, const Pair& pair, float spring, float damping) {
    // The torque below turns body 1 about this axis and body 2 the other way. A positive value of
    // away means that the bodies turn against that torque, and only such turning is damped.
    const qmVector axis = qmVectorNormalise(qmCross(part.m_xSeparation, part.m_xArm2));
    const float away = qmDot(axis, GetTurn(pair));
    if (away > 0) SlowTurn(pair, axis * away, damping);
    const auto [ease1, ease2] = GetTurnEase(pair, axis);
    // A torque turns the bodies, but the spring works on the ends of the arms. The square of the
    // arm's length converts one into the other, so that Soften can cap it like a pull on a point:
    // a turning ease of 2 at an arm of 0.5 makes 0.5.
    const float ease = qmDot(axis, ease1 + ease2) * qmDot(part.m_xArm2, part.m_xArm2);
    // Kept because the break test reads the force of a joint's first part.
    part.m_xForce = part.m_xSeparation * pair.Soften(spring, ease);
    const qmVector torque = qmCross(part.m_xForce, part.m_xArm2);
    if (pair.m_pxBody1) pair.m_pxBody1->m_xTorque += torque;
    if (pair.m_pxBody2) pair.m_pxBody2->m_xTorque -= torque;
}

static void RubSliding(const qcJoint& joint, const qcSubJoint& part, const Pair& pair, float time) {
    if (part.m_iFree == 0 || joint.m_fLinearDamping == 0) return;
    const qmVector place = pair.GetPlace(part.m_xArm1, part.m_xArm2);
    qmVector velocity = pair.GetVelocity(place);
    // The held axes come first in the frame. Taking away the velocity along them leaves the
    // sliding along the free ones, which is what rubs.
    for (size_t i = 0; i < size_t(3 - part.m_iFree); ++i)
        velocity -= part.m_axAxes[i] * qmDot(velocity, part.m_axAxes[i]);
    pair.SlowDown(velocity, place, joint.m_fLinearDamping * time);
}

static void HoldLimit(const qcJointLimitRecord& limit, const Pair& pair, float spring, float damping) {
    // Within the limit the error is zero, so neither call does anything. The factors are those of
    // the limit, not of the joint.
    pair.Pull(limit.m_xError, spring * limit.m_fForceFactor, limit.m_xPoint1, limit.m_xPoint2);
    pair.Damp(limit.m_xError, pair.GetPlace(limit.m_xPoint1, limit.m_xPoint2), damping * limit.m_fDampingFactor);
}

// Whether the solver holds this part of a joint, and tells its force.
static bool IsSolved(const qcSimulation& world, const qcJoint& joint, const qcSubJoint& part) {
    // World, joint, part and both bodies must agree to the solver; the world in place of a body
    // always does.
    if (part.m_iFlags & qcPartNoSolver) return false;
    auto has = [](const qcBody* body) { return !body || body->m_iContactFlags & qcSolveJointForces; };
    return world.m_iResponse & qcSolveJointForces && !(joint.m_iFlags & qcJointNoSolver) && has(joint.m_pxBody1) &&
           has(joint.m_pxBody2);
}

static void HoldPart(const qcSimulation& world, const qcJoint& joint, qcSubJoint& part, const Pair& pair, float spring,
                     float damping) {
    if (!(world.m_iStepFlags & qcStepNoJointFriction)) RubSliding(joint, part, pair, world.m_fMoveLength);
    // The anchors of such a part are directions and not places, so it must not reach the pulls on
    // points below.
    if (part.m_iFlags & qcPartOfDirections) return Align(part, pair, spring, damping);
    const bool damps = !(world.m_iStepFlags & qcStepNoJointDamping);
    // Replaces the damping passed in, and with it the joint's damping factor. If the world's moves
    // go without joint damping, the 0 passed in stays.
    if (damps && part.m_iFlags & qcPartOwnDamping) damping = part.m_fDamping * world.m_fMoveLength;
    pair.Damp(part.m_xSeparation, pair.GetPlace(part.m_xArm1, part.m_xArm2), damping);
    const qmVector force = pair.Pull(part.m_xSeparation, part.m_iFlags & qcPartOwnSpring ? part.m_fSpring : spring,
                                     part.m_xArm1, part.m_xArm2);
    // For a solved part the solver tells the force; writing the spring's here would give the break
    // test the wrong one.
    if (!IsSolved(world, joint, part)) part.m_xForce = force;
    if (part.m_fSuspension == 0 || part.m_afAlong[2] == 0) return;
    // The sign of the suspension chooses the end of the travel at which its spring is slack. With
    // a reach of 0.2 and 0.1 along the axis, 1000 gives 1000 * (0.2 + 0.1) = 300 on body 1, while
    // -1000 gives 1000 * (-0.2 + 0.1) = -100.
    const float reach = part.m_fSuspension > 0 ? part.m_afReach[2] : -part.m_afReach[2];
    pair.Push(part.m_axAxes[2] * (std::fabs(part.m_fSuspension) * (reach + part.m_afAlong[2])), part.m_xArm1,
              part.m_xArm2);
}

static float GetEase(const qcJoint& joint) {
    // The world counts as 0. If the sum is 0 nothing can be moved, and callers must leave before
    // they divide by it.
    return (joint.m_pxBody1 ? joint.m_pxBody1->m_fInverseMass : 0) +
           (joint.m_pxBody2 ? joint.m_pxBody2->m_fInverseMass : 0);
}

static float GetSpring(const qcSimulation& world, float ease) {
    // Dividing by the ease makes the spring fit the load: a body of mass 10 held by the world has
    // an ease of 0.1 and gets ten times the spring, so its gap closes as fast as that of a light
    // one.
    return world.m_iFlags & qcEqualJointSprings ? world.m_fJointSpring : world.m_fJointSpring / ease;
}

// Each part rubs: a hinge has two.
static void RubJoint(const qcSimulation& world, const qcJoint& joint, const Pair& pair) {
    if (world.m_iStepFlags & qcStepNoJointFriction || joint.m_fAngularDamping == 0) return;
    // The repeated rubbing multiplies: with a part of 0.1, a single body at a joint of two parts
    // keeps 0.9 * 0.9 = 0.81 of its turning.
    for (size_t i = 0; i < joint.m_axParts.size(); ++i) RubTurning(pair, joint.m_fAngularDamping * world.m_fMoveLength);
}

static void HoldLimits(const qcJoint& joint, const Pair& pair, float stiffness, float damping) {
    if (!(joint.m_iFlags & qcJointLimitedRotation)) return;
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
    // No damping here: the limits push back, but don't slow the bodies down.
    HoldLimits(joint, pair, GetSpring(world, ease), 0);
    RubJoint(world, joint, pair);
}

static void ApplySoftForces(const qcSimulation& world, qcJoint& joint, const Pair& pair) {
    const float ease = GetEase(joint);
    if (ease == 0) return;
    const float stiffness = GetSpring(world, ease),
                damping = world.m_iStepFlags & qcStepNoJointDamping ? 0 : world.m_fJointDamping * world.m_fMoveLength;
    RubJoint(world, joint, pair);
    for (qcSubJoint& part : joint.m_axParts)
        HoldPart(world, joint, part, pair, stiffness * joint.m_fForceFactor, damping * joint.m_fDampingFactor);
    // The joint's own factors are left out, since HoldLimit applies those of the limits.
    HoldLimits(joint, pair, stiffness, damping);
}

static bool Responds(const qcJoint& joint) {
    auto responds = [](const qcBody* body) { return !body || body->m_iContactFlags & qcSoftJointForces; };
    return responds(joint.m_pxBody1) && responds(joint.m_pxBody2);
}

void qcApplySoftJointForces(qcSimulation& world) {
    for (qcJoint* joint : world.m_apxJoints) {
        if (joint->m_eType == qcJointType::FastSpring || !qcJointActs(*joint)) continue;
        const Pair pair{joint->m_pxBody1, joint->m_pxBody2, world.m_fMoveLength};
        // Motors come before the test of Responds, so they also drive bodies that take no soft
        // joint forces.
        if (joint->m_fMotorTorque != 0) qcJointApplyMotorTorque(*joint, joint->m_fMotorTorque);
        if (joint->m_fMotorForce != 0) qcJointApplyMotorForce(*joint, joint->m_fMotorForce);
        if (Responds(*joint)) ApplySoftForces(world, *joint, pair);
    }
}

// They usually pull harder at heavier bodies, so that all loads hang as low. Damping slows them in both directions.
void qcApplyFastSprings(qcSimulation& world) {
    for (qcJoint* joint : world.m_apxJoints) {
        if (joint->m_eType != qcJointType::FastSpring || !qcJointActs(*joint)) continue;
        const float ease = GetEase(*joint);
        if (ease == 0) continue;
        const Pair pair{joint->m_pxBody1, joint->m_pxBody2, world.m_fMoveLength};
        qcSubJoint& part = joint->m_axParts.front();
        const float spring = part.m_iFlags & qcPartOwnSpring ? part.m_fSpring : world.m_fJointSpring;
        // Dividing by the ease makes the stiffness grow with the mass. A spring of 100 holds a
        // mass of 2 with 200, and under a gravity of 10 it gives way by 20 / 200 = 0.1, as it
        // would for a mass of 1. With its own force, the part's value is used as it is.
        const float stiffness = joint->m_iFlags & qcFastSpringOwnForce ? part.m_fSpring : spring / ease;
        const float damping = joint->m_iFlags & qcFastSpringOwnDamping ? part.m_fDamping : world.m_fJointDamping;
        part.m_xForce = pair.Pull(part.m_xSeparation, stiffness, part.m_xArm1, part.m_xArm2);
        const qmVector direction = qmVectorNormalise(part.m_xSeparation);
        const qmVector place = qcGetPlace(pair.m_pxBody1) + part.m_xArm1;
        // Only the velocity along the spring is slowed, so a load can still swing sideways.
        pair.SlowDown(direction * qmDot(direction, pair.GetVelocity(place)), place, damping * world.m_fMoveLength);
    }
}

// ---- Breaking

// The first reason for which the joint breaks; 0: it holds.
static uint32_t qcJointBreakTest(const qcJoint& joint) {
    // Just the first part is tested, so its free axes, limits and force stand for the whole joint.
    const qcSubJoint& part = joint.m_axParts.front();
    const auto held = size_t(3 - part.m_iFree);
    qmVector force = part.m_xForce;
    for (size_t i = 0; i < 3; ++i) {
        const qmVector& axis = part.m_axAxes[i];
        // With both flags set no force remains: the most force is then not exceeded, but a least
        // force above 0 breaks the joint.
        if (joint.m_iBreaks & (i < held ? qcBreakOnlyFree : qcBreakOnlyHeld)) force -= axis * qmDot(force, axis);
        if (i < held) continue;
        const float torn = qmDot(part.m_xSeparation, axis);
        // Each free axis has its own pair of bits. For the second one i - held is 1, so
        // qcBreakAhead becomes 0x8 and qcBreakBack 0x10.
        const uint32_t reason = (torn > 0 ? qcBreakAhead : qcBreakBack) << 2 * (i - held);
        // Returns before the forces are looked at, so a torn axis is the reason given even if the
        // force is also too strong.
        if (joint.m_iBreaks & reason && std::fabs(torn) > part.m_afReach[i]) return reason;
    }
    const float strength = qmVectorLength(force);
    if (joint.m_iBreaks & qcBreakMostForce && strength > joint.m_fMostForce) return qcBreakMostForce;
    if (joint.m_iBreaks & qcBreakLeastForce && strength < joint.m_fLeastForce) return qcBreakLeastForce;
    return 0;
}

// Whoever hears of it may add and delete joints, and give this one other limits.
static void qcBreakJoint(qcJoint& joint, uint32_t reason) {
    qkPrintf("A joint breaks\n");
    qcJointSetFlags(joint, {qcJointActive, 0});
    // Before the callback, which may delete it. Both happen only after the move.
    if (joint.m_iBreaks & qcBreakRemoves) qcRemoveJoint(joint);
    // Called through a copy, because the callback may delete the joint or set other limits, which
    // would destroy the function while it runs.
    if (auto broken = joint.m_fnBroken) broken(joint, reason);
}

void qcBreakJoints(qcSimulation& world) {
    // The broken joints are gathered first: removing one, or a callback that adds some, would
    // change the world's list while it is walked through.
    std::vector<std::pair<qcJoint*, uint32_t>> broken;
    for (qcJoint* joint : world.m_apxJoints) {
        const uint32_t reason = joint->m_iBreaks != 0 && qcJointActs(*joint) ? qcJointBreakTest(*joint) : 0;
        if (reason != 0) broken.emplace_back(joint, reason);
    }
    for (auto [joint, reason] : broken) {
        if (joint->m_iFlags & qcJointActive) qcBreakJoint(*joint, reason);
    }
}
