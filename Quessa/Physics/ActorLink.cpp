// Bodies that animated actors move, and actors that bodies move.
#include <algorithm>
#include <utility>

#include "Quessa/Actor/Motion/Sampling.h"
#include "Quessa/Physics/JointPart.h"
#include "Quessa/Physics/System.h"

constexpr float TicksPerSecond = 60;

// Any earlier link goes first, so a null instance simply unlinks the body. The new link starts
// without flags and gets them through qcChangeBodyActorLinkFlags, so that a driving actor also
// wakes the body here.
void qcSetBodyActorLink(qcBody& body, qaActorInstance* instance, uint32_t flags, qaNodeInstance* node,
                        qaNodeInstance* partner) {
    body.m_xActorLink.reset();
    if (!instance) return;
    body.m_xActorLink = {0, instance, node, partner};
    qcChangeBodyActorLinkFlags(body, {~0u, flags});
}

// False only for a body without a link. A body that its actor drives must stay awake, because the
// functions that move it visit active bodies alone; hence the flag against disabling and the
// waking.
bool qcChangeBodyActorLinkFlags(qcBody& body, qcMaskedBits flags) {
    if (!body.m_xActorLink) return false;
    uint32_t& own = body.m_xActorLink->m_iFlags;
    own = flags.ApplyTo(own);
    if (own & qcLinkActorDrives) {
        qcChangeBodyFlags(body, {qcBodyNoDisable, qcBodyNoDisable});
        qcWakeBody(body);
    }
    return true;
}

// A figure under one skin bends at the far end of each limb.
qaNodeInstance* qcActorLink::FindNode() const {
    const bool softSkin = m_pxInstance->m_pxActor->m_iFlags & qaSoftSkin;
    return softSkin && m_pxPartner ? m_pxPartner : m_pxNode;
}

// ---- The actor's steps become the body's velocity

// A body falls by its own weight. The actor moves it up or down only while the animation itself rises or sinks.
static qmVector FindLackingVelocity(const qcBody& body, const qcActorLink& link) {
    const qaActorInstance& actor = *link.m_pxInstance;
    // The root step covers m_fTicks ticks: 0.1 in 2 ticks is 0.1 * 60 / 2 = 3 a second. With no
    // ticks the wanted velocity is zero, which brakes the body sideways but lets it fall.
    qmVector step = actor.m_fTicks > 0 ? actor.m_xRootStep * (TicksPerSecond / actor.m_fTicks) : qmVector();
    qmVector lacking = step - body.m_xVelocity;
    if (step.y == 0 || link.m_iFlags & qcLinkIgnoresHeight) lacking.y = 0;
    for (const qcBodyContact* touch : body.m_apxContacts) {
        const bool isFirst = touch->m_pxA == &body;
        if (!((isFirst ? touch->m_pxB : touch->m_pxA)->m_iFlags & qcBodyStopsActors)) continue;
        for (const qcContactPoint& point : touch->m_axPoints) {
            // The normal is taken to point towards body A, so out points from the obstacle to this
            // body. Only the part of the velocity that runs into the obstacle is removed: (3, 0,
            // 1) against out (-1, 0, 0) leaves (0, 0, 1), and the body slides along.
            const qmVector out = isFirst ? point.m_xNormal : -point.m_xNormal;
            lacking -= out * std::min(qmDot(lacking, out), 0.0f);
        }
    }
    return lacking;
}

void qcPullBodiesToActors(qcSimulation& world) {
    constexpr float Part = 0.2f;  // of its lag, that a move makes up
    if (world.m_iStepFlags & qcStepNoActors) return;
    qcForEachActiveBody(world, [&](qcBody& body) {
        // One of the two last flags is enough. The link is read only after qcHasLink has answered.
        bool pulled = qcHasLink(body, qcLinkRoot | qcLinkByVelocity) &&
                      body.m_xActorLink->m_iFlags & (qcLinkActorDrives | qcLinkBlended);
        if (!pulled || !body.m_pxGeometry) return;
        // The mass makes heavy and light bodies catch up alike. A lag of 2 shrinks to 1.6 and then
        // to 1.28 if nothing else acts.
        qcApplyBodyImpulse(body, FindLackingVelocity(body, *body.m_xActorLink) * (body.m_pxGeometry->m_fMass * Part));
    });
}

// ---- Bodies that stand where their nodes are

