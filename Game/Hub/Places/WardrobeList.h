// The wardrobe: a list of clothing lines that the girl has something of, and a room where she puts it on.
#pragma once

#include "Game/Hub/SubMode.h"
#include "Veltra/Records/EntityClass.h"

// Leaves out clothing lines of which the played girl, or her pet, has nothing.
std::vector<int> CListWardrobeLines(ECBitSet offered, bool forPet = false);

// Opens the list. The line that the player chooses leads into the room. False when no menu can open now.
bool COpenWardrobeList(ECBitSet lines, const CSubMode& room, bool forPet = false);
