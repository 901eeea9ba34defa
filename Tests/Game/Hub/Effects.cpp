/*
 * Stops an endless glow that has a listener and checks that it reports its stop at once but its
 * end only after fading out.
 */
#include "Game/App/Classes.h"
#include "Game/World/GameWorld.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Effects/Effect.h"

using Effects = WorldTest;

TEST_F(Effects, AGlowFadesOutAlsoWhileSomebodyListens) {
    CRegisterGameClasses();
    auto world = Load<CGameMode_World>(R"(
sectors:
  - nodes:
      - {keyword: effect, name: Glow, endless: yes, entityClass: {Glow Effect: {fadeOutTime: 0.5}}})");
    auto& glow = dynamic_cast<CVWorldNodeEffect&>(*world->FindNode("Glow"));
    std::vector<CVEffectEvent> heard;
    glow.m_fnEvent = [&](CVWorldNodeEffect&, CVEffectEvent event) { heard.push_back(event); };
    Run(60);
    glow.Stop();
    // At 60 frames a second the fade of 0.5 takes 30 frames: after 20 it still glows, after 40 it
    // has finished.
    Run(20);
    EXPECT_EQ(heard, std::vector{CVEffectEvent::Stopped});
    Run(20);
    EXPECT_EQ(heard, (std::vector{CVEffectEvent::Stopped, CVEffectEvent::Finished}));
    // The listener writes into a local vector that is destroyed before the world, so it must be
    // taken off first.
    glow.m_fnEvent = nullptr;
}
