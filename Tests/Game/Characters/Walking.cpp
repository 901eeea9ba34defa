/*
 * Checks the played girl on foot and what she does in the hub: gathering and losing speed,
 * steering, obstacles, actions, talks, the change to another girl, saving and recovery. Tests move
 * her by scripts for the pad or by direct calls, let frames pass and then read her place, speed or
 * state. Begin has to come before all use of the girl, the hub or the world, while the stores for
 * saves and messages are created before it. Several tests run a list of cases on the same girl, so
 * later cases start where earlier ones left her.
 */
#include "Game/Cameras/CameraManager.h"
#include "Game/Common/Prompt.h"
#include "Game/Progress/PhoneStore.h"
#include "Quessa/Kernel/Random.h"
#include "Tests/Game/Characters/GirlTest.h"

using Walking = GirlTest;

// These figures are what makes it feel right.
TEST_F(Walking, GathersSpeedAndLosesIt) {
    Begin();
    Console::FollowScript("stick 1 0 1 100");
    Run(2);  // the pad is heard, and she wants to go
    // Each count starts where the last one stopped, so the expected numbers are differences: 0.2
    // is passed after 8 frames, 0.751 after 31 in all and full speed reached after 40.
    auto countUntil = [&](auto condition) { return CountFramesUntil([&] { return condition(m_pxGirl->GetSpeed()); }); };
    EXPECT_EQ(countUntil([](float speed) { return speed > 0.2f; }), 8);
    EXPECT_EQ(countUntil([](float speed) { return speed > 0.751f; }), 31 - 8);
    EXPECT_EQ(countUntil([](float speed) { return speed == 1; }), 40 - 31);
    // The first script would still hold the stick for more than 50 frames, so this one has to
    // override it to let go.
    Console::FollowScript("stick 1 0 0 1");
    Run(1);
    // Falling from 1 to 0.2 takes about as long as rising from 0.2 to 1 did, which was 32 frames.
    EXPECT_EQ(countUntil([](float speed) { return speed <= 0.2f; }), 33);
}

TEST_F(Walking, MixesWhatOverlaps) {
    Begin();
    auto& actor = dynamic_cast<CVNodeActorResource&>(*m_pxGirl->GetActor());
    CMovementSegments segments;
    segments.Begin(actor, *actor.SetLayerPose(nullptr, "test", 0), 0.3f);
    // The jog begins at 0.5 and the walk ends at 0.9, so they overlap between the two. The jog's
    // share there is (speed - 0.5) / 0.4: 0.6 gives 0.25, 0.8 gives 0.75, and 0.95 is held at 1.
    segments.AddMovementSegment({"seg_jog", 0.5f, 1});
    segments.AddMovementSegment({"seg_walk", 0.2f, 0.9f});
    const qaMotionLayer &jog = *segments.GetLayer(0), &walk = *segments.GetLayer(1);
    // The steps must be read before the first update, because the update overwrites them with the
    // mixed ones.
    const float jogs = jog.m_fStep, walks = walk.m_fStep;
    EXPECT_EQ(walk.m_fWeight, 1);
    for (auto [speed, share] : {std::pair(0.5f, 0.0f), {0.6f, 0.25f}, {0.8f, 0.75f}, {0.95f, 1.0f}}) {
        segments.UpdateMovementSegments(speed);
        EXPECT_FLOAT_EQ(jog.m_fTargetWeight, share) << speed;
        EXPECT_FLOAT_EQ(walk.m_fTargetWeight, 1 - share) << speed;
        // While they mix, the walk steps at a rate between the two, so at a share of 0.25 it has a
        // quarter of the way to the jog's. At a share of 1 the walk no longer counts, and the jog
        // is checked instead.
        EXPECT_FLOAT_EQ((share < 1 ? walk : jog).m_fStep, std::lerp(walks, jogs, share)) << speed;
    }
}

// What the player sees of it.
TEST_F(Walking, SetsOutAndStopsWithTheStick) {
    Begin();
    Console::FollowScript("stick 1 0 1 60");
    const auto walkFrom = [&](int frames) {
        qmVector before = GetPlace();
        Run(frames);
        return qmDistance(GetPlace(), before);
    };
    // The stick is held for just the first 60 frames. In the next 60 she slows down, which is why
    // there is only an upper bound, and after that she must not creep at all, hence the exact 0.
    EXPECT_GT(walkFrom(60), 100);
    EXPECT_LT(walkFrom(60), 120);
    EXPECT_EQ(walkFrom(20), 0);
}

