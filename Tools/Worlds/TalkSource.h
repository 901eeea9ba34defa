// Conversations as people write them: their lines by number, and whether the girl speaks.
//   Conversation DT Header: {conversation: 13, other: Bastian, says: [girl 2059, 2060, girl 2061, 2062]}
// Behind a number may stand what she or he does meanwhile: girl 2349 seg_clothescustom3.
#pragma once

#include "Tools/Worlds/SourceTree.h"

// Puts what the record wants in place of all "says" in the tree: whoever speaks also moves.
void MakeTalks(SourceTree& tree);
