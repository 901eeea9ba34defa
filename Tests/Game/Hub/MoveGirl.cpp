/*
 * Starts moving a girl to another place and drops the move before a frame has run. While it lives
 * it holds the prompts locked. When it ends early it must release them, give her hearing of the
 * pad back and leave her where she stood.
 */
#include "Game/Hub/MoveGirl.h"

#include "Game/App/Classes.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Progress/Progress.h"
#include "Tests/Veltra/World/WorldTest.h"

using MoveGirl = WorldTest;

// Behind a door another world may begin, before she has arrived. Who closes the window then takes her nowhere.
TEST_F(MoveGirl, LeavesHerAsSheWasWhenItIsStopped) {
    CRegisterGameClasses();
    CScreenFade fade;
    CStateStore store;
    CProgress progress;
    // Tried both ways, because hearing must return to what it was before the move and not simply
    // be switched on.
    for (bool hears : {true, false}) {
        auto world = Load<CGameMode_HubWorld>(R"(
sectors:
  - name: World
    entityClass: {Hub World Sector: {firstGirl: Mirel}}
    nodes:
      - {keyword: prop, name: Mirel, entityClass: {Hub Player: {girl: 0}}}
      - {keyword: refpoint, name: Garden, placement: {position: [300, 0, 0]}})");
        auto* girl = dynamic_cast<CHubPlayer*>(world->FindNode("Mirel"));
        EXPECT_TRUE(girl->m_bHearsPad);
        girl->m_bHearsPad = hears;
        {
            // Lives in a block of its own, so that it ends while the world and the girl are still
            // there to be checked.
            CMoveGirl move(*world->FindNode("Garden"), {});
            store.Collect();
            EXPECT_TRUE(CLock::IsLocked(CLocked::Prompts)) << "what she leaves must not answer any more";
        }
        EXPECT_FALSE(CLock::IsLocked(CLocked::Prompts));
        EXPECT_EQ(girl->m_bHearsPad, hears);
        // Garden is at x 300, so the origin shows that she has not been taken along.
        EXPECT_EQ(girl->m_pxWorldTransform->m_xPosition, qmVector());
        Close(world);
    }
}
