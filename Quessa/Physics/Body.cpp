/*
 * Keeps a rigid body's place, shapes, flags and sleep state in agreement with one another and with
 * its node in the collision tree. Setting a body's place goes through qcCommitBodyTransform(),
 * which moves the shapes, works out the box and hands it to the node, so the orientation has to be
 * set before that. Whether a body moves decides its inverse mass, its inertia and whether it can
 * be woken, which is why flags, geometry and sleep call one another. Work that could pull
 * something from under a running step is handed to qcAfterMove().
 */
#include "Quessa/Physics/Body.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "Quessa/Collision/BoxTree.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/Phases.h"
#include "Quessa/Physics/System.h"

// ---- Where it stands

void qcTransformGeometry(qcBody& body, const qmVector& position, const qmQuat& orientation) {
    qcGeometry* geometry = body.m_pxGeometry.get();
    if (!geometry) return;
    for (const auto& mesh : geometry->m_apxMeshes) {
        // With an actor no mesh is placed here; the box is then read at the end from where the
        // first mesh already stands.
        if (geometry->m_pxActor) break;
        qcPlaceMesh(*mesh, position + qmQuatRotateVector(orientation, mesh->m_xPosition),
                    qmQuatMultiply(mesh->m_xOrientation, orientation));
    }
    body.m_axShapes.resize(geometry->m_axParts.size());
    for (size_t i = 0; i < body.m_axShapes.size(); ++i)
        body.m_axShapes[i] = qcPlaceShape(geometry->m_axParts[i], position, orientation);

    // The box around the bounding sphere is what remains for planes, for bodies of several parts
    // and for a part without a placed record. A single shape gives a closer box, and an actor's
    // mesh overrides both.
    body.m_xBox = qcBoxAround(position, geometry->m_fRadius);
    const bool hasShape = geometry->m_eType != qcGeometryType::Plane && body.m_axShapes.size() == 1 &&
                          !std::holds_alternative<std::monostate>(body.m_axShapes[0].m_xRecord);
    if (hasShape && body.m_iFlags & qcBodyBoundingBox) body.m_xBox = qcShapeBounds(body.m_axShapes[0]);
    if (geometry->m_pxActor) body.m_xBox = qcBoundsMesh(*geometry->m_apxMeshes.front());
}

void qcUpdateNode(qcBody& body) {
    if (!body.m_pxGeometry) return;
    constexpr float Endless = 1e18f;
    bool isPlane = body.m_pxGeometry->m_eType == qcGeometryType::Plane;
    if (isPlane) {
        // The plane ends where the box ends that its node was given.
        std::optional<qcAABoxData> bounds;
        // Without the flag the plane gets no bounds and is endless. The plane itself is read from
        // the first placed shape, so qcTransformGeometry() has to run before this.
        if (body.m_iFlags & qcBodyBoundingBox) bounds = body.m_pxNode->m_xBox;
        qcSetCollisionNodeData(*body.m_pxNode, bounds, std::get<qcPlaneData>(body.m_axShapes[0].m_xRecord).m_xPlane,
                               Endless);
    } else if (body.m_pxGeometry->m_pxActor) {
        // The box follows the actor, which has moved the body.
        qmVector half = (body.m_xBox.m_xMaximum - body.m_xBox.m_xMinimum) * 0.5f;
        // The radius is half the diagonal: a box of 6 x 8 x 0 has the half size (3, 4, 0) and the
        // radius 5. The node is centred on the box, since an animated mesh need not lie around the
        // body's position, and it gets no motion.
        qcSetCollisionNodeData(*body.m_pxNode, body.m_xBox, {}, qmVectorLength(half));
        return qcSetCollisionNodeBox(*body.m_pxNode, body.m_xBox.m_xMinimum + half, {0, 0, 0});
    } else {
        qcSetCollisionNodeData(*body.m_pxNode, body.m_xBox, {}, body.m_pxGeometry->m_fRadius);
    }
    qcSetCollisionNodeBox(*body.m_pxNode, body.m_xPosition, body.m_xMotion);
}

