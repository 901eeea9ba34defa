// The execution log: to the terminal, and to the file "debugLog.txt" where the run keeps its logs.
#pragma once

#include <cstdint>
#include <string_view>

// Begins a new log with its banner. The flags are those of the layer's start (qkInitFlag).
void qkOpenLog(uint32_t flags);

// Texts from the disc are arguments, never the format.
[[gnu::format(printf, 1, 2)]] void qkPrintf(const char* format, ...);

// A failure that the program survives: "qkAlert: " and the text, which has its own line end. The player's terminal
// shows it too, and the program ends with an exit code that isn't 0.
void qkAlert(std::string_view text);

// What the options ask for. All lines are printed at any level; one below 2 is warned of.
void qkSetVerboseLevel(int level);
