#include "Quessa/Kernel/Kernel.h"

#include "Quessa/Kernel/Loader.h"
#include "Quessa/Kernel/Modules.h"
#include "Quessa/Kernel/Reset.h"

static std::vector<std::string> s_asArguments;
static uint32_t s_iFlags = 0;

void qkSetInitFlags(uint32_t flags) {
    s_iFlags = flags;
}
uint32_t qkGetInitFlags() {
    return s_iFlags;
}

void qkSetCommandLine(std::vector<std::string> arguments) {
    s_asArguments = std::move(arguments);
}
const std::vector<std::string>& qkGetCommandLine() {
    return s_asArguments;
}

void qUpdate() {
    qkServiceFiles();
    qkCheckDiskError();
    g_xKernelModules.m_pfnUpdateRumble();
    qkCheckReset();
    g_xKernelModules.m_pfnUpdateSound();
}
