// The program's frame: what it was started with, the kernel's own start and end, and the step of each frame.
#pragma once

#include <cstdint>
#include <functional>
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
uint32_t qkGetInitFlags();

void qkSetCommandLine(std::vector<std::string> arguments);
const std::vector<std::string>& qkGetCommandLine();

// Runs the program, which answers whether it could, and returns its exit code.
int qkMain(const std::function<bool()>& program);

// The kernel's part of the layer's start and end (see Start.h).
void qkInit(uint32_t flags);
void qkShutdown();

// What is done in each frame. Who waits for something meanwhile does only what that needs.
enum qkUpdateFlag : uint32_t {
    qkUpdateFiles = 0x8,   // files that arrived, and disc errors
    qkUpdateInput = 0x10,  // the reset button, and rumble
    qkUpdateSound = 0x40,
    qkUpdateAll = 0xffff
};
void qUpdate(uint32_t flags = qkUpdateAll);

// The modules above add their own work to each update that has one of these flags.
void qkAddUpdateHook(uint32_t flags, void (*hook)());
void qkRunUpdateHooks(uint32_t flags);
void qkFreeUpdateHooks();
