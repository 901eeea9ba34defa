// What is seen of a shop: the kinds of parts, the parts of one kind, and the one that may be bought.
#pragma once

#include <optional>
#include <span>

#include "Game/Menus/ScreenButton.h"
#include "Game/Shops/ShopGrid.h"
#include "Game/Shops/ShopPictures.h"
#include "Game/Shops/ShopStock.h"

class CShopScreen {
public:
    CShopScreen(CVMode_World& world, const CShopScreenSettings& nodes, const CShopStock& stock);

    bool HasArrived() const { return m_xPictures.HaveArrived(); }  // pictures and names

    void HidePage();
    void SetHelp(Name text);
    void RefreshMoney();
    void RefreshItemsAvailable(std::span<const int> slots);  // how much of what there is she has

    void ShowPartTypes(std::span<const int> slots, size_t chosen);
    void RefreshPartTypes(std::span<const int> slots, size_t chosen);

    void ShowItems(int slot, std::span<const int> items);
    void Select(size_t item) { m_xGrid.Select(item); }
    void ShowSlotItem(int slot, int item) { ShowSlotItem(slot, item, m_xBuyHome); }  // its name and price
    void Blink(float seconds) { m_xGrid.Blink(seconds); }                            // the frame around the chosen one

    void ShowPurchase(int slot, int item);

private:
    Ref<CVTextureResource> RequestPicture(Name name) const;
    void RequestPictures();
    bool IsFree() const;
    CShopGrid::Item MakeIcon(int item) const;
    void ShowSlotItem(int slot, int item, const CScreenPoint& place);

    CVMode_World& m_xWorld;
    const CShopScreenSettings& m_xNodes;
    const CShopStock& m_xStock;
    const CPartTable& m_xTable;
    CShopPictures m_xPictures;
    Ref<CVTextureResource> m_pxNoPicture, m_pxEmpty;
    CShopGrid m_xGrid;
    size_t m_iFirstType = 0;  // that is seen in the list
    float m_fPreviewWidth = 0;
    // Where name and price stand: below the preview; without one they are where the question will be.
    CScreenPoint m_xInfoHome, m_xBuyHome;
};
