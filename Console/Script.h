// Plays the part of the person before the screen: presses buttons, pulls cards, looks at pictures. README.md lists the
// commands.
#pragma once

#include <string_view>

namespace Console {

// Follows these lines from the next retrace on, in place of the ones before. A line that fails ends the program.
void FollowScript(std::string_view lines);

}  // namespace Console