// The camera looks along -z; she begins so too.
TEST_F(Walking, GoesWhereTheStickPoints) {
    Begin();
    // A stick of 1 in y leads away from the camera, and a stick of 1 in x leads to -x in the
    // world. The ways are unit vectors, as each step is normalised before it is compared.
    struct {
        const char* m_sStick;
        qmVector m_xWay;
    } cases[] = {{"0 1", {0, 0, -1}}, {"0 -1", {0, 0, 1}}, {"1 0", {-1, 0, 0}}, {"-0.7 0.7", {0.7071f, 0, -0.7071f}}};
    for (const auto& c : cases) {
        Console::FollowScript("stick 1 " + std::string(c.m_sStick) + " 60");
        // The first 30 frames let her turn from the way of the case before. After that each single
        // frame must keep to the line within about 2.6 degrees, whose cosine is 0.999.
        Run(30);
        for (int frame = 0; frame < 30; ++frame) {
            qmVector before = GetPlace();
            Run(1);
            qmVector step = GetPlace() - before;
            EXPECT_NEAR(qmDot(qmVectorNormalise(step), c.m_xWay), 1, 0.001f) << c.m_sStick << " " << frame;
        }
    }
}

// However far the stick is pushed, and along no wall. She can turn there and walk away.
TEST_F(Walking, StopsBeforeWhatSheFaces) {
    // Each obstacle has a lane of its own, 1000 apart in x, so that she meets one at a time. The
    // ramp is tilted by 30 degrees about x, as 0.2588 and 0.9659 are the sine and cosine of 15.
    Begin(std::string(Floor) + R"(
      - {keyword: simulation_object, name: Wall, placement: {position: [-1000, 0, -200]}, body: {SimBodyBox: {moving: no, size: [400, 400, 30]}}}
      - {keyword: simulation_object, name: Hedge, placement: {position: [-2000, 0, -200], facing: 30}, body: {SimBodyBox: {moving: no, size: [900, 200, 30]}}}
      - {keyword: simulation_object, name: Kerb, placement: {position: [2000, 5, -200]}, body: {SimBodyBox: {moving: no, size: [400, 10, 100]}}}
      - {keyword: simulation_object, name: Ramp, placement: {position: [1000, 90, -265], rotation: [-0.2588, 0, 0, 0.9659]}, body: {SimBodyBox: {moving: no, size: [400, 20, 400]}}}
)",
          true);
    Put("Tavi", {0, 0, -200});
    const struct {
        const char* m_sBefore;
        float m_fX;
        bool m_bStops;
    } cases[] = {{"a wall", -1000, true},
                 {"a hedge, aslant", -2000, true},
                 {"another girl, whom she slips past", 0, false},
                 {"a kerb", 2000, false},
                 {"a ramp", 1000, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_sBefore);
        Put("Mirel", {c.m_fX, 0, 0});
        // Forward for 160 frames, then back for 60, so the first checks are made while the stick
        // still pushes her on.
        Console::FollowScript("stick 1 0 1 160\nstick 1 0 -1 60");
        Run(160);
        const qmVector place = GetPlace();
        // The obstacles lie around z = -200. Whoever is stopped ends between -170 and -80, and
        // whoever is not must be outside that band by now.
        EXPECT_EQ(place.z > -170 && place.z < -80, c.m_bStops) << place.z;
        // She really stands: her speed is 0 although the stick is still fully forward.
        EXPECT_EQ(m_pxGirl->GetSpeed() == 0, c.m_bStops);
        // Before the slanted hedge she must not slide sideways, so 25 is all she may drift there.
        EXPECT_NEAR(place.x, c.m_fX, c.m_fX == 0 ? 50 : 25);  // wider past the girl
        Run(60);
        EXPECT_GT(GetPlace().z, place.z + 60);
    }
}

// The picture turns while the stick is held, and her way with it.
TEST_F(Walking, FollowsTheViewAsItTurns) {
    Begin();
    Console::FollowScript("stick 1 0 1 300");
    for (float angle : {qmPi, 0.7f * qmPi, -qmPi / 2}) {
        // The camera looks along its own z axis: turned by pi that is -z in the world, the view of
        // the other tests.
        const qmQuat view = qmQuatRotationY(angle);
        m_pxWorld->FindNode("Camera")->m_pxLocalTransform->m_xRotation = view;
        // These frames let her turn to the new view, so that the next 10 measure a straight way.
        Run(40);
        const qmVector before = GetPlace();
        Run(10);
        EXPECT_GT(qmDot(qmVectorNormalise(GetPlace() - before), qmQuatAxisZ(view)), 0.999f) << angle;
    }
}

