/*
 * Checks how the parts a girl wears turn into those she shows, which of them clash, how they are
 * bought and kept across loads, and how a part's node arrives, moves with her and leaves. A test
 * first loads a world through Begin, whose parts table decides the numbers expected afterwards.
 * Questions about outfits and purchases then go straight to the part manager, while those about
 * nodes set a slot on the played girl and mostly run frames, as such a change can take several.
 */
#include "Game/Characters/CharacterPart.h"
#include "Game/Characters/CharacterPartManager.h"
#include "Game/Progress/Progress.h"
#include "Tests/Game/Characters/GirlTest.h"
#include "Tools/Pack/BodiesSource.h"

namespace {

struct Clothes : GirlTest {
    CCharacterPartManager& GetParts() { return CCharacterPartManager::Get(); }

    // Declared before the progress, so it is built first and destroyed last.
    CStateStore m_xStore;
    CProgress m_xProgress;
};

}  // namespace

TEST_F(Clothes, BringOthersAndGiveWay) {
    Begin(Wardrobe);
    // Part 512 gives way to its alternative 612 once 700 is worn in slot 0. Part 230 brings 430,
    // which replaces 391 in slot 10 and changes others, so 404 becomes its alternative 405, and
    // that brings 800 into slot 8. Without 230, 404 stays. Skates take slot 11 from it.
    struct {
        std::map<size_t, int> m_xWorn, m_xShown;
        CCharacterOutfit::Skates m_eSkates = CCharacterOutfit::None;
    } cases[] = {{{{1, 512}}, {{1, 512}}},
                 {{{1, 512}, {0, 700}}, {{1, 612}}},
                 {{{7, 230}, {10, 391}, {11, 404}}, {{10, 430}, {11, 405}, {8, 800}}},
                 {{{10, 391}, {11, 404}}, {{11, 404}}},
                 {{{11, 404}}, {{11, 1100}}, CCharacterOutfit::Roller},
                 {{{11, 404}}, {{11, 1101}}, CCharacterOutfit::Ice}};
    for (const auto& c : cases) {
        CCharacterOutfit outfit{CGirl::Mirel};
        for (auto [slot, part] : c.m_xWorn) outfit.m_aiParts[slot] = part;
        outfit.m_eSkates = c.m_eSkates;
        for (auto [slot, part] : c.m_xShown) EXPECT_EQ(GetParts().ResolveOutfit(outfit)[slot], part) << slot;
    }
}

// The first line is wanted.
TEST_F(Clothes, GoTogetherInTheirLines) {
    Begin(R"(      - keyword: datatable
        name: Parts
        entityClass: Character Part Manager
        rows:
          - {Character Part DT Header: {part: 1, slot: 7, clothingLines: [1]}}
          - {Character Part DT Header: {part: 2, slot: 7, clothingLines: [1], bringsPart: yes, broughtPart: 3}}
          - {Character Part DT Header: {part: 3, slot: 10}}
          - {Character Part DT Header: {part: 4, slot: 10, clothingLines: [1, 2]}}
          - {Character Part DT Header: {part: 5, slot: 10, clothingLines: [2]}}
          - {Character Part DT Header: {part: 6, slot: 6, clothingLines: [2]}}
)");
    const struct {
        int m_iTorso, m_iLegs;
        ECBitSet m_xConflicts, m_xWithJacket;
    } cases[] = {{1, 4, {}, {}},
                 {1, 5, {CWearLegs}, {CWearLegs}},
                 {2, 4, {}, {CWearJacket}},
                 {1, CNoPart, {CWearLegs}, {CWearLegs, CWearJacket}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(std::to_string(c.m_iTorso) + " " + std::to_string(c.m_iLegs));
        CCharacterOutfit outfit{CGirl::Mirel};
        outfit.m_aiParts[CWearTorso] = c.m_iTorso;
        outfit.m_aiParts[CWearLegs] = c.m_iLegs;
        outfit.m_aiParts[CWearJacket] = 6;
        EXPECT_EQ(GetParts().GetWearConflicts(outfit, {1}).m_iBits, c.m_xConflicts.m_iBits);
        EXPECT_EQ(GetParts().GetWearConflicts(outfit, {1}, true).m_iBits, c.m_xWithJacket.m_iBits);
    }
}

TEST_F(Clothes, AreOwnedAcrossLoads) {
    Begin(Wardrobe);
    EXPECT_FALSE(GetParts().BuyPart(230)) << "not for sale";
    GetParts().UnlockClothingLine(40);
    EXPECT_FALSE(GetParts().BuyPart(230)) << "no part is in such a line";
    GetParts().UnlockClothingLine(3);
    EXPECT_TRUE(GetParts().BuyPart(230));
    EXPECT_TRUE(GetParts().BuyPart(1102));
    m_xStore.Collect();
    CStateRecords saved = m_xStore.GetRecords();

    // Empty records undo both purchases: the part, the skates and the outfit fall back to what the
    // table gives.
    m_xStore.SetRecords({});
    EXPECT_EQ(GetParts().GetPartState(230), CItemState::Locked);
    EXPECT_EQ(GetParts().GetSkates(), 1100);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Mirel, 1), 512);
    m_xStore.SetRecords(saved);
    EXPECT_EQ(GetParts().GetPartState(230), CItemState::Bought);
    EXPECT_EQ(GetParts().GetSkates(), 1102);
}

