// While the player's first task wants clothes of the stage's line, somebody explains the shop, and holds her back when
// she wants to leave without them. That doesn't hold when they cannot be had here.
#pragma once

#include "Game/Save/StateStore.h"
#include "Game/Shops/ShopStock.h"

class CShopTutorial {
public:
    CShopTutorial(CVWorldNode& shop, const CShopStock& stock, const ECNodeRef& girl);

    void OnPage(CShopPage page);
    void OnBought();
    bool MustStay() const;
    void HoldBack();

private:
    bool IsRunning() const;
    void Say(int line) const;
    bool HasAny(int slot) const;  // of the line, bought
    std::optional<uint32_t> FindLowestPrice(int slot) const;

    const CShopStock& m_xStock;
    ECNodeRef m_xGirl;  // who says it
    bool m_bDone = false;
    bool m_bSecondDone = false;  // a later task has led her to the question whether to buy
    bool m_bToldKinds = false, m_bToldBuying = false;
    CStateStore::Kept m_xKept;
};