// By herself: whether she is played or not, and whatever the pad says.
TEST_F(Walking, WalksToAPlace) {
    Begin(std::string(Floor) + R"(
      - {keyword: refpoint, name: Place, placement: {position: [250, 0, 100]}}
      - {keyword: refpoint, name: Behind, placement: {position: [250, 0, 300]}}
      - {keyword: simulation_object, name: Wall, placement: {position: [250, 0, 200]}, body: {SimBodyBox: {moving: no, size: [300, 400, 30]}}}
)",
          true);
    // With steering locked and the stick pushed throughout, WalkTo alone can move either girl.
    CLock steering(CLocked::Steering);
    Console::FollowScript("stick 1 0 1 2000");
    for (const char* name : {"Mirel", "Tavi"}) {
        auto& girl = dynamic_cast<CHubPlayer&>(*m_pxWorld->FindNode(name));
        auto walkTo = [&](const char* place) {
            girl.WalkTo(*m_pxWorld->FindNode(place));
            int frames = CountFramesUntil([&] { return !girl.IsOnHerWay(); });
            // She must stay there once she has arrived, so the place is checked a second later.
            Run(60);
            EXPECT_LT(qmDistance(GetPlace(name), GetPlace(place)), 30) << name << " " << place;
            EXPECT_EQ(girl.GetSpeed(), 0);
            return frames;
        };
        // The order matters: from Place, the wall at z = 200 bars the straight way to Behind at z
        // = 300.
        int straight = walkTo("Place");
        EXPECT_TRUE(straight > 60 && straight < 400) << straight;
        // More than 180 frames show that she tries to walk there first and is not moved at once.
        EXPECT_GT(walkTo("Behind"), 180) << "she is put there in the end";
    }
}

TEST_F(Walking, TurnsRoundInTwentyFrames) {
    Begin();
    Console::FollowScript("stick 1 0 -1 40");
    Run(2);
    // She looks along her own -z axis. When that points to +z within about 0.8 degrees, she has
    // turned round.
    auto looksBack = [&] { return qmQuatNegAxisZ(m_pxGirl->m_pxWorldTransform->m_xRotation).z > 0.9999f; };
    EXPECT_EQ(CountFramesUntil(looksBack), 20);
}

TEST_F(Walking, HeedsItsSwitches) {
    Begin();
    // Switches stay as a row leaves them. The fourth changes nothing and only pulls the stick
    // back: as she no longer goes by the camera, that does not turn her round, and she stands. The
    // last row lets her follow the stick again but has her not hear the pad, so that switch is
    // tested by itself.
    struct {
        std::function<void()> m_fnSwitch;
        float m_fSpeed;
        const char* m_sStick = "0 1";
    } cases[] = {{[&] { m_pxGirl->SetSneaking(true); }, 0.5f},
                 {[&] { m_pxGirl->SetSneaking(false); }, 1},
                 {[&] { m_pxGirl->m_bGoesByCamera = false; }, 1},
                 {[&] {}, 0, "0 -1"},
                 {[&] { m_pxGirl->m_bFollowsStick = false; }, 0},
                 {[&] { m_pxGirl->m_bFollowsStick = true, m_pxGirl->m_bHearsPad = false; }, 0}};
    for (const auto& c : cases) {
        c.m_fnSwitch();
        Console::FollowScript("stick 1 " + std::string(c.m_sStick) + " 100");
        Run(90);
        EXPECT_NEAR(m_pxGirl->GetSpeed(), c.m_fSpeed, 0.001f);
    }
}

TEST_F(Walking, StandsWhileHerControlsAreFrozen) {
    Begin();
    // Two handles at once: she is free only when both are gone, so dropping the first changes
    // nothing.
    auto first = m_pxGirl->FreezeControls(), second = m_pxGirl->FreezeControls();
    Console::FollowScript("stick 1 0 1 200");
    qmVector place = GetPlace();
    first = nullptr;
    Run(30);
    EXPECT_EQ(GetPlace(), place);
    EXPECT_TRUE(CLock::IsLocked(CLocked::Phone));
    // The stick is still pushed, as its script lasts 200 frames, so she sets out without a new
    // press.
    second = nullptr;
    Run(60);
    EXPECT_GT(m_pxGirl->GetSpeed(), 0.9f);
    EXPECT_FALSE(CLock::IsLocked(CLocked::Phone));
}

