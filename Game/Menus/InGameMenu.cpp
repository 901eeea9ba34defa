/*
 * Shows a menu's sector when the menu is built and hides it when the menu is destroyed.
 */
#include "Game/Menus/InGameMenu.h"

#include "Game/Common/Sounds.h"
#include "Game/Menus/PauseMenu.h"
#include "Quessa/Kernel/Log.h"

void CShowSector(CVSector* sector, bool show) {
    if (sector) sector->m_bActive = sector->m_bShown = show;
}

CInGameMenu::CInGameMenu(CGameMode_PauseMenu& owner, std::string_view name)
    : m_xOwner(owner), m_pxSector(owner.FindSector(name)) {
    // A string view need not end in a zero, so its length is passed along with it.
    qkPrintf("Screen: %.*s\n", int(name.size()), name.data());
    CShowSector(m_pxSector, true);
}

CInGameMenu::~CInGameMenu() {
    CShowSector(m_pxSector, false);
}

bool CInGameMenu::IsPressed(CMenuPad::Button button) const {
    return m_xOwner.GetPad().IsPressed(button);
}

void CInGameMenu::PlaySound(Name sample) const {
    CPlaySoundEffect(&m_xOwner, sample);
}
