// What bodies weigh, how they move, and what pushes them.
#include <algorithm>
#include <cmath>

#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/Inertia.h"
#include "Quessa/Physics/JointPart.h"

// ---- Mass

void qcSetBodyInertia(qcBody& body, const qmMatrix& inertia, qcSpace space) {
    // The geometry keeps its inertia in the body's own axes, so one given in world axes is turned
    // into them first. What the body derives from it has to be refreshed right after. Without
    // geometry there is nowhere to keep it, and the call does nothing.
    if (!body.m_pxGeometry) return;
    const qmMatrix& turn = body.m_xRotation;
    qcSetGeometryInertia(*body.m_pxGeometry,
                         space == qcSpace::Body ? inertia : turn * inertia * qmMatrixTranspose(turn));
    qcUpdateBodyWorldInertia(body);
}

qmMatrix qcGetBodyInertia(const qcBody& body, qcSpace space) {
    if (!body.m_pxGeometry) return qmMatrixSetScale({0, 0, 0});
    const qmMatrix &inertia = body.m_pxGeometry->m_xInertia, &turn = body.m_xRotation;
    return space == qcSpace::Body ? inertia : qmMatrixTranspose(turn) * inertia * turn;
}

// Uneven factors multiply each entry by the roots of its row's and its column's factor, which
// keeps the matrix symmetric. With {4, 9, 1}, entry [0][0] grows by 4, and both [0][1] and [1][0]
// by 2 * 3 = 6. The factors must not be negative.
void qcScaleBodyInertia(qcBody& body, const qmVector& factors) {
    qmMatrix inertia = qcGetBodyInertia(body, qcSpace::Body);
    const bool isEven = factors.x == factors.y && factors.y == factors.z;
    const float roots[] = {qmFastSqrt(factors.x), qmFastSqrt(factors.y), qmFastSqrt(factors.z)};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column)
            inertia[row][column] *= isEven ? factors.x : roots[row] * roots[column];
    }
    qcSetBodyInertia(body, inertia, qcSpace::Body);
}

void qcSetBodyMass(qcBody& body, float mass) {
    if (!body.m_pxGeometry || !std::isfinite(mass) || mass < 0) {
        qkPrintf("A body's mass of %g is refused\n", double(mass));
        return;
    }
    // Inertia is in proportion to mass: going from 2 to 6 scales it by 3. A mass of 0, before or
    // now, makes the ratio 0, and then the inertia stays as it is.
    float before = body.m_pxGeometry->m_fMass, ratio = before == 0 ? 0 : mass / before;
    body.m_pxGeometry->m_fMass = mass;
    // Has to come before the inverse mass is worked out: with the flag gone, the next line takes 0
    // and doesn't divide by a mass of 0. A greater mass later on doesn't set the flag again.
    if (mass == 0) qcChangeBodyFlags(body, {qcBodyMoving, 0});
    body.m_fInverseMass = body.m_iFlags & qcBodyMoving ? 1 / mass : 0;
    if (ratio != 0) qcScaleBodyInertia(body, {ratio, ratio, ratio});
}

void qcMoveBodyCentreOfMass(qcBody& body, const qmVector& offset, qcSpace space) {
    using enum qcGeometryType;
    if (!body.m_pxGeometry || offset == qmVector()) return;
    qcGeometry& geometry = *body.m_pxGeometry;
    const qcGeometryType type = geometry.m_eType;
    if (type == Plane || type == BoundedPlane || type == TriangleList) return;
    // Read before anything shifts, because the origin is put back to this very spot at the end.
    // That way the centre of mass moves through the world while the shapes stay where they are.
    const qmVector origin = qcGetBodyPoint(body, qcBodyPoint::Origin),
                   own = space == qcSpace::Body ? offset : qcToBody(&body, offset);
    // Shapes and meshes are placed relative to the centre of mass, so they go back by as much as
    // it goes forward.
    for (qcShape& part : geometry.m_axParts) part = qcPlaceShape(part, -own, {});
    for (const auto& mesh : geometry.m_apxMeshes) mesh->m_xPosition -= own;
    geometry.m_xCentreOfMass += own;
    // No point gets farther from the centre than by the length of the shift, so the longer radius
    // still holds everything, if not tightly.
    geometry.m_fRadius += qmVectorLength(own);
    qmMatrix inertia = qmMatrixSetScale({0, 0, 0});
    qmShiftInertia(inertia, own, geometry.m_xInertia, geometry.m_fMass);
    qcSetBodyInertia(body, inertia, qcSpace::Body);
    qcSetBodyPoint(body, origin, qcBodyPoint::Origin);
    for (qcJoint* joint : body.m_apxJoints) qcJointTranslateEnds(*joint, &body, -own);
}