void qcUpdateBodyWorldInertia(qcBody& body) {
    const qcGeometry* geometry = body.m_pxGeometry.get();
    if (!geometry || !(body.m_iFlags & qcBodyMoving)) {
        // A zero inverse stands for endless inertia: no torque can turn a body that doesn't move.
        body.m_xInverseInertia = qmMatrixSetScale({0, 0, 0});
        return;
    }
    qmMatrix inverse = geometry->m_xInverseInertia;
    if (body.m_xTurningAxis) {
        const qmVector& axis = *body.m_xTurningAxis;
        // Leaves only the part of the inverse inertia that lies along the axis. With the axis (0,
        // 1, 0) and the inverse diagonal (2, 3, 4), ease is 3 and the middle element 3 is all that
        // remains. The axis must have length 1, or the result is scaled by the fourth power of its
        // length.
        float ease = qmDot(qmMatrixRotateVector(inverse, axis), axis);
        for (int row = 0; row < 3; ++row) inverse.SetRow(row, axis * (ease * (&axis.x)[row]));
    } else if (geometry->m_bSameAboutAllAxes) {
        // A rotation doesn't change an inertia that is the same about all axes, so the product
        // below is saved. A turning axis breaks that symmetry and is therefore tested first.
        body.m_xInverseInertia = inverse;
        return;
    }
    body.m_xInverseInertia = qmMatrixTranspose(body.m_xRotation) * inverse * body.m_xRotation;
}

void qcSetBodyOrientation(qcBody& body, const qmQuat& orientation) {
    // The end orientation follows, else qcCommitEndTransform() would turn the body back. Shapes
    // and node aren't touched; whoever calls this for a body with a shape has to place it
    // afterwards.
    body.m_xOrientation = body.m_xEndOrientation = orientation;
    body.m_xRotation = qmQuatToMatrix(orientation);
    qcUpdateBodyWorldInertia(body);
}

// Puts the body there, and forgets the rest of its present way.
static void qcCommitBodyTransform(qcBody& body, const qmVector& position) {
    body.m_xPosition = body.m_xEndPosition = position;
    body.m_xMotion = {0, 0, 0};
    qcTransformGeometry(body, body.m_xPosition, body.m_xOrientation);
    qcUpdateNode(body);
}

void qcWakeNeighbours(const qcBody& body) {
    if (!body.m_pxWorld) return;
    constexpr qmVector Margin{1, 1, 1};
    const qcAABoxData near{body.m_xBox.m_xMinimum - Margin, body.m_xBox.m_xMaximum + Margin};
    // The body's own box lies within the margin too, so this also tries to wake the body itself.
    for (qcBody* other : body.m_pxWorld->m_apxBodies) {
        if (qcBoxesMeet(near, other->m_xBox)) qcWakeBody(*other);
    }
}

// Puts the body elsewhere. During a step the contacts tell which bodies lose their hold; else they are woken here.
static void PutAt(qcBody& body, const qmVector& position) {
    const bool leaves = body.m_pxWorld && !body.m_pxWorld->m_bMoving;
    // Once around the old place, for what loses its support, and once around the new one, for what
    // the body now touches. The box changes in between, so neither call can stand for the other.
    if (leaves) qcWakeNeighbours(body);
    qcCommitBodyTransform(body, position);
    if (leaves) qcWakeNeighbours(body);
}

static qmVector GetOffset(const qcBody& body, qcBodyPoint point) {
    if (!body.m_pxGeometry || point == qcBodyPoint::CentreOfMass) return {};
    qmVector place = point == qcBodyPoint::CentreOfGeometry ? body.m_pxGeometry->m_xCentre : qmVector();
    // The result is in the world, from the centre of mass to the point. With the centre of mass at
    // (0, 1, 0) in the geometry and no rotation, the origin is at (0, -1, 0).
    return qmMatrixRotateVector(body.m_xRotation, place - body.m_pxGeometry->m_xCentreOfMass);
}

qmVector qcGetBodyPoint(const qcBody& body, qcBodyPoint point) {
    return body.m_xPosition + GetOffset(body, point);
}

void qcSetBodyPoint(qcBody& body, const qmVector& position, qcBodyPoint point) {
    if (!qcIsFinite(position)) {
        qkPrintf("A body's place that is not finite is refused\n");
        return;
    }
    // The body stores its centre of mass, so the offset of the point is taken off: to bring that
    // same origin to (5, 0, 0), the body goes to (5, 1, 0).
    PutAt(body, position - GetOffset(body, point));
}

void qcWakeAndSetBodyPoint(qcBody& body, const qmVector& position, qcBodyPoint point) {
    qcWakeBody(body);
    qcSetBodyPoint(body, position, point);
}

