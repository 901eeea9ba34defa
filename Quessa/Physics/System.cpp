/*
 * Handles a set of bodies and joints as one: puts it into a world or takes it out, and moves,
 * turns, wakes or flags it as a whole. Either its bodies act or its root alone, and that choice
 * decides what enters the world and where the system is said to be. Adding, removing and deleting
 * go through qcAfterMove; a change of flags runs while the system is out of the world. During a
 * move, qcUpdateSystems places an attached system by its body, updates it and then solves the
 * joints it has its own solver for.
 */
#include "Quessa/Physics/System.h"

#include <algorithm>
#include <utility>

#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/JointPart.h"

// The root is visited too, and last, even while it isn't the one that acts, so it keeps up with
// what is done to the others.
template <class Visit>
static void ForEachBody(const qcSystem& system, const Visit& visit) {
    for (const qcBodyPtr& body : system.m_apxBodies) visit(*body);
    if (system.m_pxRoot) visit(*system.m_pxRoot);
}

static bool OnlyRootActs(const qcSystem& system) {
    return system.m_pxRoot && (system.m_iFlags & qcSystemOnlyRoot || system.m_apxBodies.empty());
}

// The order of m_apxBodies matters: while the bodies act, the first one tells where the system is.
// Null means that there is neither a root nor a body.
qcBody* qcGetSystemLead(const qcSystem& system) {
    if (OnlyRootActs(system)) return system.m_pxRoot.get();
    return system.m_apxBodies.empty() ? nullptr : system.m_apxBodies.front().get();
}

// The collision node that holds all others of the system.
static qcCollisionNode* GetNode(const qcSystem& system) {
    if (system.m_pxNode && system.m_pxNode->m_pxGroup) return system.m_pxNode.get();
    const qcBody* lead = qcGetSystemLead(system);
    return lead ? lead->m_pxNode.get() : nullptr;
}

// ---- In a world

static bool HoldsItself(const qcSystem& system, const qcJoint& joint) {
    constexpr uint32_t Acts = qcJointActive | qcJointDrivesActor | qcJointActorDrives;
    return !(joint.m_iFlags & Acts) ||
           (system.m_eDriveMode == qcDriveMode::Physics && system.m_iFlags & qcSystemSolvesJoints);
}

// The system must be out of any world by now, as it is listed without a check. If only the root
// acts, no nodes of the system, other bodies or joints are added.
static void qcAddSystemBodies(qcSimulation& world, qcSystem& system, qcCollisionNode* parent) {
    system.m_pxWorld = &world;
    world.m_apxSystems.push_back(&system);
    if (OnlyRootActs(system)) return qcAddBody(world, *system.m_pxRoot, parent);
    if (system.m_pxNode) {
        // Its own node can still be in the group, since qcRemoveSystemBodies leaves it there. It
        // has to come before the two nodes that hang from it, and these before the bodies.
        if (!system.m_pxNode->m_pxGroup) qcAddCollisionNode(world.m_xGroup, *system.m_pxNode, parent);
        qcAddCollisionNode(world.m_xGroup, *system.m_pxPhysicsNode, system.m_pxNode.get());
        qcAddCollisionNode(world.m_xGroup, *system.m_pxAnimatedNode, system.m_pxNode.get());
    }
    for (const qcBodyPtr& body : system.m_apxBodies) {
        const qcCollisionNodePtr& node = qcIsAnimated(*body) ? system.m_pxAnimatedNode : system.m_pxPhysicsNode;
        qcAddBody(world, *body, node ? node.get() : parent);
    }
    for (const qcJointPtr& joint : system.m_apxJoints) {
        if (!HoldsItself(system, *joint)) qcAddJoint(world, *joint, joint->m_iOrder);
    }
}

// Its own node stays, for what else hangs from it.
static void qcRemoveSystemBodies(qcSystem& system) {
    qcSimulation* world = std::exchange(system.m_pxWorld, nullptr);
    if (!world) return;
    std::erase(world->m_apxSystems, &system);
    for (const qcJointPtr& joint : system.m_apxJoints) qcRemoveJoint(*joint);
    // Either the root or the others were added, not both, so some of those visited can have no
    // world to leave.
    ForEachBody(system, [](qcBody& body) {
        if (body.m_pxWorld) qcRemoveBody(body);
    });
    for (const auto& node : {&system.m_pxPhysicsNode, &system.m_pxAnimatedNode}) {
        if (*node && (*node)->m_pxGroup) qcRemoveCollisionNode(**node);
    }
}

