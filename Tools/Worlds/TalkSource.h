// Conversations as people write them: their lines by number, and whether the girl speaks.
//   Conversation DT Header: {conversation: 13, other: Bastian, says: [girl 2059, 2060, girl 2061, 2062]}
#pragma once

#include "Tools/Worlds/SourceTree.h"

// Puts what the record wants in place of all "says" in the tree: whoever speaks also moves.
void MakeTalks(SourceTree& tree);
