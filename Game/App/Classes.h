// All classes of the game.
#pragma once

void CRegisterGameClasses();
