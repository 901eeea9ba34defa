#include "Game/Menus/InGameMenu.h"

#include "Game/Common/Sounds.h"
#include "Game/Menus/PauseMenu.h"

void CShowSector(CVSector* sector, bool show) {
    if (sector) sector->m_bActive = sector->m_bShown = show;
}

CInGameMenu::CInGameMenu(CGameMode_PauseMenu& owner, std::string_view name)
    : m_xOwner(owner), m_pxSector(owner.FindSector(name)) {
    CShowSector(m_pxSector, true);
}

CInGameMenu::~CInGameMenu() {
    CShowSector(m_pxSector, false);
}

bool CInGameMenu::IsPressed(CMenuPad::Button button) const {
    return m_xOwner.GetPad().IsPressed(button);
}

void CInGameMenu::PlaySound(Name sample) const {
    CPlaySound(&m_xOwner, sample);
}
