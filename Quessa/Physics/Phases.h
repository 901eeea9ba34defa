// What the phases of a move share. Only this folder includes it.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "Quessa/Physics/Joint.h"
#include "Quessa/Physics/Simulation.h"

inline bool qcIsFinite(const qmVector& v) {
    return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}
inline bool qcIsFinite(const qmQuat& q) {
    return std::isfinite(q.x) && std::isfinite(q.y) && std::isfinite(q.z) && std::isfinite(q.w);
}

inline bool qcIsAwake(const qcBody& body) {
    return !(body.m_iState & qcBodyDisabled);
}
// Whether anything can push the body.
inline bool qcIsMovable(const qcBody& body) {
    return body.m_iFlags & qcBodyMoving && !(body.m_iFlags & qcBodyNoForces);
}
inline bool qcTurns(const qcBody& body) {
    return !(body.m_iFlags & qcBodyNoRotation);
}
inline bool qcHasLink(const qcBody& body, uint32_t flags) {
    return body.m_xActorLink && (body.m_xActorLink->m_iFlags & flags) == flags;
}
inline bool qcIsAnimated(const qcBody& body) {
    return qcHasLink(body, qcLinkActorDrives) && !qcHasLink(body, qcLinkBodyDrives);
}

// Whether an actor moves the body, or the mesh that is its shape.
inline bool qcFollowsActor(const qcBody& body) {
    return qcHasLink(body, qcLinkActorDrives) || (body.m_pxGeometry && body.m_pxGeometry->m_pxActor);
}

// Whether its actor moves this piece of a mesh.
inline bool qcMoves(const qcMeshPart& part) {
    return qmDot(part.m_xVelocity, part.m_xVelocity) + qmDot(part.m_xTurn, part.m_xTurn) > 0;
}

// Also visits the bodies that wake during the loop.
template <class Visit>
void qcForEachActiveBody(qcSimulation& world, const Visit& visit) {
    for (size_t i = 0; i < world.m_apxAwake.size(); ++i) {
        if (qcIsAwake(*world.m_apxAwake[i])) visit(*world.m_apxAwake[i]);
    }
}

// Runs a phase of the move, or a part of one.
template <class Phase>
void qcRunTimed(qcSimulation& world, std::string_view name, const Phase& phase) {
    if (!(world.m_iStepFlags & qcStepTiming)) return phase();
    const qkTicks start = qkGetTicks();
    phase();
    world.m_axTimes[name] += qkGetTicks() - start;
}

// Runs the action now, or when a move is going on, at its end.
void qcAfterMove(qcSimulation* world, std::function<void()> action);

// Takes the callbacks from the body. Keep the result until the move has ended: one of them may be running just now.
std::shared_ptr<void> qcSilenceBody(qcBody& body);

// ---- Bodies

// Moves the body to where the current move ends. Speeds below the rest speed become 0.
void qcCommitEndTransform(qcBody& body);
void qcTransformGeometry(qcBody& body, const qmVector& position, const qmQuat& orientation);
void qcUpdateNode(qcBody& body);
void qcSettleFixedBody(qcBody& body);                                // lets it sleep, unless it follows an actor
void qcSetBodyOrientation(qcBody& body, const qmQuat& orientation);  // also updates the matrices
void qcUpdateBodyWorldInertia(qcBody& body);
qmVector qcClampToRest(const qcBody& body, const qmVector& velocity);

// Puts bodies to sleep that wake together.
void qcDisableTogether(std::span<qcBody* const> bodies, bool hold = false, bool force = false);

// Wakes all bodies that touch this one. Sleeping bodies don't notice by themselves that the ground below them moves
// away.
void qcWakeNeighbours(const qcBody& body);

qmVector qcPointVelocity(const qcBody& body, const qmVector& point);
void qcAccumulateForce(qcBody& body, const qmVector& force, const qmVector* arm = nullptr,
                       const qColour& shownAs = qWhite);  // as qcApplyForce(), but doesn't wake the body

// The speed that an impulse of 1 along the direction gives the body at the arm: 0 for a body that can't move.
float qcBodyInverseEffectiveMass(const qcBody& body, const qmVector& arm, const qmVector& direction);

// The speed that it gives two bodies against each other. Either may be the world.
float qcPointInverseMass(const qcBody* a, const qcBody* b, const qmVector& armA, const qmVector& armB,
                         const qmVector& direction);

