#include "Game/Hub/MoveGirl.h"

#include "Game/App/Classes.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Progress/Progress.h"
#include "Tests/Veltra/World/WorldTest.h"

using MoveGirl = WorldTest;

// Behind a door another world may begin, before she has arrived.
TEST_F(MoveGirl, LeavesHerSwitchesAlone) {
    CRegisterGameClasses();
    CStateStore store;
    CProgress progress;
    for (bool hears : {true, false}) {
        auto world = Load<CGameMode_HubWorld>(R"(
sectors:
  - name: World
    entityClass: {Hub World Sector: {firstGirl: Mirel}}
    nodes:
      - {keyword: prop, name: Mirel, entityClass: {Hub Player: {girl: 0}}}
      - {keyword: refpoint, name: Garden})");
        auto* girl = dynamic_cast<CHubPlayer*>(world->FindNode("Mirel"));
        EXPECT_TRUE(girl->m_bHearsPad);
        girl->m_bHearsPad = hears;
        {
            CMoveGirl move(*world->FindNode("Garden"), {});
            store.Collect();
            EXPECT_TRUE(CLock::IsLocked(CLocked::Prompts)) << "what she leaves must not answer any more";
        }
        EXPECT_FALSE(CLock::IsLocked(CLocked::Prompts));
        EXPECT_EQ(girl->m_bHearsPad, hears);
        Close(world);
    }
}
