// The shop for packs of treats: a single row, and no kinds to choose from.
#pragma once

#include "Game/Shops/ShopInterface.h"

class CPetTreatShopInterface : public CShopInterface {
    std::unique_ptr<CShopStock> MakeStock(const CShopSettings& settings) override;
    int GetPort() const override { return 0; }
    CShopPage GetFirstPage() const override { return CShopPage::Items; }
    void UpdateBuyWear() override;
};
