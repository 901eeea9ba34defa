#include "Game/Characters/People/Talk.h"
#include "Game/Common/Prompt.h"
#include "Tests/Game/Characters/GirlTest.h"

struct Skates : GirlTest {
    Skates() : GirlTest({"figures/m_character_g_icesk8_animations"}) {}
};

// Whatever interrupts it, she can go on afterwards.
TEST_F(Skates, Measure) {
    Begin(Wardrobe + std::string(Floor), true);
    m_pxGirl->AttachSkates(true);
    Console::FollowScript("press Y\npress Y\nstick 1 0 1 900");
    for (int i = 0; i < 15; ++i) {
        qmVector before = GetPlace();
        Run(60);
        printf("%g speed %g\n", m_pxGirl->GetSpeed(), qmDistance(before, GetPlace()));
    }
}

// Whatever happens to her, and in whatever order.
TEST_F(Skates, FollowFromWhereSheIsAndWhoSteersHer) {
    Begin(Wardrobe);
    constexpr uint32_t Services = CVServiceUpdate | CVServiceRender;
    const struct {
        const char* m_sWhat;
        std::function<void()> m_fnChange;
        COutfit::Skates m_eWorn;
    } steps[] = {
        {"onto the ice on foot", [&] { m_pxHub->m_bIce = true; }, COutfit::Ice},
        {"off it", [&] { m_pxHub->m_bIce = false; }, COutfit::None},
        {"her own", [&] { m_pxGirl->AttachSkates(true); }, COutfit::Roller},
        {"into a talk", [&] { m_pxGirl->SavePlace(); }, COutfit::None},
        {"the talk is over", [&] { m_pxGirl->RestorePlace(); }, COutfit::Roller},
        {"onto the ice", [&] { m_pxHub->m_bIce = true; }, COutfit::Ice},
        {"into a scene", [&] { m_pxGirl->SavePlace(); }, COutfit::None},
        {"a race begins meanwhile", [&] { m_pxGirl->ForceSkates(true); }, COutfit::None},
        {"the scene is over", [&] { m_pxGirl->RestorePlace(); }, COutfit::Ice},
        {"a shop opens", [&] { m_pxGirl->OnServicesLost(Services); }, COutfit::None},
        {"and shuts", [&] { m_pxGirl->OnServicesGained(Services); }, COutfit::Ice},
        {"other clothes", [&] { m_pxGirl->SetOutfit({CGirl::Mirel}); }, COutfit::Ice},
        {"off the ice in the race", [&] { m_pxHub->m_bIce = false; }, COutfit::Roller},
        {"the race is over", [&] { m_pxGirl->ForceSkates(false); }, COutfit::Roller},
        {"into a room", [&] { m_pxHub->m_bAllowsSkates = false; }, COutfit::None},
        {"into the street", [&] { m_pxHub->m_bAllowsSkates = true; }, COutfit::Roller},
        {"onto the ice again", [&] { m_pxHub->m_bIce = true; }, COutfit::Ice},
        {"another girl is played", [&] { m_pxGirl->LoseControl(); }, COutfit::None},
        {"the first one again", [&] { m_pxGirl->GainControl(); }, COutfit::Ice},
        {"off it", [&] { m_pxHub->m_bIce = false; }, COutfit::None},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.m_sWhat);
        step.m_fnChange();
        Run(2);
        EXPECT_EQ(m_pxGirl->GetOutfit().m_eSkates, step.m_eWorn);
    }
    m_pxGirl->AttachSkates(true);
    auto freeze = m_pxGirl->FreezeControls();
    Run(2);
    EXPECT_FALSE(m_pxGirl->IsSkating()) << "she strikes poses";
    freeze.reset();
    Run(2);
    EXPECT_FALSE(m_pxGirl->IsSkating()) << "and goes on on foot";
}
