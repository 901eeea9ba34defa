/*
 * Plays short segments on an actor through its queue of channels and checks the frame reached, the
 * messages heard and the pose left behind. Start adds a request to the queue, Update lets ticks
 * pass, and the queue's front is what plays; the fixture's callback collects the messages in
 * m_sHeard. Some tests pull away what is in use while it plays: segments, the actor, or the queue
 * itself from within a callback. Others follow the root's motion, fades, events and variants.
 */
#include <gtest/gtest.h>

#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Random.h"
#include "Tests/Quessa/Actor/Walker.h"

// Plays requests and writes down what is heard of them: E ended, S stopped, B begun, W wrapped, after the segment's
// name.
class Channels : public testing::Test {
protected:
    Channels() {
        m_xWalker.AddSegment("a", 0, 10);
        m_xWalker.AddSegment("b", 20, 40);
    }

    void Start(char name, qaChannelRequest request = {}) {
        request.m_pxSegment = m_xWalker.Find(std::string(1, name).c_str());
        request.m_fnCallback = [this, name](qaChannelMessage message, qaActorInstance&, const qaAnimSegment&) {
            m_sHeard += {name, "ESBW"[int(message)]};
            return false;
        };
        ASSERT_TRUE(qaStartChannelAnimation(*m_pxInstance, request));
    }
    void Update(float ticks, qaRootMotion motion = qaRootMotion::None) {
        qaUpdateActorAnimation(*m_pxInstance, ticks, motion);
    }
    // Frames are counted in fixed point, 1024 units to a frame, and the queue must not be empty.
    float Frame() const { return float(m_pxInstance->m_pxChannels->m_axQueue.front().m_iFrame) / qaFrameUnits; }

    Walker m_xWalker;
    // Declared after the walker that it is made from, so that it is also destroyed first.
    std::unique_ptr<qaActorInstance> m_pxInstance = m_xWalker.Stand();
    std::string m_sHeard;
};

TEST_F(Channels, PlayOneAfterAnother) {
    Start('a');
    Start('b', {.m_iRate = 2048});
    Update(4);
    EXPECT_EQ(Frame(), 4);
    EXPECT_EQ(m_sHeard, "aB");
    Update(8);  // two ticks are left for the next one
    EXPECT_EQ(m_sHeard, "aBaEbB");
    // The first segment takes 6 of the 8 ticks to reach 10; the other 2 at the double rate bring b
    // from 20 to 24.
    EXPECT_EQ(Frame(), 24);
    Update(100);
    EXPECT_EQ(m_sHeard, "aBaEbBbE");
    EXPECT_EQ(qaGetActiveChannelSegment(*m_pxInstance), nullptr);
    ExpectNear(m_pxInstance->m_axNodes[0].m_xPosition, {0, 0, 40});  // the end is held
}

TEST_F(Channels, LeaveTheLastWordToWhoeverHoldsANode) {
    qaNodeInstance& arm = m_pxInstance->m_axNodes[2];
    const float before = arm.m_xPosition.y;
    // Runs after the node was sampled; were it before, the segment's pose would overwrite the 50.
    arm.m_fnPostSample = [](qaActorInstance&, qaNodeInstance& node) { node.m_xPosition.y += 50; };
    Start('a');
    Update(1);
    EXPECT_NEAR(arm.m_xPosition.y - before, 50, 0.1f);
}

TEST_F(Channels, TurnRound) {
    struct {
        qaChannelRequest m_xRequest;
        float m_fTicks, m_fFrame;
        const char* m_sHeard;
    } cases[] = {
        {{.m_bLoop = true}, 12, 2, "aBaW"},
        {{.m_iRate = -1024, .m_iStartFrame = 2048, .m_bLoop = true}, 4, 8, "aBaW"},
        {{.m_iRepeats = 2}, 12, 2, "aBaW"},
        {{.m_iStartFrame = 5120 + 10240, .m_bLoop = true, .m_bSilent = true}, 2, 7, ""},
        {{.m_iStartFrame = 5120, .m_bSilent = true}, 2, 7, ""},
    };
    // Starts are in units of 1024: back from frame 2 by 4 ticks is -2, which wraps to 8, and a
    // start at 15 in a segment of 10 frames comes to 5, then 7.
    for (const auto& c : cases) {
        m_pxInstance = m_xWalker.Stand();
        m_sHeard.clear();
        Start('a', c.m_xRequest);
        Update(c.m_fTicks);
        EXPECT_NEAR(Frame(), c.m_fFrame, 0.01f);
        EXPECT_EQ(m_sHeard, c.m_sHeard);
    }
    Update(5);
    EXPECT_EQ(qaGetActiveChannelSegment(*m_pxInstance), nullptr);
}

