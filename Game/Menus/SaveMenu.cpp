/*
 * Passes each frame to the save dialogue; however that ends, saved or not, the menu answers Back.
 */
#include "Game/Menus/SaveMenu.h"

#include "Game/Menus/PauseMenu.h"

CSaveMenu::CSaveMenu(CGameMode_PauseMenu& owner)
    : CInGameMenu(owner, "Save"),
      m_xDialogue(owner, qGameSaveOperation::Save, {"Save", "Save", "Save Option Chooser"}) {}

CInGameMenu::Next CSaveMenu::Update() {
    return m_xDialogue.Update(m_xOwner.GetPad()) == qGameSaveResult::Running ? Next::Stay : Next::Back;
}