static void Remove(qcSystem& system) {
    qcRemoveSystemBodies(system);
    if (system.m_pxNode && system.m_pxNode->m_pxGroup) qcRemoveCollisionNode(*system.m_pxNode);
}

// The action holds the system by reference, so the system must live until it has run, which can be
// later than this call.
void qcRemoveSystem(qcSystem& system) {
    qcAfterMove(system.m_pxWorld, [&system] { Remove(system); });
}

void qcAddSystem(qcSimulation& world, qcSystem& system, qcCollisionNode* parent) {
    qcAfterMove(system.m_pxWorld, [&world, &system, parent] {
        Remove(system);
        qcAddSystemBodies(world, system, parent);
    });
}

// The change runs while the system's bodies and joints are out of the world, so it may alter which
// of them belong there. Without a world it runs all the same, and nothing is added.
void qcChangeSystem(qcSystem& system, const std::function<void()>& change) {
    qcAfterMove(system.m_pxWorld, [&system, change] {
        qcSimulation* world = system.m_pxWorld;
        // The parent is read before the removal and the change, as either can alter which node
        // GetNode finds or what it hangs from.
        const qcCollisionNode* node = GetNode(system);
        qcCollisionNode* parent = node ? node->m_pxParent : nullptr;
        qcRemoveSystemBodies(system);
        change();
        if (world) qcAddSystemBodies(*world, system, parent);
    });
}

// Takes ownership: the pointer must come from new, and the caller must not use it afterwards.
// Callbacks are silenced and the system is unlisted at once, so the loop in qcUpdateSystems skips
// it, while the bodies go only when the action runs.
void qcDeleteSystem(qcSystem* system) {
    std::vector<std::shared_ptr<void>> callbacks;
    ForEachBody(*system, [&](qcBody& body) { callbacks.push_back(qcSilenceBody(body)); });
    if (system->m_pxWorld) std::erase(system->m_pxWorld->m_apxSystems, system);  // it does nothing more in this move
    qcAfterMove(system->m_pxWorld, [system, callbacks] {
        qcAttachSystemToBody(*system, nullptr);
        for (const auto& controller : system->m_apxControllers) qcDetachController(*controller);
        Remove(*system);
        delete system;
    });
}

// A null body only detaches. The old entry goes first, so the follower lists match m_pxAttached,
// and attaching twice to one body leaves one entry.
void qcAttachSystemToBody(qcSystem& system, qcBody* body, const qmVector& place, const qmQuat& turn) {
    if (system.m_pxAttached) std::erase(system.m_pxAttached->m_apxFollowers, &system);
    system.m_pxAttached = body;
    system.m_xAttachedPlace = place;
    system.m_xAttachedTurn = turn;
    if (body) body->m_apxFollowers.push_back(&system);
}

void qcSystemCreateSolver(qcSystem& system) {
    system.m_bOwnSolver = true;
    // With this flag qcBuildConstraintBatches passes the joints over, so they aren't solved twice
    // in a move. Joints that join the system later don't get it here.
    for (const qcJointPtr& joint : system.m_apxJoints) qcJointSetFlags(*joint, {qcJointNoSolver, qcJointNoSolver});
}

// Only the first combined body is replaced. It keeps its mass and the place of its origin, and
// stays as it was if no capsule can be made.
void qcReplaceCombinedBodyGeometry(qcSystem& system, const qmVector& base, float radius, float height) {
    auto isCombined = [](const qcBodyPtr& body) { return body->m_pxGeometry->m_eType == qcGeometryType::Combined; };
    auto found = std::ranges::find_if(system.m_apxBodies, isCombined);
    if (found == system.m_apxBodies.end()) return;
    qcBody& body = **found;
    const qcShape capsule{qcGeometryType::Capsule, qcOrientedAxialData{base, radius, height}};
    qcGeometryPtr geometry = qcCreateGeometry(capsule, body.m_pxGeometry->m_fMass);
    if (!geometry) return;
    // Must be read before the old geometry is replaced. With the old centre at 10 and the new one
    // at 8 the shift is 2: a joint end 5 above the old centre is 7 above the new one, and so stays
    // on the same spot.
    const qmVector shift = body.m_pxGeometry->m_xCentreOfMass - geometry->m_xCentreOfMass;
    qcSetBodyGeometry(body, std::move(geometry), qcGetBodyPoint(body, qcBodyPoint::Origin));
    for (qcJoint* joint : body.m_apxJoints) qcJointTranslateEnds(*joint, &body, shift);
}

