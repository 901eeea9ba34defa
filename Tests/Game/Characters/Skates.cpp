#include "Game/Characters/People/Talk.h"
#include "Game/Common/Prompt.h"
#include "Tests/Game/Characters/GirlTest.h"

struct Skates : GirlTest {
    Skates() : GirlTest({"figures/m_character_g_icesk8_animations"}) {}
};

// Whatever interrupts it, she can go on afterwards.
TEST_F(Skates, GoOnAndOff) {
    Begin(Wardrobe);
    m_pxGirl->AttachSkates(true);
    EXPECT_TRUE(m_pxGirl->IsSkating());
    Run(60);
    Console::FollowScript("press R\nframes 20");
    Run(10);
    m_pxGirl->PlayAction("seg_wave1");
    EXPECT_FALSE(m_pxGirl->IsSkating()) << "they had been coming off";
    Run(200);
    Console::FollowScript("stick 1 0 1 60");
    Run(60);
    EXPECT_GT(m_pxGirl->GetSpeed(), 0.9f);
}

TEST_F(Skates, RollOnAfterAPush) {
    Begin(Wardrobe);
    m_pxGirl->AttachSkates(true);
    Console::FollowScript("press Y\nstick 1 0 1 60\npress Y\nstick 1 0 1 60\npress Y\nstick 1 0 1 200");
    Run(200);
    EXPECT_GT(m_pxGirl->GetSpeed(), 0.7f);
    qmVector before = GetPlace();
    Run(60);
    EXPECT_GT(qmDistance(before, GetPlace()), 250);
}

TEST_F(Skates, RollOnOntoTheIce) {
    Begin(Wardrobe);
    m_pxGirl->AttachSkates(true);
    Console::FollowScript("press Y\nstick 1 0 1 60\npress Y\nstick 1 0 1 400");
    Run(200);
    float before = m_pxGirl->GetSpeed();
    m_pxHub->m_bIce = true;
    Run(60);
    EXPECT_GT(m_pxGirl->GetSpeed(), before - 0.1f);
}

TEST_F(Skates, Brake) {
    Begin(Wardrobe);
    m_pxGirl->AttachSkates(true);
    Console::FollowScript("press Y\nstick 1 0 1 90\npress X");
    Run(94);
    EXPECT_GT(m_pxGirl->GetSpeed(), 0.6f);
    Run(30);
    EXPECT_EQ(m_pxGirl->GetSpeed(), 0);
}

TEST_F(Skates, DoAtFullSpeedWhatTheStickSays) {
    const struct {
        const char *m_sWhat, *m_sStick;
        bool m_bIce;
        float m_fFarthest;
    } cases[] = {
        {"let go", "0 0", false, 220}, {"let go on the ice", "0 0", true, 430}, {"turn round", "0 -1", false, 110}};
    Begin(Wardrobe);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_sWhat);
        m_pxHub->m_bIce = c.m_bIce;
        m_pxGirl->AttachSkates(true);
        Console::FollowScript("press Y\nstick 1 0 1 60\npress Y\nstick 1 0 1 60\nstick 1 " + std::string(c.m_sStick) +
                              " 200");
        Run(128);
        EXPECT_GT(m_pxGirl->GetSpeed(), 0.85f);
        const float start = GetPlace().z;
        float farthest = start;
        for (int frame = 0; frame < 180; ++frame) {
            Run(1);
            farthest = std::min(farthest, GetPlace().z);
        }
        EXPECT_LT(start - farthest, c.m_fFarthest);
        EXPECT_EQ(GetPlace().z > start, c.m_sStick == std::string("0 -1"));
        m_pxGirl->ResetMovement();
        m_pxGirl->Face({0, 0, -1});
        Run(60);
    }
}

// B, which is the phone's button elsewhere, too.
TEST_F(Skates, DoTricksOnTheIceAtFullSpeed) {
    Begin(Wardrobe);
    m_pxHub->m_bIce = true;
    const struct {
        const char *m_sOrders, *m_sTrick;
    } cases[] = {{"press Y\nstick 1 0 1 60\npress A", ""},
                 {"press Y\npress Y\nstick 1 0 1 60\npress A", "seg_iceskate_fwd_1leg"},
                 {"press Y\npress Y\nstick 1 0 1 60\npress B", "seg_iceskate_bkwd"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_sOrders);
        m_pxGirl->ResetMovement();
        m_pxGirl->StopAction();
        Console::FollowScript(c.m_sOrders);
        Run(72);
        EXPECT_TRUE(m_pxGirl->IsActing(c.m_sTrick));
        EXPECT_TRUE(CLock::IsLocked(CLocked::Phone));
    }
}

TEST_F(Skates, StopAtAWallAlsoWhenNobodySteersHer) {
    Begin(
        Wardrobe + std::string(Floor) +
            "      - {keyword: simulation_object, name: Wall, body: {SimBodyBox: {moving: no, size: [4000, 400, 40]}}, "
            "placement: {position: [0, 0, -600]}}\n",
        true);
    m_pxGirl->AttachSkates(true);
    Console::FollowScript("press Y\nstick 1 0 1 60\npress Y\nstick 1 0 1 30");
    EXPECT_TRUE(CountFramesUntil([&] { return GetPlace().z < -500; }));
    Run(30);
    EXPECT_EQ(m_pxGirl->GetSpeed(), 0);
}

TEST_F(Skates, StayOnTheGroundAtAKerb) {
    Begin(Wardrobe + std::string(Floor) +
              "      - {keyword: simulation_object, name: Pavement, placement: {position: [0, 0, -1100]}, "
              "body: {SimBodyBox: {moving: no, size: [4000, 10, 1000]}}}\n",
          true);
    m_pxGirl->AttachSkates(true);
    Console::FollowScript("press Y\nstick 1 0 1 60\npress Y\nstick 1 0 1 400");
    float highest = 0;
    EXPECT_TRUE(CountFramesUntil([&] {
        highest = std::max(highest, GetPlace().y);
        return GetPlace().z < -1000;
    }));
    EXPECT_GT(highest, 4);
    EXPECT_LT(highest, 12) << "her speed throws her up";
}

TEST_F(Skates, StandWhereSheIsPut) {
    Begin(Wardrobe);
    m_pxGirl->AttachSkates(true);
    Console::FollowScript("press Y\nstick 1 0 1 60\npress Y\nstick 1 0 1 60");
    Run(140);
    m_pxGirl->PlaceAtNode(*m_pxWorld->FindNode("Tavi"), true, false);
    Run(60);
    EXPECT_EQ(GetPlace(), GetPlace("Tavi"));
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
