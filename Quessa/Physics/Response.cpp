// What contacts do to bodies: springs push them apart, damping and friction slow them down, impulses make them bounce.
#include <algorithm>

#include "Quessa/Physics/Phases.h"

void qcApplyVelocityImpulse(qcBody* a, qcBody* b, const qmVector& place, const qmVector& velocity, float part,
                            float limit) {
    const float speed = qmVectorLength(velocity);
    if (speed == 0) return;
    const qmVector direction = velocity * (1 / speed);
    const qmVector armA = a ? place - a->m_xPosition : qmVector(), armB = b ? place - b->m_xPosition : qmVector();
    const float ease = qcPointInverseMass(a, b, armA, armB, direction);
    if (ease == 0) return;
    const float impulse = std::min(part * speed / ease, limit);
    if (a && qcIsMovable(*a)) qcApplyBodyImpulse(*a, direction, &armA, -impulse);
    if (b && qcIsMovable(*b)) qcApplyBodyImpulse(*b, direction, &armB, impulse);
}

// The body, if a contact with the other one pushes it; else null. Each may stand fast against the other.
static qcBody* GetPushed(qcBody& body, const qcBody& other) {
    auto standsFast = [](const qcBody& one, const qcBody& two) {
        return !qcIsMovable(one) || one.m_iUnmovedBy & two.m_iPairKinds;
    };
    const bool stays = standsFast(body, other) && !standsFast(other, body);
    return qcIsMovable(body) && !stays ? &body : nullptr;
}

// ---- Springs

static void Roll(qcBody& body, float friction) {
    if (!qcHasLink(body, qcLinkActorDrives)) body.m_xAngularVelocity *= 1 - friction;
}

static void qcDefaultPenetrationForce(const qcSimulation& world, qcBodyContact& touch, qcContactPoint& point) {
    const qcBody &a = *touch.m_pxA, &b = *touch.m_pxB;
    qcBody *pushedA = GetPushed(*touch.m_pxA, b), *pushedB = GetPushed(*touch.m_pxB, a);
    float ease = (pushedA ? a.m_fInverseMass : 0) + (pushedB ? b.m_fInverseMass : 0);
    if (ease == 0) return;
    const uint32_t flags = world.m_iStepFlags;
    const qcMaterial material = qcGetMaterialPair(world, qcGetMaterial(a, point.m_xA), qcGetMaterial(b, point.m_xB));
    const float share = 1 / float(touch.m_axPoints.size());
    float push = point.m_fDepth * world.m_fContactSpring / ease;
    if (!((a.m_iContactFlags | b.m_iContactFlags) & qcContactFullSpring)) push *= share;

    // Measured anew: other points of this move may have slowed the bodies down already.
    point.m_xRelativeVelocity = qcRelativeVelocity(a, b, point);
    // Damping needs the surface's own normal: measured along one that was made upright, a girl who walks downhill would
    // always be leaving the ground.
    const qmVector& normal = point.m_xSurfaceNormal;
    float approach = qmDot(point.m_xRelativeVelocity, normal);
    qmVector along = normal * approach;
    if (!(flags & qcStepNoDamping) && approach < 0)
        qcApplyVelocityImpulse(pushedA, pushedB, point.m_xPoint, along, world.m_fContactDamping * world.m_fMoveLength);
    if (!(flags & qcStepNoFriction) && material.m_fFriction != 0) {
        qcApplyVelocityImpulse(pushedA, pushedB, point.m_xPoint, point.m_xRelativeVelocity - along, 1,
                               material.m_fFriction * push * world.m_fMoveLength);
    }

    qmVector armA = point.m_xPoint - a.m_xPosition, armB = point.m_xPoint - b.m_xPosition;
    constexpr qColour Red{127, 0, 0};
    if (pushedA) qcAccumulateForce(*pushedA, point.m_xNormal * push, &armA, Red);
    if (pushedB) qcAccumulateForce(*pushedB, point.m_xNormal * -push, &armB, Red);
    if (flags & qcStepNoRollingFriction) return;
    for (qcBody* body : {pushedA, pushedB}) {
        if (body) Roll(*body, material.m_fRollingFriction * share);
    }
}

static bool Responds(const qcBody& a, const qcBody& b, uint32_t response) {
    return a.m_iContactFlags & b.m_iContactFlags & response;
}

void qcApplyPenetrationForces(qcSimulation& world) {
    for (const auto& touch : world.m_apxContacts) {
        if (!touch->m_pxA || !Responds(*touch->m_pxA, *touch->m_pxB, qcPenetrationForces)) continue;
        for (qcContactPoint& point : touch->m_axPoints) {
            if (!point.m_bSuppressed) qcDefaultPenetrationForce(world, *touch, point);
        }
    }
}

// ---- Impulses

