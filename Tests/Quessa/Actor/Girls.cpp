// The figures of the disc and their movements.
#include <gtest/gtest.h>

#include "Tests/Quessa/Actor/Walker.h"
#include "Tools/Pack/ActorWriter.h"
#include "Tools/Pack/GltfActor.h"

// Sends the figures through the packer's writer and the game's loader, so that the tests see them
// as they are after packing. The instances refer to the data that the fixture owns and must not
// outlive it.
class Girl : public testing::Test {
protected:
    Girl() {
        // Has to come before Load, which finds its reader by the kind of resource.
        qkSetResourceLoader(qkResourceKind::Actor, qaLoadActorResource);
        m_pxBody = Load(HOUSE "/Disc/Packages/figures/mirel_body.glb");
        m_pxMoves = Load(HOUSE "/Disc/Packages/figures/figure_moves.glb");
    }
    static std::unique_ptr<qkResource> Load(const char* file) {
        return qkReadResource(qkResourceKind::Actor, WriteActor(ReadGltfActor(file)->m_xActor));
    }
    static const qaActorData& Actor(const std::unique_ptr<qkResource>& resource) {
        return dynamic_cast<const qaActorData&>(*resource);
    }

    std::unique_ptr<qaActorInstance> Create(qaAnimationKind kind, int limit) const {
        auto girl = qaCreateActorInstance(Actor(m_pxBody), kind, limit);
        qaBindAnimation(Actor(m_pxMoves), *girl);
        return girl;
    }
    const qaAnimSegment* Find(const char* name) const { return qaFindSegment(&Actor(m_pxMoves), name); }

    std::unique_ptr<qkResource> m_pxBody, m_pxMoves;
};

TEST_F(Girl, GoesAsFarAsHerFeetCarryHer) {
    auto girl = Create(qaAnimationKind::Channels, 1);
    const qaAnimSegment* walk = Find("seg_walk1");
    ASSERT_TRUE(walk);
    qaStartChannelAnimation(*girl, {.m_pxSegment = walk, .m_bLoop = true});
    int frames = (walk->m_iEnd - walk->m_iStart) / qaFrameUnits;
    const auto& keys = Actor(m_pxMoves).m_axNodes[0].m_xPositions;
    // The way of one cycle is the difference in z between the two ends of the walk, taken from the
    // track of the first node.
    float cycle = qaSampleVectorTrack(keys, walk->m_iEnd).z - qaSampleVectorTrack(keys, walk->m_iStart).z;

    // While a foot stands on the ground it stays where it is. She walks towards negative z.
    const qaNodeInstance& foot = *qaFindNodeById(*girl, "j_ankle_r");
    qmVector stood;
    // Two cycles, so that the return to the segment's start is walked through as well.
    for (int frame = 1; frame <= 2 * frames; ++frame) {
        qaUpdateActorAnimation(*girl, 1, qaRootMotion::Step);
        girl->m_xPosition += girl->m_xRootStep;
        qaPrepActorInstance(*girl, true);
        qmVector stands = qaGetNodePosition(*girl, foot);
        int part = frame % frames;
        // The right foot stands in this part of the cycle. With 30 frames, for example, parts 17
        // to 19 are compared, each with the frame before it.
        if (part > frames / 2 + 1 && part < frames * 2 / 3) EXPECT_NEAR(stands.z, stood.z, 0.3f) << frame;
        stood = stands;
    }
    EXPECT_NEAR(girl->m_xPosition.z, 2 * cycle, 0.05f);
    EXPECT_NEAR(cycle * 60 / float(frames), -134.5f, 0.5f);  // as fast as the game counts on
}

// No bone turns faster while she changes from walking to running than when she runs.
TEST_F(Girl, BeginsToRunWithoutAJump) {
    auto girl = Create(qaAnimationKind::MotionLayers, 4);
    qaMotionLayer &walk = *qaAddMotionLayer(*girl), &jog = *qaAddMotionLayer(*girl);
    qaPlayLayerAnimation(walk, {.m_pxSegment = Find("seg_walk1"), .m_iLoops = -1});
    qaPlayLayerAnimation(jog, {.m_pxSegment = Find("seg_jog1"), .m_iLoops = -1});
    qaSetMotionLayerWeight(jog, 0, 0);

    // Gives the greatest angle by which any node turns in a single frame. It also moves the
    // animation on, so the order of its calls matters. The turns before a frame are found by
    // m_iIndex, which must be the node's place in the list.
    auto fastest = [&](int frames) {
        float most = 0;
        for (int i = 0; i < frames; ++i) {
            std::vector<qmQuat> before;
            for (const qaNodeInstance& node : girl->m_axNodes) before.push_back(node.m_xOrientation);
            qaUpdateActorAnimation(*girl, 1);
            for (const qaNodeInstance& node : girl->m_axNodes) {
                float turned = qmQuatRotateTowards(before[size_t(node.m_iIndex)], node.m_xOrientation, 0).m_fAngle;
                most = std::max(most, turned);
            }
        }
        return most;
    };
    // Lets her walk for a while before the change; the result isn't needed.
    fastest(20);
    qaSetMotionLayerWeight(walk, 0, 0.25f);
    qaSetMotionLayerWeight(jog, 1, 0.25f);
    // The change is measured first and plain running after it, since the declarations are worked
    // out from left to right.
    float changing = fastest(20), running = fastest(36);
    // A girl who hardly moves would make the comparison below meaningless.
    EXPECT_GT(running, 0.05f);
    EXPECT_LT(changing, running * 1.1f);
}