void qcWakeAndSetBodyOrientation(qcBody& body, const qmQuat& orientation, qcBodyPoint fixed) {
    if (!qcIsFinite(orientation)) {
        qkPrintf("A body's orientation that is not finite is refused\n");
        return;
    }
    qcWakeBody(body);
    // The point is found with the old rotation and the offset below with the new one; the
    // difference moves the centre of mass around the fixed point. A body at (0, 1, 0) with its
    // origin at (0, 0, 0), turned upside down about it, ends at (0, -1, 0).
    qmVector point = qcGetBodyPoint(body, fixed);
    qcSetBodyOrientation(body, orientation);
    PutAt(body, point - GetOffset(body, fixed));
}

void qcTranslateBody(qcBody& body, const qmVector& offset, qcSpace space, bool movesShape) {
    bool inBody = space == qcSpace::Body;
    qmVector inWorld = inBody ? qmMatrixRotateVector(body.m_xRotation, offset) : offset;
    if (body.m_pxGeometry) {
        // The geometry's centres are in the body's own space. The transpose undoes the rotation,
        // so an offset in the world is turned back first.
        qmVector own = inBody ? offset : qmMatrixRotateVector(qmMatrixTranspose(body.m_xRotation), offset);
        body.m_pxGeometry->m_xCentre += own;
        body.m_pxGeometry->m_xCentreOfMass += own;
    }
    // The centre of mass stays where it is in the world but is now further from the origin, so the
    // origin is what moves back.
    if (!movesShape) return;
    qcWakeBody(body);
    PutAt(body, body.m_xPosition + inWorld);
    // The contacts are measured again at the new place; during a move this does nothing.
    qcWakeContacts(body);
}

void qcCommitEndTransform(qcBody& body) {
    body.m_xVelocity = qcClampToRest(body, body.m_xVelocity);
    body.m_xPosition = body.m_xEndPosition;
    // Turning also renews the rotation matrix and the world inertia. The shapes and the node
    // aren't placed here.
    if (qcTurns(body)) qcSetBodyOrientation(body, body.m_xEndOrientation);
}

// ---- What it is made of

qcBodyPtr qcCreateBody(qcGeometryPtr geometry, const qmVector& position, const qmQuat& orientation, uint32_t flags,
                       int material, void* userData) {
    if (!qcIsFinite(position) || !qcIsFinite(orientation)) {
        qkPrintf("A body without a place that makes sense is refused\n");
        return nullptr;
    }
    static int s_iMade = 0;
    qcBodyPtr body(new qcBody);
    body->m_iSerial = ++s_iMade;
    // Only the low eight bits are kept: 300 becomes 44.
    body->m_iMaterial = material & 0xff;
    body->m_pxUserData = userData;
    body->m_pxNode = qcCreateCollisionNode(0, body.get());
    qcSetBodyOrientation(*body, orientation);
    // The flags come before the geometry, since qcSetBodyGeometry() reads qcBodyMoving to set the
    // inverse mass and may take flags away. The call after it passes the flags that are left, and
    // so gives the node its mode.
    body->m_iFlags = flags;
    qcSetBodyGeometry(*body, std::move(geometry), position);
    qcChangeBodyFlags(*body, {~0u, body->m_iFlags});
    return body;
}

// The callbacks are moved out and not destroyed, since one of them may be running and have asked
// for the deletion. They live as long as the returned pointer is held.
std::shared_ptr<void> qcSilenceBody(qcBody& body) {
    auto callbacks = std::make_shared<
        std::tuple<decltype(body.m_fnCollision), decltype(body.m_fnContact), decltype(body.m_fnForces)>>(
        std::exchange(body.m_fnCollision, nullptr), std::exchange(body.m_fnContact, nullptr),
        std::exchange(body.m_fnForces, nullptr));
    body.m_pxUserData = nullptr;
    body.m_iFlags |= qcBodyNoCollision;
    return callbacks;
}

void qcDeleteBody(qcBody* body) {
    // The capture is evaluated at once, so the body falls silent now even if the rest waits for
    // the end of the move. The loops rely on each call taking its entry off the list.
    qcAfterMove(body->m_pxWorld, [body, callbacks = qcSilenceBody(*body)] {
        while (!body->m_apxControllers.empty()) qcDetachController(*body->m_apxControllers.back());
        while (!body->m_apxJoints.empty()) qcLoseBodies(*body->m_apxJoints.back());
        while (!body->m_apxFollowers.empty()) qcAttachSystemToBody(*body->m_apxFollowers.back(), nullptr);
        qcRemoveBody(*body);
        delete body;
    });
}

