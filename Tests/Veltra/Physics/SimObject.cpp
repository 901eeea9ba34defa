/*
 * Checks how simulation objects, their rigid bodies, joints and collision groups work together in
 * worlds loaded from YAML text. A test loads a world, runs frames, 60 to the second, and compares
 * the place of a node or its body with a height or distance that follows from the layout. Tests of
 * the first fixture start with the world in Things, though some replace it; those of WorldJoints
 * begin with none and load their own. Node and body are read separately on purpose, because each
 * has to follow the other.
 */
#include "Veltra/Physics/SimObject.h"

#include "Quessa/Physics/Simulation.h"
#include "Tests/Quessa/Physics/SmallSystem.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/ActorWriter.h"
#include "Tools/Pack/BodiesSource.h"
#include "Tools/Pack/CollisionMeshWriter.h"
#include "Tools/Pack/GltfActor.h"
#include "Tools/Pack/GltfCollision.h"
#include "Veltra/Physics/CollisionNode.h"
#include "Veltra/Physics/Joint.h"

// Lengths that the tests rely on: the ball of radius 30 comes to rest at 30, and the hinge sits at
// x 460, which is the left edge of the door (500 - 40). The door's lower edge is 20 above the
// ground, so it sinks from 100 to 80 once nothing holds it. The text must end inside the list of
// nodes, because a test below appends one more.
constexpr const char* Things = R"(
unitScale: 100
sectors:
  - name: World
    nodes:
      - {keyword: collision_node, name: Group}
      - {keyword: simulation_object, name: Ground, body: {SimBodyPlane: {moving: no}}}
      - {keyword: simulation_object, name: Ball, placement: {position: [0, 150, 0]}, body: {SimBodySphere: {radius: 30}}}
      - {keyword: simulation_object, name: Door, placement: {position: [500, 100, 0]}, body: {SimBodyBox: {size: [80, 160, 10]}}}
      - {keyword: joint, name: Hinge, kind: hinge, first: Door, anchor: [460, 100, 0], placement: {position: [460, 100, 0]}, axes: ["y", x, z]}
      - {keyword: simulation, name: Physics}
)";

struct SimObject : WorldTest {
    // Casts to a reference, so a node of another type throws and fails the test at once.
    CVWorldNodeSimObject& Get(const char* name) {
        return dynamic_cast<CVWorldNodeSimObject&>(*m_pxWorld->FindNode(name));
    }

    Ref<CVMode_World> m_pxWorld = Load(Things);
};

TEST_F(SimObject, FollowsItsBodyAndItsBodyFollowsIt) {
    CVWorldNodeSimObject& ball = Get("Ball");
    Run(180);
    EXPECT_NEAR(ball.m_pxWorldTransform->m_xPosition.y, 30, 2);
    EXPECT_TRUE(ball.GetBody()->m_iState & qcBodyDisabled);  // it sleeps

    // Move adds to the present place: from (0, 30, 0) to (100, 100, 0). The body was asleep, so it
    // has to be woken as well as moved, or it would hang in the air.
    ball.Move({100, 70, 0});
    Run(1);
    EXPECT_FALSE(ball.GetBody()->m_iState & qcBodyDisabled);
    EXPECT_NEAR(ball.GetBody()->m_xPosition.x, 100, 1);
    Run(180);
    EXPECT_NEAR(ball.m_pxWorldTransform->m_xPosition.x, 100, 5);
    EXPECT_NEAR(ball.m_pxWorldTransform->m_xPosition.y, 30, 2);

    // Once detached, the ball stays where it is put: 30 + 70 = 100, with no fall during the next
    // second.
    ball.SetDetached(true);
    ball.Move({0, 70, 0});
    Run(60);
    EXPECT_NEAR(ball.m_pxWorldTransform->m_xPosition.y, 100, 2);
}