static void qcApplyContactImpulse(const qcSimulation& world, qcBody& a, qcBody& b, const qcContactPoint& point,
                                  float weight) {
    const qcMaterial material = qcGetMaterialPair(world, a.m_iMaterial, b.m_iMaterial);
    float approach = qmDot(point.m_xRelativeVelocity, point.m_xNormal);
    if (approach >= 0) return;
    qcBody *pushedA = GetPushed(a, b), *pushedB = GetPushed(b, a);
    qmVector along = point.m_xNormal * approach;
    qcApplyVelocityImpulse(pushedA, pushedB, point.m_xPoint, along, (1 + material.m_fRestitution) * weight);
    if (world.m_iStepFlags & qcStepNoFriction) return;
    qcApplyVelocityImpulse(pushedA, pushedB, point.m_xPoint, point.m_xRelativeVelocity - along,
                           material.m_fFriction * weight);
}

void qcApplyContactImpulses(qcSimulation& world) {
    for (const auto& touch : world.m_apxContacts) {
        if (!touch->m_pxA || !Responds(*touch->m_pxA, *touch->m_pxB, qcContactImpulses)) continue;
        // Who has just bounced off and is out of reach would bounce once more from the speed that it arrived with.
        const bool follows = (touch->m_pxA->m_iFlags | touch->m_pxB->m_iFlags) & qcBodyMovingCollisions;
        if (!touch->m_bFound && !follows) continue;
        const float weight = 1 / float(touch->m_axPoints.size());
        for (const qcContactPoint& point : touch->m_axPoints) {
            if (!point.m_bSuppressed) qcApplyContactImpulse(world, *touch->m_pxA, *touch->m_pxB, point, weight);
        }
    }
}

static void Commit(qcSimulation& world) {
    qcForEachActiveBody(world, [](qcBody& body) {
        if (body.m_iFlags & qcBodyMoving) qcCommitEndTransform(body);
    });
}

static void BounceCollisions(qcSimulation& world, std::span<qcBodyCollision> all) {
    qcForEachPair(all, [&](qcBody& a, qcBody& b, std::span<qcBodyCollision> collisions) {
        bool bounces = (world.m_iResponse & qcCollisionImpulses && Responds(a, b, qcCollisionImpulses)) ||
                       (a.m_iFlags | b.m_iFlags) & qcBodyMovingCollisions;
        // Measured anew, since earlier collisions of this move may have changed the velocities; for all at once, since
        // a box that lands flat would tip over if its corners bounced one after the other.
        for (qcBodyCollision& collision : collisions)
            collision.m_xRelativeVelocity = qcRelativeVelocity(a, b, collision);
        for (qcBodyCollision& collision : collisions) {
            collision.m_bResolved = true;
            if (bounces && !collision.m_bSuppressed)
                qcApplyContactImpulse(world, a, b, collision, 1 / float(collisions.size()));
        }
    });
}

float qcResolveCollisions(qcSimulation& world) {
    std::vector<qcBodyCollision>& all = world.m_axCollisions;
    float earliest = 1;
    for (const qcBodyCollision& collision : all) earliest = std::min(earliest, collision.m_fFraction);
    const bool full = earliest >= 1 || world.m_iStepFlags & (qcStepFullMovement | qcStepStaticCollisions);
    if (full) {
        BounceCollisions(world, all);
        Commit(world);
        return world.m_fMoveLength;
    }
    // Back to the moment when the first of them met.
    float time = world.m_fMoveLength * earliest;
    qcForEachActiveBody(world, [&](qcBody& body) {
        if (body.m_iFlags & qcBodyMoving && !body.m_bStays) qcAdvanceBody(body, time);
    });
    Commit(world);
    std::erase_if(all, [&](const qcBodyCollision& collision) { return collision.m_fFraction > earliest; });
    BounceCollisions(world, all);
    return time;
}

// It belongs to the body's motion, which its actor follows.
static void Shift(qcBody& body, const qmVector& way) {
    const qmVector motion = body.m_xMotion + way;
    qcSetBodyPoint(body, body.m_xPosition + way, qcBodyPoint::CentreOfMass);
    body.m_xMotion = motion;
}

// Moves two bodies apart until none of their points is in the other one.
static void Separate(qcBody& a, qcBody& b, std::span<const qcBodyCollision> collisions, float margin) {
    qmVector way;
    for (const qcBodyCollision& collision : collisions) {
        const bool counts = collision.m_bResolved && !collision.m_bSuppressed;
        const float lacking = collision.m_fDepth + margin - qmDot(way, collision.m_xNormal);
        if (counts && lacking > 0) way += collision.m_xNormal * lacking;
    }
    if (qmDot(way, way) == 0) return;
    qcWakeBody(a);
    qcWakeBody(b);
    const bool both = b.m_iFlags & qcBodyMoving;
    if (both) way *= 0.5f;
    Shift(a, way);
    if (both) Shift(b, -way);
}

void qcSeparateCollisions(qcSimulation& world) {
    qcForEachPair(world.m_axCollisions, [&](qcBody& a, qcBody& b, std::span<const qcBodyCollision> collisions) {
        Separate(a, b, collisions, 0.001f * world.m_fScale);
    });
}
