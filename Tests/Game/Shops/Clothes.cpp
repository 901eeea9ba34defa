/*
 * Lets the played girl try on, buy and give back clothes in a shop built from a small table of
 * parts. Enter dresses the shop girl as the played one and returns a stock; TryOn and GiveBack
 * change only the shop girl, and CopyOutfitToPlayer carries the result over to the progress. The
 * tests look at the resolved outfit, since one part can bring, hide or push out another. Prices,
 * tasks that keep her in the shop and the scrolling of the shop window are covered too.
 */
#include "Game/Progress/Progress.h"
#include "Game/Shops/ClothesStock.h"
#include "Game/Shops/ShopGrid.h"
#include "Tests/Game/Characters/GirlTest.h"
#include "Tests/Game/TaskBook.h"

namespace {

// A hat 10, an open jacket 100, a coat 103, beads 80 and a scarf 81, tops 222 and 226 (of the stage), a dress 230 with
// its skirt 430, trousers 391 and 406 (of the stage), shoes 404 and 410, skates 1100.
constexpr const char* Parts = R"(      - {keyword: prop, name: Any}
      - {keyword: prop, name: Shop Girl, entityClass: {Shop Character: {girl: 1}}}
      - keyword: datatable
        name: Parts
        entityClass: Character Part Manager
        rows:
          - {Character Part DT Header: {part: 600, node: Any, slot: 2, forOneGirl: yes, girl: 0, listed: no}}
          - {Character Part DT Header: {part: 10, node: Any, slot: 0, listed: no}}
          - {Character Part DT Header: {part: 100, node: Any, slot: 6, listed: no}}
          - {Character Part DT Header: {part: 103, node: Any, slot: 6, changesOthers: yes, listed: no}}
          - {Character Part DT Header: {part: 80, node: Any, slot: 5, listed: no}}
          - {Character Part DT Header: {part: 81, node: Any, slot: 5, changesOthers: yes, listed: no}}
          - {Character Part DT Header: {part: 512, node: Any, slot: 1, price: 0}}
          - {Character Part DT Header: {part: 222, node: Any, slot: 7, clothingLines: [0]}}
          - {Character Part DT Header: {part: 226, node: Any, slot: 7, clothingLines: [7], state: 1, price: 95}}
          - {Character Part DT Header: {part: 227, node: Any, slot: 7, clothingLines: [7], state: 1, price: 95}}
          - {Character Part DT Header: {part: 230, node: Any, slot: 7, clothingLines: [0], bringsPart: yes, broughtPart: 430}}
          - {Character Part DT Header: {part: 231, slot: 7, clothingLines: [0]}}
          - {Character Part DT Header: {part: 430, node: Any, slot: 10, listed: no}}
          - {Character Part DT Header: {part: 391, node: Any, slot: 10, clothingLines: [0]}}
          - {Character Part DT Header: {part: 406, node: Any, slot: 10, clothingLines: [7], state: 1, price: 65}}
          - {Character Part DT Header: {part: 404, node: Any, slot: 11, clothingLines: [0]}}
          - {Character Part DT Header: {part: 410, node: Any, slot: 11, clothingLines: [1], state: 1, price: 300}}
          - {Character Part DT Header: {part: 1100, node: Any, slot: 12, clothingLines: [1], state: 1, price: 999}}
)";

struct Shopping : GirlTest {
    Shopping() { CRegisterShopsClasses({}); }

    // Needs a played girl and a world loaded by Begin, because it looks up the node "Parts" there.
    // Each call makes a new stock that begins with what the girl wears at that time.
    std::unique_ptr<CClothesStock> Enter(const CShopSettings& settings = {}) {
        CCharacter* girl = CChoosePlayedGirl(*m_pxWorld, CECShopCharacter::Info);
        return std::make_unique<CClothesStock>(*m_pxWorld->FindNode("Parts"), settings, CCharacterPartManager::Get(),
                                               *girl);
    }
    const CShopCharacter& GetShopGirl() { return *dynamic_cast<CShopCharacter*>(m_pxWorld->FindNode("Shop Girl")); }
    // Gives what can be seen in a slot, not what is stored there: with dress 230 on, the slot of
    // the legs shows its skirt 430.
    int GetSeen(size_t slot) { return CCharacterPartManager::Get().ResolveOutfit(GetShopGirl().GetOutfit())[slot]; }

    CStateStore m_xStore;
    CProgress m_xProgress;
};

}  // namespace

