/*
 * Shows a list of entries through a fixed set of rows that the world provides, so that only a
 * window of the list is seen at once. The constructor takes the rows and their places, and Layout
 * derives everything on the screen from m_iSelection, so it must run after each change of it.
 * Update moves the selection or ends the menu. The outcome is left in m_fnWhenClosed, which holds
 * "nothing chosen" until an entry is accepted.
 */
#include "Game/Menus/WardrobeMenu.h"

#include <algorithm>

#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Veltra/World/Nodes/Group.h"

static CVWorldNodeStringOverlay* GetRow(const std::vector<ECNodeRef>& rows, size_t i) {
    return i < rows.size() ? rows[i].As<CVWorldNodeStringOverlay>() : nullptr;
}

CWardrobeMenu::CWardrobeMenu(CGameMode_PauseMenu& owner, std::vector<CWardrobeMenuEntry> entries, Done done)
    : CInGameMenu(owner, "Wardrobe Menu"), m_axEntries(std::move(entries)), m_fnDone(std::move(done)) {
    if (const auto* list = dynamic_cast<CVWorldNodeGroup*>(owner.FindNode("Wardrobe Menu Menu"))) {
        m_axRows = list->GetMembers();
    }
    if (!m_axRows.empty()) {
        // Read before Layout moves the rows, as all later places are worked out from these two.
        m_fTop = CGetOverlayY(GetRow(m_axRows, 0));
        m_fBottom = CGetOverlayY(GetRow(m_axRows, m_axRows.size() - 1));
    }
    m_fnWhenClosed = [done = m_fnDone] { done(std::nullopt); };
    Layout();
}

// Other lists may share the rows.
CWardrobeMenu::~CWardrobeMenu() {
    for (size_t i = 0; i < m_axRows.size(); ++i) PlaceRow(i, m_fTop - GetSpacing() * float(i));
}

// Five rows from 300 down to 100 are 50 apart. A single row has no gap, and 0 avoids the division
// by zero.
float CWardrobeMenu::GetSpacing() const {
    return m_axRows.size() > 1 ? (m_fTop - m_fBottom) / float(m_axRows.size() - 1) : 0;
}

void CWardrobeMenu::PlaceRow(size_t i, float y) const {
    if (auto* row = GetRow(m_axRows, i)) row->FadeY(y);
}

// The chosen one stays in the middle as long as there are others on both sides.
void CWardrobeMenu::Layout() {
    const size_t count = m_axEntries.size(), shown = std::min(count, m_axRows.size());
    // With 20 entries and 7 rows, selection 3 gives offset 0, selection 10 gives 7, and selection
    // 19 is held at 13, where the last row shows the last entry. The first test also keeps the
    // unsigned subtraction from wrapping.
    const size_t offset = m_iSelection <= shown / 2 ? 0 : std::min(m_iSelection - shown / 2, count - shown);
    const float spacing = GetSpacing(), centre = (m_fTop + m_fBottom) / 2;
    // Centres a short list: three rows 50 apart around 200 stand at 250, 200 and 150.
    const float top = centre + spacing * float(shown) / 2 - spacing / 2;
    auto* highlight = CFindOverlay(m_xOwner, "Wardrobe Selection Highlight");
    CShowTree(highlight, shown > 0);
    for (size_t i = 0; i < m_axRows.size(); ++i) {
        auto* row = GetRow(m_axRows, i);
        if (!row) continue;
        row->SetVisible(i < shown);
        if (i >= shown) continue;
        row->SetText(m_axEntries[offset + i].m_sText);
        PlaceRow(i, top - spacing * float(i));
        if (offset + i == m_iSelection && highlight) highlight->FadeY(CGetOverlayY(row));
    }
    if (auto* background = CFindOverlay(m_xOwner, "Wardrobe Menu Background")) {
        background->FadeY(centre);
        background->m_fHeight = spacing * float(shown) + 64;
    }
    auto* bar = CFindOverlay(m_xOwner, "Wardrobe Scroll Bar");
    CShowTree(bar, shown < count);
    // Leaving when everything fits also keeps the division by count - shown below from being one
    // by zero.
    if (!bar || shown == count) return;
    const float room = spacing * float(shown + 1), way = float(offset) / float(count - shown);
    bar->m_fHeight = room * float(shown) / float(count);
    bar->FadeY(centre + room / 2 - way * (room - bar->m_fHeight));  // of its upper end
}

CInGameMenu::Next CWardrobeMenu::Update() {
    if (IsPressed(CMenuPad::Back)) {
        PlaySound("ge_menu_cancel.wav");
        return Next::Close;
    }
    const int step = m_xOwner.GetPad().GetStepY();
    const bool hasNext = step > 0 ? m_iSelection + 1 < m_axEntries.size() : step < 0 && m_iSelection > 0;
    if (hasNext) {
        // A step of -1 wraps as size_t, and the sum wraps back to one less.
        m_iSelection += size_t(step);
        Layout();
    }
    if (!IsPressed(CMenuPad::Accept) || m_axEntries.empty()) return Next::Stay;
    PlaySound("ge_menu_ok.wav");
    // The value is copied into the function, which therefore needs neither the menu nor its
    // entries later.
    m_fnWhenClosed = [done = m_fnDone, value = m_axEntries[m_iSelection].m_iValue] { done(value); };
    return Next::Close;
}
