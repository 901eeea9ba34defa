/*
 * Builds a stock of treats from the pets' part table alone, and treats the page for buying and
 * wearing as plain buying, where Back makes nothing but a sound.
 */
#include "Game/Shops/PetTreatShopInterface.h"

#include "Game/Common/Sounds.h"
#include "Game/Progress/PetWorld.h"
#include "Game/Shops/TreatStock.h"

std::unique_ptr<CShopStock> CPetTreatShopInterface::MakeStock(const CShopSettings&) {
    auto* pets = CPetPartManager::Find();
    return pets ? std::make_unique<CTreatStock>(*pets) : nullptr;
}

// Only "no" leads back.
void CPetTreatShopInterface::UpdateBuyWear() {
    if (!m_xPad->IsPressed(CMenuPad::Back)) return UpdateBuy();
    CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
}
