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
    enum class Stage { Entered, ToldKinds, SawItems, ToldBuying, HasClothes, None };

    void WriteState(ByteWriter& block) const;
    void RestoreState(ByteReader* block);
    void Say(int line) const;
    bool HasAny(int slot) const;  // of the line, bought
    std::optional<uint32_t> FindLowestPrice(int slot) const;

    const CShopStock& m_xStock;
    ECNodeRef m_xGirl;  // who says it
    struct Lesson {
        bool m_bPending = false, m_bDone = false;
    };
    Lesson m_xClothes;  // for the stage
    Lesson m_xBuying;   // of a later task: it ends at the question whether to buy
    Stage m_eStage = Stage::None;
    CStateStore::Kept m_xKept;
};
