// Shows scripts that play the way: "go NAME" holds the stick as this says.
#pragma once

#include <optional>
#include <string>
#include <utility>

// To the right and away from the player, as the camera sees it. Nothing: she is there, or what she went for is gone.
std::optional<std::pair<float, float>> CFindWay(const std::string& name);
