// The four shirts that players design. Each is there in three cuts, one of which it has.
#pragma once

#include "Game/Characters/CharacterPart.h"

class CPosterGenerator;

// Who wears another cut of it gets the new one. False: there is no such shirt.
bool CMakeShirt(CPosterGenerator& design, int shirt);
void CWearShirt(int shirt, int style);  // the played girl
