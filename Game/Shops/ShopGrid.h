// The grid of a shop's screen: three columns, and a window onto rows of which more may follow.
#pragma once

#include "Game/Shops/ShopOverlays.h"
#include "Game/Shops/ShopRecords.h"

// Which rows are seen: the chosen one, and one below it that tells what comes next.
struct CShopWindow {
    size_t m_iFirstRow = 0;

    void Follow(size_t row, size_t rows) {
        if (row + 2 > m_iFirstRow + rows) m_iFirstRow = row + 2 - rows;
        m_iFirstRow = std::min(m_iFirstRow, row);
    }
};

class CShopGrid {
public:
    static constexpr size_t Columns = 3, Rows = 3;

    struct Item {
        Ref<CVTextureResource> m_pxPicture;
        std::optional<CItemState> m_xState;  // none: it bears no mark
    };

    // Before anything else. The eight other icons are copies of the first.
    void Create(const CShopScreenSettings& nodes);

    void LayoutIcons(std::vector<Item> items, bool tall);  // as soon as one is selected
    const Item& GetItem(size_t index) const { return m_axItems[index]; }
    void Hide();
    void Select(size_t index);
    void Blink(float seconds);  // the frame around the chosen one

private:
    CVWorldNodeOverlay* GetHighlight() const { return m_xHighlight.As<CVWorldNodeOverlay>(); }
    CShopInterfaceIcon* GetIcon(size_t i) const { return m_axIcons[i].As<CShopInterfaceIcon>(); }

    std::array<ECNodeRef, Columns * Rows> m_axIcons;
    ECNodeRef m_xHighlight;
    float m_fIconHeight = 0;
    std::vector<Item> m_axItems;
    CShopWindow m_xWindow;
    size_t m_iRows = Rows;
    float m_fBlinkTime = 0;
};
