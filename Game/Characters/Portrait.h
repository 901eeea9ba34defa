// The played girl's face as loading screens show it: with the hair, the make-up and all else that she has on.
#pragma once

class CCharacter;

// Each frame: draws it when the next loading screen has none yet, and she is the one whom it will show.
void CTakePortrait(CCharacter& girl);
