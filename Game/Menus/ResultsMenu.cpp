#include "Game/Menus/ResultsMenu.h"

#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"

CResultsMenu::CResultsMenu(CGameMode_PauseMenu& owner, const CTaskResult& result, std::function<void()> whenRead)
    : CInGameMenu(owner, "Results"), m_fnWhenRead(std::move(whenRead)) {
    CShowTree(owner.FindNode("Results Heading"), result.m_bInMagazine);
    CShowTree(owner.FindNode("Results Check Magazine"), result.m_bInMagazine);
    if (auto* name = CFindTextOverlay(owner, "Results Task Name")) name->SetText(result.m_sTitle);
    if (auto* score = CFindTextOverlay(owner, "Results Total Score")) score->SetInteger(result.m_iPoints);
}

CInGameMenu::Next CResultsMenu::Update() {
    if (!IsPressed(CMenuPad::Accept)) return Next::Stay;
    PlaySound("ge_menu_ok.wav");
    if (m_fnWhenRead) m_fnWhenRead();
    return Next::Close;
}
