/*
 * Puts the played girl on skates, steers her with scripted pad input and checks her speed, the
 * wall she meets, the skates she wears and her tricks. Each test begins a scene that includes
 * Wardrobe, sets the girl and the hub to a starting state, runs frames and then reads the result.
 * Where a test walks through a list of steps, girl and hub are shared by all of them, so a step
 * starts from what the earlier ones left behind and the order of the rows matters.
 */
#include "Game/Characters/CharacterPartManager.h"
#include "Tests/Game/Characters/GirlTest.h"

namespace {

struct Skates : GirlTest {
    Skates() : GirlTest({"figures/m_character_g_icesk8_animations"}) {}

    // The frames count from the start of the script, so they must cover its presses and holds as
    // well as the time before the check.
    void Skate(const char* script, int frames) const {
        Console::FollowScript(script);
        Run(frames);
    }
};

}  // namespace

// Half of her speed comes from the stick, and half from her pushes. Those last, unless she brakes.
TEST_F(Skates, GoAsFastAsSheIsPushed) {
    Begin(Wardrobe);
    // With two pushes and the stick she has 0.95 after 90 frames; 300 frames after that the
    // stick's half is gone and 0.285 of the pushes is left. In the last row X follows the stick,
    // so it hardly shows at 90 frames but has taken everything by the second check.
    const struct {
        const char* m_sScript;
        float m_fSpeed, m_fLater;  // after 90 frames, and 300 later
    } cases[] = {{"stick 1 0 0.3 90", 0, 0},
                 {"stick 1 0 1 90", 0.5f, 0},
                 {"press Y", 0.2f, 0.035f},
                 {"press Y\npress Y\nstick 1 0 1 80", 0.95f, 0.285f},
                 {"press Y\npress Y\nstick 1 0 1 80\nhold X 60", 0.95f, 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_sScript);
        m_pxGirl->AttachSkates(true);
        // Pushes outlast a row: without this the 0.285 left by the fourth row would count in the
        // fifth.
        m_pxGirl->ResetMovement();
        Skate(c.m_sScript, 90);
        EXPECT_NEAR(m_pxGirl->GetSpeed(), c.m_fSpeed, 0.03f);
        Run(300);
        EXPECT_NEAR(m_pxGirl->GetSpeed(), c.m_fLater, 0.03f);
    }
}

TEST_F(Skates, CarryHerToTheWall) {
    Begin(Wardrobe + std::string(Floor) + R"(
      - {keyword: simulation_object, name: Wall, placement: {position: [0, 0, -1500]}, body: {SimBodyBox: {moving: no, size: [900, 400, 30]}}}
)",
          true);
    m_pxGirl->AttachSkates(true);
    // The stick stays forward for 600 frames, longer than the way to the wall takes, so that only
    // the wall can bring her speed to 0.
    Skate("stick 1 0 1 600", 120);
    const qmVector before = GetPlace();
    Run(60);
    // 260 in 60 frames is the pace that the stick gives without any push.
    EXPECT_NEAR(qmDistance(GetPlace(), before), 260, 25);
    EXPECT_TRUE(CountFramesUntil([&] { return m_pxGirl->GetSpeed() == 0; }));
    EXPECT_NEAR(GetPlace().z, -1440, 30);
    EXPECT_TRUE(m_pxGirl->IsActing()) << "that hurts";
}

// They are there when the movement has come so far.
TEST_F(Skates, GoOnAndOffWithAButton) {
    Begin(Wardrobe);
    // Each row lifts the obstacle of the row before and leaves one of its own: the part bought in
    // the second row stays bought, and sneaking ends just as the hub forbids skates. So a failure
    // points to one rule.
    const struct {
        const char* m_sWhat;
        std::function<void()> m_fnChange;
        bool m_bSkates;
    } steps[] = {{"not bought", [] {}, false},
                 {"sneaking", [&] { CCharacterPartManager::Get().BuyPart(1100), m_pxGirl->SetSneaking(true); }, false},
                 {"in a room", [&] { m_pxGirl->SetSneaking(false), m_pxHub->m_bAllowsSkates = false; }, false},
                 {"on", [&] { m_pxHub->m_bAllowsSkates = true; }, true},
                 {"off", [] {}, false},
                 {"in a race", [&] { m_pxGirl->ForceSkates(true); }, true}};
    for (const auto& step : steps) {
        SCOPED_TRACE(step.m_sWhat);
        step.m_fnChange();
        Skate("press R", 150);
        EXPECT_EQ(m_pxGirl->IsSkating(), step.m_bSkates);
    }
    m_pxGirl->ForceSkates(false);
    Skate("press R", 150);
    m_pxGirl->TakeSkatesOff();
    m_pxGirl->RestoreSkates();
    EXPECT_FALSE(m_pxGirl->IsSkating()) << "she wanted them before she came indoors";
}

