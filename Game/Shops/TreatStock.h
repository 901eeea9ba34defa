// Packs of treats for the pet: there are always more of them.
#pragma once

#include "Game/Shops/ShopStock.h"

class CTreatStock : public CShopStock {
public:
    explicit CTreatStock(CPartTable& table);

    Name GetHelp(int) const override { return "CONTEXTHELP_SHOPBUYITEM"; }
    bool IsBought(int) const override { return false; }
    void Update() override;

private:
    bool CanUndress(int) const override { return false; }
    bool Buy(int part) override;
};
