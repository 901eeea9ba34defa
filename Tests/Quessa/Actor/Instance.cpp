/*
 * Checks how an instance turns the poses of its nodes into places in the world, and what else can
 * act on them: other data, springs, extra matrices, cameras and morph targets. Most tests stand a
 * Walker up, change the instance or its nodes, prepare it and then read the places. Its body is
 * node 1, at a height of 5, and its arm is node 2, 10 further along x. Places are read after
 * preparing, because a changed node has no effect on the matrices before that.
 */
#include <gtest/gtest.h>

#include "Quessa/Actor/CameraRecord.h"
#include "Tests/Quessa/Actor/Walker.h"

static const qmQuat s_xQuarter = qmMatrixToQuat(qmMatrixRotateY(qmPi / 2));  // turns x to -z

TEST(ActorInstance, CarriesItsNodes) {
    Walker walker;
    auto actor = walker.Stand();
    actor->m_xPosition = {100, 0, 0};
    actor->m_xScale = {2, 2, 2};
    qaNodeInstance &motion = actor->m_axNodes[0], &body = actor->m_axNodes[1];
    qaNodeInstance& arm = *qaFindNodeById(*actor, "ARM");
    EXPECT_EQ(arm.m_pxParent, &body);
    EXPECT_EQ(motion.m_pxFirstChild, &body);
    EXPECT_EQ(actor->m_pxMotionNode, &motion);

    motion.m_xPosition = {0, 0, 50};  // is the actor's own movement, and moves nobody here
    body.m_xOrientation = s_xQuarter;
    body.m_xScale = {1, 3, 3};
    arm.m_xPosition = {10, 1, 0};
    qaPrepActorInstance(*actor, true);
    ExpectNear(qaGetNodePosition(*actor, body), {100, 10, 0});
    // The place of the arm, {10, 1, 0}, is stretched by the body to {10, 3, 0}, turned to {0, 3,
    // -10}, doubled by the actor and added to {100, 10, 0}.
    ExpectNear(qaGetNodePosition(*actor, arm), {100, 16, -20});
    // One unit along the arm's z becomes 2 along x: the actor's scale counts, but the body's 3
    // moves only the place of the arm and isn't handed on to it.
    ExpectNear(qaGetNodePosition(*actor, arm, {0, 0, 1}), {102, 16, -20});
    ExpectNear(qmQuatAxisX(qaGetNodeOrientation(*actor, arm)), {0, 0, -1});

    // With this flag the arm keeps its last matrix, so the place that is emptied here doesn't
    // show.
    arm.m_iFlags |= qaNoPrep;
    arm.m_xPosition = {};
    qaUpdateNodeMatrices(*actor);
    ExpectNear(qaGetNodePosition(*actor, arm), {100, 16, -20});
}

TEST(ActorInstance, TakesOtherData) {
    Walker walker, coarse, other;
    auto actor = walker.Stand();
    EXPECT_TRUE(qaAttachActorData(coarse.m_xActor, *actor));
    EXPECT_EQ(actor->m_axNodes[2].m_pxNode, &coarse.m_xActor.m_axNodes[2]);
    // A fourth node: data with another number of nodes is refused.
    other.AddNode("tail", 0, {});
    EXPECT_FALSE(qaAttachActorData(other.m_xActor, *actor));

    // Nodes are found by their names, wherever they stand.
    std::swap(other.m_xActor.m_axNodes[1], other.m_xActor.m_axNodes[3]);
    // Without its id the arm finds no track. It gets -1 and is left out of updates, while the body
    // finds its track at place 3 after the swap.
    other.m_xActor.m_axNodes[2].m_iId = 0;
    qaBindAnimation(other.m_xActor, *actor);
    EXPECT_EQ(actor->m_axNodes[1].m_iAnimation, 3);
    EXPECT_EQ(actor->m_axNodes[2].m_iAnimation, -1);
    EXPECT_TRUE(actor->m_axNodes[2].m_iFlags & qaNoUpdate);
    qaSampleAnimationAll(*actor, other.m_xActor, 60 * qaFrameUnits);
    EXPECT_EQ(actor->m_axNodes[1].m_xOrientation, qmQuatRotationY(qmPi * 0.999f));
}

// Some actors animate all their nodes; but a place that isn't animated stays as it is.
TEST(ActorInstance, MayTakeInNodesThatRest) {
    Walker walker;
    auto actor = walker.Stand();
    for (qaNodeInstance& node : actor->m_axNodes) node.m_iFlags |= qaNoUpdate;
    qaNodeInstance &body = actor->m_axNodes[1], &arm = actor->m_axNodes[2];
    arm.m_xPosition = {20, 0, 0};
    // False comes first, because the body must still have its untouched turn then. True overrules
    // the flag that was set on all nodes.
    for (bool all : {false, true}) {
        actor->m_bUpdateAllNodes = all;
        qaSampleAnimation(*actor, walker.m_xActor, 60 * qaFrameUnits);
        EXPECT_EQ(body.m_xOrientation, all ? qmQuatRotationY(qmPi * 0.999f) : qmQuat());
        EXPECT_EQ(arm.m_xPosition, qmVector(20, 0, 0));
    }
}

