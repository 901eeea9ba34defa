// Bodies that animated actors move, and actors that bodies move.
#include <algorithm>

#include "Quessa/Actor/Motion/Sampling.h"
#include "Quessa/Physics/JointPart.h"
#include "Quessa/Physics/System.h"

constexpr float TicksPerSecond = 60;

void qcSetBodyActorLink(qcBody& body, qaActorInstance* instance, uint32_t flags, qaNodeInstance* node,
                        qaNodeInstance* partner) {
    body.m_xActorLink.reset();
    if (!instance) return;
    body.m_xActorLink = {0, instance, node, partner};
    qcChangeBodyActorLinkFlags(body, {~0u, flags});
}

bool qcChangeBodyActorLinkFlags(qcBody& body, qcMaskedBits flags) {
    if (!body.m_xActorLink) return false;
    uint32_t& own = body.m_xActorLink->m_iFlags;
    own = (own & ~flags.m_iMask) | (flags.m_iValue & flags.m_iMask);
    if (own & qcLinkActorDrives) {
        qcChangeBodyFlags(body, {qcBodyNoDisable, qcBodyNoDisable});
        qcWakeBody(body);
    }
    return true;
}

static qmQuat GetRotation(const qmMatrix& matrix) {
    return qmQuatNormalise(qmMatrixToQuat(matrix));
}

// ---- The actor's steps become the body's velocity

// A body falls by its own weight. The actor moves it up or down only while the animation itself rises or sinks.
static qmVector FindLackingVelocity(const qcBody& body, const qcActorLink& link) {
    const qaActorInstance& actor = *link.m_pxInstance;
    qmVector step = actor.m_fTicks > 0 ? actor.m_xRootStep * (TicksPerSecond / actor.m_fTicks) : qmVector();
    qmVector lacking = step - body.m_xVelocity;
    if (step.y == 0 || link.m_iFlags & qcLinkIgnoresHeight) lacking.y = 0;
    return lacking;
}

void qcPullBodiesToActors(qcSimulation& world) {
    constexpr float Part = 0.2f;  // of its lag, that a move makes up
    if (world.m_iStepFlags & qcStepNoActors) return;
    qcForEachActiveBody(world, [&](qcBody& body) {
        bool pulled = qcHasLink(body, qcLinkRoot | qcLinkByVelocity) &&
                      body.m_xActorLink->m_iFlags & (qcLinkActorDrives | qcLinkBlended);
        if (!pulled || !body.m_pxGeometry) return;
        qcApplyBodyImpulse(body, FindLackingVelocity(body, *body.m_xActorLink) * (body.m_pxGeometry->m_fMass * Part));
    });
}

// ---- Bodies that stand where their nodes are

void qcMoveBodyToActorNode(qcBody& body, float time) {
    if (!qcHasLink(body, qcLinkActorDrives)) return;
    const qcActorLink& link = *body.m_xActorLink;
    const qcSystem* system = body.m_pxSystem;
    bool isRoot = system && system->m_pxRoot.get() == &body;
    if (isRoot && system->m_eDriveMode == qcDriveMode::ActorRoot) return;
    if (!system && link.m_iFlags & qcLinkBodyDrives) return;
    const qaActorInstance& actor = *link.m_pxInstance;
    const qmVector before = body.m_xPosition;
    const bool softSkin = actor.m_pxActor->m_iFlags & qaSoftSkin;
    if (!link.m_pxNode) {
        if ((system && !isRoot) || !body.m_pxGeometry) return;
        qcSetBodyPoint(body, qmMatrixTransformPoint(actor.m_xWorldMatrix, body.m_pxGeometry->m_xCentreOfMass),
                       qcBodyPoint::CentreOfMass);
    } else {
        qmMatrix place = qaGetNodeWorldMatrix(actor, softSkin && link.m_pxPartner ? *link.m_pxPartner : *link.m_pxNode);
        qmVector target = qaGetNodePosition(actor, *link.m_pxNode);
        if (softSkin && link.m_pxPartner) target = (target + qaGetNodePosition(actor, *link.m_pxPartner)) * 0.5f;
        if (link.m_iFlags & qcLinkIgnoresHeight) target.y = qcGetBodyPoint(body, qcBodyPoint::Origin).y;
        if (!(link.m_iFlags & qcLinkBodyDrives)) qcSetBodyOrientation(body, GetRotation(place));
        qcSetBodyPoint(body, target, qcBodyPoint::Origin);
    }
    if (link.m_iFlags & qcLinkBodyDrives) return;
    qmVector way = body.m_xPosition - before;
    body.m_xVelocity = time > 0 ? qcClampToRest(body, way * (1 / time)) : qmVector();
    body.m_xAngularVelocity = body.m_xAcceleration = body.m_xAngularAcceleration = {};
}