TEST_F(SimObject, MeetsRays) {
    CVSector& sector = *m_pxWorld->GetGlobalSector();
    // The second vector is the way from the start and not an end point. The last ray shows it: it
    // goes up from 500 and meets nothing, whereas a ray down to 100 would strike the ball, whose
    // top is at 180.
    auto hit = sector.RayCast({0, 500, 0}, {0, -1000, 0});
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->m_pxBody, Get("Ball").GetBody());
    hit = sector.RayCast({0, 500, 0}, {0, -1000, 0}, &Get("Ball"));
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->m_pxBody, Get("Ground").GetBody());
    // A filter is asked about each body met; turning one down lets the ray go on to what lies
    // behind it, as naming the node to ignore does above.
    auto isNoBall = [&](const qcRayResult& met) { return met.m_pxBody != Get("Ball").GetBody(); };
    hit = sector.RayCast({0, 500, 0}, {0, -1000, 0}, nullptr, isNoBall);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->m_pxBody, Get("Ground").GetBody());
    EXPECT_FALSE(sector.RayCast({0, 500, 0}, {0, 100, 0}));
}

// In any order; the memory checker watches.
TEST_F(SimObject, GoesBeforeOrAfterAllItHangsOn) {
    const char* orders[][4] = {{"Physics", "Door", "Hinge", "Ball"},
                               {"Hinge", "Physics", "Door", "Group"},
                               {"Door", "Hinge", "Ground", "Physics"}};
    for (const auto& order : orders) {
        for (const char* name : order) {
            m_pxWorld->FindNode(name)->Destroy();
            // Frames run after each removal, so that the rest is simulated while its partner is
            // already gone, such as a hinge without its door.
            Run(2);
        }
        m_pxWorld = Load(Things);
    }
}

// A raft that falls when nothing carries it, and a box that stands fast until it is sent off.
TEST_F(SimObject, GoesWhereScriptsSendIt) {
    m_pxWorld = Load(R"(
unitScale: 100
sectors:
  - name: World
    nodes:
      - {keyword: simulation, name: Physics}
      - {keyword: spline, name: Way, points: [[0, 500, 0], [9000, 500, 0]], segments: [{start: 0, end: 1, control: [9000, 0, 0], length: 9000}]}
      - {keyword: simulation_object, name: Raft, placement: {position: [0, 500, 0]}, body: {SimBodyBox: {size: [200, 20, 200]}}}
      - {keyword: simulation_object, name: Box, placement: {position: [0, 500, 900]}, body: {SimBodyBox: {moving: no}}}
      - {keyword: condition, conditions: [vfNodeEnabled: {node: Raft}], actions: [vaFollowSpline: {node: Raft, spline: Way, speed: 100}]}
      - {keyword: condition, name: Send, enabled: no, conditions: [vfNodeEnabled: {node: Box}], completion: once, actions: [vaSetVelocity: {node: Box, velocity: [0, 0, 300]}]}
)");
    // The clock counts frames, so after 240 of them the raft should be near 240 / 60 * 100 = 400
    // along the spline. The tolerance of 5 is the way of three frames.
    Run(240);
    const qmVector raft = Get("Raft").m_pxWorldTransform->m_xPosition;
    EXPECT_NEAR(raft.x, m_pxWorld->m_fClock / 60 * 100, 5);
    EXPECT_NEAR(raft.y, 500, 2);
    EXPECT_NEAR(Get("Raft").GetBody()->m_xVelocity.x, 100, 10);  // so it takes along what stands on it
    EXPECT_EQ(Get("Box").m_pxWorldTransform->m_xPosition.z, 900);

    // Half a second at 300 adds about 150 to 900, which is past 1000. Until then the box must
    // stand at exactly 900, as its body is not a moving one.
    m_pxWorld->FindNode("Send")->SetEnabled(true);
    Run(30);
    EXPECT_GT(Get("Box").m_pxWorldTransform->m_xPosition.z, 1000);
}

