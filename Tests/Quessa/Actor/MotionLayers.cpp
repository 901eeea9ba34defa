/*
 * Plays segments on the motion layers of a small figure and reads the outcome mostly from the
 * root's z. The root moves one unit a frame, so z tells which frame is shown or how several were
 * mixed. The tests add layers through Play, set weights, callbacks or successors, and then call
 * Update, which moves time on and writes the pose.
 */
#include <gtest/gtest.h>

#include "Tests/Quessa/Actor/Walker.h"

// The walker is declared before the instance, which is built from it. All segments are added up
// front, since Find hands out pointers that a later AddSegment could leave dangling.
class Layers : public testing::Test {
protected:
    Layers() {
        m_xWalker.AddSegment("start", 0, 0);
        m_xWalker.AddSegment("middle", 30, 30);
        m_xWalker.AddSegment("walk", 0, 60);
    }

    // Settings given by a caller replace the default as a whole, so whoever wants the endless -1
    // must name it again.
    qaMotionLayer& Play(const char* segment, const qaLayerPlay& how = {.m_iLoops = -1},
                        qaMotionLayer* parent = nullptr) {
        qaMotionLayer* layer = qaAddMotionLayer(*m_pxInstance, parent);
        qaLayerPlay play = how;
        play.m_pxSegment = m_xWalker.Find(segment);
        qaPlayLayerAnimation(*layer, play);
        return *layer;
    }
    void Update(float ticks = 1) { qaUpdateActorAnimation(*m_pxInstance, ticks, qaRootMotion::Step); }
    float RootZ() const { return m_pxInstance->m_axNodes[0].m_xPosition.z; }
    // Writes down what it hears: W wrapped, V evaluated, R reached its weight, E ended.
    qaLayerCallback Hear() {
        return [this](qaLayerMessage message, qaActorInstance&, qaMotionLayer&) {
            m_sHeard += "E TWUVRF"[int(message)];
            return false;
        };
    }
    size_t Count() const { return m_pxInstance->m_pxLayers->m_pxRoot->m_apxChildren.size(); }

    Walker m_xWalker;
    std::unique_ptr<qaActorInstance> m_pxInstance = m_xWalker.Stand(qaAnimationKind::MotionLayers);
    std::string m_sHeard;
};

TEST_F(Layers, BlendByWeight) {
    qaMotionLayer &start = Play("start"), &middle = Play("middle");
    // Weights count by their share of the sum: (0 * 1 + 30 * 1) / 2 = 15, while 0.5 against
    // nothing still gives the full 30.
    struct {
        float m_fStart, m_fMiddle, m_fRootZ;
    } cases[] = {{1, 1, 15}, {1, 0, 0}, {0, 0.5f, 30}, {0.25f, 0.75f, 22.5f}};
    for (const auto& c : cases) {
        qaSetMotionLayerWeight(start, c.m_fStart, 0);
        qaSetMotionLayerWeight(middle, c.m_fMiddle, 0);
        Update();
        EXPECT_NEAR(RootZ(), c.m_fRootZ, 0.01f);
    }
    qaSetMotionLayerWeight(*m_pxInstance->m_pxLayers->m_pxRoot, 0.5f, 0, -1, qaWeighed::AllBelow);
    EXPECT_EQ(start.m_fWeight + middle.m_fWeight, 1);
    // An overlay covers what lies below by its own weight: half of the way from 0 to 30 is 15,
    // where sharing would give 30 * 0.5 / 1.5 = 10.
    middle.m_iFlags |= qaLayerOverlay;
    qaSetMotionLayerWeight(start, 1, 0);
    qaSetMotionLayerWeight(middle, 0.5f, 0);
    Update();
    EXPECT_NEAR(RootZ(), 15, 0.01f);
    middle.m_iFlags |= qaLayerAdditive;
    qaSetMotionLayerWeight(middle, 1, 0);
    Update();
    EXPECT_NEAR(RootZ(), 30, 0.01f);
}

// Alone a layer is the whole pose, unless it weighs next to nothing.
TEST_F(Layers, ShowOneThatIsAlone) {
    qaMotionLayer& layer = Play("middle");
    for (float weight : {0.01f, 0.02f}) {
        qaSetMotionLayerWeight(layer, weight, 0);
        Update();
        EXPECT_EQ(RootZ(), weight > 0.01f ? 30 : 0);
    }
}