// Springs between a limb and where its animation wants it.
static void qcApplyActorPull(qcBody& body) {
    constexpr float Force = 10000, Torque = 2000;
    if (!qcHasLink(body, qcLinkBlended) || !body.m_xActorLink->m_pxNode || !body.m_xActorLink->m_pxPartner) return;
    const qcActorLink& link = *body.m_xActorLink;
    const qaActorInstance& actor = *link.m_pxInstance;
    if (link.m_iFlags & qcLinkRoot) return;
    if (link.m_iFlags & qcLinkActorPulls) {
        qmVector ends = qaGetNodePosition(actor, *link.m_pxNode) + qaGetNodePosition(actor, *link.m_pxPartner);
        qcApplyForce(body, (ends * 0.5f - body.m_xPosition) * Force);
    }
    if (link.m_iFlags & qcLinkActorTurns) {
        qmQuat target = GetRotation(qaGetNodeWorldMatrix(actor, *link.m_pxPartner));
        qmQuat turn = qmQuatMultiply(qmQuatConjugate(body.m_xOrientation), target);
        float way = turn.w < 0 ? -Torque : Torque;  // the shorter one
        qcAddTorque(
            body, qmMatrixRotateVector(qcGetBodyInertia(body, qcSpace::World), qmVector{turn.x, turn.y, turn.z} * way));
    }
}

// The actor's node that the second body belongs to.
static qaNodeInstance* FindNode(const qcJoint& joint) {
    if (!joint.m_pxBody1 || !joint.m_pxBody2 || !joint.m_pxBody2->m_xActorLink) return nullptr;
    const qcActorLink& link = *joint.m_pxBody2->m_xActorLink;
    const bool softSkin = link.m_pxInstance->m_pxActor->m_iFlags & qaSoftSkin;
    return softSkin && link.m_pxPartner ? link.m_pxPartner : link.m_pxNode;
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
    const qmVector wanted = qcToWorld(joint.m_pxBody1, qmVector{turn.x, turn.y, turn.z} * way);
    const qmVector response = qmMatrixRotateVector(joint.m_pxBody1->m_xInverseInertia, wanted) +
                              qmMatrixRotateVector(joint.m_pxBody2->m_xInverseInertia, wanted);
    const float ease = qmDot(response, wanted);
    if (ease <= 0) return;
    const qmVector torque = wanted * (qmDot(wanted, wanted) / ease);
    qcAddTorque(*joint.m_pxBody2, torque);
    qcAddTorque(*joint.m_pxBody1, -torque);
}

void qcMoveBodiesToActors(qcSimulation& world) {
    if (world.m_iStepFlags & qcStepNoActors) return;
    qcForEachActiveBody(world, [&](qcBody& body) {
        if (!body.m_xActorLink) return;
        if (body.m_xActorLink->m_iFlags & qcLinkActorDrives) {
            qcMoveBodyToActorNode(body, world.m_fMoveLength);
        } else {
            qcApplyActorPull(body);
        }
    });
    for (const qcJoint* joint : world.m_apxJoints) {
        if (joint->m_iFlags & qcJointActorDrives && qcJointActs(*joint)) qcJointPullToActor(*joint);
    }
}

// ---- Actors that follow

static void qcDriveActorFromBody(const qcBody& body) {
    if (!qcHasLink(body, qcLinkBodyDrives | qcLinkRoot)) return;
    const qcActorLink& link = *body.m_xActorLink;
    qaActorInstance& actor = *link.m_pxInstance;
    if (!(link.m_iFlags & qcLinkMovesOrigin)) {
        if (!link.m_pxNode) return;
        link.m_pxNode->m_xPosition = qmMatrixTransformPoint(qmMatrixInverse(actor.m_xWorldMatrix), body.m_xPosition);
    } else if (body.m_pxSystem && body.m_pxSystem->m_pxRoot.get() != &body) {
        actor.m_xPosition = qcGetSystemPoint(*body.m_pxSystem);
        if (link.m_pxNode) actor.m_xOrientation = body.m_xOrientation;
    } else {
        actor.m_xPosition += body.m_xMotion;
    }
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
    const qmVector gap =
        body2.m_xPosition + qcToWorld(&body2, part.m_xAnchor2) - body1.m_xPosition - qcToWorld(&body1, part.m_xAnchor1);
    node->m_xPosition = qaGetStartPose(*node->m_pxNode).m_xPosition + qmQuatRotateVector(back, gap);
}

void qcMoveActorsToBodies(qcSimulation& world) {
    if (world.m_iStepFlags & qcStepNoActors) return;
    qcForEachActiveBody(world, qcDriveActorFromBody);
    for (const qcJoint* joint : world.m_apxJoints) {
        if (joint->m_iFlags & qcJointDrivesActor) qcJointDriveActor(*joint);
    }
}

void qcMoveActorMeshes(qcSimulation& world, float seconds) {
    if (world.m_iStepFlags & qcStepNoActors) return;
    qcForEachActiveBody(world, [&](qcBody& body) {
        qcGeometry* geometry = body.m_pxGeometry.get();
        if (!geometry || !geometry->m_pxActor) return;
        qcUpdateMeshGeometryFromActor(*geometry, seconds);
        body.m_xBox = qcBoundsMesh(*geometry->m_apxMeshes.front());
        if (std::ranges::any_of(geometry->m_apxMeshes.front()->m_axParts, qcMoves)) qcWakeNeighbours(body);
    });
}
