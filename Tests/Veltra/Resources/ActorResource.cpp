/*
 * Lets actors load, play and move with small packages made from a walker. Bodies and animations
 * lie in separate packages, so a test can bring or take away either while an actor is in use and
 * see what the actor remembers. SetLoaded() runs the engine until such a change is through, while
 * Update() moves a single actor by frames of a sixtieth of a second. The lengths of the animations
 * set in the constructor decide how many frames the tests need.
 */
#include "Veltra/Resources/ActorResource.h"

#include <set>

#include "Tests/Quessa/Actor/Walker.h"
#include "Tests/Veltra/EngineTest.h"
#include "Tools/Pack/ActorWriter.h"
#include "Veltra/Resources/AnimatedActorResource.h"
#include "Veltra/Resources/AttachedTransform.h"
#include "Veltra/View/Camera.h"

constexpr Name Body = "body_data", WithHat = "hat_data", Moves = "moves", Walk = "walk", Wave = "wave";

class Actors : public EngineTest {
protected:
    Actors() {
        Walker walker;
        walker.AddSegment("walk", 0, 60);
        walker.AddSegment("wave", 0, 30);
        // Two variants of one group, for the test in which they take turns.
        for (uint8_t i : {0, 1}) {
            walker.AddSegment(i == 0 ? "rest1" : "rest2", 0, 10, "rest");
            walker.m_xActor.m_axSegments.back().m_iVariant = i;
            walker.m_xActor.m_axSegments.back().m_iVariantCount = 2;
        }
        walker.m_xActor.m_axNodes[1].m_axEvents.push_back({1, false, "step", ""});
        Pack("moves", {{Moves, qkResourceKind::Actor, WriteActor(walker.m_xActor)}});
        // Written before the hat is added, so that the two bodies differ by just that node.
        std::vector<uint8_t> body = WriteActor(walker.m_xActor);
        walker.AddNode("hat", -1, {});
        Pack("bodies",
             {{Body, qkResourceKind::Actor, body}, {WithHat, qkResourceKind::Actor, WriteActor(walker.m_xActor)}});
    }
    template <class Actor>
    Ref<Actor> MakeActor() {
        auto actor = MakeRef<Actor>(Name("bodies"), Body, 4);
        actor->SetTransform(m_pxPlace);
        // Requested while no package is there yet; each test decides in which order body and
        // animations arrive.
        m_pxEngine->m_xResources.Request(actor, nullptr, false);
        actor->SetAnimDataByName(Name("moves"), Moves);
        return actor;
    }
    void SetLoaded(const char* package, bool loaded) {
        // With a priority of 0 the last argument makes the package really go; otherwise it would
        // only lose its claim and could stay loaded.
        m_pxEngine->m_xPackages.RequestByName(package, loaded ? 4 : 0, nullptr, true);
        Run(5);
    }
    // Moves this actor alone. The engine doesn't run, so no package comes or goes meanwhile.
    static void Update(CVActorResource& actor, int frames) {
        while (frames-- > 0) actor.Update(1 / 60.0f);
    }

    // Shared between the test and its actors: a test sets the position and reads the step that the
    // animation makes.
    Ref<CVMovingTransform> m_pxPlace = MakeRef<CVMovingTransform>();
};

TEST_F(Actors, GiveTheirStagesBack) {
    Ref<CVChannelActorResource> actor = MakeActor<CVChannelActorResource>();
    SetLoaded("bodies", true);
    auto stages = MakeRef<CVMaterialStages>();
    // A stage without a texture is enough to switch the render mode.
    stages->SetTextureStage(0, nullptr, 0, nullptr);
    actor->SetMaterialStages(stages);
    stages->Apply(*actor->GetInstance());
    EXPECT_EQ(actor->GetInstance()->m_axRenderModes[0].m_iMode, qaRenderToon);
    // Taking the stages away must leave no pointer to their parameters behind in the instance.
    actor->SetMaterialStages(nullptr);
    for (const auto& mode : actor->GetInstance()->m_axRenderModes) EXPECT_FALSE(mode.m_pxParameters);
    EXPECT_EQ(actor->GetInstance()->m_axRenderModes[0].m_iMode, qaRenderNormal);
}