TEST_F(Walking, TellsTheEndOfAnActionOnce) {
    Begin();
    int ends = 0;
    // However an action ends, its callback must come exactly once, or whoever waits for it would
    // hang or go on twice.
    auto count = [&](bool) { ++ends; };
    EXPECT_TRUE(m_pxGirl->PlayAction("seg_turnleft", {.m_fnEnded = count}));
    Run(60);
    EXPECT_EQ(ends, 1) << "played to its end";
    m_pxGirl->PlayAction("seg_wave1", {.m_fnEnded = count});
    Run(10);
    // The end of the wave is told inside this call, for no frame runs before the check.
    m_pxGirl->PlayAction("seg_talk1", {.m_fnEnded = count});
    EXPECT_EQ(ends, 2) << "replaced";
    // A name stops only the action that bears it; the wave has already been replaced, so the talk
    // goes on.
    m_pxGirl->StopAction("seg_wave1");
    EXPECT_EQ(ends, 2) << "another one";
    // An empty name stops whatever plays. The end is told after the fade, and 0.2 seconds are 12
    // frames.
    m_pxGirl->StopAction({}, 0.2f);
    EXPECT_EQ(ends, 2) << "it still fades";
    EXPECT_NEAR(CountFramesUntil([&] { return ends == 3; }), 12, 1) << "stopped";
    // A segment that does not exist is refused, yet its end is told too, so callers can rely on
    // the callback alone.
    EXPECT_FALSE(m_pxGirl->PlayAction("seg_nothing", {.m_fnEnded = count}));
    EXPECT_EQ(ends, 4) << "missing";
    m_pxGirl->PlayAction("seg_talk1", {.m_fnEnded = count});
    m_pxGirl->Destroy();
    EXPECT_EQ(ends, 5) << "she has gone";
    // Nothing may tell the same end again in the frames after she has gone.
    Run(5);
    EXPECT_EQ(ends, 5);
}

// Of all who have something for her she hears whom she faces best; a task goes before a chat with the same one.
TEST_F(Walking, TalksToWhomSheFaces) {
    Begin("      - {keyword: refpoint, name: Friend}\n      - {keyword: refpoint, name: Other}\n");
    // The places are relative to her, and she looks along -z. In the first case Friend is straight
    // ahead and wins, although Other is nearer but 45 degrees aside. In the second Friend is
    // behind her, so Other wins at about 76 degrees. In the third both stand on one spot, and
    // Friend's task decides.
    const struct {
        qmVector m_xFriend, m_xOther;
        const char* m_sHeard;
    } cases[] = {{{0, 0, -200}, {50, 0, -50}, "FRIEND "},
                 {{0, 0, 50}, {200, 0, -50}, "OTHER "},
                 {{40, 0, -100}, {40, 0, -100}, "FRIEND "}};
    for (const auto& c : cases) {
        std::string heard;
        for (const auto& [name, place] : {std::pair("Friend", c.m_xFriend), {"Other", c.m_xOther}}) {
            m_pxWorld->FindNode(name)->m_pxLocalTransform->m_xPosition = GetPlace() + place;
            m_pxWorld->FindNode(name)->TransformChanged();
        }
        Run(2);
        Console::FollowScript("frames 5\npress A");
        for (int frame = 0; frame < 20; ++frame) {
            // Other asks first in each frame, so Friend cannot win by the order of the calls.
            // Every yes adds a word, so a second answer to the one press would fail too.
            if (CTalkPrompt::Offer(*m_pxWorld->FindNode("Other"), "OTHER")) heard += "OTHER ";
            if (CTalkPrompt::Offer(*m_pxWorld->FindNode("Friend"), "FRIEND", true)) heard += "FRIEND ";
            Run(1);
        }
        EXPECT_EQ(heard, c.m_sHeard);
    }
}