TEST_F(Shopping, ShowsWhatIsTriedOn) {
    // The table makes the shop girl girl 1, so finding Mirel afterwards proves that Enter has
    // changed her.
    m_xProgress.m_ePlayed = CGirl::Mirel;
    Begin(Parts);
    auto shop = Enter();
    EXPECT_EQ(GetShopGirl().GetCharacterIndex(), CGirl::Mirel) << "whoever came in";
    shop->TryOn(230);
    EXPECT_EQ(GetSeen(CWearLegs), 430);
    // Trousers and the dress both claim the legs, so the dress goes. GiveBack undoes this last
    // step alone and brings it back.
    shop->TryOn(391);
    EXPECT_EQ(GetSeen(CWearLegs), 391) << "the dress has made room";
    shop->GiveBack();
    EXPECT_EQ(GetSeen(CWearTorso), 230) << "and came back";
    shop->TryOn(406);
    // Without the dress the torso falls back on 222, the top she came in.
    EXPECT_EQ(GetSeen(CWearTorso), 222);
    EXPECT_FALSE(shop->AreWornItemsBought());
    CCharacterPartManager::Get().BuyPart(406);
    EXPECT_TRUE(shop->AreWornItemsBought());

    shop->TryOn(1100);
    // Skates have a slot of their own but are seen on the feet, where they cover the shoes.
    EXPECT_EQ(GetSeen(CWearFeet), 1100);
    EXPECT_FALSE(shop->AreWornItemsBought());
    CCharacterPartManager::Get().BuyPart(1100);
    // The hair 512 hides hat 10 in the shop, but the hat isn't lost: copying the outfit puts it
    // back on her.
    shop->TryOn(10);
    shop->TryOn(512);
    shop->CopyOutfitToPlayer();
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Mirel, CWearHat), 10) << "which is only off while she tries hair";
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Mirel, CWearFeet), 404) << "skates don't become her shoes";
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Mirel, CWearSkates), CNoPart);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Mirel, CWearTorso), 222);

    // Saved, a new game, loaded.
    m_xStore.Collect();
    CStateRecords saved = m_xStore.GetRecords();
    // No records at all amount to a new game, so she wears the trousers 391 again until the saved
    // records return.
    m_xStore.SetRecords({});
    EXPECT_EQ(CCharacterPartManager::Get().GetOutfit(CGirl::Mirel).m_aiParts[CWearLegs], 391);
    m_xStore.SetRecords(saved);
    EXPECT_EQ(CCharacterPartManager::Get().GetOutfit(CGirl::Mirel).m_aiParts[CWearLegs], 406);
    EXPECT_EQ(CCharacterPartManager::Get().GetPartState(406), CItemState::Bought);
}

TEST_F(Shopping, TakesOffWhatWouldHideIt) {
    m_xProgress.m_ePlayed = CGirl::Mirel;
    Begin(Parts);
    // Each case names the slot to watch, what she puts on first, what she tries on over it, and
    // what is then left in the slot. Coat 103 changes others and gives way to top 226 and beads
    // 80, but not to scarf 81, which changes others itself. The open jacket 100 can stay over the
    // same top. New hair takes off a hat, while a top doesn't.
    struct {
        size_t m_iSlot;
        int m_iWorn, m_iTriedOn, m_iLeft;
    } cases[] = {{CWearJacket, 103, 226, CNoPart}, {CWearJacket, 103, 80, CNoPart}, {CWearJacket, 103, 81, 103},
                 {CWearJacket, 103, 391, 103},     {CWearJacket, 100, 226, 100},    {CWearHat, 10, 512, CNoPart},
                 {CWearHat, 10, 226, 10}};
    for (auto [slot, worn, part, left] : cases) {
        auto shop = Enter();
        shop->TryOn(worn);
        shop->TryOn(part);
        EXPECT_EQ(GetSeen(slot), left) << worn << " with " << part;
        shop->GiveBack();
        EXPECT_EQ(GetSeen(slot), worn) << "and she wears it again";
    }
}

TEST_F(Shopping, OffersWhatFits) {
    m_xProgress.m_ePlayed = CGirl::Mirel;
    Begin(Parts);
    struct {
        CShopSettings m_xSettings;
        std::vector<int> m_aiParts;
    } cases[] = {{{}, {512, 222, 226, 227, 230, 391, 406, 404, 410, 1100}},
                 {{.m_iWearSlots = 1u << (31 - CWearLegs)}, {391, 406}},
                 {{.m_iClothingLines = 1u << 24}, {512, 226, 227, 222, 406, 391, 404}},  // behind them what she wears
                 {{.m_iClothingLines = 1u << 24, .m_bWardrobe = true}, {512, 222, 391, 404}}};
    for (const auto& c : cases) EXPECT_EQ(Enter(c.m_xSettings)->GetParts(), c.m_aiParts);

    // Fractions are dropped, so half of 999 is 499, and a negative factor gives 0 rather than
    // wrapping round in the unsigned price.
    struct {
        float m_fFactor;
        uint32_t m_iPrice;
    } prices[] = {{1, 999}, {0.5f, 499}, {0, 0}, {-1, 0}};
    for (auto [factor, price] : prices) EXPECT_EQ(Enter({.m_fPriceFactor = factor})->GetPrice(1100), price);
}

