#include "Game/Hub/Place.h"

#include "Game/App/Classes.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

class Places : public WorldTest {
protected:
    Places() { CRegisterGameClasses(); }

    CSwitchedPlace& Begin() {
        m_pxWorld = Load<CGameMode_World>(
            "sectors: [{name: World, nodes: [{keyword: refpoint, name: Door, entityClass: Sector Teleport}]}]");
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