static void SolveOwnJoints(qcSystem& system) {
    const bool acts = system.m_bOwnSolver && system.m_eType != qcSystemType::Ragdoll &&
                      std::ranges::any_of(system.m_apxBodies, [](const qcBodyPtr& body) { return qcIsAwake(*body); });
    if (acts) qcSolveSystemJoints(*system.m_pxWorld, system.m_apxJoints);
}

void qcUpdateSystems(qcSimulation& world) {
    // The copy lets an update add or delete systems without upsetting the loop. Each pointer is
    // looked up in the real list before it is used, and a system added now waits for the next
    // move.
    for (qcSystem* system : std::vector(world.m_apxSystems)) {
        if (std::ranges::count(world.m_apxSystems, system) == 0) continue;  // one before it has deleted it
        if (const qcBody* body = system->m_pxAttached) {
            // The place is set before the orientation, because qcSetSystemOrientation turns the
            // system about the point where it then is.
            qcSetSystemPosition(*system, body->m_xPosition + qcToWorld(body, system->m_xAttachedPlace));
            qcSetSystemOrientation(*system, qmQuatMultiply(system->m_xAttachedTurn, body->m_xOrientation));
        }
        system->Update(world.m_fMoveLength);
        SolveOwnJoints(*system);
    }
}

// ---- Who of them may touch whom

static bool AreNeighbours(const qcActorLink& a, const qcActorLink& b) {
    const qaNodeInstance *one = a.m_pxPartner, *other = b.m_pxPartner;
    if (one == other || (a.m_pxNode && a.m_pxNode == other) || (one && one == b.m_pxNode)) return true;
    return one && other && (one->m_pxParent == other || other->m_pxParent == one);
}

bool qcMaySystemsCollide(const qcBody& a, const qcBody& b) {
    // The flags are joined, so one body that refuses is enough. Refusing the type also covers
    // other systems of that type, so it is asked before the systems are compared. Both bodies must
    // belong to a system.
    const uint32_t flags = a.m_iFlags | b.m_iFlags;
    if (a.m_pxSystem->m_eType == b.m_pxSystem->m_eType && flags & qcBodyNoCollisionWithSystemType) return false;
    if (a.m_pxSystem != b.m_pxSystem) return true;
    if (flags & qcBodyNoCollisionWithSystem) return false;
    if (!a.m_xActorLink || !b.m_xActorLink) return true;
    if (qcHasLink(a, qcLinkActorDrives) && qcHasLink(b, qcLinkActorDrives)) return false;
    return !(a.m_pxSystem->m_iFlags & qcSystemNoCollisionOfNeighbours &&
             AreNeighbours(*a.m_xActorLink, *b.m_xActorLink));
}

// ---- All its bodies at once

void qcWakeSystem(qcSystem& system, bool force) {
    ForEachBody(system, [force](qcBody& body) { qcWakeBody(body, force); });
}

void qcDisableSystem(qcSystem& system, bool hold, bool force) {
    std::vector<qcBody*> bodies;
    ForEachBody(system, [&](qcBody& body) { bodies.push_back(&body); });
    qcDisableTogether(bodies, hold, force);
}

void qcSetSystemVelocity(qcSystem& system, const qmVector& velocity, bool stopRotation) {
    ForEachBody(system, [&](qcBody& body) {
        qcSetBodyLinearVelocity(body, velocity, qcSpace::World);
        if (stopRotation) qcSetBodyAngularVelocity(body, {}, qcSpace::World);
    });
}

void qcSetSystemCollisionFlags(qcSystem& system, qcMaskedBits groups, qcMaskedBits excluded) {
    ForEachBody(system, [&](qcBody& body) { qcSetCollisionNodeFlags(*body.m_pxNode, groups, excluded, true, true); });
    for (const auto& node : {&system.m_pxPhysicsNode, &system.m_pxAnimatedNode, &system.m_pxNode}) {
        if (*node) qcSetCollisionNodeFlags(**node, groups, excluded, true, false);
    }
}

void qcMoveSystemCollisionNodes(qcSystem& system, qcCollisionNode* parent) {
    qcCollisionNode* node = GetNode(system);
    if (node && node->m_pxGroup) qcMoveCollisionNode(*node, parent);
}

qcBody* qcSystemFindBody(qcSystem& system, Name name) {
    auto found =
        std::ranges::find_if(system.m_apxBodies, [name](const qcBodyPtr& body) { return body->m_iId == name; });
    return found == system.m_apxBodies.end() ? nullptr : found->get();
}

