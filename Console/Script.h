// Plays the part of the person before the screen: presses buttons, pulls cards, looks at pictures. README.md lists the
// commands.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace Console {

// Follows these lines from the next retrace on, in place of the ones before. A line that fails ends the program.
void FollowScript(std::string_view lines);

// The game's answer to "go": how the stick must be held now to reach what has this name. Nothing: the player is there.
using Guide = std::function<std::optional<std::pair<float, float>>(const std::string& name)>;
void SetGuide(Guide guide);

}  // namespace Console