// From then on nobody has messages from herself.
TEST_F(Walking, PlayerGoesOnAsAnotherGirl) {
    CPhoneStore phone;
    Begin();
    // Two of the four come from contact 1, who is Tavi. Once the player goes on as her, just those
    // two must be gone.
    for (int contact : {0, 1, 1, 5}) phone.AddInboxMessage({.m_xTextKey = "HELLO", .m_iContact = contact});
    auto& tavi = dynamic_cast<CHubPlayer&>(*m_pxWorld->FindNode("Tavi"));
    m_pxHub->SetPlayedCharacter(&tavi, false);
    m_pxHub->SetPlayedCharacter(m_pxGirl, false);
    EXPECT_EQ(phone.m_xInbox.m_iCount, 4u) << "a script only borrows her";
    EXPECT_FALSE(tavi.IsActing());
    // She can be chosen only when she is near, so she is put where the played girl stands.
    tavi.PlaceAtNode(*m_pxGirl, false, false);
    Console::FollowScript("frames 70\npress A");
    // The press comes after 70 frames, so at 50 nothing may have changed yet.
    Run(50);
    EXPECT_TRUE(m_pxGirl->IsPlayed());
    Run(30);
    EXPECT_EQ(m_pxHub->GetPlayedGirl(), &tavi);
    EXPECT_FALSE(m_pxGirl->IsPlayed());
    EXPECT_TRUE(tavi.IsActing() && m_pxGirl->IsActing()) << "they greet each other";
    ASSERT_EQ(phone.m_xInbox.m_iCount, 2u);
    EXPECT_EQ(phone.m_xInbox.m_axItems[0].m_iContact, 0);
    EXPECT_EQ(phone.m_xInbox.m_axItems[1].m_iContact, 5);
}

// The halo hangs over nobody but whom the player can go on as, and goes with her.
TEST_F(Walking, HaloShowsWhoIsNext) {
    // The halo starts disabled and invisible, so if it shows, it was switched on during the test.
    Begin("      - {keyword: refpoint, name: Halo, enabled: no, visible: no}\n");
    auto isShown = [&] { return m_pxWorld->FindNode("Halo")->Has(CVNodeVisible); };
    CVWorldNode& tavi = *m_pxWorld->FindNode("Tavi");
    // Time enough to find someone, but Tavi is not near yet.
    Run(70);
    EXPECT_FALSE(isShown());
    tavi.PlaceAtNode(*m_pxGirl, false, false);
    Run(2);
    EXPECT_TRUE(isShown());
    EXPECT_GT(GetPlace("Halo").y, 150);
    tavi.Destroy();
    Run(2);
    EXPECT_FALSE(isShown()) << "she has gone";
}

TEST_F(Walking, ComesBackFromBelowTheWorld) {
    Begin();
    const qmVector before = GetPlace();
    Put("Mirel", {700, -12000, 0});
    Run(3);
    // She is back exactly where she began, not above the spot where she fell.
    EXPECT_EQ(GetPlace(), before);
}

// Whatever happens to her in whatever order: once all is over she walks, acts, and holds nothing back.
TEST_F(Walking, GoesOnAfterEverything) {
    Begin(Wardrobe);
    CHubPlayer::Freeze freeze;
    CHubPlayer& girl = *m_pxGirl;
    auto flip = [](bool& value) { value = !value; };
    // The events do not come in pairs: she may be saved three times and restored once, or lose her
    // services twice. Some flip a state, so that the same event can begin a thing and end it.
    const std::vector<std::function<void()>> events{
        [&] { girl.PlayAction("seg_wave1", {.m_bLoop = true}); },
        [&] { girl.StopAction({}, 0.2f); },
        [&] { girl.PlayPose(qkRandom() % CPoseCount); },
        [&] { freeze = freeze ? nullptr : girl.FreezeControls(qkRandom() % 2); },
        [&] { girl.SaveTransform(); },
        [&] { girl.RestoreTransform(); },
        [&] { girl.AttachSkates(qkRandom() % 2); },
        [&] { girl.ForceSkates(qkRandom() % 2); },
        [&] { flip(m_pxHub->m_bIce); },
        [&] { flip(m_pxHub->m_bAllowsSkates); },
        [&] { girl.SetSneaking(qkRandom() % 2); },
        [&] { girl.IsPlayed() ? girl.LoseControl() : girl.GainControl(); },
        [&] { girl.OnServicesLost(CVServiceUpdate | CVServiceRender); },
        [&] { girl.OnServicesGained(CVServiceUpdate | CVServiceRender); },
        [&] { girl.PlaceAtNode(*m_pxWorld->FindNode("Tavi"), true, false); },
        [&] { girl.SetEnabled(qkRandom() % 2); },
        [&] { Console::FollowScript("press R"); },
        [&] { Console::FollowScript("press Y\nstick 1 1 1 20"); },
        [&] { Console::FollowScript("press A"); },
    };
    for (int round = 0; round < 8; ++round) {
        SCOPED_TRACE(round);
        for (int i = 0; i < 60; ++i) {
            // Up to 11 frames pass between two events, and sometimes none, so that they also meet
            // within one frame.
            events[size_t(qkRandom()) % events.size()]();
            Run(qkRandom() % 12);
        }
        // This takes back what events may have left on her. One call of each has to be enough,
        // however often its opposite was called.
        freeze = nullptr;
        m_pxHub->m_bIce = false;
        m_pxHub->m_bAllowsSkates = true;
        girl.SetEnabled(true);
        girl.OnServicesGained(CVServiceUpdate | CVServiceRender);
        girl.RestoreTransform();
        girl.SetSneaking(false);
        girl.ForceSkates(false);
        if (!girl.IsPlayed()) girl.GainControl();
        // Movements under way, such as putting on skates, get time to finish before she is told to
        // walk.
        Run(100);
        girl.AttachSkates(false);
        // Nothing above stops an action that may still loop, so walking has to win over it.
        Console::FollowScript("stick 1 0 1 80");
        Run(70);
        EXPECT_GT(girl.GetSpeed(), 0.9f);
        EXPECT_TRUE(girl.PlayAction("seg_wave1"));
        for (int what = 0; what < int(CLocked::Count); ++what) EXPECT_FALSE(CLock::IsLocked(CLocked(what))) << what;
    }
}

