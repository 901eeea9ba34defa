// Clothes in shops and wardrobes, and the girl who tries them on.
#pragma once

#include "Game/Characters/CharacterPart.h"
#include "Game/Shops/ShopCharacter.h"
#include "Game/Shops/ShopStock.h"
#include "Game/Shops/ShopTutorial.h"

class CClothesStock : public CShopStock {
public:
    CClothesStock(CVWorldNode& shop, const CShopSettings& settings, CCharacterPartManager& table, CCharacter& girl);

    bool HasArrived() const override;
    bool IsThere(int part) const override { return m_xTable.CanBeWorn(part); }
    bool IsTall(int slot) const override { return slot == CWearLegs; }
    bool IsLong(int slot) const override;
    CPartLook GetLook(const CPart& part) const override;
    int GetWantedSlot() const override;
    Name GetHelp(int part) const override {
        const bool isHair = m_xTable.FindPart(part)->m_iSlot == CWearHair;
        return isHair ? Name("CONTEXTHELP_SHOPLISTHAIR") : CShopStock::GetHelp(part);
    }
    bool IsBought(int part) const override;
    bool IsWorn(int part) const override;
    const CPictures::Shirt* FindShirt(int part) const override {
        return CFindShirt(GetClothes().GetShirtDesigner(part));
    }

    void TryOn(int part) override;
    void GiveBack() override;
    void TakeOff(int slot) override;
    std::vector<int> ListUnpaid() const override;
    void TakeHome() override;

    void OnPage(CShopPage page) override;
    void OnBought(int part) override;
    void OnWorn(int part) override;
    bool IsShownOff() const override;
    bool MustStay() const override { return m_xTutorial.MustStay(); }
    void HoldBack() override { m_xTutorial.HoldBack(); }

private:
    struct Look {
        COutfit m_xOutfit;
        int m_iSkates = CNoPart;  // tried on: seen in place of her shoes, which the outfit keeps
    };

    CCharacterPartManager& GetClothes() const { return static_cast<CCharacterPartManager&>(m_xTable); }
    void ListParts();
    bool IsHers(int part) const;
    bool Hides(int part, size_t slot) const;
    void MakeRoom(size_t slot);
    void PutBack(size_t slot);
    std::optional<size_t> FindCover(size_t slot) const;
    void PutCoverAway();
    int FindPlain(size_t slot) const;
    void Show(const Look& look);
    CShopCharacter* GetGirl() const { return m_xGirl.As<CShopCharacter>(); }

    ECNodeRef m_xGirl;
    COutfit m_xFirst;  // that she came in with
    COutfit m_xHers;   // the last one that was all hers
    Look m_xLook, m_xBefore;
    std::optional<size_t> m_xCover;  // what is worn there would hide what she tries on
    std::shared_ptr<CPartTable::Models> m_pxModels;
    CShopTutorial m_xTutorial;
};