void qcSetBodyGeometry(qcBody& body, qcGeometryPtr geometry, const qmVector& position) {
    using enum qcGeometryType;
    // Contacts may refer to triangles of the old shape.
    std::shared_ptr<qcGeometry> before = std::exchange(body.m_pxGeometry, std::move(geometry));
    // The capture keeps the old geometry alive until the contacts that point into its meshes are
    // gone.
    if (before) qcAfterMove(body.m_pxWorld, [&body, before] { qcRemoveBodyContacts(body); });
    if (!body.m_pxGeometry) {
        body.m_iFlags = (body.m_iFlags | qcBodyNoCollision) & ~qcBodyMoving;
        body.m_axShapes.clear();
        qcCommitBodyTransform(body, position);
        return;
    }
    const qcGeometry& own = *body.m_pxGeometry;
    if (qcIsAligned(own.m_eType)) body.m_iFlags |= qcBodyNoRotation;
    if (own.m_eType != Plane) body.m_iFlags |= qcBodyBoundingBox;
    // Without mass there is no inverse, so such a body can't move. This comes before the division:
    // a mass of 4 gives 0.25, and 0 never gets there.
    if (own.m_fMass == 0) body.m_iFlags &= ~qcBodyMoving;
    body.m_fInverseMass = body.m_iFlags & qcBodyMoving ? 1 / own.m_fMass : 0;
    qcUpdateBodyWorldInertia(body);
    // The offset of the origin depends on the new centre of mass, so the geometry has to be in
    // place by now.
    qcSetBodyPoint(body, position, qcBodyPoint::Origin);
    qcSetCollisionNodeFlags(*body.m_pxNode,
                            {qcGroupMesh | qcGroupNonMesh, own.m_eType == Mesh ? qcGroupMesh : qcGroupNonMesh}, {},
                            true, false);
    if (body.m_pxNode->m_pxParent) qcUpdateCollisionNodeBounds(*body.m_pxNode->m_pxParent, qcUpdateAll);
    qcSettleFixedBody(body);
}

qcGeometryPtr qcDetachBodyGeometry(qcBody& body) {
    if (!body.m_pxGeometry) return nullptr;
    // Taken first, since the offset of the origin can't be found once the geometry is gone.
    const qmVector origin = qcGetBodyPoint(body, qcBodyPoint::Origin);
    qcWakeBody(body);
    // qcSetBodyGeometry() finds no former geometry below and so removes no contacts; it has to
    // happen here.
    qcRemoveBodyContacts(body);
    qcGeometryPtr geometry = std::move(body.m_pxGeometry);
    // An empty geometry with the old mass, and not none at all, because without one the body would
    // lose qcBodyMoving.
    qcGeometryPtr nothing = qcCreateGeometry({}, geometry->m_fMass);
    nothing->m_xCentreOfMass = geometry->m_xCentreOfMass;  // it is where joints hold the body
    qcSetBodyGeometry(body, std::move(nothing), origin);
    return geometry;
}

// ---- Flags

void qcSetBodyFlagsRaw(qcBody& body, qcMaskedBits flags) {
    // These are the bits of qcContactFlag, not those of qcBodyFlag, and nothing is woken by the
    // change.
    body.m_iContactFlags = flags.ApplyTo(body.m_iContactFlags);
}

void qcSetBodyPairBits(qcBody& body, qcMaskedBits unmovedBy, qcMaskedBits kinds) {
    body.m_iUnmovedBy = unmovedBy.ApplyTo(body.m_iUnmovedBy);
    body.m_iPairKinds = kinds.ApplyTo(body.m_iPairKinds);
}

static void SetMoving(qcBody& body, bool moves) {
    if (moves) {
        // The flag is set first, because both the inertia and the waking depend on it. The mass
        // isn't zero here: qcChangeBodyFlags() has cleared the bit for bodies without one.
        body.m_iFlags |= qcBodyMoving;
        body.m_fInverseMass = 1 / body.m_pxGeometry->m_fMass;
        qcUpdateBodyWorldInertia(body);
        qcWakeBody(body);
        return;
    }
    // This has to come while the flag is still set, since a body that can't move isn't woken.
    qcWakeBody(body);  // and through it what leans on it
    body.m_iFlags &= ~qcBodyMoving;
    body.m_fInverseMass = 0;
    qcUpdateBodyWorldInertia(body);
    qcResetBodyMotion(body);
    qcSettleFixedBody(body);
}