TEST_F(Actors, PlayOnceTheirAnimationsAreThere) {
    Ref<CVChannelActorResource> actor = MakeActor<CVChannelActorResource>();
    actor->SetDefaultAnimation(Walk, false);
    bool ended = false;
    // Accepted before anything is loaded. Of the two requests the later one, the wave, is what
    // plays once the animations arrive.
    EXPECT_TRUE(actor->PlayAnimation(Walk));
    EXPECT_TRUE(actor->PlayAnimation(Wave, {.m_fnEnded = [&] { ended = true; }}));
    SetLoaded("bodies", true);
    EXPECT_TRUE(actor->GetInstance());
    // The body alone isn't enough to play, and a waiting request doesn't make the actor busy.
    EXPECT_FALSE(actor->IsBusy());
    SetLoaded("moves", true);
    EXPECT_TRUE(actor->IsPlaying(Wave));
    EXPECT_TRUE(actor->IsBusy());
    // Once the animations are there, an unknown name is refused at once.
    EXPECT_FALSE(actor->PlayAnimation(Name("unknown")));

    // It goes on where it was when its animations come again.
    Update(*actor, 20);
    SetLoaded("moves", false);
    EXPECT_FALSE(actor->IsPlaying(Wave));
    SetLoaded("moves", true);
    EXPECT_TRUE(actor->IsPlaying(Wave));
    // Losing the animations is not an end, so nobody is told of one.
    EXPECT_FALSE(ended);
    // Made 20 frames into the wave, which the clone carries on once it is requested itself.
    auto clone = RefCast<CVChannelActorResource>(actor->Clone());
    // 20 and 12 frames exceed the 30 of the wave, so the default takes over. The default doesn't
    // count as busy.
    Update(*actor, 12);
    EXPECT_TRUE(actor->IsPlaying(Walk));
    EXPECT_FALSE(actor->IsBusy());

    m_pxEngine->m_xResources.Request(clone, nullptr, false);
    EXPECT_TRUE(clone->IsPlaying(Wave));
    // The two play different animations by now, so their bones agree only through the copy.
    clone->CopyPose(*actor);
    EXPECT_EQ(clone->FindBone(Name("arm"))->m_xOrientation, actor->FindBone(Name("arm"))->m_xOrientation);

    // Without a default, what came last comes again even when it had ended, unless somebody stopped it.
    actor->SetDefaultAnimation({}, true);
    for (bool stopped : {false, true}) {
        actor->PlayAnimation(Wave);
        // 40 frames outlast the wave, and there is no default to follow it.
        Update(*actor, 40);
        EXPECT_FALSE(actor->IsPlaying(Wave));
        if (stopped) actor->StopAll();
        SetLoaded("moves", false);
        SetLoaded("moves", true);
        EXPECT_EQ(actor->IsPlaying(Wave), !stopped);
    }
}

TEST_F(Actors, TakeTurnsOnlyWithinAGroupThatWasAskedFor) {
    Ref<CVChannelActorResource> actor = MakeActor<CVChannelActorResource>();
    SetLoaded("bodies", true);
    SetLoaded("moves", true);
    // "rest" names the group and so brings both variants, "rest1" a single segment, which stays
    // alone although it belongs to the group.
    for (const char* asked : {"rest", "rest1"}) {
        actor->SetDefaultAnimation(Name(asked), true);
        SetLoaded("moves", false);
        SetLoaded("moves", true);  // it goes on in the same way
        std::set<uint32_t> seen;
        for (int turn = 0; turn < 30; ++turn) {
            // One frame more than the 10 of a variant, so that each turn gets into the next pass.
            Update(*actor, 11);
            seen.insert(qaGetActiveChannelSegment(*actor->GetInstance())->m_iId);
        }
        EXPECT_EQ(seen.size(), asked == std::string("rest") ? 2u : 1u) << asked;
    }
}

TEST_F(Actors, TellHowTheyPlay) {
    Ref<CVChannelActorResource> actor = MakeActor<CVChannelActorResource>();
    SetLoaded("bodies", true);
    SetLoaded("moves", true);
    using enum qaChannelMessage;
    std::vector<qaChannelMessage> heard;
    auto listen = [&](qaChannelMessage message) { heard.push_back(message); };
    actor->PlayAnimation(Wave, {.m_fnEvent = listen});
    // One frame more than the wave has. Played once it ends there; looped it reports Wrapped
    // instead, and only StopAll() finishes it, with Stopped.
    Update(*actor, 31);
    EXPECT_EQ(heard, (std::vector{Started, Ended}));
    heard.clear();
    actor->PlayAnimation(Wave, {.m_eTurns = CVAnimTurns::Loop, .m_fnEvent = listen});
    Update(*actor, 31);
    actor->StopAll();
    EXPECT_EQ(heard, (std::vector{Started, Wrapped, Stopped}));
}

