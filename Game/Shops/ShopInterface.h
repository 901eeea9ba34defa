// The course of a visit to a shop: she chooses a kind of parts, then one of them, and says whether to buy it. What
// there is, and who tries it on, stands in its CShopStock. This is the shop for clothes; those for pets derive from it.
#pragma once

#include <memory>
#include <optional>

#include "Game/Menus/MenuPad.h"
#include "Game/Shops/ShopScreen.h"
#include "Veltra/World/Nodes/Group.h"

class CShopInterface : public CVWorldNodeGroup {
public:
    CShopInterface() { m_bWantsUpdate = true; }

    static CShopInterface* Find(CVMode_World& world);  // null: it has none

    void Resolve() override;
    void Unresolve() override;
    void Update() override;

    bool IsUsable() const { return m_pxStock != nullptr; }
    bool HasArrived() const;                 // clothes, pictures and names: the shop may be shown
    int GetSlot() const { return m_iSlot; }  // whose parts are chosen from, or were last; -1: none

protected:
    virtual std::unique_ptr<CShopStock> MakeStock(const CShopSettings& settings);  // null: it has none
    virtual int GetPort() const { return CPlayers::GetCurrent(); }                 // of the pad that it listens to
    virtual CShopPage GetFirstPage() const { return CShopPage::Types; }

    virtual void UpdateItemList();
    bool MoveSelection();  // false: the pad has led nowhere
    void RefreshItemList();
    virtual void ShowSlotItem();  // tells about the selected one
    virtual void UpdateBuyWear();
    void UpdateBuy();  // hears whether she buys it

    void Ask(std::u16string_view text, Name yes);
    virtual void OnMessageAnswer(bool yes);
    void HideMessage();
    void ReturnToHub();

    std::unique_ptr<CShopStock> m_pxStock;  // null: the shop cannot be used
    std::optional<CShopScreen> m_xScreen;
    std::optional<CMenuPad> m_xPad;

    std::vector<int> m_aiItems;  // that can be chosen from
    size_t m_iItem = 0;          // the chosen one
    int m_iSlot = -1;

private:
    void SetState(CShopPage page);
    void ShowPartTypes();
    void ShowItems();
    void UpdatePartTypes();
    void OpenItem(int item);
    void OnBuyConfirmed(bool yes);
    void ShowNotEnoughMoney();

    void Exit();
    void ShowLeaveQuestion();
    CShopInterfaceMessage* GetMessage() const;
    void UpdateMessage();

    CShopPage m_ePage = CShopPage::None;
    std::vector<int> m_aiSlots;  // the kinds of parts
    size_t m_iType = 0;          // the chosen one
    bool m_bMessage = false;     // is up, and has the pad
};
