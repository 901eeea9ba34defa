// The execution log: to the terminal, and to the file "debugLog.txt" where the run keeps its logs.
#pragma once

#include <cstdarg>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

// Begins a new log with its banner. The flags are those of the layer's start (qkInitFlag).
void qkOpenLog(uint32_t flags);

// Texts from the disc are arguments, never the format.
[[gnu::format(printf, 1, 2)]] void qkPrintf(const char* format, ...);
void qkLogPrint(const char* format, std::va_list arguments);

// A failure that the program survives: "qkAlert: " and the text, which has its own line end. The player's terminal
// shows it too, and the program ends with an exit code that isn't 0.
void qkAlert(std::string_view text);

// A further log, with a file of its own beside "debugLog.txt" (no name: without one) and, if "timed", with date and
// time before each line. Null, with a line in the current log, when there can be no file.
struct qkLog;
std::shared_ptr<qkLog> qkCreateLogFile(const std::string& name, bool timed = false, bool onScreen = false);

// Where all lines go from now on. Null: the first log.
void qkSetLog(std::shared_ptr<qkLog> log);

// How much engine and game want to be told. The log prints their lines at any level.
struct qkVerbosity {
    int m_iLevel = 5;  // one below 2 is warned of
    uint32_t m_iMask = 0xffffffff, m_iFlags = 1;

    bool operator==(const qkVerbosity&) const = default;
};
void qkSetVerboseLevel(const qkVerbosity& verbosity);
const qkVerbosity& qkGetVerboseLevel();

// Holds another level as long as it lives.
class qkVerboseLevel {
public:
    explicit qkVerboseLevel(const qkVerbosity& verbosity);
    ~qkVerboseLevel();
    qkVerboseLevel(const qkVerboseLevel&) = delete;
    qkVerboseLevel& operator=(const qkVerboseLevel&) = delete;

private:
    const qkVerbosity m_xBefore;
};
