// Plays the part of the person before the screen: presses buttons, pulls cards, looks at pictures. Tests/Runs/README.md
// lists the commands.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Console {

// Follows these lines from the next retrace on, in place of the ones before. A line that fails ends the program.
void FollowScript(std::string_view lines);

// How the stick must be held now, and what stands before the player.
struct Way {
    float m_fRight = 0, m_fUp = 0;
    std::string m_sProblem;  // what keeps the player from getting there
};

// Asked in each frame. Nothing: the player is there.
using Guide = std::function<std::optional<Way>()>;

// The game's answers: to "go" the way to what has this name, without a name ("follow") the way on which the game itself
// leads the player; and to "walk" the way to what is seen at this place of the picture.
struct Guides {
    std::function<Guide(const std::string& name)> m_fnTo;
    std::function<Guide(float right, float down)> m_fnToSeen;
};
void SetGuides(Guides guides);

}  // namespace Console
