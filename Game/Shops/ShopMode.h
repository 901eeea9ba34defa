// The mode of every shop and wardrobe: what it offers, its caller has given it.
#pragma once

#include "Game/Common/ShopSettings.h"
#include "Game/Hub/EditorMode.h"

class CGameMode_Shop : public CGameMode_Editor, public CShopOwner {
public:
    explicit CGameMode_Shop(std::string_view className = "CGameMode_Shop") : CGameMode_Editor(className) {}

    void Update() override;

protected:
    bool IsContentReady() override;
};

class CGameMode_PetShop : public CGameMode_Shop {
public:
    CGameMode_PetShop() : CGameMode_Shop("CGameMode_PetShop") {}
};
class CGameMode_PetTreatShop : public CGameMode_Shop {
public:
    CGameMode_PetTreatShop() : CGameMode_Shop("CGameMode_PetTreatShop") {}
};
