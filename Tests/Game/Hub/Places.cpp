#include "Game/Hub/Places/Place.h"

#include "Game/App/Classes.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

class Places : public WorldTest {
protected:
    Places() { CRegisterGameClasses(); }

    CSwitchedPlace& Begin() {
        m_pxWorld = Load<CGameMode_World>(R"(
sectors:
  - name: World
    nodes:
      - {keyword: refpoint, name: Door, entityClass: Sector Teleport}
      - {keyword: prop, name: Present, entityClass: Interactive Present}
      - {keyword: refpoint, name: Shop, entityClass: {World Spawn: {mode: Shop}}}
      - {keyword: refpoint, name: Nothing, entityClass: {World Spawn: {mode: Nothing}}}
)");
        return dynamic_cast<CSwitchedPlace&>(*m_pxWorld->FindNode("Door"));
    }
    void End() {
        m_xStore.Collect();
        m_pxEngine->m_xModes.QueueRemove(*m_pxWorld);
        Run(2);
        m_pxWorld = nullptr;
    }
    void TearDown() override {
        m_pxWorld = nullptr;
        WorldTest::TearDown();
    }

    CStateStore m_xStore;
    CProgress m_xProgress;
    Ref<CGameMode_World> m_pxWorld;
};

}  // namespace

TEST_F(Places, WhatATaskHoldsClosedStaysSoWhenItsWorldComesAgain) {
    CSwitchedPlace* door = &Begin();
    EXPECT_TRUE(door->IsOpen());
    door->Hold(false);
    EXPECT_FALSE(door->IsOpen());
    End();

    door = &Begin();
    EXPECT_FALSE(door->IsOpen());
    door->SetOpen(false);
    door->Hold(true);
    EXPECT_TRUE(door->IsOpen());
    door->Hold({});
    EXPECT_FALSE(door->IsOpen());
    m_xStore.SetBlocks({});
    EXPECT_TRUE(door->IsOpen()) << "a new game has begun";
    End();
}

// Once a block held only whether it can be used, and then not whether that goes on.
TEST_F(Places, APresentOfAnyAgeStaysAsItWasLeft) {
    Begin();
    m_xStore.Collect();
    CStateStore::Blocks blocks = m_xStore.GetBlocks();
    CVWorldNode& present = *m_pxWorld->FindNode("Present");
    auto& bytes =
        std::ranges::find(blocks, CGetBlockName(present), [](const auto& b) { return b.m_xId.m_xName; })->m_axBytes;
    const std::vector<uint8_t> taken[] = {{0}, {0, 0, 0}, {0, 0, 0, 0}}, there[] = {{1}, {1, 1, 1}, {1, 1, 0, 1}};
    for (size_t layout : {0, 1, 2}) {
        present.SetVisible(true);
        bytes = taken[layout];
        m_xStore.SetBlocks(blocks);
        EXPECT_FALSE(present.Has(CVNodeVisible)) << layout;
        present.SetVisible(true);
        bytes = there[layout];
        m_xStore.SetBlocks(blocks);
        EXPECT_TRUE(present.Has(CVNodeVisible)) << layout;
    }
}

TEST_F(Places, AShopIsOnlyMadeForWhoEntersIt) {
    static int s_iMade = 0;
    CVClassRegistry::Get().Register("Shop", [] {
        ++s_iMade;
        return Ref<CVNamedObject>();
    });
    Begin();
    EXPECT_TRUE(m_pxWorld->FindNode("Shop")->Has(CVNodeEnabled));
    EXPECT_FALSE(m_pxWorld->FindNode("Nothing")->Has(CVNodeEnabled));
    EXPECT_EQ(s_iMade, 0);
}
