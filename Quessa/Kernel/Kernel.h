// What the program was started with, and the step of each frame.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// The words that the engine starts the layer with.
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

enum qkUpdateFlag : uint32_t { qkUpdateFiles = 0x08, qkUpdateInput = 0x10, qkUpdateSound = 0x40, qkUpdateAll = 0xffff };

// The work of each frame. Whoever waits for something longer than a frame calls the part of it that he waits for.
void qUpdate(uint32_t flags);
