// Makes all classes of the game known to the engine.
#pragma once

void CRegisterGameClasses();
