// Shows scripts that play the way: "go NAME" holds the stick as this says.
#pragma once

#include "Console/Script.h"

// To the right and away from the player, as the camera sees it. Nothing: she is there, or what she went for is gone.
std::optional<Console::Way> CFindWay(const std::string& name);