// Half way along a limb under one skin, else where the limb begins.
static qmVector FindOrigin(const qcActorLink& link) {
    // Needs m_pxNode, which the caller has checked. FindNode gives another node only for a limb
    // under one skin, so comparing the addresses tells the two cases apart.
    const qmVector begins = qaGetNodePosition(*link.m_pxInstance, *link.m_pxNode);
    const qaNodeInstance& node = *link.FindNode();
    return &node == link.m_pxNode ? begins : (begins + qaGetNodePosition(*link.m_pxInstance, node)) * 0.5f;
}

// Turns the body about its origin: that point is noted before the new orientation is set and put
// back afterwards.
static void TurnToNode(qcBody& body, const qcActorLink& link) {
    const qmVector origin = qcGetBodyPoint(body, qcBodyPoint::Origin);
    qcSetBodyOrientation(body, qaGetNodeTransform(*link.m_pxInstance, *link.FindNode()).m_xOrientation);
    qcSetBodyPoint(body, origin, qcBodyPoint::Origin);
}

// Places the body first and then derives its velocity from the way it went, so every early return
// above the velocity leaves that as it was. Without a time the velocity is kept too; a time of 0
// stops the body.
void qcMoveBodyToActorNode(qcBody& body, std::optional<float> time) {
    if (!qcHasLink(body, qcLinkActorDrives)) return;
    const qcActorLink& link = *body.m_xActorLink;
    const qcSystem* system = body.m_pxSystem;
    const bool isRoot = system && system->m_pxRoot.get() == &body;
    if (isRoot && system->m_eDriveMode == qcDriveMode::ActorRoot) return;
    // Such a body leads its actor and is not placed by it; qcDriveActorFromBody works the other
    // way round.
    if (!system && link.m_iFlags & qcLinkBodyDrives) return;
    // The last motion is taken off because the step has already carried the body along. Put at
    // 1.0, moved to 1.1 and wanted at 1.1, it has gone 0.1 and keeps its speed; measured from 1.1
    // it would seem to stand still.
    const qmVector before = body.m_xPosition - body.m_xMotion;  // where the actor had put it
    if (link.m_pxNode) {
        if (!link.m_pxPartner) TurnToNode(body, link);
        qmVector target = FindOrigin(link);
        // Keeping its own height means that the actor shifts the body only sideways.
        if (link.m_iFlags & qcLinkIgnoresHeight) target.y = qcGetBodyPoint(body, qcBodyPoint::Origin).y;
        qcSetBodyPoint(body, target, qcBodyPoint::Origin);
    } else {
        // Without a node the actor's world matrix gives the place, which suits only a body that
        // stands for the whole actor: alone or the root of its system, and with a geometry to tell
        // the centre of mass.
        if (link.m_pxPartner || (system && !isRoot) || !body.m_pxGeometry) return;
        const qmMatrix& actor = link.m_pxInstance->m_xWorldMatrix;
        qcSetBodyPoint(body, qmMatrixTransformPoint(actor, body.m_pxGeometry->m_xCentreOfMass),
                       qcBodyPoint::CentreOfMass);
    }
    // Only bodies of a system get here with this flag. They are put in place but keep the
    // velocities they have.
    if (link.m_iFlags & qcLinkBodyDrives) return;
    const qmVector way = body.m_xPosition - before;
    if (time) body.m_xVelocity = *time > 0 ? qcClampToRest(body, way * (1 / *time)) : qmVector();
    body.m_xAngularVelocity = body.m_xAcceleration = body.m_xAngularAcceleration = {};
    if (link.m_pxPartner) TurnToNode(body, link);  // last: a limb's turn is no part of its velocity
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
        // The pull grows with the distance and ignores the mass: 0.02 away from the middle of the
        // limb gives a force of 200.
        qcApplyForce(body, (ends * 0.5f - body.m_xPosition) * Force);
    }
    if (link.m_iFlags & qcLinkActorTurns) {
        qmQuat target = qaGetNodeTransform(actor, *link.m_pxPartner).m_xOrientation;
        // The present orientation is undone and the target applied. The vector part is the axis
        // times the sine of half the angle, so 0.2 radians off gives about 0.1 and an acceleration
        // of about 200. The inertia below makes that the same for limbs of any size. A turn and
        // its negative are the same, but with w below 0 the vector part describes the long way
        // round.
        qmQuat turn = qmQuatMultiply(qmQuatConjugate(body.m_xOrientation), target);
        float way = turn.w < 0 ? -Torque : Torque;  // the shorter one
        qcAddTorque(
            body, qmMatrixRotateVector(qcGetBodyInertia(body, qcSpace::World), qmVector{turn.x, turn.y, turn.z} * way));
    }
}