// A difference is added to what the figure does, or else to its rest. A node that it doesn't name stays as it is.
TEST_F(Layers, AddADifference) {
    m_xWalker.m_xActor.m_axNodes[1].m_xOrientations = {};
    Walker difference;
    // With all keys cleared, the difference names nothing but the body's position, which is set
    // next.
    for (qaActorNode& node : difference.m_xActor.m_axNodes) node.m_xPositions = {}, node.m_xOrientations = {};
    difference.m_xActor.m_axNodes[1].m_xPositions = {{0}, {{0, 2, 0}}};
    difference.AddSegment("breathe", 0, 0);
    difference.m_xActor.m_axSegments[0].m_bAdditive = true;
    qaMotionLayer& breath = *qaAddMotionLayer(*m_pxInstance);
    qaPlayLayerAnimation(breath,
                         {.m_pxSegment = difference.Find("breathe"), .m_iFlags = qaLayerOverlay, .m_iLoops = -1});
    for (bool alone : {true, false}) {
        if (!alone) Play("middle");
        // Several frames show that the difference doesn't pile up: the body stays at 5 + 2 = 7.
        for (int frame = 0; frame < 3; ++frame) Update();
        ExpectNear(m_pxInstance->m_axNodes[0].m_xPosition, {0, 0, alone ? 0.0f : 30.0f});
        ExpectNear(m_pxInstance->m_axNodes[1].m_xPosition, {0, 7, 0});
        ExpectNear(m_pxInstance->m_axNodes[2].m_xPosition, {10, 0, 0});
    }
}

TEST_F(Layers, EndATurnThatTakesNoTime) {
    // One update spans far too many turns to take them off one by one, and it must still come to
    // an end.
    Play("walk", {.m_iLoops = -1, .m_fPlayTime = 1e-30f});
    Update();
    EXPECT_EQ(Count(), 1u);
}

TEST_F(Layers, FadeInTime) {
    Play("start");
    qaMotionLayer& layer = Play("middle");
    qaSetMotionLayerCallback(layer, Hear(), qaLayerMessageBit(qaLayerMessage::FadeReached));
    // From 1 to 0 in half a second, or 30 ticks: 15 leave one half, and 16 more overshoot but stop
    // at exactly 0.
    qaSetMotionLayerWeight(layer, 0, 0.5f, 1);
    Update(15);
    EXPECT_NEAR(layer.m_fWeight, 0.5f, 1e-5f);
    EXPECT_EQ(m_sHeard, "");
    Update(16);
    EXPECT_EQ(layer.m_fWeight, 0);
    EXPECT_EQ(m_sHeard, "R");
    // Spread over 100 seconds, a tick would add 0.1 / 6000; the least step of 0.005 makes it 0.05
    // after ten.
    qaSetMotionLayerWeight(layer, 0.1f, 100);  // as slow as a fade can be
    Update(10);
    EXPECT_NEAR(layer.m_fWeight, 0.05f, 1e-5f);
}

TEST_F(Layers, GoWhenTheyHaveEnded) {
    qaSetMotionLayerCallback(Play("walk", {.m_iLoops = 2}), Hear(), ~qaLayerMessageBit(qaLayerMessage::Update));
    // 61 ticks are a turn of 60 and one tick of the next, so the pose is at 1 while the root's
    // step counts all 61. Another 61 pass the end at 120.
    Update(61);
    EXPECT_EQ(m_sHeard, "WV");
    EXPECT_NEAR(RootZ(), 1, 0.01f);
    EXPECT_NEAR(m_pxInstance->m_xRootStep.z, 61, 0.01f);
    Update(61);
    EXPECT_EQ(m_sHeard, "WVE");
    EXPECT_EQ(Count(), 0u);

    qaMotionLayer& fading = Play("walk", {.m_iLoops = 1, .m_fPlayTime = 0.5f, .m_bPlayTimeInSeconds = true});
    // The walk takes 30 ticks and its fade 6 more, so the layer is still there after 31 and gone
    // seven updates later.
    fading.m_fFadeOutSeconds = 0.1f;
    Update(31);
    EXPECT_EQ(Count(), 1u);
    for (int i = 0; i < 7; ++i) Update();
    EXPECT_EQ(Count(), 0u);
}

TEST_F(Layers, HandOverToTheirSuccessors) {
    auto follow = [&](qaMotionLayer& layer, const char* segment) -> qaMotionLayer& {
        qaMotionLayer* next = qaAddSuccessorLayer(*m_pxInstance, layer);
        qaPlayLayerAnimation(*next, {.m_pxSegment = m_xWalker.Find(segment), .m_iLoops = -1});
        return *next;
    };
    // Of the 70 ticks, 60 finish the first walk and 10 go to the successor, which takes its place.
    follow(Play("walk", {.m_iLoops = 1}), "walk");
    Update(70);
    EXPECT_NEAR(RootZ(), 10, 0.01f);  // no time is lost between them
    EXPECT_NEAR(m_pxInstance->m_xRootStep.z, 70, 0.01f);
    EXPECT_EQ(Count(), 1u);
    qaRemoveMotionLayer(*m_pxInstance, *m_pxInstance->m_pxLayers->m_pxRoot);

    // Its weight fades in: from the end of the walk to the middle.
    qaMotionLayer& fading = follow(Play("walk", {.m_iLoops = 1}), "middle");
    // The ended walk is held at 60 while the successor comes in, so half a second later the root
    // is near (60 + 30) / 2 = 45. The count of 2 at the end includes the root layer.
    qaSetMotionLayerWeight(fading, 1, 1, 0);
    Update(60);
    Update(30);
    EXPECT_NEAR(RootZ(), 45, 1);
    Update(31);
    Update();
    EXPECT_EQ(RootZ(), 30);
    EXPECT_EQ(m_pxInstance->m_pxLayers->m_iCount, 2);
}

