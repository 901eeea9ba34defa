// What the program was started with, and the step of each frame.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// How the engine wants the layer to start.
enum qkInitFlag : uint32_t {
    qkInitAllMemory = 0x4,      // the heap takes all of it, whatever size was asked for
    qkInitNoOutput = 0x8,       // no execution log
    qkInitNoLogFile = 0x100,    // the log keeps its other outputs
    qkInitLogToScreen = 0x200,  // the log goes to the console window as well
    qkInitNoSlots = 0x4000,     // read by the engine's package manager
    qkInitDefault = 0x204,
};
void qkSetInitFlags(uint32_t flags);
uint32_t qkGetInitFlags();

void qkSetCommandLine(std::vector<std::string> arguments);
const std::vector<std::string>& qkGetCommandLine();

// The work of each frame: files that arrived, rumble, the reset button, sounds.
void qUpdate();
