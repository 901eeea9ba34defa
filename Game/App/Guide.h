// Finds the way for scripts that play the game.
#pragma once

#include "Console/Script.h"

// Leads the played girl to the node of that name.
Console::Guide CGuideTo(const std::string& name);

// Leads her to what is seen now at a place of the picture: 0 0 is its top left, 1 1 its bottom right.
Console::Guide CGuideToSeen(float right, float down);
