// What pets wear, and the animals themselves: who has none yet chooses one first.
#pragma once

#include <array>

#include "Game/Shops/PetShopCharacter.h"
#include "Game/Shops/ShopStock.h"

class CPetStock : public CShopStock {
public:
    CPetStock(const CShopSettings& settings, CPetPartManager& table, CPetShopCharacter& pet);

    bool IsChoice() const { return m_xSettings.m_bChoosesPet; }  // of an animal, which costs nothing
    std::array<std::u16string, 3> Describe() const;              // the animal that is there: its name first

    bool HasArrived() const override;
    Name GetHelp(int slot) const override {
        return IsChoice() ? Name("CONTEXTHELP_CHOOSEPET") : CShopStock::GetHelp(slot);
    }
    bool IsCounted(int slot) const override { return slot >= int(CPetShirt); }

    void TryOn(int part) override;
    void GiveBack() override;
    void Undress(int slot) override;
    std::vector<int> ListUnpaid() const override;
    void CopyOutfitToPlayer() override;
    void LeaveUnpaid() override { CopyOutfitToPlayer(); }  // what is bought goes along

    void Update() override;
    void OnBought() override { OnWorn(); }
    void OnWorn() override;

private:
    CPetPartManager& GetPets() const { return static_cast<CPetPartManager&>(m_xTable); }
    bool IsOwned(size_t slot) const;
    void Say(int line) const;

    ECNodeRef m_xPet;
    CPetOutfit m_xFirst, m_xBefore;   // that it came in with; before it tried on the last part
    const bool m_bExplains;           // the shop, while the player's task is to look round here
    std::optional<float> m_xSilence;  // seconds since then; none: nothing was said yet
};