// ---- Velocity

qmVector qcClampToRest(const qcBody& body, const qmVector& velocity) {
    if (!body.m_pxWorld) return velocity;
    // Each axis is looked at by itself: with a rest speed of 0.01, {0.005, 3, 0} becomes {0, 3,
    // 0}.
    auto clamp = [rest = body.m_pxWorld->m_fRestSpeed](float speed) { return std::fabs(speed) <= rest ? 0 : speed; };
    return {clamp(velocity.x), clamp(velocity.y), clamp(velocity.z)};
}

qmVector qcGetBodyVelocity(const qcBody& body, qcSpace space) {
    return space == qcSpace::World ? body.m_xVelocity : qcToBody(&body, body.m_xVelocity);
}

qmVector qcGetBodyAngularVelocity(const qcBody& body, qcSpace space) {
    return space == qcSpace::World ? body.m_xAngularVelocity : qcToBody(&body, body.m_xAngularVelocity);
}

void qcSetBodyLinearVelocity(qcBody& body, const qmVector& velocity, qcSpace space) {
    qcWakeBody(body);
    // The last velocity is set as well, since qcAdvanceBody may start from it and would bring the
    // old speed back.
    body.m_xVelocity = body.m_xLastVelocity =
        qcClampToRest(body, space == qcSpace::World ? velocity : qcToWorld(&body, velocity));
}

void qcSetBodyAngularVelocity(qcBody& body, const qmVector& velocity, qcSpace space) {
    qcWakeBody(body);
    body.m_xAngularVelocity = body.m_xLastAngularVelocity =
        space == qcSpace::World ? velocity : qcToWorld(&body, velocity);
}

// A factor of 0 keeps the speed and 1 takes the new one whole: from 2 towards 10, 0.25 gives 4.
void qcBlendBodyVelocity(qcBody& body, const qmVector& velocity, float factor) {
    qcWakeBody(body);
    body.m_xVelocity = body.m_xLastVelocity =
        qcClampToRest(body, body.m_xVelocity + (velocity - body.m_xVelocity) * factor);
}

void qcResetBodyMotion(qcBody& body) {
    body.m_xForce = body.m_xTorque = body.m_xVelocity = body.m_xAngularVelocity = {};
    body.m_xLastVelocity = body.m_xLastAngularVelocity = body.m_xAcceleration = body.m_xAngularAcceleration = {};
    // The position was never touched by the move under way, which only wrote its end. Setting the
    // end back to it drops that move.
    body.m_xEndPosition = body.m_xPosition;
    body.m_xEndOrientation = body.m_xOrientation;
    body.m_xMotion = {0, 0, 0};
    qcUpdateNode(body);
}

// The arm comes first in this product, and second where a force makes torque. The two orders
// belong together: if just one were turned round, a push off the centre would speed its point up
// the wrong way.
qmVector qcPointVelocity(const qcBody& body, const qmVector& point) {
    if (!qcTurns(body)) return body.m_xVelocity;
    return body.m_xVelocity + qmCross(point - body.m_xPosition, body.m_xAngularVelocity);
}

// ---- Pushes