// ---- The phases, in their order

void qcPullBodiesToActors(qcSimulation& world);
void qcApplyForces(qcSimulation& world);
void qcUpdateOldContacts(qcSimulation& world);
void qcUpdateJoints(qcSimulation& world);
void qcApplyPenetrationForces(qcSimulation& world);
void qcApplySoftJointForces(qcSimulation& world);
void qcApplyFastSprings(qcSimulation& world);
void qcSolveStepConstraints(qcSimulation& world);
void qcMoveBodiesToActors(qcSimulation& world);
void qcUpdateSystems(qcSimulation& world);
void qcIntegrateBodies(qcSimulation& world);
void qcAdvanceBody(qcBody& body, float time);  // repeats the move with a shorter time
void qcPutBodiesToSleep(qcSimulation& world);
void qcCollisionDetection(qcSimulation& world);
float qcResolveCollisions(qcSimulation& world);  // returns the time until the first one
void qcApplyContactImpulses(qcSimulation& world);
void qcBreakJoints(qcSimulation& world);
void qcMakeContacts(qcSimulation& world);
void qcSeparateCollisions(qcSimulation& world);
void qcMoveActorsToBodies(qcSimulation& world);

// Called before the first move of a frame. The speed of the meshes follows from the frame's time.
void qcMoveActorMeshes(qcSimulation& world, float seconds);

// Puts the parts of a mesh where its actor's nodes are.
void qcUpdateMeshGeometryFromActor(qcGeometry& mesh, float seconds = 0);

// ---- Contacts

void qcReleaseContact(qcBodyContact& touch);  // the record itself is deleted at the start of the next move
void qcRemoveBodyContacts(qcBody& body);

// The collisions of two bodies follow each other in the list.
template <class Visit>
void qcForEachPair(std::span<qcBodyCollision> all, const Visit& visit) {
    for (auto first = all.begin(); first != all.end();) {
        auto last = std::find_if(first, all.end(), [&](const qcBodyCollision& collision) {
            return collision.m_pxA != first->m_pxA || collision.m_pxB != first->m_pxB;
        });
        visit(*first->m_pxA, *first->m_pxB, std::span(first, last));
        first = last;
    }
}

// The velocity of A relative to B at the point of the contact.
qmVector qcRelativeVelocity(const qcBody& a, const qcBody& b, const qcContact& contact);

// Takes a part of this velocity of A against B away, by an impulse up to the limit. Either may be the world.
void qcApplyVelocityImpulse(qcBody* a, qcBody* b, const qmVector& place, const qmVector& velocity, float part,
                            float limit = std::numeric_limits<float>::max());

// So little that it neither wakes nor holds the two bodies.
inline bool qcIsShallow(const qcContact& contact) {
    constexpr float Shallow = 0.1f;
    return contact.m_fDepth > 0 && contact.m_fDepth <= Shallow;
}

void qcApplyController(qcController& controller, float time);

// What comes of two materials that touch. Surface types of the game have no row in the table: they share one.
qcMaterial qcGetMaterialPair(const qcSimulation& world, int a, int b);

// How much a fluid of viscosity 1 slows down the body and its turning. The body must be in a world.
struct qcDrag {
    float m_fLinear, m_fAngular;
};
qcDrag qcGetDrag(const qcBody& body);

// Whether the point lies outside of the box that bounds the body, a plane. Planes without a box are endless.
bool qcIsBeyondPlane(const qcBody& body, const qmVector& point);

// What the body is made of at this spot.
int qcGetMaterial(const qcBody& body, const qcMeshSpot& spot);

// Gives all bodies that touch or are joined, directly or through others, the same number above 0.
void qcBuildConstraintGroups(qcSimulation& world);

// ---- Joints and systems

// Also those that a system solves by itself.
using qcJointVisit = std::function<void(const qcBody* body1, const qcBody* body2)>;
void qcForEachJoint(const qcSimulation& world, const qcJointVisit& visit);

void qcLoseBodies(qcJoint& joint);  // leaves the joint without bodies

// Takes the system out of its world for a change that can't be made inside, and puts it back.
void qcChangeSystem(qcSystem& system, const std::function<void()>& change);

bool qcMaySystemsCollide(const qcBody& a, const qcBody& b);
qmVector qcGetSystemPoint(const qcSystem& system);
