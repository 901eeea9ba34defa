// Finds the way for scripts that play the game: their command "go NAME" leads the played girl to the node of that name.
#pragma once

#include "Console/Script.h"

// How to hold the stick now. Nothing when she has arrived, or the node is gone.
std::optional<Console::Way> CFindWay(const std::string& name);