// The actor's node that the second body belongs to.
static qaNodeInstance* FindNode(const qcJoint& joint) {
    // Both bodies are required although only the second one's link is read, because the callers
    // use both as soon as they have a node.
    const bool isLinked = joint.m_pxBody1 && joint.m_pxBody2 && joint.m_pxBody2->m_xActorLink;
    return isLinked ? joint.m_pxBody2->m_xActorLink->FindNode() : nullptr;
}

// The torque that turns two bodies against each other with this acceleration.
static qmVector qcSolvePairInertia(const qcBody& one, const qcBody& other, const qmVector& acceleration) {
    // A torque on one body and its opposite on the other turn them against each other by the sum
    // of their inverse inertias. With 1 and 3, an acceleration of 8 needs a torque of 2: one gains
    // 2, the other -6. If neither can turn about some axis, the sum has a 0 on its diagonal and
    // there is no torque at all.
    qmMatrix ease = one.m_xInverseInertia;
    for (int row = 0; row < 3; ++row) ease.SetRow(row, ease.Row(row) + other.m_xInverseInertia.Row(row));
    const bool turns = ease[0][0] > 0 && ease[1][1] > 0 && ease[2][2] > 0;
    return turns ? qmMatrixSolveDiagonal(ease, acceleration) : qmVector();
}

// As the animation has turned it against its parent. Its own orientation follows the bodies from the first move on.
static qmQuat FindAnimatedTurn(const qaActorInstance& actor, const qaNodeInstance& node) {
    auto getTurn = [](const qaNodeInstance& each) { return qmMatrixDecompose(each.m_xMatrix).m_xRotation; };
    const qaNodeInstance* parent = node.m_pxParent;
    if (!parent || parent == actor.m_pxMotionNode) return getTurn(node);  // that one's turn is the actor's
    // The node's turn comes first and the parent's is then undone, the same order in which
    // qcJointPullToActor relates body 2 to body 1.
    return qmQuatMultiply(getTurn(node), qmQuatConjugate(getTurn(*parent)));
}

// Turns the two bodies of a joint towards the angle that the animation has between them. The
// torques are equal and opposite, so the pair as a whole gets no spin from it.
void qcJointPullToActor(const qcJoint& joint) {
    constexpr float Gain = 1000;
    const qaNodeInstance* node = FindNode(joint);
    if (!node) return;
    const qmQuat now =
        qmQuatMultiply(joint.m_pxBody2->m_xOrientation, qmQuatConjugate(joint.m_pxBody1->m_xOrientation));
    const qaActorInstance& actor = *joint.m_pxBody2->m_xActorLink->m_pxInstance;
    const qmQuat turn = qmQuatMultiply(qmQuatConjugate(now), FindAnimatedTurn(actor, *node));
    const float way = turn.w < 0 ? -Gain : Gain;  // the shorter one
    // Both turns are relative to body 1, so their difference is in its space and has to be brought
    // into the world's.
    const qmVector wanted = qcToWorld(joint.m_pxBody1, qmVector{turn.x, turn.y, turn.z} * way);
    const qmVector torque = qcSolvePairInertia(*joint.m_pxBody2, *joint.m_pxBody1, wanted);
    qcAddTorque(*joint.m_pxBody2, torque);
    qcAddTorque(*joint.m_pxBody1, -torque);
}

void qcMoveBodiesToActors(qcSimulation& world) {
    if (world.m_iStepFlags & qcStepNoActors) return;
    // Taken out, so that each step's time serves once. Another call before it is set again passes
    // no time, and the bodies keep their velocities.
    const std::optional<float> step = std::exchange(world.m_xActorStep, {});
    qcForEachActiveBody(world, [&](qcBody& body) {
        if (!body.m_xActorLink) return;
        if (body.m_xActorLink->m_iFlags & qcLinkActorDrives) {
            qcMoveBodyToActorNode(body, step);
        } else {
            qcApplyActorPull(body);
        }
    });
    // Joints come after the bodies, so that their torques start from the orientations just set.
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
        // The node's position is relative to the actor: with the actor moved by (5, 0, 0) and not
        // turned, a body at (7, 1, 0) puts it at (2, 1, 0).
        link.m_pxNode->m_xPosition = qmMatrixTransformPoint(qmMatrixInverse(actor.m_xWorldMatrix), body.m_xPosition);
    } else if (body.m_pxSystem && body.m_pxSystem->m_pxRoot.get() != &body) {
        if (link.FindNode()) actor.m_xOrientation = body.m_xOrientation;  // first: its place depends on how it stands
        actor.m_xPosition = qcGetSystemPoint(*body.m_pxSystem);
    } else {
        // Adding the motion keeps the distance between the actor's origin and the body. It also
        // means that this may run only once for each motion, or the actor would go twice as far.
        actor.m_xPosition += body.m_xMotion;
    }
}

