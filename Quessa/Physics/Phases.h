// What the phases of a move share; nobody outside this folder needs it.
#pragma once

#include <cmath>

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

// Whether its actor moves this piece of a mesh.
inline bool qcMoves(const qcMeshPart& part) {
    return qmDot(part.m_xVelocity, part.m_xVelocity) + qmDot(part.m_xTurn, part.m_xTurn) > 0;
}

// Bodies that wake meanwhile follow.
template <class Visit>
void qcForEachAwakeBody(qcSimulation& world, const Visit& visit) {
    for (size_t i = 0; i < world.m_apxAwake.size(); ++i) {
        if (qcIsAwake(*world.m_apxAwake[i])) visit(*world.m_apxAwake[i]);
    }
}

// Now, or when the move ends that is going on.
void qcAfterMove(qcSimulation* world, std::function<void()> action);

// Nobody hears of the body any more. Its callbacks live on in what this answers: one of them may be running just now.
std::shared_ptr<void> qcSilenceBody(qcBody& body);

// ---- Bodies

// The end of the move becomes the body's place; what is almost at rest rests.
void qcCommitEndTransform(qcBody& body);
void qcPlaceShapes(qcBody& body, const qmVector& position, const qmQuat& orientation);
void qcUpdateNode(qcBody& body);
void qcSetOrientation(qcBody& body, const qmQuat& orientation);  // of the matrices too
void qcUpdateWorldInertia(qcBody& body);
qmVector qcClampToRest(const qcBody& body, const qmVector& velocity);

// Wakes all that lie or lean on the body. Sleepers don't notice by themselves that the ground leaves them.
void qcWakeNeighbours(const qcBody& body);

qmVector qcPointVelocity(const qcBody& body, const qmVector& point);
void qcPushBody(qcBody& body, const qmVector& force, const qmVector* arm = nullptr,
                const qColour& shownAs = qWhite);  // as qcApplyForce, but wakes nobody

// How much a push along the direction moves the body there: 0 for one that nothing moves.
float qcInverseEffectiveMass(const qcBody& body, const qmVector& arm, const qmVector& direction);

// ---- The phases, in their order

void qcPullBodiesToActors(qcSimulation& world);
void qcApplyForces(qcSimulation& world);
void qcRunControllers(qcSimulation& world);
void qcUpdateOldContacts(qcSimulation& world);
void qcUpdateJoints(qcSimulation& world);
void qcApplyPenetrationForces(qcSimulation& world);
void qcApplyJointForces(qcSimulation& world);
void qcSolveConstraints(qcSimulation& world);
void qcMoveBodiesToActors(qcSimulation& world);
void qcUpdateSystems(qcSimulation& world);
void qcIntegrateBodies(qcSimulation& world);
void qcAdvanceBody(qcBody& body, float time);  // once more, over a shorter time
void qcPutBodiesToSleep(qcSimulation& world);
void qcFindCollisions(qcSimulation& world);
float qcResolveCollisions(qcSimulation& world);  // the time until the first of them
void qcApplyContactImpulses(qcSimulation& world);
void qcBreakJoints(qcSimulation& world);
void qcMakeTouches(qcSimulation& world);
void qcSeparateCollisions(qcSimulation& world);
void qcMoveActorsToBodies(qcSimulation& world);

// Before the first move of a frame: with the frame's time, that their speed is told from.
void qcMoveActorMeshes(qcSimulation& world, float seconds);

// Puts the parts of a mesh where its actor's nodes are.
void qcFollowActor(qcGeometry& mesh, float seconds = 0);

// ---- Contacts

void qcReleaseTouch(qcTouch& touch);  // its record goes at the start of the next move
void qcReleaseTouches(qcBody& body);

// How fast A leaves B, or comes, where they touch.
qmVector qcRelativeVelocity(const qcBody& a, const qcBody& b, const qcContact& contact);

// The game's own surfaces have no row in the table: all of them are alike.
const qcMaterial& qcGetMaterial(const qcSimulation& world, int material);
const qcMaterial& qcGetMaterial(const qcBody& body);  // in a world

// A plane ends where the box ends that its node was given.
bool qcIsBeyondPlane(const qcBody& body, const qmVector& point);

// What A's surface does against B's at this point.
qcMaterial qcGetMaterialPair(const qcTouch& touch, const qcTouchPoint& point);

// The bodies that touch or are joined, directly or through others, get the same number above 0.
void qcFindConstraintGroups(qcSimulation& world);

// ---- Joints and systems

using qcJointVisit = std::function<void(const qcBody* body1, const qcBody* body2)>;
void qcForEachJoint(const qcSimulation& world, const qcJointVisit& visit);

void qcLoseBodies(qcJoint& joint);  // it holds nothing any more
void qcPullJointsToActors(const qcSimulation& world);
void qcTurnNodesWithJoints(const qcSimulation& world);

// Changes what needs the system outside of its world, and puts it back where it was.
void qcChangeSystem(qcSystem& system, const std::function<void()>& change);

bool qcMaySystemsCollide(const qcBody& a, const qcBody& b);
qmVector qcGetSystemOrigin(const qcSystem& system);