static void qcRecordForce(const qcBody& body, const qmVector* arm, const qmVector& force, const qColour& colour) {
    if (!body.m_pxWorld || !body.m_pxWorld->m_bShowsForces) return;
    body.m_pxWorld->m_axShownForces.push_back({arm ? body.m_xPosition + *arm : body.m_xPosition, force, colour});
}

// Adds to what the next integration uses up. A sleeping body is not woken here but ignored;
// qcApplyForce wakes it first. The arm leads from the centre of mass in world axes, and without
// one the force makes no torque.
void qcAccumulateForce(qcBody& body, const qmVector& force, const qmVector* arm, const qColour& shownAs) {
    if (!qcIsAwake(body) || body.m_iFlags & qcBodyNoForces) return;
    qcRecordForce(body, arm, force, shownAs);
    body.m_xForce += force;
    if (arm && qcTurns(body)) body.m_xTorque += qmCross(force, *arm);
}

void qcApplyForce(qcBody& body, const qmVector& force, const qmVector* arm, const qColour& shownAs) {
    if (body.m_iFlags & qcBodyNoForces) return;
    qcWakeBody(body);
    qcAccumulateForce(body, force, arm, shownAs);
}

void qcAddTorque(qcBody& body, const qmVector& torque) {
    if (body.m_iFlags & qcBodyNoForces) return;
    qcWakeBody(body);
    if (qcIsAwake(body)) body.m_xTorque += torque;
}

void qcAddBodyTorque(qcBody& body, const qmVector& torque) {
    qcAddTorque(body, qcToWorld(&body, torque));
}

// Changes the velocity at once, without waiting for integration, and doesn't wake the body. An
// impulse of 6 with a scale of 0.5 and an inverse mass of 0.25 adds 0.75. The last velocity gets
// the same change, so that qcAdvanceBody doesn't lose it.
void qcApplyBodyImpulse(qcBody& body, const qmVector& impulse, const qmVector* arm, float scale) {
    if (!qcIsAwake(body) || body.m_iFlags & qcBodyNoForces) return;
    const qmVector push = impulse * scale, change = push * body.m_fInverseMass;
    body.m_xVelocity = qcClampToRest(body, body.m_xVelocity + change);
    body.m_xLastVelocity += change;
    if (!arm || !qcTurns(body)) return;
    const qmVector turn = qmMatrixRotateVector(body.m_xInverseInertia, qmCross(push, *arm));
    body.m_xAngularVelocity += turn;
    body.m_xLastAngularVelocity += turn;
}

// Takes a single straight step along the quaternion's rate of change, and normalising brings it
// back to length 1. This is good for small turns only: a turn of 1 radian comes out as 2 *
// atan(0.5), about 0.93.
static qmQuat Turn(const qmQuat& q, const qmVector& turn) {
    qmQuat step = qmQuatMultiply(q, {turn.x, turn.y, turn.z, 0});
    return qmQuatNormalise({q.x + step.x / 2, q.y + step.y / 2, q.z + step.z / 2, q.w + step.w / 2});
}

// Works like an impulse, but on the place instead of the speed: the way is divided by the mass,
// and both velocities stay as they are.
void qcApplyBodyDisplacement(qcBody& body, const qmVector& way, const qmVector* arm, float scale) {
    if (!qcIsAwake(body) || body.m_iFlags & qcBodyNoForces) return;
    const qmVector push = way * scale;
    if (arm && qcTurns(body)) {
        const qmVector turn = qmMatrixRotateVector(body.m_xInverseInertia, qmCross(push, *arm));
        qcSetBodyOrientation(body, Turn(body.m_xOrientation, turn));
    }
    qcSetBodyPoint(body, body.m_xPosition + push * body.m_fInverseMass, qcBodyPoint::CentreOfMass);
}

// Tells how much speed along the direction a unit impulse at the arm gives. The direction counts
// squared, so it should have length 1. A mass of 2 pushed through its centre gives 0.5; an arm can
// only add to that.
float qcBodyInverseEffectiveMass(const qcBody& body, const qmVector& arm, const qmVector& direction) {
    if (!qcIsMovable(body)) return 0;
    float ease = body.m_fInverseMass * qmDot(direction, direction);
    if (!qcTurns(body)) return ease;
    qmVector twist = qmCross(direction, arm);
    return ease + qmDot(qmMatrixRotateVector(body.m_xInverseInertia, twist), twist);
}