// Keeps a share of the turn about each axis: {1, 0.5, 0} makes angles of 0.4, 0.6 and 0.2 into
// 0.4, 0.3 and 0. A full share skips the way through Euler angles and returns the turn unchanged.
// The angles are negated because a quaternion's matrix turns by its conjugate.
static qmQuat TakePart(const qmQuat& turn, const qmVector& part) {
    if (part == qmVector{1, 1, 1}) return turn;
    const qmEuler back = qmMatrixToEulerYXZ(qmQuatToMatrix(turn));
    return qmQuatFromEuler(qmEulerOrder::YXZ, {-back.x * part.x, -back.y * part.y, -back.z * part.z});
}

// Where the joint holds its body 1 or 2; of a hinge, in its middle.
static qmVector qcJointGetWorldAnchor(const qcJoint& joint, int end) {
    const qcBody* body = end == 1 ? joint.m_pxBody1 : joint.m_pxBody2;
    const bool isHinge = joint.m_eType == qcJointType::Hinge || joint.m_eType == qcJointType::LimitedHinge;
    auto anchor = [&](const qcSubJoint& part) { return end == 1 ? part.m_xAnchor1 : part.m_xAnchor2; };
    const qmVector first = anchor(joint.m_axParts[0]);
    return qcGetPlace(body) + qcToWorld(body, isHinge ? (first + anchor(joint.m_axParts[1])) * 0.5f : first);
}

void qcJointDriveActor(const qcJoint& joint, bool mayStretch) {
    qaNodeInstance* node = FindNode(joint);
    if (!node) return;
    const qcBody &body1 = *joint.m_pxBody1, &body2 = *joint.m_pxBody2;
    const qmQuat back = qmQuatConjugate(body1.m_xOrientation);
    node->m_xOrientation = TakePart(qmQuatMultiply(body2.m_xOrientation, back), joint.m_xActorTurn);
    if (!mayStretch || !(joint.m_iFlags & qcJointStretchesActor)) return;
    const float scale = body1.m_pxSystem ? body1.m_pxSystem->m_fScale : 1;
    // How far the joint has come apart, in world space; zero while both bodies hold it at the same
    // point.
    const qmVector gap = qcJointGetWorldAnchor(joint, 2) - qcJointGetWorldAnchor(joint, 1);
    // Starts from the start pose each time, so that stretches do not add up. The gap is turned
    // into body 1's space and freed of the system's scale: 0.2 at scale 2 moves the node by 0.1.
    node->m_xPosition = qaGetStartPose(*node->m_pxNode).m_xPosition + qmQuatRotateVector(back, gap) * (1 / scale);
}

void qcMoveActorsToBodies(qcSimulation& world) {
    if (world.m_iStepFlags & qcStepNoActors) return;
    for (const qcJoint* joint : world.m_apxJoints) {
        if (joint->m_iFlags & qcJointDrivesActor) qcJointDriveActor(*joint);
    }
    // Bodies come last, so where a joint and a body both set a node's position, the body's stands.
    qcForEachActiveBody(world, qcDriveActorFromBody);
}

void qcMoveActorMeshes(qcSimulation& world, float seconds) {
    if (world.m_iStepFlags & qcStepNoActors) return;
    qcForEachActiveBody(world, [&](qcBody& body) {
        const bool moves = qmDot(body.m_xVelocity, body.m_xVelocity) > 0;
        if (!(body.m_iFlags & qcBodyMoving) && moves) qcWakeNeighbours(body);  // else it would go through sleepers
        qcGeometry* geometry = body.m_pxGeometry.get();
        if (!geometry || !geometry->m_pxActor) return;
        // The box and the check for moving parts below read the mesh as this leaves it, so it has
        // to come first. A mesh that moves in itself wakes the neighbours even when its body has
        // no velocity.
        qcUpdateMeshGeometryFromActor(*geometry, seconds);
        body.m_xBox = qcBoundsMesh(*geometry->m_apxMeshes.front());
        if (std::ranges::any_of(geometry->m_apxMeshes.front()->m_axParts, qcMoves)) qcWakeNeighbours(body);
    });
}