qcJoint* qcSystemFindJoint(const qcSystem& system, qcJointType type) {
    auto found = std::ranges::find_if(system.m_apxJoints, [type](const auto& joint) { return joint->m_eType == type; });
    return found == system.m_apxJoints.end() ? nullptr : found->get();
}

void qcSetSystemMass(qcSystem& system, float factor) {
    if (factor == system.m_fMassFactor || !(factor > 0)) return;
    // The factor is meant against the first mass, not the present one: after 2, a factor of 3
    // gives a ratio of 1.5, which takes 20 to 30 where 10 was the start.
    float ratio = factor / std::exchange(system.m_fMassFactor, factor);
    for (const qcBodyPtr& body : system.m_apxBodies) {
        if (qcIsAnimated(*body) && body->m_pxGeometry) qcSetBodyMass(*body, body->m_pxGeometry->m_fMass * ratio);
    }
}

void qcSetSystemJointDamping(qcSystem& system, float damping) {
    for (const qcJointPtr& joint : system.m_apxJoints) qcSetJointDamping(*joint, damping, damping);
}

void qcSetSystemJointSprings(qcSystem& system, const qcJointSprings& factors) {
    for (const qcJointPtr& joint : system.m_apxJoints) qcSetJointSpringParams(*joint, factors);
}

void qcSetSystemActorTurn(qcSystem& system, const qmVector& part) {
    auto isCapsule = [](const qcBody* body) {
        return body && body->m_pxGeometry && body->m_pxGeometry->m_eType == qcGeometryType::Capsule;
    };
    for (const qcJointPtr& joint : system.m_apxJoints) {
        if (isCapsule(joint->m_pxBody1) && isCapsule(joint->m_pxBody2)) joint->m_xActorTurn = part;
    }
}

// ---- Where it is

qmVector qcGetSystemPoint(const qcSystem& system) {
    if (system.m_pxActor && OnlyRootActs(system)) return system.m_pxActor->m_xPosition;
    const qcBody* lead = qcGetSystemLead(system);
    if (!lead) return system.m_xPosition;
    const qmVector origin = qcGetBodyPoint(*lead, qcBodyPoint::Origin);
    // The way leads from the origin of the lead back to that of the actor: unturned, an origin at
    // height 50, a node offset of 5 and a node place of 40 give 5.
    if (!system.m_pxActor) return origin;
    return origin - qmMatrixRotateVector(lead->m_xRotation, system.m_xNodeOffset) -
           qmQuatRotateVector(system.m_pxActor->m_xOrientation, system.m_xNodePlace);
}

static qmQuat qcGetSystemOrientation(const qcSystem& system) {
    const qcBody* lead = qcGetSystemLead(system);
    if (OnlyRootActs(system) || !lead) return system.m_xOrientation;
    return system.m_pxActor ? system.m_pxActor->m_xOrientation : lead->m_xOrientation;
}

static void MoveActor(qcSystem& system, const qmVector& position, const qmQuat& orientation) {
    if (!system.m_pxActor) return;
    system.m_pxActor->m_xPosition = position;
    system.m_pxActor->m_xOrientation = orientation;
    qaPrepActorInstance(*system.m_pxActor, true);
}

void qcSetSystemPosition(qcSystem& system, const qmVector& position) {
    if (!qcIsFinite(position)) return qkPrintf("A system's place that is not finite is refused\n");
    // Measured before a body moves, since the lead can give the present point. From 10 to 15 the
    // way is 5, and a body at 12 goes to 17, so the distances between the bodies stay.
    qmVector way = position - qcGetSystemPoint(system);
    ForEachBody(system, [&](qcBody& body) {
        qcWakeBody(body);
        qcSetBodyPoint(body, body.m_xPosition + way, qcBodyPoint::CentreOfMass);
    });
    for (const qcJointPtr& joint : system.m_apxJoints) qcJointTranslateEnds(*joint, nullptr, way);
    system.m_xPosition = position;
    if (system.m_pxActor) MoveActor(system, position, system.m_pxActor->m_xOrientation);
}

