// What editors ask before they do something.
#pragma once

#include "Game/Menus/PauseMenu.h"

// Where no menus are the answer is yes.
inline void CAskInEditor(Name text, std::function<void(bool yes)> whenAnswered) {
    if (!CGameMode_PauseMenu::Find()) return whenAnswered(true);
    CGameMode_PauseMenu::Get().AskYesNo(text, std::move(whenAnswered));
}
