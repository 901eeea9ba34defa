/*
 * Opens and closes a world with a door and a shop, and checks that the door's override goes
 * through the store and that the shop isn't created early. End collects before it closes, so the
 * next Begin finds the door as it was left.
 */
#include "Game/Hub/Places/Place.h"

#include "Game/App/Classes.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

class Places : public WorldTest {
protected:
    Places() { CRegisterGameClasses(); }

    // The reference is good until End, so a test has to take the new door after each Begin.
    CSwitchedPlace& Begin() {
        m_pxWorld = Load<CGameMode_World>(R"(
sectors:
  - name: World
    nodes:
      - {keyword: refpoint, name: Door, entityClass: Sector Teleport}
      - {keyword: prop, name: Present, entityClass: Interactive Present}
      - {keyword: refpoint, name: Shop, entityClass: {World Spawn: {mode: Shop}}}
)");
        return dynamic_cast<CSwitchedPlace&>(*m_pxWorld->FindNode("Door"));
    }
    void End() {
        m_xStore.Collect();
        Close(m_pxWorld);
    }

    CStateStore m_xStore;
    CProgress m_xProgress;
    Ref<CGameMode_World> m_pxWorld;
};

}  // namespace

TEST_F(Places, WhatATaskHoldsClosedStaysSoWhenItsWorldComesAgain) {
    CSwitchedPlace* door = &Begin();
    EXPECT_TRUE(door->IsOpen());
    door->SetActiveOverride(false);
    EXPECT_FALSE(door->IsOpen());
    End();

    door = &Begin();
    EXPECT_FALSE(door->IsOpen());
    door->SetActive(false);
    // The override outranks the door's own state: inactive but forced open, it is open. With the
    // override taken away its own state counts again, and it is closed.
    door->SetActiveOverride(true);
    EXPECT_TRUE(door->IsOpen());
    door->SetActiveOverride({});
    EXPECT_FALSE(door->IsOpen());
    // Empty records set both back to their beginnings, in the world that is still running.
    m_xStore.SetRecords({});
    EXPECT_TRUE(door->IsOpen()) << "a new game has begun";
    End();
}

TEST_F(Places, AShopIsOnlyMadeForWhoEntersIt) {
    // Static, because the maker stays in the registry and could be called after this test has
    // returned.
    static int s_iMade = 0;
    CVClassRegistry::Get().Register("Shop", [] {
        ++s_iMade;
        return Ref<CVNamedObject>();
    });
    Begin();
    // The spawn is at work, so the count of 0 isn't due to its being switched off.
    EXPECT_TRUE(m_pxWorld->FindNode("Shop")->Has(CVNodeEnabled));
    EXPECT_EQ(s_iMade, 0);
}
