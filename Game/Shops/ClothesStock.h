// Clothes in shops and wardrobes, and the girl who tries them on.
#pragma once

#include "Game/Shops/ShopCharacter.h"
#include "Game/Shops/ShopStock.h"
#include "Game/Shops/ShopTutorial.h"

class CClothesStock : public CShopStock {
public:
    CClothesStock(CVWorldNode& shop, const CShopSettings& settings, CCharacterPartManager& table, CCharacter& girl);

    bool HasArrived() const override;
    bool IsTall(int slot) const override { return slot == CWearLegs; }
    Name GetHelp(int slot) const override {
        return slot == CWearHair ? Name("CONTEXTHELP_SHOPLISTHAIR") : CShopStock::GetHelp(slot);
    }
    bool IsBought(int part) const override;

    void TryOn(int part) override;
    void GiveBack() override;
    void Undress(int slot) override;
    std::vector<int> ListUnpaid() const override;
    void CopyOutfitToPlayer() override;

    void OnPage(CShopPage page) override { m_xTutorial.OnPage(page); }
    void OnBought() override { m_xTutorial.OnBought(); }
    bool MustStay() const override { return m_xTutorial.MustStay(); }
    void HoldBack() override { m_xTutorial.HoldBack(); }

private:
    struct Look {
        CCharacterOutfit m_xOutfit;
        int m_iSkates = CNoPart;  // tried on: seen in place of her shoes, which the outfit keeps
        bool m_bHair = false;     // tried on last: seen without her hat, which the outfit keeps
    };

    bool IsThere(int part) const override { return m_xTable.CanBeWorn(part); }
    bool CanUndress(int slot) const override { return slot != CWearSkates && CShopStock::CanUndress(slot); }
    CCharacterPartManager& GetClothes() const { return static_cast<CCharacterPartManager&>(m_xTable); }
    void MakeRoom(size_t slot);
    void Show();

    ECNodeRef m_xGirl;
    CCharacterOutfit m_xFirst;  // that she came in with
    Look m_xLook, m_xBefore;
    std::shared_ptr<CPartTable::Models> m_pxModels;
    CShopTutorial m_xTutorial;
};
