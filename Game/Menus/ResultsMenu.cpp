/*
 * Shows what a task was worth and waits for Accept. The constructor fills the nodes once; Update
 * only looks at the button, and at the press hands the paid sum to the listener and closes.
 */
#include "Game/Menus/ResultsMenu.h"

#include <algorithm>

#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Veltra/World/Nodes/Group.h"

CResultsMenu::CResultsMenu(CGameMode_PauseMenu& owner, int task, bool isInMagazine,
                           std::function<void(int money)> whenRead)
    : CInGameMenu(owner, "Results"), m_fnWhenRead(std::move(whenRead)) {
    CShowTree(owner.FindNode("Results Heading"), isInMagazine);
    CShowTree(owner.FindNode("Results Check Magazine"), isInMagazine);
    FillResults(task);
}

// Only the total is seen. Where there are rows for the lines, it counts as many lines as there are rows.
void CResultsMenu::FillResults(int task) {
    for (const char* name : {"Results String Group", "Results Score Group"}) {
        const auto* rows = dynamic_cast<const CVWorldNodeGroup*>(m_xOwner.FindNode(name));
        if (!rows) continue;
        for (const ECNodeRef& row : rows->GetMembers()) CShowTree(row.Get(), false);
        // Set before the evaluation is asked for, and the smaller group decides: 8 and 6 rows
        // leave at most 6 lines. A negative capacity counts as 0, since as size_t it would be
        // huge.
        m_xEvaluation.m_iCapacity = std::min(m_xEvaluation.m_iCapacity, size_t(std::max(rows->GetCapacity(), 0)));
    }
    if (!CTasks::Find()) return;
    CTasks::Get().GetEvaluation(m_xEvaluation, task);
    if (auto* name = CFindTextOverlay(m_xOwner, "Results Task Name")) name->SetText(CTasks::Get().GetTaskTitle(task));
    if (auto* score = CFindTextOverlay(m_xOwner, "Results Total Score")) score->SetInteger(m_xEvaluation.m_iShown);
}

CInGameMenu::Next CResultsMenu::Update() {
    if (!IsPressed(CMenuPad::Accept)) return Next::Stay;
    PlaySound("ge_menu_ok.wav");
    // The menu is still open here, so the listener can't open another one yet.
    if (m_fnWhenRead) m_fnWhenRead(m_xEvaluation.m_iPaid);
    return Next::Close;
}