// A missing body counts as one that never gives way. If neither does, the sum is 0, so check it
// before dividing by it.
float qcPointInverseMass(const qcBody* a, const qcBody* b, const qmVector& armA, const qmVector& armB,
                         const qmVector& direction) {
    return (a ? qcBodyInverseEffectiveMass(*a, armA, direction) : 0) +
           (b ? qcBodyInverseEffectiveMass(*b, armB, direction) : 0);
}

// ---- The forces of a move

void qcApplyBodyForces(qcBody& body, float time) {
    // A body with a force callback of its own gets neither weight nor controllers unless that
    // callback calls this. The body must be in a world.
    const qcSimulation& world = *body.m_pxWorld;
    const bool hasWeight =
        !(world.m_iStepFlags & qcStepNoGravity) && !(body.m_iFlags & (qcBodyNoGravity | qcBodyNoForces));
    if (hasWeight) body.m_xForce += world.m_xGravity * (body.m_pxGeometry->m_fMass * body.m_fGravityScale);
    // Copied: one of the game's may detach itself.
    for (const auto& controller : std::vector(body.m_apxControllers)) qcApplyController(*controller, time);
}

static void LimitLength(qmVector& vector, float limit) {
    float square = qmDot(vector, vector);
    if (square > limit * limit) vector *= limit / std::sqrt(square);
}

// Slows the body down, but never by more than its whole speed.
static void ApplyAirResistance(const qcSimulation& world, qcBody& body) {
    constexpr uint32_t Without = qcBodyNoAirResistance | qcBodyNoForces;
    if (body.m_iFlags & Without || world.m_iStepFlags & qcStepNoAirResistance) return;
    const qcDrag drag = qcGetDrag(body);
    const qmMatrix& inertia = body.m_pxGeometry->m_xInertia;
    // Mass divided by time is the drag that takes the whole speed in one move: for a mass of 2 and
    // a move of 0.02 that is 100, and more would turn the body back. For spin, one factor serves
    // all axes, hence the smallest entry.
    float stop = 1 / world.m_fMoveLength, smallest = std::min({inertia[0][0], inertia[1][1], inertia[2][2]});
    body.m_xForce -=
        body.m_xVelocity * std::min(drag.m_fLinear * world.m_fViscosity, body.m_pxGeometry->m_fMass * stop);
    body.m_xTorque -= body.m_xAngularVelocity * std::min(drag.m_fAngular * world.m_fViscosity, smallest * stop);
}

static void Lose(qcBody& body) {
    qkPrintf("A body has lost its place: it goes back to the last one\n");
    qcResetBodyMotion(body);
}

static void qcApplyForcesToBody(const qcSimulation& world, qcBody& body) {
    LimitLength(body.m_xVelocity, world.m_fMaximumSpeed);
    LimitLength(body.m_xAngularVelocity, world.m_fMaximumAngularSpeed);
    // Copied: the callback may replace itself.
    if (auto forces = body.m_fnForces) {
        forces(body, world.m_fMoveLength);
    } else {
        qcApplyBodyForces(body, world.m_fMoveLength);
    }
    ApplyAirResistance(world, body);
    // Numbers that are not finite would spread to all that the body touches.
    if (!qcIsFinite(body.m_xVelocity + body.m_xAngularVelocity + body.m_xForce + body.m_xTorque)) Lose(body);
}

void qcApplyForces(qcSimulation& world) {
    qcForEachActiveBody(world, [&](qcBody& body) {
        if (body.m_iFlags & qcBodyMoving) qcApplyForcesToBody(world, body);
    });
}

// ---- Integration

static bool IsZero(const qmVector& v) {
    return v.x == 0 && v.y == 0 && v.z == 0;
}