TEST_F(Channels, StopWithTheirPose) {
    Start('a');
    Start('b');
    Update(5);
    // Stops from place 1 of the queue on, so b is told of a stop though it never began, and a
    // plays on.
    qaStopChannels(*m_pxInstance, 1);
    EXPECT_EQ(m_sHeard, "aBbS");
    qaStopChannels(*m_pxInstance);
    EXPECT_EQ(m_sHeard, "aBbSaS");
    Update(5);
    ExpectNear(m_pxInstance->m_axNodes[0].m_xPosition, {0, 0, 5});
    // Eight requests fill the queue and the ninth is refused.
    for (int i = 0; i < 8; ++i) Start('a');
    EXPECT_FALSE(qaStartChannelAnimation(*m_pxInstance, {.m_pxSegment = m_xWalker.Find("a")}));
}

// Whoever hears of an end may start the next movement at once.
TEST_F(Channels, MayBeStartedByTheirCallbacks) {
    qaChannelRequest request{.m_pxSegment = m_xWalker.Find("a")};
    request.m_fnCallback = [&](qaChannelMessage message, qaActorInstance& instance, const qaAnimSegment&) {
        if (message != qaChannelMessage::Ended) return false;
        // Empties the queue while the update that calls is still at work on it; b must survive as
        // the one that plays.
        qaStopChannels(instance);
        Start('b');
        return true;
    };
    qaStartChannelAnimation(*m_pxInstance, request);
    Update(11);
    EXPECT_EQ(qaGetActiveChannelSegment(*m_pxInstance), m_xWalker.Find("b"));
}

TEST_F(Channels, StopWhenTheirAnimationGoes) {
    auto moves = std::make_unique<Walker>();
    moves->AddSegment("c", 0, 30);
    auto other = m_xWalker.Stand(), layered = m_xWalker.Stand(qaAnimationKind::MotionLayers);
    qaMotionLayer& layer = *qaAddMotionLayer(*layered);
    qaPlayLayerAnimation(layer, {.m_pxSegment = moves->Find("c"), .m_iLoops = -1});
    Start('a');
    std::string heard;
    auto hear = [&](qaChannelMessage message, qaActorInstance&, const qaAnimSegment& segment) {
        heard += "ESBW"[int(message)];
        // The others are told, and one that has gone meanwhile is left alone.
        if (message == qaChannelMessage::Stopped && segment.m_pxActor != &m_xWalker.m_xActor) other = nullptr;
        return false;
    };
    for (qaActorInstance* instance : {m_pxInstance.get(), other.get()}) {
        qaStartChannelAnimation(*instance, {.m_pxSegment = moves->Find("c"), .m_fnCallback = hear});
    }
    Update(5);
    qaUpdateActorAnimation(*layered, 5);
    // Destroying the walker takes c away from all who use it. The first to hear of it frees the
    // other instance, so one S is heard and not two.
    moves = nullptr;
    EXPECT_EQ(heard, "S");
    Update(5);
    qaUpdateActorAnimation(*layered, 5);
    EXPECT_EQ(qaGetActiveChannelSegment(*m_pxInstance), m_xWalker.Find("a"));
    EXPECT_EQ(layer.m_iTag, qkStringCRCNoCase("c")) << "it waits for the segment";
}

// Whoever hears of an end may free what others have still to hear of, or the actor itself.
TEST_F(Channels, MayGoWhileTheyAreHeard) {
    for (bool actorGoes : {false, true}) {
        auto moves = std::make_unique<Walker>();
        moves->AddSegment("c", 0, 3);
        Start('a');
        m_pxInstance->m_pxChannels->m_axQueue[0].m_fnCallback = [&](qaChannelMessage, auto&, auto&) {
            // The actor goes in the second round, as nothing makes it anew. This callback is
            // stored in the very queue that goes with it.
            actorGoes ? m_pxInstance.reset() : moves.reset();
            return false;
        };
        auto hear = [](qaChannelMessage message, auto&, auto&) {
            EXPECT_EQ(message, qaChannelMessage::Stopped) << "it has gone";
            return false;
        };
        qaStartChannelAnimation(*m_pxInstance, {.m_pxSegment = moves->Find("c"), .m_fnCallback = hear});
        Update(12);
    }
}

TEST_F(Channels, MoveTheActorByItsRoot) {
    m_pxInstance->m_xOrientation = qmMatrixToQuat(qmMatrixRotateY(qmPi / 2));  // z leads to x
    m_pxInstance->m_xScale = {2, 2, 2};
    Start('b', {.m_bLoop = true});
    qmVector way;
    for (int i = 0; i < 30; ++i) {
        Update(1, qaRootMotion::Step);
        way += m_pxInstance->m_xRootStep;
    }
    // 30 steps of one frame, doubled by the scale, give 60 along x. The segment wraps after 20
    // frames, and that must not count as a step back.
    ExpectNear(way, {2 * 30, 0, 0}, 0.01f);
}

