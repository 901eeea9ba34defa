// The screen of every shop: kinds of parts, the parts of one kind, and the question whether to buy one. What differs
// between clothes, pets and treats stands in their CShopStock.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "Game/Common/Tasks.h"
#include "Game/Menus/MenuPad.h"
#include "Game/Menus/ScreenButton.h"
#include "Game/Shops/ShopGrid.h"
#include "Game/Shops/ShopPictures.h"
#include "Game/Shops/ShopStock.h"
#include "Veltra/World/Nodes/Group.h"

class CShopInterface : public CVWorldNodeGroup {
public:
    CShopInterface() { m_bWantsUpdate = true; }

    static CShopInterface* Find(CVMode_World& world);  // null: it has none

    void Join() override;
    void Leave() override;
    void Update() override;

    bool IsUsable() const { return m_pxStock != nullptr; }
    bool HasArrived() const;                 // clothes, pictures and names: the shop may be shown
    int GetSlot() const { return m_iSlot; }  // whose parts are chosen from, or were last; -1: none

private:
    struct Shelf {
        int m_iSlot;
        std::vector<int> m_aiParts;
    };
    static constexpr int TakeOff = -1;  // stands among the items for wearing nothing there

    const CShopScreenSettings& GetNodes() const { return *GetEntityClass<CShopScreenSettings>(); }
    const CShopSettings& GetSettings() const { return m_pxStock->GetSettings(); }
    std::unique_ptr<CShopStock> MakeStock();
    bool IsFree() const { return GetSettings().m_bWardrobe || GetSettings().m_bFree; }
    std::optional<uint32_t> GetShownPrice(int part) const;  // none: it need not be bought
    void FillShelves();
    void RequestPictures();

    void SetState(CShopPage page);
    void HidePage();
    void ShowTypes();
    void RefreshPartTypes(size_t index);
    bool IsLocked(int id) const;
    Name FindHelp() const;  // for the grid
    void ShowItems();
    void ShowPurchase();
    void RefreshItemList(size_t index);
    void ShowInfo(std::u16string_view name, std::optional<uint32_t> price = {});
    void ShowSlotItem();  // the chosen one's name and price
    void SetHelp(Name text);
    void RefreshMoney();
    void RefreshItemsAvailable();

    void UpdatePartTypes();
    size_t FindNextItem() const;
    void UpdateItemList();
    void ShowConfirmPet();
    void UpdateBuyWear();
    void OnBuyConfirmed(bool yes);
    void ShowNotEnoughMoney();
    void Exit();
    void ShowLeaveQuestion();
    void Go();

    void Tell(std::u16string_view text);
    void Ask(std::u16string_view text, Name yes, std::function<void()> whenYes);
    void UpdateMessage();

    std::unique_ptr<CShopStock> m_pxStock;  // null: the shop cannot be used
    std::optional<CShopPictures> m_xPictures;
    std::optional<CMenuPad> m_xPad;
    Ref<CVTextureResource> m_pxNoPicture, m_pxEmpty;

    CShopPage m_ePage = CShopPage::None;
    std::vector<Shelf> m_axShelves;
    int m_iSlot = -1;
    size_t m_iShelf = 0;      // the chosen one
    size_t m_iFirstType = 0;  // that is seen in the list
    std::vector<int> m_aiItems;
    size_t m_iItem = 0;
    CShopGrid m_xGrid;
    float m_fPreviewWidth = 0;
    CScreenPoint m_xInfoHome;

    bool m_bMessage = false, m_bQuestion = false;  // is up, and has the pad
    std::function<void()> m_fnWhenYes;
};
