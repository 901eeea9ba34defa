// Saves the running game, from the pause menu or at a place for it.
#pragma once

#include "Game/Menus/InGameMenu.h"
#include "Game/Menus/SaveDialogue.h"

class CSaveMenu : public CInGameMenu {
public:
    explicit CSaveMenu(CGameMode_PauseMenu& owner);
    Next Update() override;

private:
    CSaveDialogue m_xDialogue;
};
