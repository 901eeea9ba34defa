/*
 * Sets up and ends a simulation, holds its materials and settings, and keeps the list of bodies in
 * it. A preset overwrites the response, step flags, gravity, springs and most sleep limits, so
 * settings of one's own have to come after it. Removing a body goes through qcAfterMove, which
 * queues the work while a move is running, because the step walks the same lists. Each body is in
 * one world at most, and its m_bListed tells whether it is in that world's list of awake bodies.
 */
#include "Quessa/Physics/Simulation.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/Phases.h"
#include "Quessa/Physics/SimulationThread.h"
#include "Quessa/Physics/System.h"

// ---- Materials

std::array<qcMaterial, qcMaterialCount> qcMaterialTable{{
    {0.5f, 0.5f, 0.01f, 1, 1},        // default, wood
    {0.1f, 0.4f, 0.04f, 1, 1},        // water
    {0.2f, 0.3f, 0.03f, 1, 1},        // snow
    {0.3f, 0.4f, 0.02f, 1, 1},        // grass
    {0.4f, 0.8f, 0.05f, 1, 1},        // dirt
    {0.5f, 0.5f, 0.01f, 1, 1},        // wood
    {0.6f, 0.1f, 0, 1, 1},            // ice, and whoever walks
    {0.7f, 0.7f, 0.01f, 1, 1},        // concrete
    {0.8f, 0.7f, 0.01f, 1, 1},        // stone
    {0.9f, 0.1f, 0, 1, 1},            // glass
    {1.0f, 0.5f, 0.01f, 1, 1},        // metal
    {1.1f, 1.0f, 0.01f, 1, 1},        // rubber
    {0.2f, 1.0f, 0.01f, 1, 1, 0.3f},  // treacle
    {0.1f, 1.0f, 0.01f, 1, 1, 1},     // velcro
    {0.1f, 1.0f, 0.01f, 100, 5000},   // hair
}};

// A pair set for this world wins over the table. The order of a and b matters: {a, b} and {b, a}
// are separate entries in the map, and drag comes from a alone. Without an entry, neither number
// may be negative, as both serve as indices.
qcMaterial qcGetMaterialPair(const qcSimulation& world, int a, int b) {
    if (auto own = world.m_axMaterialPairs.find({a, b}); own != world.m_axMaterialPairs.end()) return own->second;
    // Numbers past the table have no row and get fixed values. The first one decides, so two such
    // materials have friction 0.6, while a table row against such a material has 0.5.
    if (a >= qcMaterialCount) return {0.6f, 0.6f, 0.99f, 0.6f, 500};
    if (b >= qcMaterialCount) return {0.5f, 0.5f, 0.01f, 0.6f, 500};
    const qcMaterial &one = qcMaterialTable[size_t(a)], &other = qcMaterialTable[size_t(b)];
    // Stone on rubber bounces with 0.8 * 1.1 = 0.88 and rubs with 0.7 * 1.0 = 0.7. Rolling
    // friction combines what each one leaves over: 1 - 0.99 * 0.99 = 0.0199, so it is never below
    // the larger of two values between 0 and 1.
    return {one.m_fRestitution * other.m_fRestitution,
            one.m_fFriction * other.m_fFriction,
            1 - (1 - one.m_fRollingFriction) * (1 - other.m_fRollingFriction),
            one.m_fDrag,
            one.m_fAngularDrag,
            one.m_fStickiness + other.m_fStickiness};
}

// The body must be in a world and have geometry. Its material is paired with itself, so a pair {m,
// m} set for the world changes its drag too.
qcDrag qcGetDrag(const qcBody& body) {
    const qcMaterial material = qcGetMaterialPair(*body.m_pxWorld, body.m_iMaterial, body.m_iMaterial);
    // This is the 6 pi r of Stokes' law, without the viscosity. A radius of 0.5 gives about 9.42,
    // and with a drag of 100 the result is about 942.
    const float size = 6 * qmPi * body.m_pxGeometry->m_fRadius;
    return {size * material.m_fDrag, size * material.m_fAngularDrag};
}

