// The console as a whole: it is switched on once, and all that it does beside the program reports back in one place.
#pragma once

#include <string>
#include <vector>

namespace Console {

// Takes the arguments that begin with two dashes and returns the others, which are the game's. A program that never
// switches it on (a test) has a headless console without a script.
std::vector<std::string> SwitchOn(std::vector<std::string> arguments);
void SwitchOff();

// Waits for the next thing that is due (a retrace, the end of a read, a step of a card) and runs the callbacks that are
// waiting. They run nowhere else, so no other call into the console changes what the caller is just walking through.
// A callback that waits itself lets the others run meanwhile.
void Wait();

// The window was closed or the script of a headless run has ended: whoever waits for anything else gives up.
bool IsClosing();

}  // namespace Console