// Where the root turns, the actor turns and walks in a circle.
TEST_F(Channels, TurnTheActorByItsRoot) {
    qaActorNode& root = m_xWalker.m_xActor.m_axNodes[0];
    constexpr int Keys = 61;
    root.m_xPositions = {};
    for (int i = 0; i < Keys; ++i) {
        float angle = qmPi * float(i) / 120;
        qmMatrix turned = qmMatrixRotateY(angle);
        root.m_xPositions.m_aiFrames.push_back(uint16_t(i));
        // The root goes round (100, 0, 0) at a distance of 100: key 0 is at the origin and key 60,
        // turned by 90 degrees, at (100, 0, 100).
        root.m_xPositions.m_axValues.push_back(qmMatrixTransformPoint(turned, {-100, 0, 0}) + qmVector{100, 0, 0});
        root.m_xOrientations.m_aiFrames.push_back(uint16_t(i));
        root.m_xOrientations.m_axValues.push_back(qmMatrixToQuat(turned));
    }
    m_xWalker.AddSegment("quarter", 0, 60);
    qaStartChannelAnimation(*m_pxInstance, {.m_pxSegment = m_xWalker.Find("quarter"), .m_bLoop = true});
    for (int i = 1; i <= 4 * 60; ++i) {
        Update(1, qaRootMotion::StepAndTurn);
        m_pxInstance->m_xPosition += m_pxInstance->m_xRootStep;
        // Step and turn are both applied before the next update, which works out its step from the
        // actor's orientation. Four quarters close the circle.
        m_pxInstance->m_xOrientation = qmQuatMultiply(m_pxInstance->m_xRootTurn, m_pxInstance->m_xOrientation);
        if (i == 60) ExpectNear(m_pxInstance->m_xPosition, {100, 0, 100}, 0.1f);
    }
    ExpectNear(m_pxInstance->m_xPosition, {0, 0, 0}, 0.2f);
}

TEST_F(Channels, FadeWithoutAJump) {
    Start('a');
    Update(5);
    qaStopChannels(*m_pxInstance);
    Start('b', {.m_fBlendRate = 0.125f});
    qmQuat before = m_pxInstance->m_axNodes[1].m_xOrientation;
    for (int i = 0; i < 15; ++i) {
        Update(1);
        qmQuat now = m_pxInstance->m_axNodes[1].m_xOrientation;
        EXPECT_LT(qmQuatRotateTowards(before, now, 0).m_fAngle, 0.5f);
        before = now;
    }
    ExpectNear(m_pxInstance->m_axNodes[0].m_xPosition, {0, 0, 35});
}

TEST_F(Channels, LoseTimeWhenTheyHaveFadedIn) {
    Start('b', {.m_fBlendRate = 0.4f});
    // The fade takes 1 / 0.4 = 2.5 ticks. The third tick only plays the half that completes it and
    // drops the rest, so 22 goes to 22.5 and then on by whole frames.
    for (float frame : {21.0f, 22.0f, 22.5f, 23.5f}) {
        Update(1);
        EXPECT_NEAR(Frame(), frame, 0.01f);
    }
}

TEST_F(Channels, RepeatForNothingWhileTheyFadeIn) {
    Start('a', {.m_fBlendRate = 0.05f, .m_iRepeats = 2});
    for (int i = 0; i < 4; ++i) Update(11);
    // The fade takes 1 / 0.05 = 20 ticks, so the first wrap falls into it and is not counted; two
    // rounds are still to come, hence a second W before the end.
    EXPECT_EQ(m_sHeard, "aBaWaWaE");
}

TEST_F(Channels, FireEachEventOnce) {
    qkCreateEvent("step");
    std::string heard;
    qkEventListener listener =
        qkAddEventCallback("step", [&](const qkEvent& event) { heard += event.m_sText.substr(18); });
    for (int frame : {0, 3, 10}) {
        m_xWalker.m_xActor.m_axNodes[2].m_axEvents.push_back({frame, false, "step", std::to_string(frame) + " "});
    }
    Start('a', {.m_bLoop = true});
    // Frames go 0, 3, 6, 9, then over 10 to 2, then 5. Frame 3 ends one update and starts the next
    // but fires once; passing the end gives 10 and then 0.
    for (int i = 0; i < 5; ++i) Update(3);
    EXPECT_EQ(heard, "0 3 10 0 3 ");
    qkRemoveEventClient(listener);
    qkDeleteEvent("step");
}

TEST_F(Channels, TakeAnotherVariantAtEachTurn) {
    for (uint8_t i = 0; i < 3; ++i) {
        m_xWalker.AddSegment(std::string(1, char('x' + i)).c_str(), 0, 1, "group");
        m_xWalker.m_xActor.m_axSegments.back().m_iVariant = i;
        m_xWalker.m_xActor.m_axSegments.back().m_iVariantCount = 3;
    }
    EXPECT_EQ(qaPickSegmentVariant(&m_xWalker.m_xActor, qkStringCRCNoCase("group"), 1), m_xWalker.Find("y"));
    EXPECT_EQ(qaPickSegmentVariant(&m_xWalker.m_xActor, qkStringCRCNoCase("group"), 3), nullptr);
    qkRandomSeed = 1;
    Start('x', {.m_bLoop = true, .m_bRandomVariant = true, .m_bNeverTheSame = true});
    const qaAnimSegment* before = m_xWalker.Find("x");
    for (int i = 0; i < 20; ++i) {
        // Two ticks outrun a segment of one frame, so each update has a turn.
        Update(2);
        const qaAnimSegment* now = qaGetActiveChannelSegment(*m_pxInstance);
        EXPECT_NE(now, before);
        before = now;
    }
}
