/*
 * Checks what lists of goods show and what codes give. The carousel is tried by itself as plain
 * arithmetic on places and items; the shop's table is loaded into a world, where its prices reach
 * the text overlays after some frames. Codes change the progress held by the fixture.
 */
#include "Game/Content/ItemList.h"

#include "Game/App/Classes.h"
#include "Game/Content/Cheats.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Tests/Veltra/World/WorldTest.h"

static std::vector<size_t> ListShown(const CCarousel& carousel) {
    std::vector<size_t> items;
    for (size_t place = 0; place < carousel.m_iPlaces; ++place) items.push_back(carousel.GetItem(place));
    return items;
}

TEST(Carousel, TheChosenItemMovesOverThePlacesAndThenTheListBelowIt) {
    // Item 0 starts in the middle of the five places, with the end of the list wrapped in above
    // it.
    CCarousel carousel(5, 10);
    EXPECT_EQ(ListShown(carousel), (std::vector<size_t>{8, 9, 0, 1, 2}));
    carousel.Move(-1);
    EXPECT_EQ(ListShown(carousel), (std::vector<size_t>{8, 9, 0, 1, 2}));
    EXPECT_EQ(carousel.m_iChosen, 9u);
    // The choice may stand one place off the middle; beyond that the list moves instead. So 8 is
    // now chosen in the second place. Of the four moves back, two bring the choice to the fourth
    // place and two shift the list, to 2.
    carousel.Move(-1);
    EXPECT_EQ(ListShown(carousel), (std::vector<size_t>{7, 8, 9, 0, 1}));
    for (int i = 0; i < 4; ++i) carousel.Move(1);
    EXPECT_EQ(carousel.m_iChosen, 2u);
    EXPECT_EQ(ListShown(carousel), (std::vector<size_t>{9, 0, 1, 2, 3}));
}

TEST(Carousel, FewItemsFillAllPlaces) {
    EXPECT_EQ(ListShown({5, 1}), (std::vector<size_t>{0, 0, 0, 0, 0}));
    // Place 0 lies two before the middle, and -2 wraps round to item 1 of three.
    EXPECT_EQ(ListShown({5, 3}), (std::vector<size_t>{1, 2, 0, 1, 2}));
    CCarousel empty(5, 0);
    // Without items there is nothing to wrap round, and the choice stays at 0.
    empty.Move(1);
    EXPECT_EQ(empty.m_iChosen, 0u);
}

namespace {

struct ItemLists : WorldTest {
    ItemLists() { CRegisterGameClasses(); }
    CStateStore m_xStore;
    CProgress m_xProgress;
};

}  // namespace

TEST_F(ItemLists, LeaveOutWhatThereIsNot) {
    Ref<CVMode_World> world = Load(R"(sectors:
  - name: World
    nodes:
      - {keyword: datatable, name: Tracks, entityClass: Music Track Manager, rows: [{Music Track DT Header: {item: 2, state: for sale, price: 70}}]}
      - keyword: datatable
        name: Goods
        rows:
          - {Buy Menu Inventory DT Header: {kind: 9}}
          - {Buy Menu Inventory DT Header: {kind: 1, musicTrack: 99}}
          - {Buy Menu Inventory DT Header: {kind: 1, musicTrack: -1}}
          - {Buy Menu Inventory DT Header: {kind: 3, ringtone: 1}}
          - {Cinema Video List DT Header: {}}
          - {Buy Menu Inventory DT Header: {kind: 1, musicTrack: 2}}
      - {keyword: stringoverlay, name: First}
      - {keyword: stringoverlay, name: Second}
      - {keyword: datatable, name: Cart, entityClass: {Buy Menu Manager: {items: Goods}}, rows: [{Buy Menu DT Header: {price: First}}, {Buy Menu DT Header: {price: Second}}, {Buy Menu DT Header: {}}]}
      - {keyword: datatable, name: Empty, entityClass: Buy Menu Manager, rows: [{Buy Menu DT Header: {price: First}}]}
      - {keyword: overlayset, name: Art Image Overlay Set}
      - {keyword: datatable, name: Gallery, entityClass: Art Gallery Manager}
)");
    EXPECT_FALSE(world->FindNode("Art Image Overlay Set")->Has(CVNodeEnabled)) << "no picture was chosen yet";
    Run(3);
    // Only the last row names a track that is for sale. That single item fills both places, so its
    // price stands in each; the third row of the menu has no overlay for one.
    for (const char* place : {"First", "Second"}) EXPECT_EQ(CFindTextOverlay(*world, place)->GetText(), u"70");
}

TEST_F(ItemLists, CodesGiveOnceWhatTheyGive) {
    for (int nothing : {-1, 6, 7, 21, 1 << 30}) EXPECT_FALSE(CApplyCheat(nothing)) << nothing;
    EXPECT_TRUE(CApplyCheat(2));
    EXPECT_FALSE(CApplyCheat(2));
    // The second try was refused and added nothing to the 2000.
    EXPECT_EQ(m_xProgress.GetMoney(), 2000);
    EXPECT_TRUE(CApplyCheat(15));
    EXPECT_EQ(m_xProgress.GetPetTreats(), 100);
    EXPECT_TRUE(CApplyCheat(19)) << "also without a thing to give";
    // This code added 1000 to the 2000 from before; the treats cost no money.
    EXPECT_EQ(m_xProgress.GetMoney(), 3000);
}
