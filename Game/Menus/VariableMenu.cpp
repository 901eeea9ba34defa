/*
 * Runs the pages of the pause menu. A listener hears Fill and adds the items, hears what is taken,
 * and gets the answers to questions; Tell carries all of this. Wishes for another page or menu are
 * only noted, and Update acts on them. After sorting, item i stands in the list's node i, which is
 * how a taken index finds its value.
 */
#include "Game/Menus/VariableMenu.h"

#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Quessa/Kernel/Events.h"

CVariableMenu::CVariableMenu(CGameMode_PauseMenu& owner, int page, CPauseMenuListener listener, bool isBack)
    : CInGameMenu(owner, "Variable Menu"),
      m_fnListener(std::move(listener)),
      m_pxList(dynamic_cast<COverlayMenu*>(owner.FindNode("Variable Menu Menu"))),
      m_iPage(page),
      m_iNextPage(page) {
    if (m_pxList) {
        m_pxList->SetController(owner.GetPad().m_iPort);
        m_pxList->m_fnWhenTaken = [this](size_t index) { OnSelect(index); };
    }
    // Last, because the Fill event gives the listener this menu, which must be ready by then.
    FillPage(isBack);
}

CVariableMenu::~CVariableMenu() {
    bool subMenu = m_eNext == Next::Options || m_eNext == Next::Save;
    Tell(m_bCancelled ? CPauseMenuEvent::Cancel : CPauseMenuEvent::Leave, m_iLastValue, subMenu);
    // The list is a node that outlives this menu, and the callback holds this.
    if (m_pxList) m_pxList->m_fnWhenTaken = {};
    if (m_xQuestion) ShowQuestion(false);
}

void CVariableMenu::OnSelect(size_t index) {
    m_iLastValue = m_axItems[index].m_iValue;
    Tell(CPauseMenuEvent::Take, m_iLastValue);
}

void CVariableMenu::Tell(CPauseMenuEvent::Kind kind, int value, bool subMenu, bool yes) {
    CPauseMenuEvent event{*this, kind, m_iPage, value, subMenu, yes};
    if (m_fnListener) return m_fnListener(event);
    qkGenerateEvent("pausemenu", {}, event);
}

// ---- A page

void CVariableMenu::AddItem(const Item& item) {
    // Items beyond the nodes of the list are dropped, and without a list all are.
    if (m_pxList && m_axItems.size() < m_pxList->GetMembers().size()) m_axItems.push_back(item);
}

void CVariableMenu::FillPage(bool isBack) {
    m_axItems.clear();
    m_bPaused = m_bKeepsOpen = false;
    Tell(CPauseMenuEvent::Fill, m_iLastValue, isBack);
    // Stable, so equal orders stay as they were added: 5, 0, 5 becomes 0, then the first 5, then
    // the second.
    std::ranges::stable_sort(m_axItems, {}, &Item::m_iOrder);
    ShowPage();
}

void CVariableMenu::ShowPage() {
    CShowTree(m_xOwner.FindNode("Variable Menu Paused"), m_bPaused);
    if (auto* help = CFindTextOverlay(m_xOwner, "Variable Menu Help Text")) {
        help->SetStringId(m_bKeepsOpen ? "CONTEXTHELP_PAUSEMENU_INSTRUCTIONS_NODEACTIVATE"
                                       : "CONTEXTHELP_PAUSEMENU_INSTRUCTIONS");
        help->SetVisible(true);
    }
    if (!m_pxList) return;
    for (size_t i = 0; i < m_axItems.size(); ++i) {
        auto* node = dynamic_cast<CVWorldNodeStringOverlay*>(m_pxList->GetItem(i));
        if (!node) continue;
        const Item& item = m_axItems[i];
        if (item.m_xText)
            node->SetStringId(item.m_xText);
        else
            node->SetText(item.m_sText);
    }
    m_pxList->ShowItems(m_axItems.size());
    auto chosen = std::ranges::find(m_axItems, true, &Item::m_bChosen);
    if (chosen != m_axItems.end()) m_pxList->SetSelection(size_t(chosen - m_axItems.begin()));
    // The gaps between the rows. Five items at a spacing of 24 give a height of 4 * 24 + 64 = 160;
    // an empty page counts as one item, since 0 - 1 would wrap around.
    float rows = float(std::max<size_t>(m_axItems.size(), 1) - 1);
    if (auto* background = CFindOverlay(m_xOwner, "Variable Menu Background")) {
        background->FadeY(m_pxList->GetCentre());
        background->m_fHeight = rows * m_pxList->GetSpacing() + 64;
    }
}

// ---- A frame

CInGameMenu::Next CVariableMenu::Update() {
    if (m_eNext != Next::Stay) return m_eNext;
    // While a question is open, Back answers it instead of closing the menu, and a page change
    // waits.
    if (m_xQuestion) {
        UpdateQuestion();
    } else if (!m_bKeepsOpen && (IsPressed(CMenuPad::Start) || IsPressed(CMenuPad::Back))) {
        PlaySound("ge_menu_cancel.wav");
        m_bCancelled = true;
        return Next::Close;
    } else if (m_iNextPage != m_iPage) {
        // Before m_iPage changes, as Tell puts the page into the event.
        Tell(CPauseMenuEvent::Leave, m_iLastValue);
        m_iPage = m_iNextPage;
        FillPage(false);
    }
    return Next::Stay;
}

// ---- A question over the list

void CVariableMenu::Ask(Name text, int value) {
    // Without the sector nothing is asked, and no Answer follows.
    if (!m_xOwner.FindSector("Simple Option")) return;
    m_xQuestion = value;
    if (auto* node = CFindTextOverlay(m_xOwner, "Simple Option Message")) node->SetStringId(text);
    ShowQuestion(true);
}

void CVariableMenu::ShowQuestion(bool show) {
    CShowSector(m_pxSector, !show);
    CShowSector(m_xOwner.FindSector("Simple Option"), show);
    // Accept both takes an item and answers a question, so the pad is reset at each switch.
    m_xOwner.GetPad().Reset();
}

void CVariableMenu::UpdateQuestion() {
    const bool yes = IsPressed(CMenuPad::Accept);
    if (!yes && !IsPressed(CMenuPad::Back)) return;
    PlaySound(yes ? "ge_menu_ok.wav" : "ge_menu_cancel.wav");
    Tell(CPauseMenuEvent::Answer, *m_xQuestion, false, yes);
    m_xQuestion.reset();
    ShowQuestion(false);
}
