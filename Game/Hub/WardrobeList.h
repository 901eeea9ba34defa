// What somebody has in the wardrobe: a list of clothing lines, and a room where she puts on what she has of one.
#pragma once

#include "Game/Hub/SubMode.h"
#include "Veltra/Records/EntityClass.h"

// Those of these lines of which the played girl, or her pet, has something to put on.
std::vector<int> CListWardrobeLines(ECBitSet offered, bool forPet = false);

// For the played girl, or for her pet. It shows those of these lines that she has something of; the chosen one leads
// into the room. False when no menu can open now.
bool COpenWardrobeList(ECBitSet lines, const CSubMode& room, bool forPet = false);