// In the first move after it woke, a body that only feels its weight stays: its contacts are yet to be found again.
static bool Rests(const qcSimulation& world, qcBody& body) {
    if (!(body.m_iState & qcBodyJustWoken)) return false;
    // Cleared whatever the answer is, so a body is held back for one move at most.
    body.m_iState &= ~qcBodyJustWoken;
    const qmVector weight = world.m_xGravity * body.m_fGravityScale;
    // The lengths are compared squared, so 1.1 leaves room for about 5% more than the weight
    // alone. Without gravity this is never true, and the body moves on as usual.
    return IsZero(body.m_xVelocity) && IsZero(body.m_xAngularVelocity) && IsZero(body.m_xTorque) &&
           qmDot(body.m_xAcceleration, body.m_xAcceleration) < qmDot(weight, weight) * 1.1f;
}

// Starts from the last velocity and the present place and writes only the end of the move, so a
// second call with another time replaces the first instead of adding to it.
void qcAdvanceBody(qcBody& body, float time) {
    const qcIntegrator integrator = body.m_pxWorld->m_eIntegrator;
    const bool keepsSpeed = integrator != qcIntegrator::SpeedByForce;
    body.m_xVelocity = keepsSpeed ? body.m_xLastVelocity + body.m_xAcceleration * time : body.m_xAcceleration;
    bool moves = qmDot(body.m_xVelocity, body.m_xVelocity) >= body.m_fMinimumSpeed * body.m_fMinimumSpeed;
    body.m_xMotion = moves ? body.m_xVelocity * time : qmVector{0, 0, 0};
    // Leaves the way at the mean of the old and new speed. From 2 with an acceleration of 10 over
    // 0.1, the speed becomes 3 and the way 0.3 - 0.05 = 0.25, which is 2.5 * 0.1.
    if (moves && integrator == qcIntegrator::MeanSpeed) body.m_xMotion -= body.m_xAcceleration * (time * time / 2);
    body.m_xEndPosition = body.m_xPosition + body.m_xMotion;
    if (!qcTurns(body)) return;
    body.m_xAngularVelocity = body.m_xLastAngularVelocity + body.m_xAngularAcceleration * time;
    body.m_xEndOrientation = Turn(body.m_xOrientation, body.m_xAngularVelocity * time);
}

static void qcIntegrateBody(qcSimulation& world, qcBody& body) {
    body.m_xAcceleration = body.m_xForce * body.m_fInverseMass;
    if (world.m_eIntegrator == qcIntegrator::SpeedByForce) {  // what isn't round sways while it turns
        const qmVector& turn = body.m_xAngularVelocity;
        body.m_xTorque += qmCross(turn, qmMatrixRotateVector(qcGetBodyInertia(body, qcSpace::World), turn));
    }
    body.m_xAngularAcceleration =
        qcTurns(body) ? qmMatrixRotateVector(body.m_xInverseInertia, body.m_xTorque) : qmVector();
    // Rests comes first so that it clears its bit even for a body that isn't integrated. It also
    // reads the acceleration and the torque, so it must run after the one is set and before the
    // other is emptied.
    body.m_bStays = Rests(world, body) || body.m_iFlags & qcBodyNoIntegrate;
    body.m_xForce = body.m_xTorque = {};
    if (body.m_bStays) {
        body.m_xMotion = {0, 0, 0};
        body.m_xEndPosition = body.m_xPosition;
        body.m_xEndOrientation = body.m_xOrientation;
        return;
    }
    body.m_xLastVelocity = body.m_xVelocity;
    body.m_xLastAngularVelocity = body.m_xAngularVelocity;
    qcAdvanceBody(body, world.m_fMoveLength);
    if (!qcIsFinite(body.m_xEndPosition) || !qcIsFinite(body.m_xEndOrientation)) Lose(body);
}

void qcIntegrateBodies(qcSimulation& world) {
    qcForEachActiveBody(world, [&](qcBody& body) {
        if (body.m_iFlags & qcBodyMoving) qcIntegrateBody(world, body);
    });
}
