/*
 * Brings the platform layer up and takes it down again. qInit connects the kernel to the modules
 * above it, sets the resource loaders and update hooks, makes the arena and only then starts the
 * modules in the order of their table. s_iStarted counts how many are up, and qShutdown counts it
 * back down, so the same function serves a normal end and a start that broke off halfway.
 */
#include "Quessa/Start/Start.h"

#include "Console/Machine.h"
#include "Quessa/Actor/Actor.h"
#include "Quessa/Card/GameSave.h"
#include "Quessa/Collision/Mesh.h"
#include "Quessa/Display/ConsoleWindow.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Movies/VideoPlayback.h"
#include "Quessa/Input/InputMap.h"
#include "Quessa/Input/Pads.h"
#include "Quessa/Input/Rumble.h"
#include "Quessa/Kernel/Heap.h"
#include "Quessa/Kernel/Loader.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Modules.h"
#include "Quessa/Kernel/Resources.h"
#include "Quessa/Physics/SystemData.h"
#include "Quessa/Sound/AudioMemory.h"
#include "Quessa/Sound/Sample.h"
#include "Quessa/Sound/Sound.h"
#include "Quessa/Sound/Stream.h"

namespace {
struct Module {
    bool (*m_pfnStart)();
    void (*m_pfnEnd)();
};
}  // namespace

static constexpr Module s_axModules[] = {
    {qdInit, qdShutdown}, {qiInit, qiShutdown}, {qGameSaveInit, qGameSaveShutdown},
    {qaInit, qaShutdown}, {qsInit, qsShutdown},
};
// How many modules, from the front of the table, are up. One whose start fails isn't counted, so
// its own end function isn't called.
static size_t s_iStarted = 0;

// Addresses are told from the start of the memory, so that every run writes the same log.
static bool qkInitArena(size_t size) {
    constexpr size_t Memory = Console::MainMemorySize;
    qkPrintf("Available Memory %zu bytes from 0x0 to 0x%zX\n", Memory, Memory);
    // With this flag the size passed in doesn't matter, and callers may give 0. Without it, 0 is
    // refused below.
    if (qkGetInitFlags() & qkInitAllMemory) size = Memory - 1024;
    if (size == 0 || size > Memory) {
        qkPrintf("Unable to allocate aligned memory of %zu bytes [0x0 0x%zX] %zu available\n", size, Memory, Memory);
        return false;
    }
    qkInitHeap(size);
    qkPrintf("Allocating from 0x0 [0]\n");
    return true;
}

static bool StartModules() {
    for (const Module& module : s_axModules) {
        if (!module.m_pfnStart()) return false;
        ++s_iStarted;
    }
    return true;
}

void qConnectModules() {
    g_xKernelModules = {
        .m_pfnReadPads = qiReadPads,
        .m_pfnUpdateControls = [](float seconds) { qiUpdateMaps(seconds); },
        .m_pfnTakeResetCombination = qiConsumeResetCombo,
        .m_pfnStopEverything =
            [] {
                qsStopAllVoices();
                qsCloseAllStreams();
                qdVideoStop();
            },
        .m_pfnCloseStreams = qsCloseAllStreams,
        .m_pfnPauseVideo = qdVideoPause,
        .m_pfnResumeVideo = qdVideoResume,
        .m_pfnStopRumble = [] { qiResetPad(-1); },
        .m_pfnPrintOnScreen = qdConsolePrintf,
    };
}

bool qInit(size_t heapSize, uint32_t flags) {
    qConnectModules();
    qkInit(flags);
    qkSetResourceLoader(qkResourceKind::CollisionMesh, qcLoadCollisionMesh);
    qkSetResourceLoader(qkResourceKind::SimulationData, qcLoadSimulationData);
    qkAddUpdateHook(qkUpdateInput, [] { qiUpdateRumble(qdLastFrameTime()); });
    qkAddUpdateHook(qkUpdateSound, qsUpdate);
    qARAMInit();
    // If the arena fails, no module is started, and the loop in qShutdown finds nothing to end.
    if (qkInitArena(heapSize) && StartModules()) return true;
    qShutdown();
    return false;
}

// Modules end in reverse: with three started, entries 2, 1 and 0. The heap goes only after them.
// As the count is back at 0 then, a later qInit begins with the first module again.
void qShutdown() {
    qkShutdownLoader();
    while (s_iStarted > 0) s_axModules[--s_iStarted].m_pfnEnd();
    qkFreeUpdateHooks();
    qkShutdownHeap();
    qkShutdown();
}
