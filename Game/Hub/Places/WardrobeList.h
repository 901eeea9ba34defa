// The wardrobe: a list of clothing lines that the girl has something of, and a room where she puts it on.
#pragma once

#include "Game/Hub/SubMode.h"
#include "Veltra/Records/EntityClass.h"

// Opens the list of clothing lines of which the played girl, or her pet, has something in a slot that isn't closed. The
// line that the player chooses leads into the room. False when no menu can open now.
bool COpenWardrobeList(ECBitSet lines, ECBitSet closedSlots, const CSubMode& room, bool forPet = false);
