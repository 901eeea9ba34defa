// What is spoken, as people write it: each line by the key of its text. Its number stands only with its voice, in
// Disc/Parts/common/voices.
//   PlayVoice: {line: SONGS_NO}
//   {conversation: 13, other: Bastian, says: [girl SONGS_1, SONGS_2, girl SONGS_3, SONGS_4]}
// In a conversation "girl" tells that she speaks. Behind a line may stand what she or he does meanwhile:
// girl SUMMER_ROUND seg_clothescustom3. Else the line's sound tells whether somebody asks, is glad or sighs. Unless it
// names their places, both stand where {use: hub/talk_place} puts them.
#pragma once

#include "Tools/Worlds/SourceTree.h"

// Puts the numbers of lines in place of their keys, and what the record wants in place of all "says" in the tree:
// whoever speaks also moves.
void MakeTalks(SourceTree& tree);