void qcSetSystemOrientation(qcSystem& system, const qmQuat& orientation) {
    if (!qcIsFinite(orientation)) return qkPrintf("A system's orientation that is not finite is refused\n");
    const qmVector pivot = qcGetSystemPoint(system);
    // What is missing from the present orientation to the wanted one: from 30 degrees to 90 about
    // one axis it is 60, and a body at 40 then goes to 100.
    const qmQuat turn = qmQuatMultiply(qmQuatConjugate(qcGetSystemOrientation(system)), orientation);
    ForEachBody(system, [&](qcBody& body) {
        // The centre swings about the pivot, while the next call turns the body about its own
        // centre. Both are needed to turn the system as one piece.
        qmVector place = pivot + qmQuatRotateVector(turn, body.m_xPosition - pivot);
        qcWakeAndSetBodyOrientation(body, qmQuatNormalise(qmQuatMultiply(body.m_xOrientation, turn)),
                                    qcBodyPoint::CentreOfMass);
        qcSetBodyPoint(body, place, qcBodyPoint::CentreOfMass);
    });
    for (const qcJointPtr& joint : system.m_apxJoints) qcJointTransform(*joint, turn, pivot);
    system.m_xOrientation = orientation;
    if (system.m_pxActor) MoveActor(system, system.m_pxActor->m_xPosition, orientation);
}

void qcSystemFollowActor(qcSystem& system, bool keepLinks) {
    for (const qcBodyPtr& body : system.m_apxBodies) {
        if (!body->m_xActorLink) return;
        bool drives = qcHasLink(*body, qcLinkActorDrives);
        if (keepLinks && !drives) continue;
        // The link is marked as driven only for the call that moves the body and then gets its old
        // state back, so who drives the body doesn't change. With keepLinks, bodies that the actor
        // doesn't drive are not moved at all.
        uint32_t& flags = body->m_xActorLink->m_iFlags;
        flags |= qcLinkActorDrives;
        qcMoveBodyToActorNode(*body, 0);
        if (!drives) flags &= ~qcLinkActorDrives;
    }
    for (const auto& node : {&system.m_pxPhysicsNode, &system.m_pxAnimatedNode}) {
        if (*node && (*node)->m_pxGroup) qcUpdateCollisionNodeBounds(**node, qcUpdateBox | qcUpdateParents);
    }
}

// ---- Which of its bodies are in the world, and what they touch

static void qcApplySystemFlagsToBody(const qcSystem& system, qcBody& body) {
    uint32_t flags = 0;
    if (system.m_iFlags & qcSystemNoCollision) flags |= qcBodyNoCollision;
    if (system.m_iFlags & qcSystemNoSelfCollision) flags |= qcBodyNoCollisionWithSystem;
    if (system.m_iFlags & qcSystemNoCollisionWithType) flags |= qcBodyNoCollisionWithSystemType;
    // The mask covers all three, so a flag that the system lacks is cleared on the body, even if
    // it was set there on its own. A system with only qcSystemNoSelfCollision sets one bit and
    // clears two.
    constexpr uint32_t Mask = qcBodyNoCollision | qcBodyNoCollisionWithSystem | qcBodyNoCollisionWithSystemType;
    qcChangeBodyFlags(body, {Mask, flags});
    qcChangeBodyActorLinkFlags(body, {qcLinkIgnoresHeight, system.m_iFlags & qcSystemIgnoresHeight ? ~0u : 0});
}

static void qcApplySystemFlagsToJoint(const qcSystem& system, qcJoint& joint) {
    qcJointSetFlags(joint, {qcJointStretchesActor, system.m_iFlags & qcSystemStretchActor ? ~0u : 0});
}

void qcChangeSystemFlags(qcSystem& system, qcMaskedBits flags) {
    qcChangeSystem(system, [&system, flags] {
        // This and the origin must be read before the flags change, as the flags decide whether
        // the root or the bodies answer.
        const bool wasWhole = !OnlyRootActs(system);
        const qmVector origin = qcGetSystemPoint(system);
        system.m_iFlags = flags.ApplyTo(system.m_iFlags);
        // When the root takes over from the bodies, it is put at the point where the system was,
        // plus its turned offset, and loses the motion it had from before.
        if (wasWhole && OnlyRootActs(system)) {
            qcSetBodyPoint(*system.m_pxRoot, origin + qmQuatRotateVector(system.m_xOrientation, system.m_xRootOffset),
                           qcBodyPoint::Origin);
            qcResetBodyMotion(*system.m_pxRoot);
        }
        ForEachBody(system, [&](qcBody& body) { qcApplySystemFlagsToBody(system, body); });
        for (const qcJointPtr& joint : system.m_apxJoints) qcApplySystemFlagsToJoint(system, *joint);
    });
}