// Whoever hears of a turn may let the layer play something else; nothing of the old movement is seen again.
TEST_F(Layers, GoOnWithWhatTheirCallbackPlays) {
    auto follow = [&](qaLayerMessage, qaActorInstance&, qaMotionLayer& layer) {
        qaPlayLayerAnimation(layer, {.m_pxSegment = m_xWalker.Find("middle"), .m_iLoops = -1});
        return false;
    };
    // Had the walk gone on after its wrap, the root would be at 1.
    qaSetMotionLayerCallback(Play("walk"), follow, qaLayerMessageBit(qaLayerMessage::Wrapped));
    Update(61);
    EXPECT_EQ(RootZ(), 30);
}

TEST_F(Layers, MayGoWhileTheyAreHeard) {
    qaMotionLayer &first = Play("start"), &second = Play("middle");
    // Removes the layer being heard and its neighbour in the middle of an update. Both references
    // dangle afterwards, and the same update must already show the new layer.
    auto removeBoth = [&](qaLayerMessage, qaActorInstance& instance, qaMotionLayer&) {
        qaRemoveMotionLayer(instance, first);
        qaRemoveMotionLayer(instance, second);
        Play("middle");
        return true;
    };
    qaSetMotionLayerCallback(second, removeBoth, qaLayerMessageBit(qaLayerMessage::Update));
    Update();
    EXPECT_EQ(Count(), 1u);
    EXPECT_EQ(RootZ(), 30);
}

TEST_F(Layers, StandInOrderAndMakeRoom) {
    qaMotionLayer* group = qaAddMotionLayer(*m_pxInstance);
    qaSetLayerGroup(*group, 77_name, qaLayerRemoveWhenSilent);
    qaMotionLayer &low = Play("start", {.m_iLoops = -1}, group), &high = Play("middle", {.m_iLoops = -1}, group);
    // The larger priority stands first, so 7 comes before 5.
    qaSetMotionLayerPriority(high, 5);
    qaSetMotionLayerPriority(low, 7);
    EXPECT_EQ(group->m_apxChildren[0].get(), &low);
    EXPECT_EQ(qaFindMotionLayer(*m_pxInstance, 77_name), group);
    EXPECT_EQ(qaFindMotionLayer(*m_pxInstance, "middle"), &high);
    // Left with one child, the group gives way to it at the next update: the same layer object
    // moves up to the root.
    qaRemoveMotionLayer(*m_pxInstance, low);
    Update();
    EXPECT_EQ(m_pxInstance->m_pxLayers->m_pxRoot->m_apxChildren[0].get(), &high);
    EXPECT_EQ(RootZ(), 30);

    // Stand allows 8 layers and the root is one of them, so root, high and six more fill the room
    // and the next is refused.
    for (int i = 0; i < 6; ++i) EXPECT_TRUE(qaAddMotionLayer(*m_pxInstance));
    EXPECT_FALSE(qaAddMotionLayer(*m_pxInstance));
    qaRemoveMotionLayer(*m_pxInstance, *m_pxInstance->m_pxLayers->m_pxRoot);
    EXPECT_EQ(Count(), 0u);
    EXPECT_TRUE(qaAddMotionLayer(*m_pxInstance));
}

// A face lies over the whole body and moves only what its bones weigh.
TEST_F(Layers, ActOnSingleBones) {
    Play("start");
    qaMotionLayer* face = qaAddMotionLayer(*m_pxInstance);
    qaSetLayerGroup(*face, 1_name, qaLayerKeepWeights | qaLayerOverlay);
    qaMotionLayer& emotion = Play("middle", {.m_iLoops = -1}, face);
    qaSetLayerBoneWeight(emotion, m_pxInstance->m_axNodes[0], 0);
    // At frame 30 the body has turned by pi * 0.999 / 2, and the weight of 0.5 halves that again.
    qaSetLayerBoneWeight(emotion, m_pxInstance->m_axNodes[1], 0.5f);
    Update();
    EXPECT_EQ(RootZ(), 0);
    qmQuat quarter = qmQuatRotationY(qmPi * 0.999f / 4);
    EXPECT_GT(qmQuatSameHemisphere(m_pxInstance->m_axNodes[1].m_xOrientation, quarter), 0.99999f);
    // The layer below has the body unturned, so the turn would be lost if the emptied group didn't
    // hold it.
    qaRemoveMotionLayer(*m_pxInstance, emotion);
    Update();
    EXPECT_GT(qmQuatSameHemisphere(m_pxInstance->m_axNodes[1].m_xOrientation, quarter), 0.99999f) << "it is held";
}
