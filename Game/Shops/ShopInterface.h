// The course of a visit to any shop: she chooses a kind of parts, then one of them, and says whether to buy it. What
// differs between clothes, pets and treats stands in their CShopStock.
#pragma once

#include <functional>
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

private:
    std::unique_ptr<CShopStock> MakeStock();

    void SetState(CShopPage page);
    void ShowPartTypes();
    void ShowItems();

    void UpdatePartTypes();
    void UpdateItemList();
    bool MoveSelection();  // false: the pad has led nowhere
    void ChoosePet();
    void OpenItem(int item);
    void UpdateBuyWear();
    void OnBuyConfirmed(bool yes);
    void ShowNotEnoughMoney();

    void Exit();
    void ShowLeaveQuestion();
    void ShowConfirmPet();
    void ReturnToHub();

    void Ask(std::u16string_view text, Name yes, std::function<void()> whenYes);
    CShopInterfaceMessage* GetMessage() const;
    void UpdateMessage();
    void OnMessageAnswer(bool yes);

    std::unique_ptr<CShopStock> m_pxStock;  // null: the shop cannot be used
    std::optional<CShopScreen> m_xScreen;
    std::optional<CMenuPad> m_xPad;

    CShopPage m_ePage = CShopPage::None;
    std::vector<int> m_aiSlots, m_aiItems;  // that can be chosen from
    size_t m_iType = 0, m_iItem = 0;        // the chosen ones
    int m_iSlot = -1;

    bool m_bMessage = false;  // is up, and has the pad
    std::function<void()> m_fnWhenYes;
};