// A girl who lacks everything stays where she is, and bears whatever is asked of her.
TEST_F(Walking, BearsWhatIsMissing) {
    Begin("      - {keyword: prop, name: Quila, entityClass: {Hub Player: {girl: 7}}}\n");
    auto* girl = dynamic_cast<CHubPlayer*>(m_pxWorld->FindNode("Quila"));
    // She is made the played girl so that the pad's input goes to her and not to Mirel.
    m_pxHub->SetPlayedCharacter(girl, false);
    Console::FollowScript("stick 1 0 1 30\npress R\npress A");
    Run(40);
    girl->AttachSkates(true);
    girl->SetOutfitSlot(CWearHat, 12345);
    girl->PlayPose(3);
    girl->OnSpeech({CSpeechEvent::Goes, 0, {2}});
    auto freeze = girl->FreezeControls();
    Run(10);
    EXPECT_EQ(GetPlace("Quila"), qmVector());
}

TEST_F(Walking, KeepsHerSwitches) {
    CStateStore store;
    Begin();
    m_pxGirl->m_bMaySwap = m_pxGirl->m_bMayPhotograph = false;
    m_pxGirl->SetSneaking(true);
    store.Collect();
    const CStateRecords saved = store.GetRecords();
    // The girl's record is found by the name of her block, as the store may hold those of others
    // too.
    const auto record = std::ranges::find(saved, CGetBlockName(*m_pxGirl), &CStateRecord::m_xName);
    ASSERT_NE(record, saved.end());
    EXPECT_EQ(record->GetVersion(), 1);
    ASSERT_EQ(record->m_axBytes.size(), 48);
    // This pins the layout: the switches are one 32-bit word at byte 12. If a bit moved, saves
    // written earlier would be read wrongly.
    EXPECT_EQ(ByteReader(std::span(record->m_axBytes).subspan(12)).Read<uint32_t>(), 1u << 31 | 1u << 17 | 1u << 14);
    // Everything is set to the opposite first, so a load that did nothing could not pass.
    m_pxGirl->m_bMaySwap = m_pxGirl->m_bMayPhotograph = true;
    m_pxGirl->SetSneaking(false);
    store.SetRecords(saved);
    EXPECT_FALSE(m_pxGirl->m_bMaySwap || m_pxGirl->m_bMayPhotograph);
    EXPECT_TRUE(m_pxGirl->IsSneaking() && m_pxGirl->m_bFollowsStick && m_pxGirl->m_bHearsPad);
}

TEST_F(Walking, HalfASaveLeavesHerAsSheIs) {
    CStateStore store;
    Begin();
    store.Collect();
    CStateRecords saved = store.GetRecords();
    ASSERT_FALSE(saved.empty());
    // Each block is one byte short, 47 instead of 48 for the girl, and filled with zeros, so that
    // even a partial use of it would show. Removing a byte requires that no block is empty.
    for (auto& block : saved) {
        std::ranges::fill(block.m_axBytes, 0);
        block.m_axBytes.pop_back();
    }
    store.SetRecords(saved);
    Console::FollowScript("stick 1 0 1 30");
    Run(30);
    EXPECT_NE(GetPlace(), qmVector());
}