// The arm stays behind when the actor jumps, but never further than it stretches, and comes after it.
TEST(ActorInstance, Swings) {
    Walker walker;
    auto actor = walker.Stand();
    qaNodeInstance& arm = actor->m_axNodes[2];
    arm.m_iFlags |= qaSpringy;
    actor->m_bOrientationOnly = true;  // only such actors swing
    // The first vector is where the arm already stands, so that it begins at rest.
    arm.m_xSpring = {{10, 5, 0}, {}, 0.5f, 0.2f, 1};
    actor->m_fTicks = 1;
    actor->m_xPosition = {0, 0, 12};
    qaPrepActorInstance(*actor, true);
    // One tick brings it a fifth of the way: 0.2 * 12 = 2.4.
    ExpectNear(qaGetNodePosition(*actor, arm), {10, 5, 2.4f});
    actor->m_xPosition = {0, 0, 100};
    qaPrepActorInstance(*actor, true);
    // A fifth of the way would leave it far behind, so it is pulled along to 10 units from its
    // goal.
    ExpectNear(qaGetNodePosition(*actor, arm), {10, 5, 90});
    for (int i = 0; i < 100; ++i) qaPrepActorInstance(*actor, true);
    ExpectNear(qaGetNodePosition(*actor, arm), {10, 5, 100}, 0.01f);
}

TEST(ActorInstance, IsMovedByWhoeverWantsIt) {
    Walker walker;
    auto actor = walker.Stand();
    qaNodeInstance& arm = actor->m_axNodes[2];
    qaPrepActorInstance(*actor, true);
    const qmVector before = qaGetNodeLocalPosition(arm);
    // This matrix is applied on top of the pose: it lifts the arm by 3 and turns it by one radian,
    // whose quaternion has sin(0.5) as its y.
    arm.m_xPreMatrix = qmMatrixSetPosition(qmMatrixRotateY(1), {0, 3, 0});
    qaPrepActorInstance(*actor, true);
    ExpectNear(qaGetNodeLocalPosition(arm), before + qmVector{0, 3, 0});
    EXPECT_NEAR(std::abs(qaGetNodeTransform(*actor, arm).m_xOrientation.y), std::sin(0.5f), 1e-4f);

    qaCamera camera;
    // The eye sits one unit above the arm, which was lifted by 3; hence the 4 below. The target
    // follows a pointer to before, which has to live as long as the camera is used.
    camera.m_xEye.m_xSource = qaCameraPoint::OnNode{&actor->m_xWorldMatrix, &arm, {0, 1, 0}, 0.5f};
    camera.m_xTarget = qaCameraPoint{qaCameraPoint::Followed{&before}};
    EXPECT_FALSE(qaUpdateCamera());
    EXPECT_EQ(qaSetCurrentCamera(&camera), nullptr);
    EXPECT_TRUE(qaUpdateCamera());
    ExpectNear(qdGetView().m_xEye, before + qmVector{0, 4, 0});
    EXPECT_EQ(qaEvalCameraPoint(camera.m_xEye).m_fRoll, 0.5f);
    // Takes the camera out of use before it goes out of scope, or a pointer to it would stay
    // behind.
    EXPECT_EQ(qaSetCurrentCamera(nullptr), &camera);
}

TEST(ActorInstance, GathersItsMeshes) {
    Walker walker;
    for (size_t node : {1, 2}) {
        auto mesh = std::make_unique<qaMeshBlock>();
        mesh->m_axVertices = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0, 0, 0, 1, qWhite, 0.5f, 0.25f}};
        mesh->m_aiIndices = {0, 1, 2};
        mesh->m_axPrimitives = {{{}, 0, 3}};
        walker.m_xActor.m_axNodes[node].m_pxMesh = std::move(mesh);
    }
    auto actor = walker.Stand();
    actor->m_xPosition = {0, 0, 7};
    qaPrepActorInstance(*actor, true);
    qaMeshData all = qaGatherMeshData(*actor), arm = qaGatherMeshData(*actor, &actor->m_axNodes[2]);
    ASSERT_EQ(all.m_axPositions.size(), 6u);
    // The vertices follow in the order of the nodes, so number 4 is the arm's second: {1, 0, 0} +
    // {10, 5, 0} + {0, 0, 7}. The arm's indices are raised by the 3 vertices of the body.
    ExpectNear(all.m_axPositions[4], {11, 5, 7});
    EXPECT_EQ(all.m_axTriangles.at(1).m_aiVertices, (std::array<uint32_t, 3>{3, 4, 5}));
    EXPECT_EQ(all.m_axTriangles[1].m_afCoordinates[2], (std::array{0.5f, 0.25f}));
    EXPECT_EQ(arm.m_axPositions.size(), 3u);
    actor->m_axNodes[2].m_iFlags |= qaHidden;
    EXPECT_EQ(qaGatherMeshData(*actor, nullptr, qaGatheredNodes::Visible).m_axPositions.size(), 3u);
    EXPECT_EQ(qaGatherMeshData(*actor, nullptr, qaGatheredNodes::Hidden).m_axTriangles.size(), 1u);
}

TEST(ActorInstance, MixesMorphTargets) {
    Walker walker;
    // Keys at frames 0 and 10 with weights and target numbers. Halfway between them, target 3
    // falls from 1 to 0.5, target 5 goes from 0.5 to 0.75 on its way to 1, and target 7 rises to
    // 0.2 on its way to 0.4. Targets are matched by number, not by their slot in the key.
    walker.m_xActor.m_axNodes[1].m_xMorphs = {{0, 10}, {{{1, 0.5f, 0}, {3, 5, 0}}, {{1, 0.4f, 0}, {5, 7, 0}}}};
    auto actor = walker.Stand();
    qaSampleAnimation(*actor, walker.m_xActor, 5 * qaFrameUnits);
    const qaNodeInstance& body = actor->m_axNodes[1];
    EXPECT_EQ(body.m_aiMorphTargets, (std::array<uint8_t, 6>{3, 5, 7}));
    EXPECT_FLOAT_EQ(body.m_afMorphWeights[0], 0.5f);
    EXPECT_FLOAT_EQ(body.m_afMorphWeights[1], 0.75f);
    EXPECT_FLOAT_EQ(body.m_afMorphWeights[2], 0.2f);
}