// Each in a world of its own, a second after it began.
TEST_F(SimObject, ScriptsChangeWhatBodiesDo) {
    // The bounds tell the outcomes apart: about 30 is at rest on the ground, 150 is the untouched
    // start, above 400 is a fall upwards, and below -100 is a fall through the ground. The copy of
    // the ball is made after its collision was switched off and must fall through as well. The
    // door stays near 100 on its hinge and drops to 80 without it.
    struct {
        const char *m_sAction, *m_sNode;
        float m_fLowest, m_fHighest;
    } cases[] = {
        {"", "Ball", 25, 35},
        {"vaSetGravityMultiplier: {node: Ball, multiplier: 0}", "Ball", 149, 151},
        {"vaSetGravityMultiplier: {node: Ball, multiplier: -1}", "Ball", 400, 1000},
        {"vaExcludeFromSimulation: {node: Ball}", "Ball", 149, 151},
        {"vaEnableCollision: {node: Ball, enable: no}", "Ball", -900, -100},
        {"vaEnableCollision: {node: Ball, enable: no}, vaReplicateNode: {node: Ball, sector: World}", "CopyOfBall",
         -900, -100},
        {"", "Door", 95, 102},
        {"vaEnableJoint: {joint: Hinge, enable: no}", "Door", 75, 85},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_sAction);
        // The old world is told to leave before another with the same node names takes its place.
        m_pxWorld->QueueExit();
        // The inner brackets are needed: Things is a plain pointer, and two literals cannot be
        // added unless one side is already a std::string. An empty action gives an empty list,
        // which leaves the world as it was.
        m_pxWorld = Load(
            Things + ("      - {keyword: condition, completion: once, actions: [" + std::string(c.m_sAction)) + "]}\n");
        Run(60);
        const float height = Get(c.m_sNode).m_pxWorldTransform->m_xPosition.y;
        EXPECT_GT(height, c.m_fLowest);
        EXPECT_LT(height, c.m_fHighest);
    }
}

// Each falls upright onto the ground, or into water that stands 100 above it.
TEST_F(SimObject, HasTheShapeOfItsKind) {
    constexpr const char* Float = "SimBodySphere: {radius: 20, mass: 10}";
    // On the ground the height is half the length of the shape, but a capsule of length 80 and
    // radius 30 rests at 40 + 30 = 70, because its length leaves out the round ends. A cone also
    // rests at 40, so its place is the middle of its height. In water, the surface is at the
    // placed height of 100 whatever the shape; a ball of radius 20 floating at 106 has 14 of its
    // 40 below the surface, which is about 28 percent of its volume.
    struct {
        const char *m_sBody, *m_sWater;
        float m_fHeight;
    } cases[] = {
        {"SimBodyBox: {size: [60, 80, 60], noRotation: yes}", "", 40},
        {"SimBodyCylinder: {radius: 30, length: 80, noRotation: yes}", "", 40},
        {"SimBodyCapsule: {radius: 30, length: 80, noRotation: yes}", "", 70},
        {"SimBodyCone: {radius: 30, length: 80, noRotation: yes}", "", 40},
        {Float, "", 20},
        {Float, "SimSystemBuoyancyBox: {size: [200, 200, 200]}", 106},
        {Float, "SimSystemBuoyancySphere: {radius: 200}", 106},
        {Float, "SimSystemBuoyancyPlane: {}", 106},
        {Float, "SimSystemBuoyancyCylinder: {radius: 200, length: 200}", 106},
        {Float, "SimSystemBuoyancyCapsule: {radius: 200, length: 200}", 106},
        {Float, "SimSystemBuoyancyCone: {radius: 900, length: 400}", 106},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.m_sBody) + " " + c.m_sWater);
        std::string things =
            "unitScale: 100\nsectors:\n  - nodes:\n      - {keyword: simulation, name: Physics}\n"
            "      - {keyword: simulation_object, body: {SimBodyPlane: {moving: no}}}\n";
        auto add = [&](const char* name, const char* more, const char* body) {
            // An empty body adds no node, which is how the cases without water are made.
            if (*body)
                things += std::string("      - {keyword: simulation_object, name: ") + name + more + ", body: {" +
                          body + "}}\n";
        };
        add("Thing", ", placement: {position: [0, 150, 0]}", c.m_sBody);
        add("Water", ", physics: system, placement: {position: [0, 100, 0]}", c.m_sWater);
        m_pxWorld->QueueExit();
        m_pxWorld = Load(things);
        // Long enough for the ball to stop bobbing before its height is compared.
        Run(400);
        EXPECT_NEAR(Get("Thing").m_pxWorldTransform->m_xPosition.y, c.m_fHeight, 4);
    }
}

