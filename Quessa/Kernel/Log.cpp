/*
 * Formats printf-style text and sends each line to the terminal and, if the log wants it, to the
 * screen and a file. One static log serves from the start, and qkSetLog can put another in its
 * place, which the shared pointer keeps alive while it is current. qkPrintf and qkAlert both end
 * in qkLogPrint, which looks up the current log anew for each call. The verbosity is kept beside
 * this and does not filter what is printed.
 */
#include "Quessa/Kernel/Log.h"

#include <algorithm>
#include <cstdio>
#include <fstream>

#include "Console/Clock.h"
#include "Console/Machine.h"
#include "Quessa/Kernel/Kernel.h"
#include "Quessa/Kernel/Modules.h"

struct qkLog {
    bool m_bOn = true, m_bToScreen = false, m_bTimed = false;
    std::ofstream m_xFile;
};

static qkLog s_xFirst;
static std::shared_ptr<qkLog> s_pxCurrent;  // null: the first
static qkVerbosity s_xVerbosity;

static void PrintBanner() {
    static constexpr const char* Months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                             "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    qkPrintf("\n-----------------------------------------\n");
    qkPrintf("Quessa Execution Log\n");
    qkPrintf("  Quessa 122.0.105 \n");
    qkPrintf("-----------------------------------------\n");
    Console::DateTime now = Console::GetDateTime();
    // Months count from 1, so December is 12 and takes Months[11]. The year keeps two digits
    // behind a fixed "20": 2031 gives 31 and prints as 2031.
    qkPrintf("Current time is %02d:%02d:%02d, %d %s 20%02d\n", now.m_iHour, now.m_iMinute, now.m_iSecond, now.m_iDay,
             Months[now.m_iMonth - 1], now.m_iYear % 100);
}

// A missing folder leaves the stream closed and so counts as a failure too. The notice goes to the
// current log, not to the one being opened.
static bool OpenFile(qkLog& log, const std::string& name) {
    auto folder = Console::GetLogFolder();
    if (folder) log.m_xFile.open(*folder / name);
    if (!log.m_xFile.is_open()) qkPrintf("Unable to create: %s\n", name.c_str());
    return log.m_xFile.is_open();
}

void qkOpenLog(uint32_t flags) {
    s_pxCurrent = nullptr;
    // Assigning a whole new log also closes the file of an earlier run and turns time stamps off.
    s_xFirst = {!(flags & qkInitNoOutput), (flags & qkInitLogToScreen) != 0};
    if (!s_xFirst.m_bOn) return;
    if (!(flags & qkInitNoLogFile)) OpenFile(s_xFirst, "debugLog.txt");
    PrintBanner();
}

std::shared_ptr<qkLog> qkCreateLogFile(const std::string& name, bool timed, bool onScreen) {
    auto log = std::make_shared<qkLog>();
    log->m_bTimed = timed;
    log->m_bToScreen = onScreen;
    // An empty name skips OpenFile, so a log without a file is a success.
    return name.empty() || OpenFile(*log, name) ? log : nullptr;
}

void qkSetLog(std::shared_ptr<qkLog> log) {
    s_pxCurrent = std::move(log);
}

static std::string GetTimeStamp() {
    Console::DateTime now = Console::GetDateTime();
    char text[80];
    std::snprintf(text, sizeof(text), "%02d/%02d/%02d %02d:%02d:%02d ", now.m_iDay, now.m_iMonth, now.m_iYear % 100,
                  now.m_iHour, now.m_iMinute, now.m_iSecond);
    return text;
}

void qkPrintf(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    qkLogPrint(format, arguments);
    va_end(arguments);
}

void qkLogPrint(const char* format, va_list arguments) {
    qkLog& log = s_pxCurrent ? *s_pxCurrent : s_xFirst;
    if (!log.m_bOn) return;
    va_list again;
    va_copy(again, arguments);
    // The first pass only measures, but it uses up the arguments, hence the copy for the second. A
    // format error gives a negative length, which becomes an empty line.
    std::string line(size_t(std::max(std::vsnprintf(nullptr, 0, format, arguments), 0)), ' ');
    std::vsnprintf(line.data(), line.size() + 1, format, again);
    va_end(again);
    if (log.m_bTimed) line.insert(0, GetTimeStamp());
    Console::Report(line);
    if (log.m_bToScreen) g_xKernelModules.m_pfnPrintOnScreen(line);
    // Written at once, so that the last lines before a crash can be read.
    if (log.m_xFile.is_open()) log.m_xFile << line << std::flush;
}

void qkAlert(std::string_view text) {
    // The length is passed along because a string_view need not end with a null character.
    qkPrintf("qkAlert: %.*s", int(text.size()), text.data());
    Console::Complain(text);
}

// ---- How much is told

void qkSetVerboseLevel(const qkVerbosity& verbosity) {
    s_xVerbosity = verbosity;
    if (verbosity.m_iLevel < 2) {
        qkPrintf("*WARNING* qkSetVerboseLevel: Setting level < QDVERBOSE_ASSERTS could cause problems\n");
    }
}
const qkVerbosity& qkGetVerboseLevel() {
    return s_xVerbosity;
}

qkVerboseLevel::qkVerboseLevel(const qkVerbosity& verbosity) : m_xBefore(s_xVerbosity) {
    qkSetVerboseLevel(verbosity);
}
qkVerboseLevel::~qkVerboseLevel() {
    // Set directly, so that going back to a level below 2 does not print the warning again.
    s_xVerbosity = m_xBefore;
}
