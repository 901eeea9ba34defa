#include "Quessa/Kernel/Kernel.h"

#include "Console/Machine.h"
#include "Quessa/Actor/Actor.h"
#include "Quessa/Card/GameSave.h"
#include "Quessa/Collision/Mesh.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Input/Pads.h"
#include "Quessa/Input/Rumble.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/Heap.h"
#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/Loader.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Reset.h"
#include "Quessa/Kernel/Resources.h"
#include "Quessa/Kernel/StringTable.h"
#include "Quessa/Physics/SystemData.h"
#include "Quessa/Sound/Sound.h"

static std::vector<std::string> s_asArguments;
static uint32_t s_iFlags = 0;

void qkSetCommandLine(std::vector<std::string> arguments) {
    s_asArguments = std::move(arguments);
}
const std::vector<std::string>& qkGetCommandLine() {
    return s_asArguments;
}
uint32_t qkGetInitFlags() {
    return s_iFlags;
}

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
static size_t s_iStarted = 0;

// Addresses are told from the start of the memory, so that every run writes the same log.
static bool StartHeap(size_t size) {
    constexpr size_t Memory = Console::MainMemorySize;
    qkPrintf("Available Memory %zu bytes from 0x0 to 0x%zX\n", Memory, Memory);
    if (s_iFlags & qkInitAllMemory) size = Memory - 1024;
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

bool qInit(size_t heapSize, uint32_t flags) {
    s_iFlags = flags;
    qkOpenLog(flags);
    qkSetSearchPaths(qkSearchMode::RootFirst, {});
    qkSetLanguage(0);
    qkForgetReset();
    qkSetResourceLoader(qkResourceKind::StringTable, qkLoadStringTable);
    qkSetResourceLoader(qkResourceKind::CollisionMesh, qcLoadCollisionMesh);
    qkSetResourceLoader(qkResourceKind::SimulationData, qcLoadSimulationData);
    qkCreateEvent("_DiskError");
    if (StartHeap(heapSize) && StartModules()) return true;
    qShutdown();
    return false;
}

void qUpdate(uint32_t flags) {
    if (flags & qkUpdateFiles) {
        qkServiceFiles();
        qkCheckDiskError();
    }
    if (flags & qkUpdateInput) {
        qiUpdateRumble(qdLastFrameTime());
        qkCheckReset();
    }
    if (flags & qkUpdateSound) qsUpdate();
}

void qShutdown() {
    qkShutdownLoader();
    // While the modules that they belong to still run.
    qkReportResources();
    qkFreeResourcesOfKinds(qkAllKinds, qkAnyUserTag);
    while (s_iStarted > 0) s_axModules[--s_iStarted].m_pfnEnd();
    qkDeleteAllEvents();
    qkShutdownHeap();
}