// ---- The world

qcSimulationPtr qcCreateSimulation(const qcSimulationLimits& limits, uint32_t flags, void* userData) {
    qcSimulationPtr world(new qcSimulation);
    world->m_xLimits = limits;
    world->m_xLimits.m_iContacts = std::max(limits.m_iContacts, 1);
    constexpr int Usual = 8, Most = 1000;
    // Less than 1 means the usual number, and too many are cut: 0 becomes 8, and 5000 becomes
    // 1000. The room in m_axFound is made from the result.
    if (limits.m_iTestContacts < 1) world->m_xLimits.m_iTestContacts = Usual;
    world->m_xLimits.m_iTestContacts = std::min(world->m_xLimits.m_iTestContacts, Most);
    world->m_iFlags = flags;
    world->m_pxUserData = userData;
    world->m_iStepFlags = qcStepFixed;
    world->m_iResponse = qcPenetrationForces | qcSoftJointForces;
    world->m_axFound.resize(size_t(world->m_xLimits.m_iTestContacts));
    // The thread comes last, when the world it works on is complete. If it can't start, returning
    // null lets the deleter take the world down again.
    if (flags & qcOwnThread && !qcStartSimulationThread(*world)) return nullptr;
    return world;
}

void qcDestroySimulation(qcSimulation* world) {
    // The thread has to end first, or it could be in a step while the lists are emptied. This must
    // not be called during a move: qcRemoveBody would only queue its work, and the loop over the
    // bodies would never end.
    qcStopSimulationThread(*world);
    while (!world->m_apxSystems.empty()) qcRemoveSystem(*world->m_apxSystems.back());
    while (!world->m_apxJoints.empty()) qcRemoveJoint(*world->m_apxJoints.back());
    while (!world->m_apxBodies.empty()) qcRemoveBody(*world->m_apxBodies.back());
    delete world;
}

void qcSetGravity(qcSimulation& world, const qmVector& gravity) {
    world.m_xGravity = gravity;
    bool none = gravity.x == 0 && gravity.y == 0 && gravity.z == 0;
    // The flag follows the vector and leaves the other step flags alone. A preset therefore sets
    // its flags first and its gravity after them.
    world.m_iStepFlags = none ? world.m_iStepFlags | qcStepNoGravity : world.m_iStepFlags & ~qcStepNoGravity;
}

void qcSetSpringConstant(qcSimulation& world, float value) {
    world.m_fContactSpring = value;
}

void qcSetSimulationPreset(qcSimulation& world, int preset, float unitsPerMetre, float, float stepLength) {
    constexpr uint32_t SolvedJoints = qcSolveJointForces | qcSolveJointImpulses | qcSoftJointForces;
    constexpr struct {
        uint32_t m_iResponse, m_iStepFlags;
    } Presets[] = {
        {qcPenetrationForces | qcSoftJointForces, 0},
        {SolvedJoints | qcPenetrationForces, 0},
        {SolvedJoints | qcPenetrationForces | qcContactImpulses | qcCollisionImpulses, qcStepNoDamping},
        {SolvedJoints | qcSolveContactForces | qcContactImpulses | qcCollisionImpulses, 0},
        {SolvedJoints | qcSolveContactForces | qcSolveContactImpulses,
         qcStepNoFriction | qcStepNoAirResistance | qcStepNoRollingFriction},
        {SolvedJoints | qcCollisionImpulses, 0},
    };
    // An unknown preset gives no response at all, and steps that are only fixed.
    bool known = preset >= 0 && preset < int(std::size(Presets));
    world.m_iResponse = known ? Presets[preset].m_iResponse : 0;
    world.m_iStepFlags = (known ? Presets[preset].m_iStepFlags : 0) | qcStepFixed;
    world.m_eIntegrator = qcIntegrator::Usual;

    if (std::isfinite(stepLength) && stepLength > 0) {
        world.m_fStepLength = stepLength;
    } else {
        qkPrintf("A simulation's step of %g seconds is refused\n", double(stepLength));
    }
    // After a refusal this is the step that the world had before, so the values below fit the step
    // that is really taken.
    stepLength = world.m_fStepLength;
    if (!std::isfinite(unitsPerMetre) || unitsPerMetre <= 0) unitsPerMetre = 1;
    world.m_fShortestStep = stepLength;
    world.m_fStepChange = stepLength / 8;
    world.m_fScale = unitsPerMetre;
    // This one is shared by all simulations, so the last preset counts for every world.
    qcJointOffsetScale::s_fUnits = 0.25f * unitsPerMetre;
    qcSetGravity(world, {0, -9.8f * unitsPerMetre, 0});
    // Damping times step is 0.75 whatever the step: 1/240 of a second gives 180. In the same way
    // the rest speed below is 0.0002 units a step.
    world.m_fContactDamping = world.m_fJointDamping = 0.75f / stepLength;
    world.m_fContactSpring = world.m_fJointSpring = 2000;
    world.m_fRestSpeed = 0.0002f / stepLength;
    world.m_fMaximumSpeed = 100 * unitsPerMetre;
    world.m_fMaximumAngularSpeed = 100;
    // Only the stable time survives from before. Limits not named here return to the defaults of
    // the struct.
    world.m_xSleep = {.m_fSpeed = 0.1f * unitsPerMetre,
                      .m_fAcceleration = 5 * unitsPerMetre,
                      .m_fStableTime = world.m_xSleep.m_fStableTime,
                      .m_fStableDistance = 0.1f * unitsPerMetre};
}

