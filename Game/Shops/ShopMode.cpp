#include "Game/Shops/ShopMode.h"

#include "Game/Shops/ShopInterface.h"
#include "Quessa/Kernel/Log.h"

// Without a screen nobody could leave the shop: it ends while the loading screen still covers it.
void CGameMode_Shop::Update() {
    const CShopInterface* shop = CShopInterface::Find(*this);
    if (IsWorldReady() && !(shop && shop->IsUsable())) {
        qkPrintf("\"%s\" has no shop\n", GetWorldName().c_str());
        return QueueExit();
    }
    CGameMode_Editor::Update();
}

bool CGameMode_Shop::IsContentReady() {
    const CShopInterface* shop = CShopInterface::Find(*this);
    return shop && shop->HasArrived();
}