// Races and ice force them on, scenes and shops put them aside, in whatever order.
TEST_F(Skates, FollowWhatHappensToHer) {
    Begin(Wardrobe);
    constexpr uint32_t Services = CVServiceUpdate | CVServiceRender;
    // Reasons to put the skates aside count separately: the talk ends while the shop is still
    // open, and the skates return only when the shop shuts too. On ice, skates forced by a race
    // turn into ice skates, but her own rollers stay. Losing control drops her own, so gaining it
    // again brings none back.
    const struct {
        const char* m_sWhat;
        std::function<void()> m_fnChange;
        CCharacterOutfit::Skates m_eWorn;
    } steps[] = {
        {"onto the ice on foot", [&] { m_pxHub->m_bIce = true; }, CCharacterOutfit::Ice},
        {"off it", [&] { m_pxHub->m_bIce = false; }, CCharacterOutfit::None},
        {"a race", [&] { m_pxGirl->ForceSkates(true); }, CCharacterOutfit::Roller},
        {"onto the ice in a race", [&] { m_pxHub->m_bIce = true; }, CCharacterOutfit::Ice},
        {"off it in a race", [&] { m_pxHub->m_bIce = false; }, CCharacterOutfit::Roller},
        {"it is over", [&] { m_pxGirl->ForceSkates(false); }, CCharacterOutfit::None},
        {"her own", [&] { m_pxGirl->AttachSkates(true); }, CCharacterOutfit::Roller},
        {"onto the ice in them", [&] { m_pxHub->m_bIce = true; }, CCharacterOutfit::Roller},
        {"off it in them", [&] { m_pxHub->m_bIce = false; }, CCharacterOutfit::Roller},
        {"into a talk", [&] { m_pxGirl->SaveTransform(); }, CCharacterOutfit::None},
        {"a shop opens", [&] { m_pxGirl->OnServicesLost(Services); }, CCharacterOutfit::None},
        {"the talk is over", [&] { m_pxGirl->RestoreTransform(); }, CCharacterOutfit::None},
        {"the shop shuts", [&] { m_pxGirl->OnServicesGained(Services); }, CCharacterOutfit::Roller},
        {"another girl is played", [&] { m_pxGirl->LoseControl(); }, CCharacterOutfit::None},
        {"the first one again", [&] { m_pxGirl->GainControl(); }, CCharacterOutfit::None},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.m_sWhat);
        step.m_fnChange();
        // Setting the ice flag on the hub calls nothing on her, so frames must pass before her
        // outfit can follow.
        Run(2);
        EXPECT_EQ(m_pxGirl->GetOutfit().m_eSkates, step.m_eWorn);
    }
    m_pxGirl->AttachSkates(true);
    // The controls stay frozen for as long as this handle lives, so it needs a name even though
    // nothing reads it.
    const CHubPlayer::Freeze freeze = m_pxGirl->FreezeControls();
    Run(2);
    EXPECT_FALSE(m_pxGirl->IsSkating()) << "she strikes poses";
}

TEST_F(Skates, StayOnWhereSheNeedsThem) {
    Begin(Wardrobe);
    m_pxGirl->AttachSkates(true);
    // Ten frames are too few for the skates to come off, so the ice arrives in the middle of the
    // movement.
    Skate("press R", 10);
    m_pxHub->m_bIce = true;
    Run(150);
    EXPECT_TRUE(m_pxGirl->IsSkating()) << "she rolled onto the ice while she took them off";
    // Only the ice kept them on, so they go as soon as it does, without another press.
    m_pxHub->m_bIce = false;
    Run(2);
    EXPECT_FALSE(m_pxGirl->IsSkating());
}

TEST_F(Skates, DoTricksOnIce) {
    Begin(Wardrobe);
    for (bool isOnIce : {false, true}) {
        m_pxHub->m_bIce = isOnIce;
        m_pxGirl->AttachSkates(true);
        // Pushes and stick build up speed first; the check comes shortly after A, while the trick
        // still plays.
        Skate("press Y\npress Y\nstick 1 0 1 80\npress A", 95);
        EXPECT_EQ(m_pxGirl->IsActing("seg_iceskate_fwd_1leg"), isOnIce);
    }
    m_pxHub->m_bIce = false;
    Run(15);
    EXPECT_FALSE(m_pxGirl->IsActing()) << "nobody stands on one leg beside it";
}