void qcChangeBodyFlags(qcBody& body, qcMaskedBits flags) {
    if (!body.m_pxGeometry || body.m_pxGeometry->m_fMass == 0) flags.m_iValue &= ~qcBodyMoving;
    if (!body.m_pxGeometry) flags.m_iValue |= qcBodyNoCollision;
    const uint32_t before = body.m_iFlags;
    uint32_t after = flags.ApplyTo(before);
    // What rested on the body may fall now, or what lay inside it may be pushed out, so both sides
    // of the change wake the surroundings.
    if ((before ^ after) & qcBodyNoCollision) {
        qcWakeBody(body);
        qcWakeNeighbours(body);
    }
    if ((before ^ after) & qcBodyMoving) SetMoving(body, after & qcBodyMoving);
    body.m_iFlags = after;
    uint32_t mode = 0;
    if (after & qcBodyMoving) mode |= qcNodeMoving;
    if (after & qcBodyMovingCollisions) mode |= qcNodeMovingCollision;
    // The mode is built from both bits of the new flags, so changing one of them leaves the other
    // as it was in the node.
    if (flags.m_iMask & (qcBodyMoving | qcBodyMovingCollisions))
        qcSetCollisionNodeMode(*body.m_pxNode, {qcNodeMoving | qcNodeMovingCollision, mode});
}

// ---- Sleeping and waking

void qcSettleFixedBody(qcBody& body) {
    // A fixed body has nothing to do in a step and is put to sleep, whatever qcBodyNoDisable says.
    // One that follows an actor stays awake, as it still changes its place.
    if (body.m_iFlags & qcBodyMoving || !body.m_pxWorld) return;
    if (qcFollowsActor(body)) {
        qcWakeBody(body);
    } else {
        qcDisableBody(body, false, true);
    }
}

// A parent sleeps only after its children.
static bool HasAwakeChild(const qcCollisionNode& node) {
    return std::ranges::any_of(node.m_apxChildren, [](const qcCollisionNode* child) {
        const auto* owner = static_cast<const qcBody*>(child->m_pxOwner);
        return owner && owner->m_iFlags & qcBodyMoving && qcIsAwake(*owner);
    });
}

void qcDisableBody(qcBody& body, bool hold, bool force) {
    if (!force && body.m_iFlags & qcBodyNoDisable) return;
    // Even force doesn't get past these two.
    if (body.m_iState & qcBodyInWater || HasAwakeChild(*body.m_pxNode)) return;
    // Set before the test for sleep, so that a body that sleeps already can still be held.
    if (hold) body.m_iState |= qcBodyHeld;
    if (!qcIsAwake(body)) return;
    body.m_iState |= qcBodyDisabled;
    // Two sleepers never meet.
    constexpr qcMaskedBits Asleep{qcGroupDisabled, qcGroupDisabled};
    qcSetCollisionNodeFlags(*body.m_pxNode, Asleep, Asleep, true, false);
    body.m_iConstraintGroup = 0;
    qcResetBodyMotion(body);
    // Drops the end position and the motion of the unfinished move, and puts the shapes back to
    // where the body now rests.
    qcCommitBodyTransform(body, body.m_xPosition);
}

void qcWakeBody(qcBody& body, bool force) {
    const bool mayMove = body.m_iFlags & qcBodyMoving || qcFollowsActor(body);
    if (qcIsAwake(body) || !mayMove || (!force && body.m_iState & qcBodyHeld)) return;
    body.m_iState &= ~(qcBodyDisabled | qcBodyReadyToDisable | qcBodyVelocityStable | qcBodyHeld);
    body.m_iState |= qcBodyJustWoken;
    qcSetCollisionNodeFlags(*body.m_pxNode, {qcGroupDisabled, 0}, {qcGroupDisabled, 0}, true, false);
    // Falling asleep doesn't take a body off the list here, so the mark keeps it from being
    // entered twice.
    if (body.m_pxWorld && !body.m_bListed) {
        body.m_bListed = true;
        body.m_pxWorld->m_apxAwake.push_back(&body);
    }
    // The group is cleared before the others are woken, which ends the recursion: if A, B and C
    // share group 3, A leaves it and wakes B, which leaves it and wakes C, which finds nobody
    // left. Without force, a held member stays asleep and keeps its group.
    const int group = std::exchange(body.m_iSleepGroup, 0);
    if (group == 0 || !body.m_pxWorld) return;
    for (qcBody* other : body.m_pxWorld->m_apxBodies) {
        if (other->m_iSleepGroup == group) qcWakeBody(*other, force);
    }
}
