/*
 * Drives player objects with scripted stick and button input and checks where they end up. Start
 * builds the same plane, camera and controller for each test and adds the given YAML fields to the
 * player. A test then hands an input script to the console, runs as many frames as that input
 * lasts, and reads the player's world transform.
 */
#include "Veltra/Physics/Players.h"

#include "Console/Script.h"
#include "Tests/Quessa/Actor/Walker.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/ActorWriter.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Physics/RollerBall.h"

struct Players : WorldTest {
    // On a plane, with the camera behind it.
    CVWorldNodeSimObject& Start(const std::string& player) {
        // The given fields go into the still open map of the last node, which the brace behind
        // them closes. Channels count from 0, so jumpChannel 2 is Jump.
        m_pxWorld = Load(R"(
unitScale: 100
sectors:
  - nodes:
      - {keyword: camera, placement: {position: [0, 100, -500]}}
      - {keyword: simulation}
      - {keyword: simulation_object, body: {SimBodyPlane: {moving: no}}}
      - keyword: controller
        name: Pad
        channels:
          - {name: X, bindings: [{input: stick x}]}
          - {name: "Y", bindings: [{input: stick y}]}
          - {name: Jump, bindings: [{input: A}]}
        sticks: [{xChannel: 0, yChannel: 1}]
      - {keyword: simulation_object, name: Player, placement: {position: [0, 30, 0]}, body: {SimBodySphere: {radius: 30, noRotation: yes}}, )" +
                         player + "}");
        Run(30);
        return dynamic_cast<CVWorldNodeSimObject&>(*m_pxWorld->FindNode("Player"));
    }

    Ref<CVMode_World> m_pxWorld;
};

TEST_F(Players, WalkAndJump) {
    CVWorldNodeSimObject& player =
        Start("entityClass: {DefaultVeltraPlayer1stPerson: {controller: Pad, jumpChannel: 2, moveSpeed: 200}}");
    // A reference, so it shows the current place after each run.
    const qmVector& place = player.m_pxWorldTransform->m_xPosition;
    Console::FollowScript("stick 1 0 1 60");
    Run(60);
    EXPECT_GT(place.z, 150);
    EXPECT_NEAR(place.x, 0, 5);
    EXPECT_NEAR(place.y, 30, 3);

    Run(30);                             // it stands still, and its body sleeps
    Console::FollowScript("hold A 90");  // it jumps only once
    float highest = 0;
    // The height is read after every frame, since the top of the jump lies somewhere within the
    // 90. A is held to the end, so a second jump would leave the player off its resting height of
    // 30.
    for (int frame = 0; frame < 90; ++frame) {
        Run(1);
        highest = std::max(highest, place.y);
    }
    EXPECT_GT(highest, 80);
    EXPECT_NEAR(place.y, 30, 3);
}

// Their steps carry them, or else a speed of their own.
TEST_F(Players, MoveTheirLegs) {
    Walker walker;
    walker.AddSegment("walk", 0, 60);
    walker.AddSegment("wave", 0, 30);
    Pack("bodies", {{Name("body"), qkResourceKind::Actor, WriteActor(walker.m_xActor)}});
    m_pxEngine->m_xPackages.RequestByName("bodies", 4, nullptr);
    for (std::string stepped : {"no", "yes"}) {
        SCOPED_TRACE(stepped);
        CVWorldNodeSimObject& player = Start(
            "stepped: " + stepped +
            ", meshes: [{name: body}], usesLayers: yes, channelCount: 5, entityClass: {DefaultVeltraPlayer3rdPerson: "
            "{controller: Pad, idle: wave, walk: walk, run: walk}}");
        auto& actor = dynamic_cast<CVNodeActorResource&>(*player.GetActor());
        // The walk already plays while the player stands; only the weights of the layers change
        // once it moves.
        ASSERT_TRUE(actor.IsPlaying("walk"));
        Console::FollowScript("stick 1 1 0 60");  // to the right
        Run(60);
        const float way = player.m_pxWorldTransform->m_xPosition.x;
        EXPECT_GT(stepped == "yes" ? -way : way, 45) << "its own steps go backwards";
        EXPECT_GT(qaFindMotionLayer(*actor.GetInstance(), "walk")->m_fWeight, 0.9f);
        EXPECT_LT(qaFindMotionLayer(*actor.GetInstance(), "wave")->m_fWeight, 0.1f);
    }
}

TEST_F(Players, RollWhereTheStickPoints) {
    auto& ball =
        dynamic_cast<CVWorldNodeRollerBall&>(Start("entityClass: {ZeffRollerBall: {force: 15, controller: Pad}}"));
    CVController other;
    // A pad without input comes first and must leave the ball at its start; with no pad set, it
    // follows the stick. The null also comes last so that the ball does not keep a pointer to the
    // local controller.
    for (const auto& [pad, least, most] : {std::tuple(&other, -1, 1), {(CVController*)nullptr, 20, 2000}}) {
        ball.m_pxController = pad;
        Console::FollowScript("stick 1 0 1 60");
        Run(60);
        EXPECT_GE(ball.m_pxWorldTransform->m_xPosition.z, least);
        EXPECT_LE(ball.m_pxWorldTransform->m_xPosition.z, most);
    }
}
