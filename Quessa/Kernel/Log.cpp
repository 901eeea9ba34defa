#include "Quessa/Kernel/Log.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <fstream>
#include <string>

#include "Console/Clock.h"
#include "Console/Machine.h"
#include "Quessa/Kernel/Kernel.h"
#include "Quessa/Kernel/Modules.h"

namespace {
struct Log {
    bool m_bOn = true, m_bToScreen = false;
    std::ofstream m_xFile;
};
}  // namespace

static Log s_xLog;

static void PrintBanner() {
    static constexpr const char* Months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                             "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    qkPrintf("\n-----------------------------------------\n");
    qkPrintf("Quessa Execution Log\n");
    qkPrintf("  Quessa 122.0.105 \n");
    qkPrintf("-----------------------------------------\n");
    Console::DateTime now = Console::GetDateTime();
    qkPrintf("Current time is %02d:%02d:%02d, %d %s 20%02d\n", now.m_iHour, now.m_iMinute, now.m_iSecond, now.m_iDay,
             Months[now.m_iMonth - 1], now.m_iYear % 100);
}

void qkOpenLog(uint32_t flags) {
    s_xLog = {!(flags & qkInitNoOutput), (flags & qkInitLogToScreen) != 0};
    if (!s_xLog.m_bOn) return;
    if (!(flags & qkInitNoLogFile)) {
        auto folder = Console::GetLogFolder();
        if (folder) s_xLog.m_xFile.open(*folder / "debugLog.txt");
        if (!s_xLog.m_xFile.is_open()) qkPrintf("Unable to create: debugLog.txt\n");
    }
    PrintBanner();
}

void qkPrintf(const char* format, ...) {
    if (!s_xLog.m_bOn) return;
    va_list arguments, again;
    va_start(arguments, format);
    va_copy(again, arguments);
    std::string line(size_t(std::max(std::vsnprintf(nullptr, 0, format, arguments), 0)), ' ');
    std::vsnprintf(line.data(), line.size() + 1, format, again);
    va_end(again);
    va_end(arguments);
    Console::Report(line);
    if (s_xLog.m_bToScreen) g_xKernelModules.m_pfnPrintOnScreen(line);
    // Written at once, so that the last lines before a crash can be read.
    if (s_xLog.m_xFile.is_open()) s_xLog.m_xFile << line << std::flush;
}

void qkAlert(std::string_view text) {
    qkPrintf("qkAlert: %.*s", int(text.size()), text.data());
    Console::Complain(text);
}

void qkSetVerboseLevel(int level) {
    if (level < 2) {
        qkPrintf("*WARNING* qkSetVerboseLevel: Setting level < QDVERBOSE_ASSERTS could cause problems\n");
    }
}
