/*
 * Prepares figures for the solver, holds their joints together while physics moves them, and gets
 * them up again after a fall. Fall() hands the bodies to physics; each Update() then solves the
 * joints and checks whether the figure lies low and flat for long enough. If so, the actor is
 * stood up where the body lies, takes over the bodies and plays a movement, whose end makes the
 * state normal. That state is shared with the callback of the animation.
 */
#include "Quessa/Physics/Ragdoll.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Physics/JointPart.h"

// ---- Limbs

static void SetRound(qcBody& body, float inertia) {
    qcSetBodyInertia(body, qmMatrixSetScale({inertia, inertia, inertia}), qcSpace::Body);
}

// Gives such a limb the inertia of a solid ball, the same about each axis: 0.4 * 10 * 0.2 * 0.2 =
// 0.16 for a mass of 10 and a radius of 0.2. Other types keep theirs.
static void RoundInertia(qcBody& body) {
    const qcGeometry& geometry = *body.m_pxGeometry;
    const bool isRound = geometry.m_eType == qcGeometryType::Capsule || geometry.m_eType == qcGeometryType::Combined;
    if (isRound) SetRound(body, 0.4f * geometry.m_fMass * geometry.m_fRadius * geometry.m_fRadius);
}

// Neighbouring limbs stay within a factor of ten of each other.
static void BalanceInertia(qcBody& one, qcBody& other) {
    constexpr float Most = 10;
    auto trace = [](const qcBody& body) {
        const qmMatrix& inertia = body.m_pxGeometry->m_xInertia;
        return inertia[0][0] + inertia[1][1] + inertia[2][2];
    };
    const float first = trace(one), second = trace(other);
    // Raises the smaller one and leaves the larger alone. With sums of 6 and 0.3, the second body
    // gets 6 / 3 / 10 = 0.2 for each axis, a sum of 0.6.
    if (first > Most * second) SetRound(other, first / 3 / Most);
    if (second > Most * first) SetRound(one, second / 3 / Most);
}

void qcSetupRagdoll(qcRagdoll& ragdoll) {
    constexpr float Damping = 45;
    ragdoll.m_iFlags |= qcSystemSolvesJoints;
    qcSystemCreateSolver(ragdoll);
    qcSetSystemJointDamping(ragdoll, Damping);
    // All limbs are rounded before any are balanced, or rounding would overwrite the balanced
    // values.
    for (const qcBodyPtr& body : ragdoll.m_apxBodies) RoundInertia(*body);
    for (const qcJointPtr& joint : ragdoll.m_apxJoints) {
        if (joint->m_pxBody1) BalanceInertia(*joint->m_pxBody1, *joint->m_pxBody2);
    }
}

static void qcRagdollJointPass(const qcRagdoll& ragdoll) {
    for (const qcJointPtr& joint : ragdoll.m_apxJoints) {
        if (joint->m_iFlags & qcJointActorDrives) qcJointPullToActor(*joint);
        qcJointUpdate(*joint);
        qcHoldLimitsOfJoint(*ragdoll.m_pxWorld, *joint);
    }
}

// Every joint is brought up to date before they are solved together, and the actor's nodes follow
// only afterwards, from the solved bodies.
static void qcRagdollStep(qcRagdoll& ragdoll) {
    qcRagdollJointPass(ragdoll);
    qcSolveSystemJoints(*ragdoll.m_pxWorld, ragdoll.m_apxJoints);
    for (const qcJointPtr& joint : ragdoll.m_apxJoints) qcJointDriveActor(*joint, false);
}

// ---- Getting up

void qcRagdoll::Fall(const qcGetUp& getUp) {
    // A copy, whose delay is counted down here. Another fall starts with a full delay again.
    m_xGetUp = getUp;
    *m_peState = State::Down;
    if (m_eDriveMode != qcDriveMode::Physics) qcSetSystemDriveMode(*this, qcDriveMode::Physics);
}