// Whoever hears of a step puts a hat on and takes it off again.
TEST_F(Actors, MayBeChangedWhileTheyMove) {
    Ref<CVChannelActorResource> actor = MakeActor<CVChannelActorResource>();
    SetLoaded("bodies", true);
    SetLoaded("moves", true);
    qkCreateEvent("step");
    // Runs in the middle of the actor's own Update() and changes its body twice, so the update
    // must cope with a body that is replaced under it. The wave has to go on regardless.
    qkAddEventCallback("step", [&](const qkEvent&) {
        for (Name body : {WithHat, Body}) actor->SetLevelName(0, body);
    });
    actor->PlayAnimation(Wave);
    Update(*actor, 2);
    EXPECT_TRUE(actor->IsPlaying(Wave));
    // The callback refers to the actor of this test and must not outlive it.
    qkDeleteEvent("step");
}

TEST_F(Actors, CarryTheirNodeAlong) {
    Ref<CVChannelActorResource> actor = MakeActor<CVChannelActorResource>();
    m_pxPlace->m_bStepped = true;
    SetLoaded("bodies", true);
    SetLoaded("moves", true);
    actor->PlayAnimation(Walk, {.m_eTurns = CVAnimTurns::Loop});
    Update(*actor, 10);
    ExpectNear(m_pxPlace->m_xStep, {0, 0, 1}, 0.01f);

    CVAttachedTransform hand(actor, Name("arm"));
    // The actor isn't updated after this move; the hand must find its new position from the place
    // and the bone in its own Update().
    m_pxPlace->m_xPosition = {100, 0, 0};
    hand.Update();
    EXPECT_NEAR(qmDistance(hand.m_xPosition, {100, 5, 0}), 10, 0.1);

    actor->StopAll();
    // The step is that of the latest update, so one frame without an animation brings it back to
    // zero.
    Update(*actor, 1);
    ExpectNear(m_pxPlace->m_xStep, {0, 0, 0});
}

TEST_F(Actors, BlendLayers) {
    Ref<CVNodeActorResource> actor = MakeActor<CVNodeActorResource>();
    // Without a body there is no instance that could hold a layer, so unlike PlayAnimation() this
    // isn't kept for later.
    EXPECT_FALSE(actor->PlayLayerAnimation(nullptr, Walk, {}));
    SetLoaded("bodies", true);
    SetLoaded("moves", true);
    actor->SetDefaultAnimation(Walk, true);
    EXPECT_TRUE(actor->IsPlaying(Walk));
    EXPECT_FALSE(actor->IsBusy());
    Update(*actor, 1);
    const qmQuat walking = actor->FindBone(Name("body"))->m_xOrientation;

    // What plays in a group moves her, and the default animation waits below it.
    qaMotionLayer* group = actor->SetLayerPose(nullptr, "actions", qaLayerKeepWeights);
    qaMotionLayer* wave = actor->PlayLayerAnimation(group, Wave, {.m_iLoops = -1, .m_fStart = 0.5f});
    ASSERT_TRUE(wave);
    // Added past the actor, directly to its instance, to show that such layers survive a reload as
    // well.
    qaMotionLayer* next = qaAddSuccessorLayer(*actor->GetInstance(), *wave);
    qaPlayLayerAnimation(*next, {.m_pxSegment = actor->FindAnimation(Walk)});
    EXPECT_TRUE(actor->IsBusy());
    EXPECT_TRUE(actor->IsPlaying(Walk));
    Update(*actor, 1);
    EXPECT_FALSE(actor->FindBone(Name("body"))->m_xOrientation == walking);
    // The layers stay while their animations are gone. Afterwards they must point to the segments
    // that were loaded anew, which is why next is compared with a fresh look-up.
    SetLoaded("moves", false);
    Update(*actor, 5);
    SetLoaded("moves", true);
    EXPECT_TRUE(actor->IsPlaying(Wave));
    EXPECT_EQ(next->m_pxSegment, actor->FindAnimation(Walk));
    Update(*actor, 5);
    actor->StopAll();
    EXPECT_FALSE(actor->IsBusy());
}

TEST_F(Actors, AreCoarserAndSlowerFarAway) {
    Ref<CVCamera> camera = MakeRef<CVCamera>();
    camera->MakeCurrent();
    auto actor = MakeRef<CVActorResource>(Name("bodies"), Body);
    // The levels begin at 0, 400 and 900, so 899.99 is still level 1 and 1000 is level 2.
    for (float distance : {0, 400, 900}) actor->AddDetailLevel(Body, distance);
    actor->SetTransform(m_pxPlace);
    m_pxEngine->m_xResources.Request(actor, nullptr, false);
    SetLoaded("bodies", true);
    for (auto [distance, level] : {std::pair(1000.0f, 2u), {899.99f, 1u}, {500.0f, 1u}, {10.0f, 0u}}) {
        m_pxPlace->m_xPosition = {0, 0, distance};
        Update(*actor, 1);
        EXPECT_EQ(actor->GetLevel(), level) << distance;
    }
}
