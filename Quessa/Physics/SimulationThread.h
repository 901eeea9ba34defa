// A thread of a world's own. It sleeps until it is asked for a step, or to end.
#pragma once

#include <atomic>

#include "Quessa/Kernel/Thread.h"
#include "Quessa/Physics/Simulation.h"

struct qcSimulationThread {
    qkSemaphore m_xSemaphore = qkCreateSemaphore();
    float m_fStepTime = 0;                     // of the step that is asked for, in seconds
    std::atomic<bool> m_bStepPending = false;  // true: nobody else may touch the world
    std::atomic<bool> m_bStopRequest = false;
    qkThread m_xThread;
};

bool qcStartSimulationThread(qcSimulation& world);  // false when there can't be one more thread
void qcStopSimulationThread(qcSimulation& world);   // waits until it has ended