// ---- Joints of each kind, on a board that would else fall

struct WorldJoints : WorldTest {};

TEST_F(WorldJoints, HoldWhatTheirKindHolds) {
    // The anchor is the left end of the board, which is 100 long and centred at x 50. There is no
    // ground in this world, so a board that its joint does not hold keeps falling.
    constexpr const char* Below = "first: Board, anchor: [0, 300, 0], placement: {position: [0, 300, 0]}, ";
    // Angles are read from the board's rotation matrix: the sine of its tilt is in [0][1], so 0.5
    // there means 30 degrees. For joints that slide, the limit is taken from the starting height:
    // 300 - 50 = 250 for the lines, 300 - 60 = 240 for the limited planar one and 300 - 80 = 220
    // for the box. Most of those boards may not rotate, since they are held at one end and their
    // weight would otherwise turn them.
    struct {
        const char* m_sKind;
        const char* m_sMore;
        std::function<void(qcBody& board)> m_fnCheck;
        const char* m_sNoRotation = "no";
    } cases[] = {
        // It hangs on its left end, level at first.
        {"limited hinge", "axes: [z, x, y], angles: [-30, 30, 0, 0]",
         [](qcBody& board) { EXPECT_NEAR(qmDegrees(std::asin(std::abs(board.m_xRotation[0][1]))), 30, 4); }},
        {"limited ball and socket", "axes: [x, z, x], angles: [0, 40, 0, 0]",
         [](qcBody& board) { EXPECT_NEAR(qmDegrees(std::asin(std::abs(board.m_xRotation[0][1]))), 40, 6); }},
        {"line", "axes: [x, y, z], parameters: [50, 0, 0, -50]",
         [](qcBody& board) { EXPECT_NEAR(board.m_xPosition.y, 250, 5); }, "yes"},
        {"limited line", "axes: [x, y, z], parameters: [50, 0, 0, -50]",
         [](qcBody& board) { EXPECT_NEAR(board.m_xPosition.y, 250, 5); }, "yes"},
        {"sprung hinge", "axes: [z, x, y], parameters: [0, 0, 0, 0, 0, 0, 0, 0, 500]",
         [](qcBody& board) { EXPECT_NEAR(board.m_xPosition.y, 300, 10); }},
        {"planar", "axes: [x, z, y]", [](qcBody& board) { EXPECT_NEAR(board.m_xPosition.y, 300, 5); }, "yes"},
        {"twistable planar", "axes: [x, z, y]", [](qcBody& board) { EXPECT_GT(board.m_xPosition.y, 280); }},
        {"limited planar", "axes: [x, y, z], parameters: [10, 60]",
         [](qcBody& board) { EXPECT_NEAR(board.m_xPosition.y, 240, 5); }, "yes"},
        {"box", "axes: [x, y, z], parameters: [10, 80, 10]",
         [](qcBody& board) { EXPECT_NEAR(board.m_xPosition.y, 220, 5); }, "yes"},
        {"fixed orientation", "", [](qcBody& board) { EXPECT_GT(board.m_xRotation[1][1], 0.95f); }},
        {"fixed", "", [](qcBody& board) { EXPECT_NEAR(board.m_xPosition.y, 300, 10); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_sKind);
        auto world = Load(std::string(R"(
unitScale: 100
sectors:
  - nodes:
      - {keyword: simulation, name: Physics}
      - {keyword: simulation_object, name: Board, placement: {position: [50, 300, 0]}, body: {SimBodyBox: {size: [100, 10, 10], noRotation: )") +
                              c.m_sNoRotation + "}}}\n      - {keyword: joint, name: Pin, " + Below +
                              "kind: " + c.m_sKind + ", angularDamping: 2, damping: 2, " + c.m_sMore + "}\n",
                          "joint");
        ASSERT_TRUE(world->FindNode("Board"));
        qcBody& board = *dynamic_cast<CVWorldNodeSimObject&>(*world->FindNode("Board")).GetBody();
        // Shows that the joint has really taken hold of the body, before its effect is measured.
        EXPECT_EQ(board.m_apxJoints.size(), 1u);
        // A board in free fall would not turn by itself, so it gets a spin that the joint has to
        // stop. The std::string makes this compare the text and not two pointers.
        if (c.m_sKind == std::string("fixed orientation")) board.m_xAngularVelocity = {3, 0, 1};
        Run(240);
        // The check reads the body, so it has to come before the world is told to leave.
        c.m_fnCheck(board);
        world->QueueExit();
        Run(2);
    }
}

// The joint sits at the centre of the mill and gravity is off, so the tenth parameter alone can
// set it turning. The height shows that it spins in place, and noDisable keeps it from falling
// asleep before it starts.
TEST_F(WorldJoints, MotorsTurnThem) {
    auto world = Load(R"(
unitScale: 100
sectors:
  - nodes:
      - {keyword: simulation, gravity: [0, 0, 0]}
      - {keyword: simulation_object, name: Mill, placement: {position: [0, 300, 0]}, body: {SimBodyBox: {size: [100, 10, 10], noDisable: yes}}}
      - {keyword: joint, kind: hinge, first: Mill, anchor: [0, 300, 0], placement: {position: [0, 300, 0]}, axes: ["z", x, "y"], parameters: [0, 0, 0, 0, 0, 0, 0, 0, 0, 5000]}
)");
    const qcBody& mill = *dynamic_cast<CVWorldNodeSimObject&>(*world->FindNode("Mill")).GetBody();
    Run(60);
    EXPECT_GT(std::abs(mill.m_xAngularVelocity.z), 1);
    EXPECT_NEAR(mill.m_xPosition.y, 300, 1);
}

// ---- What is not updated rests, also with a body that it has only just got

TEST_F(SimObject, RestsWhileItIsNotUpdated) {
    CVWorldNodeSimObject& ball = Get("Ball");
    ball.SetEnabled(false);
    Run(30);
    EXPECT_NEAR(ball.GetBody()->m_xPosition.y, 150, 5);
    // The new body is made while the object is disabled and must rest from the start. The body is
    // fetched anew for each check, because an earlier reference would name the old one.
    ball.Unresolve();
    ball.Prepare();  // another body
    Run(30);
    EXPECT_NEAR(ball.GetBody()->m_xPosition.y, 150, 5);
    ball.SetEnabled(true);
    Run(120);
    EXPECT_NEAR(ball.GetBody()->m_xPosition.y, 30, 5);
}

TEST_F(SimObject, RestsAsItIsTold) {
    using Rest = CVWorldNodeSimObject::Rest;
    CVWorldNodeSimObject& ball = Get("Ball");
    // Every pass begins where the last one ended, at rest on the ground, and lifts the ball by
    // 300. The kind of rest is set before the object is disabled, and enabling it must undo each
    // kind, so that the ball falls back to 30.
    for (Rest rest : {Rest::Never, Rest::Sleeps, Rest::SleepsDeeply, Rest::MeetsNobody, Rest::Detached}) {
        SCOPED_TRACE(int(rest));
        ball.Move({0, 300, 0});
        Run(1);
        ball.m_eRest = rest;
        ball.SetEnabled(false);
        Run(2);
        qcBody& body = *ball.GetBody();
        qcWakeBody(body);  // as whatever touches it does
        // After the wake-up call only deep sleep still holds; a ball that merely sleeps is awake
        // again.
        EXPECT_EQ(bool(body.m_iState & qcBodyDisabled), rest == Rest::SleepsDeeply);
        EXPECT_EQ(bool(body.m_iFlags & qcBodyNoCollision), rest == Rest::MeetsNobody);
        // A detached body still exists but belongs to no physics world, so the reference stays
        // good and the same body falls again later.
        EXPECT_EQ(body.m_pxWorld == nullptr, rest == Rest::Detached);
        ball.SetEnabled(true);
        Run(120);
        EXPECT_NEAR(body.m_xPosition.y, 30, 2);
    }
}

// Ends inside the list of nodes, so that tests can append theirs with the same indentation. It is
// a std::string so that a literal can be added to it directly.
static const std::string Floor = R"(
unitScale: 100
sectors:
  - nodes:
      - {keyword: simulation}
      - {keyword: simulation_object, body: {SimBodyPlane: {moving: no}}}
)";

// A dumb-bell falls on its weights, which have no bodies of their own.
TEST_F(WorldJoints, PartsBelongToWhatStandsAbove) {
    // The bar is 10 thick and would lie at 5 by itself; at 20 it is carried by the weights of
    // radius 20. The places of children are given in the world and not relative to the bar, or the
    // weights would sit 200 above it.
    auto world = Load(Floor + R"(
      - keyword: simulation_object
        name: Bar
        combinesChildren: yes
        placement: {position: [0, 200, 0]}
        body: {SimBodyBox: {size: [100, 10, 10], noRotation: yes}}
        children:
          - {keyword: simulation_object, name: Left, collisionMesh: <merged>, placement: {position: [-50, 200, 0]}, body: {SimBodySphere: {radius: 20}}}
          - {keyword: simulation_object, name: Right, collisionMesh: <merged>, placement: {position: [50, 200, 0]}, body: {SimBodySphere: {radius: 20}}}
)");
    auto get = [&](const char* name) { return dynamic_cast<CVWorldNodeSimObject&>(*world->FindNode(name)).GetBody(); };
    Run(120);
    EXPECT_EQ(get("Left"), nullptr);
    EXPECT_NEAR(get("Bar")->m_xPosition.y, 20, 2);
}

// Its model comes and goes, and the platform with it. A ball rides on it.
TEST_F(WorldJoints, WhatIsFixedMayFollowItsModel) {
    const CollisionPiece shape = ReadGltfCollision(HOUSE "/Disc/Packages/course/platform_body.collision.glb", true);
    // The collision shape and the model are in separate packages, so the model can come and go
    // while the shape stays loaded.
    Pack("test_World", {{Name("shape"), qkResourceKind::CollisionMesh, WriteCollisionMesh(shape, true)}});
    Pack("models", {{Name("platform"), qkResourceKind::Actor,
                     WriteActor(ReadGltfActor(HOUSE "/Disc/Packages/course/platform.glb")->m_xActor)}});
    auto world = Load(R"(
unitScale: 100
streams: yes
sectors:
  - name: World
    nodes:
      - {keyword: camera}
      - {keyword: simulation}
      - {keyword: simulation_object, body: {SimBodyPlane: {moving: no}}}
      - {keyword: simulation_object, name: Lift, placement: {position: [0, 200, 0]}, meshes: [{name: platform}], collisionMesh: shape, body: {SimBodyAnimMesh: {moving: no}}}
      - {keyword: simulation_object, name: Ball, placement: {position: [0, 300, 0]}, body: {SimBodyBox: {size: [20, 20, 20]}}}
)");
    auto& ball = dynamic_cast<CVWorldNodeSimObject&>(*world->FindNode("Ball"));
    auto& lift = dynamic_cast<CVWorldNodeSimObject&>(*world->FindNode("Lift"));
    // The model is missing, then present, then missing again, so the last pass shows that the
    // platform also disappears after it has once carried something.
    for (bool isThere : {false, true, false}) {
        m_pxEngine->m_xPackages.RequestByName("models", isThere ? 4 : 0, nullptr, true);
        Run(5);
        // The lift is moved by 60 in each pass, so the ball is set above its present place and not
        // above the origin. Its speed is cleared too, since it may still carry some from the pass
        // before.
        const float before = lift.m_pxLocalTransform->m_xPosition.x;
        ball.m_pxLocalTransform->m_xPosition = {before, 300, 0};
        ball.SetVelocity({});
        Run(90);
        EXPECT_EQ(ball.GetBody()->m_xPosition.y > 150, isThere);
        // Moves by 1 in each frame, so that friction can take the ball along; more than 40 of the
        // 60 must reach it.
        for (int frame = 0; frame < 60; ++frame) lift.Move({1, 0, 0}), Run(1);
        EXPECT_EQ(ball.GetBody()->m_xPosition.x > before + 40, isThere);
    }
}

// What falls onto a girl whom her animation moves stays on her head, also after she was taken out and put in again.
TEST_F(WorldJoints, FiguresMeetWhatHangsBelowThem) {
    Pack("test_World", {{Name("girl"), qkResourceKind::Actor,
                         WriteActor(ReadGltfActor(HOUSE "/Disc/Packages/figures/mirel_body.glb")->m_xActor)},
                        {Name("bodies"), qkResourceKind::SimulationData,
                         ReadBodiesSource(HOUSE "/Disc/Packages/course/falling.bodies.yaml")},
                        {Name("rope"), qkResourceKind::SimulationData, SmallSystemFile()}});
    // The thing hangs below the girl in the tree of nodes, once as a ball within a collision group
    // and once as a system of its own. There is no ground here, so only she can keep it above 110.
    for (const char* thing :
         {"{keyword: collision_node, children: [{keyword: simulation_object, name: Thing, "
          "placement: {position: [0, 160, 0]}, body: {SimBodySphere: {radius: 10}}}]}",
          "{keyword: simulation_object, name: Thing, placement: {position: [0, 160, 0]}, physics: system, data: rope, "
          "body: {SimSystem: {jointDefault: 6, static: no}}}"}) {
        auto world = Load(std::string(R"(
unitScale: 100
streams: yes
sectors:
  - name: World
    nodes:
      - {keyword: simulation}
      - {keyword: simulation_object, name: Girl, meshes: [{name: girl}], physics: system, data: bodies, body: SimSystem, children: [)") +
                          thing + "]}\n");
        auto get = [&](const char* name) { return dynamic_cast<CVWorldNodeSimObject*>(world->FindNode(name)); };
        // Without a system the next line would follow a null pointer, so the test stops here.
        ASSERT_TRUE(get("Girl")->GetSystem());
        qcChangeSystemFlags(*get("Girl")->GetSystem(), {});
        Run(40);
        EXPECT_GT(get("Thing")->GetBody()->m_xPosition.y, 110) << thing;
        world->QueueExit();
        Run(2);
    }
}

// Twenty things: four groups of five, each of which is two and three.
TEST_F(WorldJoints, ManyThingsStandInSmallGroups) {
    std::string things;
    for (int i = 0; i < 20; ++i) {
        // 7 and 20 have no common factor, so i * 7 % 20 takes each value from 0 to 19 once, in
        // mixed order: x is 0, 350, 700, 50 and so on. The groups must therefore come from the
        // places and not from the order in the file.
        things += "\n          - {keyword: simulation_object, placement: {position: [" +
                  std::to_string(i * 7 % 20 * 50) + ", 20, 0]}, body: {SimBodySphere: {radius: 20}}}";
    }
    auto world = Load(Floor + R"(
      - keyword: collision_node
        name: Group
        branches: 4
        children:)" + things);
    auto& node = dynamic_cast<CVWorldNodeCollisionNode&>(*world->FindNode("Group"));
    // A reference to the list itself, so the last check sees it after the unloading.
    const auto& groups = node.GetCollisionNode()->m_apxChildren;
    ASSERT_EQ(groups.size(), 4u);
    for (size_t i = 0; i < groups.size(); ++i) {
        ASSERT_EQ(groups[i]->m_apxChildren.size(), 2u);
        EXPECT_EQ(groups[i]->m_apxChildren[0]->m_apxChildren.size(), 2u);
        // Five neighbours at 50 apart fill 250, and the radius is 20, so group 2 holds x 500 to
        // 700 and its box begins at 480.
        EXPECT_NEAR(groups[i]->m_xBox->m_xMinimum.x, float(i) * 250 - 20, 1);
    }
    Run(10);
    for (const auto& child : node.GetChildren())
        EXPECT_NEAR(child->m_pxWorldTransform->m_xPosition.y, 20, 1) << "they still meet the ground";
    // Unloading dissolves the groups, and all twenty things hang directly below the node again.
    node.OnSectorUnloaded();
    EXPECT_EQ(groups.size(), 20u);
}