TEST_F(Clothes, ThatThisDiscLacksGiveWayToTheFirst) {
    Begin(Wardrobe);
    // Neither 530 nor -5 has a row. The first listed part of the slot steps in: 512 for slot 1,
    // and 391 for slot 10 although the unlisted 430 stands before it.
    m_xProgress.SetOutfitPart(CGirl::Mirel, 1, 530);
    m_xProgress.SetOutfitPart(CGirl::Mirel, 10, -5);
    CCharacterOutfit outfit = GetParts().GetOutfit(CGirl::Mirel);
    EXPECT_EQ(outfit.m_aiParts[1], 512);
    EXPECT_EQ(outfit.m_aiParts[10], 391);
}

TEST_F(Clothes, StayOnUntilOthersHaveArrived) {
    for (std::string sector : {"World", "Old", "New"}) Pack("closet_" + sector, {{1, qkResourceKind::Any, {0}}});
    auto closet = Load(R"(
streams: yes
sectors:
  - nodes:
      - keyword: datatable
        name: Parts
        entityClass: Character Part Manager
        rows:
          - {Character Part DT Header: {part: 222, node: Old Top, slot: 7}}
          - {Character Part DT Header: {part: 223, node: New Top, slot: 7}}
  - {name: Old, streamedIn: no, nodes: [{keyword: prop, name: Old Top, entityClass: Character Part}]}
  - {name: New, streamedIn: no, nodes: [{keyword: prop, name: New Top, entityClass: Character Part}]}
)",
                       "closet");
    // The closet is loaded before the girl is. Part 222 is the first of slot 7, so she wears it
    // from the start, which is why Old is loaded without a call for it here.
    Begin();
    const CVSector &before = *closet->FindSector("Old"), &after = *closet->FindSector("New");
    EXPECT_TRUE(before.IsLoaded());
    m_pxGirl->SetOutfitSlot(CWearTorso, 223);
    // Looked at before each frame, so that even a single frame with neither top loaded fails.
    for (int frame = 0; frame < 20; ++frame) {
        EXPECT_TRUE(before.IsLoaded() || after.IsLoaded()) << frame;
        Run(1);
    }
    EXPECT_TRUE(after.IsLoaded());
    EXPECT_FALSE(before.IsLoaded()) << "nobody needs it any more";
}

TEST_F(Clothes, BendWithHer) {
    Begin(R"(      - keyword: datatable
        name: Parts
        entityClass: Character Part Manager
        rows: [{Character Part DT Header: {part: 222, node: Top, slot: 7}}]
      - {keyword: prop, name: Top, entityClass: Character Part, meshes: [{name: mirel_body}]}
)");
    auto getArm = [](const CVWorldNodeAdvanced& node) { return node.GetActor()->FindBone("j_arm_l")->m_xOrientation; };
    m_pxGirl->SetOutfitSlot(CWearTorso, 222);
    const CCharacterPart* top = m_pxGirl->GetPartNode(CWearTorso);
    ASSERT_TRUE(top && top->GetActor());
    EXPECT_EQ(getArm(*top), getArm(*m_pxGirl)) << "before its first update";
    // Under Tavi her update comes after that of her top, which must still show her present pose
    // and not the one before.
    m_pxGirl->SetParent(m_pxWorld->FindNode("Tavi"));
    // Her arm has to move, or an old pose would equal the new one.
    Console::FollowScript("stick 1 0 1 60");
    Run(10);
    EXPECT_EQ(getArm(*top), getArm(*m_pxGirl)) << "she is updated behind it";
}

TEST_F(Clothes, WithBodiesOfTheirOwnDontPushHerAround) {
    std::vector<PackedEntry> entries = ReadFigures();
    entries.push_back({Name("falling"), qkResourceKind::SimulationData,
                       ReadBodiesSource(HOUSE "/Disc/Packages/course/falling.bodies.yaml")});
    Pack("test", entries);
    Begin(std::string(Floor) + R"(      - keyword: datatable
        name: Parts
        entityClass: Character Part Manager
        rows: [{Character Part DT Header: {part: 222, node: Top, slot: 7}}]
      - {keyword: simulation_object, name: Top, entityClass: Character Part, meshes: [{name: mirel_body}], physics: system, data: falling, body: {SimSystem: {jointDefault: 6, static: no}}}
)",
          true);
    // She settles on the floor first, so that the distance below measures the top's effect alone.
    Run(60);
    const qmVector place = GetPlace();
    m_pxGirl->SetOutfitSlot(CWearTorso, 222);
    Run(60);
    const CCharacterPart* top = m_pxGirl->GetPartNode(CWearTorso);
    // Without a system of bodies on the top the distance would prove nothing.
    ASSERT_TRUE(top && top->GetSystem());
    EXPECT_LT(qmDistance(GetPlace(), place), 1);
}
