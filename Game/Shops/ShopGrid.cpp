/*
 * Shows a list of items through nine icons. Create has to run first, then LayoutIcons takes a
 * list, and Select brings the right rows into view and puts the highlight on the chosen icon.
 * LayoutIcons makes nothing visible itself, so a Select must follow it.
 */
#include "Game/Shops/ShopGrid.h"

#include <cmath>

#include "Game/Menus/Overlays.h"

static float Get(const CVWorldNodeOverlay& overlay, CVOverlayChannel channel) {
    return overlay.m_axChannels[channel].Get();
}

void CShopGrid::Create(const CShopScreenSettings& nodes) {
    auto* first = nodes.m_pxFirstIcon.As<CShopInterfaceIcon>();
    const auto* second = nodes.m_pxSecondIcon.As<CVWorldNodeOverlay>();
    if (!first || !second) return;
    m_xHighlight = nodes.m_pxHighlight;
    m_fIconHeight = first->m_fHeight;
    m_axIcons[0] = first->GetRef();
    // The distance between the first two icons gives the step for all columns; the second one
    // serves only as this measure.
    float left = Get(*first, CVOverlayX), step = Get(*second, CVOverlayX) - left;
    for (size_t i = 1; i < m_axIcons.size(); ++i) {
        auto* copy = static_cast<CShopInterfaceIcon*>(first->Clone(*first->GetSector(), first->GetParent(), true));
        copy->FadeX(left + step * float(i % Columns));
        m_axIcons[i] = copy->GetRef();
    }
}

void CShopGrid::LayoutIcons(std::vector<Item> items, bool tall) {
    constexpr float RowGap = 12;
    m_axItems = std::move(items);
    // Two rows of 1.5 times the height take as much room as three plain ones, save for one gap.
    m_iRows = tall ? Rows - 1 : Rows;
    float height = m_fIconHeight * (tall ? 1.5f : 1);
    for (size_t i = 0; i < m_axIcons.size(); ++i) {
        if (!GetIcon(i)) continue;
        float top = Get(*GetIcon(0), CVOverlayY);
        GetIcon(i)->SetHeight(height);
        GetIcon(i)->FadeY(top - (height + RowGap) * float(i / Columns));
    }
    if (GetHighlight()) GetHighlight()->m_fHeight = height;
}

void CShopGrid::Hide() {
    for (const ECNodeRef& icon : m_axIcons) CShowTree(icon.Get(), false);
    CShowTree(m_xHighlight.Get(), false);
}

void CShopGrid::Select(size_t index) {
    Hide();
    // With three rows, choosing row 2 moves the window from row 0 to 2 + 2 - 3 = 1, so that row 3
    // has its place below.
    m_xWindow.Follow(index / Columns, m_iRows);
    size_t first = m_xWindow.m_iFirstRow * Columns;
    for (size_t i = 0; i < m_iRows * Columns && first + i < m_axItems.size(); ++i) {
        const Item& item = m_axItems[first + i];
        if (!GetIcon(i)) continue;
        GetIcon(i)->Show(item.m_pxPicture, item.m_xState);
    }
    // The window never starts after the chosen row, so this difference cannot wrap.
    const CVWorldNodeOverlay* icon = index < m_axItems.size() ? GetIcon(index - first) : nullptr;
    if (!icon || !GetHighlight()) return;
    GetHighlight()->SetVisible(true);
    GetHighlight()->FadePosition(Get(*icon, CVOverlayX), Get(*icon, CVOverlayY));
}

void CShopGrid::Blink(float seconds) {
    constexpr float Period = 0.75f;
    m_fBlinkTime = std::fmod(m_fBlinkTime + seconds, Period);
    // Swings between 64 and 128, once in 0.75 seconds.
    float alpha = 96 + std::trunc(32 * std::sin(2 * qmPi * m_fBlinkTime / Period));
    if (GetHighlight()) GetHighlight()->FadeAlpha(alpha);
}