// While the first task wants a top and trousers for the stage she stays, but only where she can have them.
TEST_F(Shopping, CanAlwaysBeLeft) {
    TaskBook tasks;
    tasks.m_axActive = {103};
    m_xProgress.m_ePlayed = CGirl::Mirel;
    Begin(Parts);
    EXPECT_FALSE(Enter()->MustStay()) << "without money";
    // Top 226 for 95 and trousers 406 for 65 make exactly 160, the least with which she can be
    // asked to stay.
    m_xProgress.AddMoney(160);
    EXPECT_FALSE(Enter({.m_bWardrobe = true})->MustStay());
    EXPECT_FALSE(Enter({.m_iWearSlots = 1u << (31 - CWearHair)})->MustStay());
    auto shop = Enter();
    EXPECT_TRUE(shop->MustStay());
    for (int part : {226, 406}) {
        // Checked before each purchase: with the top alone she still has to stay for the trousers.
        EXPECT_TRUE(shop->MustStay());
        CCharacterPartManager::Get().BuyPart(part);
        shop->OnBought();
    }
    EXPECT_FALSE(shop->MustStay());
}

// Somebody has lent her a jacket for the stage: it costs nothing, and she may go in it.
TEST_F(Shopping, SellsNobodyWhatSheCameIn) {
    m_xProgress.m_ePlayed = CGirl::Mirel;
    Begin(Parts);
    // She wears 226 before she enters, and that makes it count as bought in this stock, even after
    // she has taken it off and put it on again.
    m_xProgress.SetOutfitPart(CGirl::Mirel, CWearTorso, 226);
    auto shop = Enter({.m_bWardrobe = true});
    EXPECT_TRUE(shop->AreWornItemsBought());
    EXPECT_TRUE(shop->IsBought(226));
    shop->TryOn(222);
    shop->TryOn(226);
    EXPECT_TRUE(shop->AreWornItemsBought());
    EXPECT_FALSE(Enter()->IsBought(406));
}

// It stays on her in the shop, and she goes as she came in.
TEST_F(Shopping, TakesNothingHomeUnpaid) {
    m_xProgress.m_ePlayed = CGirl::Mirel;
    Begin(Parts);
    auto shop = Enter();
    for (int part : {226, 406, 410, 1100}) shop->TryOn(part);
    // The order is that of the slots: torso, legs, feet, skates.
    EXPECT_EQ(shop->ListUnpaid(), (std::vector{226, 406, 410, 1100}));
    shop->GiveBack();
    EXPECT_EQ(GetSeen(CWearFeet), 410) << "only what she tried on last";
    EXPECT_EQ(shop->ListUnpaid(), (std::vector{226, 406, 410}));
    // The price is 95. Without money the sale is refused, and with exactly 95 it goes through and
    // leaves 0.
    EXPECT_EQ(shop->Sell(226), CSale::TooDear);
    m_xProgress.AddMoney(95);
    EXPECT_EQ(shop->Sell(226), CSale::Done);
    EXPECT_EQ(m_xProgress.GetMoney(), 0);
    EXPECT_EQ(shop->ListUnpaid(), (std::vector{406, 410}));
    shop->LeaveUnpaid();
    // Although 226 is paid for, neither Sell nor LeaveUnpaid puts it on the player, who keeps the
    // 222 she came in.
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Mirel, CWearTorso), 222);
}

TEST(ShopWindow, ShowsWhatComesNext) {
    CShopWindow window;
    // Each case gives the chosen row, the number of rows that fit, and the first row shown. Going
    // down, the row after the chosen one must be in view: row 2 with three rows needs row 3, so
    // the first is 1. Going up, the window moves only when the chosen row would leave it, so row 2
    // then keeps 2 as the first. The cases share one window and depend on their order.
    struct {
        size_t m_iRow, m_iRows, m_iFirst;
    } cases[] = {{1, 3, 0}, {2, 3, 1}, {3, 3, 2}, {2, 3, 2}, {1, 3, 1}, {0, 3, 0}, {1, 2, 1}, {0, 2, 0}};
    for (auto [row, rows, first] : cases) {
        window.Follow(row, rows);
        EXPECT_EQ(window.m_iFirstRow, first) << row;
    }
}
