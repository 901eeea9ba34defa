#include "Game/Menus/ResultsMenu.h"

#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"

CResultsMenu::CResultsMenu(CGameMode_PauseMenu& owner, const CTaskResult& result, std::function<void()> whenRead)
    : CInGameMenu(owner, "Results"), m_fnWhenRead(std::move(whenRead)) {
    Name jingle = result.m_xVerdict ? "jingle_lost.wav" : result.m_bInMagazine ? "jingle_outfit.wav" : "jingle_won.wav";
    m_xMusic.Push(jingle, 0, true);
    CShowTree(owner.FindNode("Results Heading"), result.m_bInMagazine);
    CShowTree(owner.FindNode("Results Check Magazine"), result.m_bInMagazine);
    CShowTree(owner.FindNode("Results Confetti"), !result.m_xVerdict);
    if (auto* title = CFindTextOverlay(owner, "Results Title Text"))
        title->SetText(CFindText(result.m_xVerdict ? result.m_xVerdict : "RESULTS_TITLE"));
    if (auto* name = CFindTextOverlay(owner, "Results Task Name")) name->SetText(result.m_sTitle);
    if (auto* score = CFindTextOverlay(owner, "Results Total Score")) score->SetInteger(result.m_iPoints);
    if (auto* note = CFindTextOverlay(owner, "Results Note")) note->SetText(result.m_sNote);
    if (auto* record = CFindTextOverlay(owner, "Results Record")) record->SetText(result.m_sRecord);
}

CInGameMenu::Next CResultsMenu::Update() {
    if (!IsPressed(CMenuPad::Accept) && !IsPressed(CMenuPad::Back)) return Next::Stay;
    PlaySound("ge_menu_ok.wav");
    if (m_fnWhenRead) m_fnWhenRead();
    return Next::Close;
}