void qcSetSimulationThresholds(qcSimulation& world, const qcSleepThresholds& thresholds) {
    // A time of 0 or less keeps the old one. A positive time also turns on sleeping in place,
    // which only a new set of step flags, such as a preset's, turns off again.
    float stableTime = thresholds.m_fStableTime > 0 ? thresholds.m_fStableTime : world.m_xSleep.m_fStableTime;
    if (thresholds.m_fStableTime > 0) world.m_iStepFlags |= qcStepSleepsInPlace;
    world.m_xSleep = thresholds;
    world.m_xSleep.m_fStableTime = stableTime;
}

// ---- Who is in it

void qcAfterMove(qcSimulation* world, std::function<void()> action) {
    if (world && world->m_bMoving) {
        world->m_afnAfterMove.push_back(std::move(action));
    } else {
        action();
    }
}

static void Remove(qcBody& body) {
    qcSimulation* world = body.m_pxWorld;
    if (!world) return;
    // The steps that need the body's world come before m_pxWorld is cleared. Once it is null,
    // removing the body again does nothing.
    qcWakeBody(body, true);
    qcWakeNeighbours(body);
    qcRemoveBodyContacts(body);
    if (body.m_pxNode->m_pxGroup) qcRemoveCollisionNode(*body.m_pxNode);
    std::erase(world->m_apxBodies, &body);
    // Being awake is no test for this list, since bodies that fell asleep since the last move are
    // still in it.
    if (body.m_bListed) std::erase(world->m_apxAwake, &body);
    body.m_bListed = false;
    body.m_pxWorld = nullptr;
}

void qcRemoveBody(qcBody& body) {
    // The body is held by reference, so during a move it must stay alive until the queued work has
    // run.
    qcAfterMove(body.m_pxWorld, [&body] { Remove(body); });
}

static void Add(qcSimulation& world, qcBody& body, qcCollisionNode* parent) {
    // A body that is here already keeps its place, even if another parent is given. One from
    // another world leaves that first.
    if (body.m_pxWorld == &world) return;
    Remove(body);
    body.m_pxWorld = &world;
    world.m_apxBodies.push_back(&body);
    qcAddCollisionNode(world.m_xGroup, *body.m_pxNode, parent);
    if (qcIsAwake(body)) {
        body.m_bListed = true;
        world.m_apxAwake.push_back(&body);
    }
    qcSettleFixedBody(body);
}

void qcAddBody(qcSimulation& world, qcBody& body, qcCollisionNode* parent) {
    qcAfterMove(body.m_pxWorld, [&world, &body, parent] { Add(world, body, parent); });
}
