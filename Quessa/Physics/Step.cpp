// A frame is cut into steps of the same length, and a step into moves: each ends where the first bodies meet that are
// swept along their way.
#include <algorithm>
#include <cmath>
#include <utility>

#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/Phases.h"
#include "Quessa/Physics/System.h"

constexpr int MostStepsPerCall = 64;

static void CompactAwake(qcSimulation& world) {
    std::erase_if(world.m_apxAwake, [](qcBody* body) {
        if (!qcIsAwake(*body)) body->m_bListed = false;
        return !body->m_bListed;
    });
}

// Moves all bodies for at most this time, and answers how much of it has passed.
static float qcSimulationMove(qcSimulation& world, float time) {
    const bool records = !(world.m_iFlags & qcNoContactRecords);
    world.m_bMoving = true;
    world.m_fMoveLength = time;
    world.m_axShownForces.clear();
    CompactAwake(world);

    auto run = [&](std::string_view name, void (*phase)(qcSimulation&)) {
        qcRunTimed(world, name, [&] { phase(world); });
    };
    run("actor update/prep", qcPullBodiesToActors);
    run("forces (gravity etc)", qcApplyForces);
    if (records) run("update old contacts", qcUpdateOldContacts);
    run("update joints", qcUpdateJoints);
    if (records && world.m_iResponse & qcPenetrationForces) run("collision resolver", qcApplyPenetrationForces);
    const bool solves = world.m_iResponse & qcSolveAnything;
    if (solves && world.m_iResponse & qcSolverComesFirst) qcSolveStepConstraints(world);
    if (world.m_iResponse & qcSoftJointForces) run("soft joint forces", qcApplySoftJointForces);
    run("soft joint forces", qcApplyFastSprings);
    if (solves && !(world.m_iResponse & qcSolverComesFirst)) qcSolveStepConstraints(world);
    run("actor update/prep", qcMoveBodiesToActors);
    run("update systems", qcUpdateSystems);
    run("integrate", qcIntegrateBodies);
    run("disabling checking", qcPutBodiesToSleep);

    run("collision detection", qcCollisionDetection);
    float passed = 0;
    qcRunTimed(world, "collision resolver", [&] { passed = qcResolveCollisions(world); });
    if (records && world.m_iResponse & qcContactImpulses) run("collision resolver", qcApplyContactImpulses);
    run("update joints", qcBreakJoints);
    run("collision detection", records ? qcMakeContacts : qcSeparateCollisions);
    run("actor update/prep", qcMoveActorsToBodies);
    if (world.m_fnMoved) world.m_fnMoved(world);

    world.m_axCollisions.clear();  // the bodies may go now
    world.m_bMoving = false;
    for (const auto& action : std::exchange(world.m_afnAfterMove, {})) action();
    return passed;
}

// When bodies meet again and again, a last move takes all the time that is left, whatever meets. It counts only if it
// is the first one too.
static int qcSimulationSubStep(qcSimulation& world, float time) {
    const int partial = world.m_iStepFlags & qcStepStaticCollisions ? 0 : world.m_iMovesPerStep - 1;
    world.m_iStepFlags &= ~qcStepFullMovement;
    int moves = 0;
    for (; moves < partial && time > 0; ++moves) time -= qcSimulationMove(world, time);
    if (time <= 0) return moves;
    world.m_iStepFlags |= qcStepFullMovement;
    qcSimulationMove(world, time);
    return std::max(moves, 1);
}

// Slow frames have fewer and longer steps, until they are quick again.
static void AdaptStep(qcSimulation& world, float seconds) {
    constexpr float Slow = 1 / 30.0f, Quick = 1 / 60.0f;
    const float last = world.m_fLastFrame;
    if (seconds > last && seconds >= Slow) world.m_fStepLength += world.m_fStepChange;
    if (seconds < last && seconds <= Quick && world.m_fStepLength > world.m_fShortestStep)
        world.m_fStepLength -= world.m_fStepChange;
}

int qcStepSimulation(qcSimulation& world, float seconds) {
    if (world.m_iStepFlags & qcStepPaused || !std::isfinite(seconds) || seconds <= 0) return 0;
    world.m_axTimes.clear();
    qcMoveActorMeshes(world, seconds);
    world.m_xActorStep = seconds + world.m_xActorStep.value_or(0);  // with frames that were too short for a move
    if (!(world.m_iStepFlags & (qcStepFixed | qcStepAdaptive))) {
        int moves = 0;
        qcRunTimed(world, "total step", [&] { moves = qcSimulationSubStep(world, seconds); });
        return moves;
    }
    if (!(world.m_iStepFlags & qcStepFixed)) AdaptStep(world, seconds);
    const float step = world.m_fStepLength, enough = 0.02f * step;
    world.m_fTimeAccumulator += seconds;
    int moves = 0;
    for (int count = 0; world.m_fTimeAccumulator > enough; ++count) {
        if (count == MostStepsPerCall) {
            qkPrintf("A simulation falls behind: %g seconds are dropped\n", double(world.m_fTimeAccumulator));
            world.m_fTimeAccumulator = 0;
            break;
        }
        qcRunTimed(world, "total step", [&] { moves += qcSimulationSubStep(world, step); });
        world.m_fTimeAccumulator -= step;
        world.m_fSimulatedTime += step;
    }
    world.m_fLastFrame = seconds;
    if (std::fabs(world.m_fTimeAccumulator) < enough) world.m_fTimeAccumulator = 0;
    return moves;
}
