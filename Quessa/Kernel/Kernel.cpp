#include "Quessa/Kernel/Kernel.h"

#include "Quessa/Actor/Actor.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Input/Pads.h"
#include "Quessa/Kernel/Resources.h"
#include "Quessa/Kernel/StringTable.h"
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

struct Module {
    bool (*m_pfnStart)();
    void (*m_pfnEnd)();
};
static constexpr Module s_axModules[] = {
    {qdInit, qdShutdown},
    {qiInit, qiShutdown},
    {qaInit, qaShutdown},
    {qsInit, qsShutdown},
};

static size_t s_iStarted = 0;

bool qInit(size_t, uint32_t flags) {
    s_iFlags = flags;
    qkSetResourceLoader(qkResourceKind::StringTable, qkLoadStringTable);
    for (const Module& module : s_axModules) {
        if (!module.m_pfnStart()) {
            qShutdown();
            return false;
        }
        ++s_iStarted;
    }
    return true;
}

void qShutdown() {
    while (s_iStarted > 0) s_axModules[--s_iStarted].m_pfnEnd();
    qkFreeResourcesOfKinds(qkAllKinds, qkAnyUserTag);
}