// While it lay, the whole actor was turned as its first body is. Now it stands upright on the ground, where the
// movement begins with that body in its place.
static void StandActorUp(qcRagdoll& ragdoll, const qaAnimSegment& segment, const qmVector& ahead) {
    qaActorInstance& actor = *ragdoll.m_pxActor;
    const qcBody& torso = *ragdoll.m_apxBodies.front();
    float ground = torso.m_xBox.m_xMinimum.y;
    for (const qcBodyPtr& body : ragdoll.m_apxBodies) ground = std::min(ground, body->m_xBox.m_xMinimum.y);
    // Stands at the origin first, so that the position of the node below is its offset from the
    // actor. If it begins at x = 0.3 and the torso lies at x = 5, the actor goes to 4.7. Without a
    // linked node the offset is 0.
    actor.m_xPosition = {};
    actor.m_xOrientation = qmQuatLookDirection({ahead.x, 0, ahead.z});
    qaSampleSegment(actor, segment, 0);
    qaPrepActorInstance(actor, true);
    const qaNodeInstance* node = torso.m_xActorLink ? torso.m_xActorLink->m_pxNode : nullptr;
    const qmVector begins = node ? qaGetNodePosition(actor, *node) : qmVector();
    const qmVector lies = qcGetBodyPoint(torso, qcBodyPoint::Origin);
    actor.m_xPosition = {lies.x - begins.x, ground, lies.z - begins.z};
    // The nodes were prepared for the origin and have to follow the actor to its final place.
    qaPrepActorInstance(actor, true);
}

// Called by its actor, which may outlive it.
static bool qcRagdollGetUpDone(const std::weak_ptr<qcRagdoll::State>& ragdoll, qaChannelMessage message) {
    // A movement that is cut short counts too, or the figure would stay in GettingUp.
    const bool isOver = message == qaChannelMessage::Ended || message == qaChannelMessage::Stopped;
    if (auto state = ragdoll.lock(); state && isOver) *state = qcRagdoll::State::Normal;
    return false;
}

// A figure looks along its negative z axis. From its back it gets up towards its feet, else towards its head.
static void qcRagdollStartGetUp(qcRagdoll& ragdoll) {
    const qmQuat& torso = ragdoll.m_apxBodies.front()->m_xOrientation;
    const bool isOnBack = qmQuatAxisZ(torso).y < 0;
    const qaAnimSegment* segment = isOnBack ? ragdoll.m_xGetUp.m_pxFromBack : ragdoll.m_xGetUp.m_pxFromFront;
    // Asked again, since the state may have changed while this waited for the end of the move.
    // Without a movement for this side the figure stays down.
    if (!segment || *ragdoll.m_peState != qcRagdoll::State::Down) return;
    StandActorUp(ragdoll, *segment, qmQuatAxisY(torso) * (isOnBack ? -1.0f : 1.0f));
    qcSetSystemDriveMode(ragdoll, qcDriveMode::Actor);
    qaStopChannels(*ragdoll.m_pxActor);
    auto end = [state = std::weak_ptr(ragdoll.m_peState)](qaChannelMessage message, qaActorInstance&,
                                                          const qaAnimSegment&) {
        return qcRagdollGetUpDone(state, message);
    };
    // If nothing plays, no end will be reported, so the state becomes normal at once.
    const bool plays = qaStartChannelAnimation(
        *ragdoll.m_pxActor, {.m_pxSegment = segment, .m_iRate = ragdoll.m_xGetUp.m_iRate, .m_fnCallback = end});
    *ragdoll.m_peState = plays ? qcRagdoll::State::GettingUp : qcRagdoll::State::Normal;
}

static void qcRagdollCheckGetUp(qcRagdoll& ragdoll, float time) {
    if (*ragdoll.m_peState != qcRagdoll::State::Down || !ragdoll.m_pxActor) return;
    ragdoll.m_xGetUp.m_fDelay -= time;
    const qcBody& torso = *ragdoll.m_apxBodies.front();
    // The axis is upright when the torso is flat. With a lean of 0.5 the limit is 0.88: a torso
    // 0.4 off passes with 0.92, one 0.6 off fails with 0.83.
    const bool isFlat = std::fabs(qmQuatAxisZ(torso.m_xOrientation).y) >= qmCos(ragdoll.m_xGetUp.m_fLean);
    if (ragdoll.m_xGetUp.m_fDelay <= 0 && torso.m_xPosition.y <= ragdoll.m_xGetUp.m_fHeight && isFlat)
        qcAfterMove(ragdoll.m_pxWorld, [&ragdoll] { qcRagdollStartGetUp(ragdoll); });
}

void qcRagdoll::Update(float time) {
    const bool isAnimated = m_eDriveMode == qcDriveMode::Actor || m_eDriveMode == qcDriveMode::ActorRoot;
    if (isAnimated || m_apxBodies.empty()) return;
    qcRagdollCheckGetUp(*this, time);
    // The joints rest while the first body sleeps, but the check above goes on, or a sleeping
    // figure would never get up.
    if (qcIsAwake(*m_apxBodies.front())) qcRagdollStep(*this);
}
