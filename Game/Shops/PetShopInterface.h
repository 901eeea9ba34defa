// The shop for what pets wear. Who has no pet yet chooses one first: it is there as soon as it is selected, tells about
// itself, and nobody leaves without one.
#pragma once

#include "Game/Shops/PetStock.h"
#include "Game/Shops/ShopInterface.h"

class CPetShopInterface : public CShopInterface {
public:
    void Resolve() override;

private:
    std::unique_ptr<CShopStock> MakeStock(const CShopSettings& settings) override;
    int GetPort() const override { return 0; }
    CShopPage GetFirstPage() const override { return IsChoice() ? CShopPage::Items : CShopPage::Types; }

    void UpdateItemList() override;
    void ChoosePet();
    void ShowSlotItem() override;

    void ShowConfirmPet();
    void OnMessageAnswer(bool yes) override;
    void OnConfirmPetAnswer(bool yes);

    CPetStock& GetStock() const { return static_cast<CPetStock&>(*m_pxStock); }
    bool IsChoice() const { return GetStock().IsChoice(); }
};
