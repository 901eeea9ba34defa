/*
 * Runs a world's steps on a thread of its own: each signal of the semaphore lets the loop take one
 * step or, once a stop is requested, end.
 */
#include "Quessa/Physics/SimulationThread.h"

static void qcSimulationThreadMain(qcSimulation& world, qcSimulationThread& own) {
    while (true) {
        qkWaitSemaphore(own.m_xSemaphore);
        if (own.m_bStopRequest) return;
        qcStepSimulation(world, own.m_fStepTime);
        own.m_bStepPending = false;
    }
}

bool qcStartSimulationThread(qcSimulation& world) {
    world.m_pxThread = std::make_unique<qcSimulationThread>();
    qcSimulationThread& own = *world.m_pxThread;
    own.m_xThread = qkCreateThread([&] { qcSimulationThreadMain(world, own); });
    return own.m_xThread.joinable();
}

void qcStopSimulationThread(qcSimulation& world) {
    if (!world.m_pxThread) return;
    // Must be set before the signal, as the woken thread looks at it first.
    world.m_pxThread->m_bStopRequest = true;
    qkSignalSemaphore(world.m_pxThread->m_xSemaphore);
    world.m_pxThread = nullptr;
}
