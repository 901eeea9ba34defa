/*
 * Ties the kernel's parts together: qkInit gives them their starting state, qUpdate does the work
 * of a frame, and qkShutdown frees the resources before it drops the events. The flags given to
 * qUpdate choose among the kernel's own steps and are then handed on to the hooks.
 */
#include "Quessa/Kernel/Kernel.h"

#include "Console/Machine.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/Loader.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Reset.h"
#include "Quessa/Kernel/Resources.h"
#include "Quessa/Kernel/StringTable.h"

namespace {
struct UpdateHook {
    uint32_t m_iFlags;
    void (*m_pfnCall)();
};
}  // namespace

static std::vector<std::string> s_asArguments;
static uint32_t s_iFlags = 0;
static std::vector<UpdateHook> s_axUpdateHooks;

uint32_t qkGetInitFlags() {
    return s_iFlags;
}

void qkSetCommandLine(std::vector<std::string> arguments) {
    s_asArguments = std::move(arguments);
}
const std::vector<std::string>& qkGetCommandLine() {
    return s_asArguments;
}

int qkMain(const std::function<bool()>& program) {
    const bool ran = program();
    qkPrintf("End of program\n");  // a log without it tells of a crash
    // 0 needs both: the program could run, and the console has had nothing to complain about.
    return ran && !Console::HasComplained() ? 0 : 1;
}

void qkInit(uint32_t flags) {
    s_iFlags = flags;
    qkOpenLog(flags);
    qkSetSearchPaths(qkSearchMode::RootFirst, {});
    qkSetLanguage(0);
    qkForgetReset();
    qkSetResourceLoader(qkResourceKind::StringTable, qkLoadStringTable);
    qkCreateEvent("_DiskError");
}

void qkShutdown() {
    qkPrintf(qkFreeAllResources() ? "Resource list is clean\n" : "\n*** RESOURCE LEAKS DETECTED :\n\n");
    qkShutdownEvents();
}

// ---- Frames

void qUpdate(uint32_t flags) {
    if (flags & qkUpdateFiles) {
        // Comes before the hooks, so they already see what the listeners of a finished load have
        // done in this update.
        qkServiceFiles();
        qkCheckDiskError();
    }
    if (flags & qkUpdateInput) qkCheckReset();
    qkRunUpdateHooks(flags);
}

void qkAddUpdateHook(uint32_t flags, void (*hook)()) {
    s_axUpdateHooks.push_back({flags, hook});
}
void qkRunUpdateHooks(uint32_t flags) {
    // A hook must not add or free hooks, as that changes the vector under this loop.
    for (const UpdateHook& hook : s_axUpdateHooks) {
        // One common bit is enough: a hook for 0x50 runs in an update with 0x40, and still just
        // once when both bits are given.
        if (hook.m_iFlags & flags) hook.m_pfnCall();
    }
}
void qkFreeUpdateHooks() {
    s_axUpdateHooks.clear();
}
