/*
 * Builds small worlds from YAML and checks which camera is shown and where it stands. Load packs
 * the given nodes into one sector and adds the camera manager. The first tests push, pop, hold and
 * retarget cameras through that manager. The later ones move the target node, run frames and
 * measure the camera's transform against her. A position that is written straight into a local
 * transform is followed by TransformChanged, and most limits are ranges, because the cameras glide
 * to their places over several frames.
 */
#include "Game/Cameras/CameraManager.h"

#include <utility>

#include "Game/App/Classes.h"
#include "Game/Cameras/FollowCamera.h"
#include "Game/Cameras/HintCamera.h"
#include "Game/Common/Prompt.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Tests/Quessa/Actor/Walker.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/ActorWriter.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/Nodes/Prop.h"
#include "Veltra/World/Nodes/Room.h"

namespace {

class Cameras : public WorldTest {
protected:
    Cameras() { CRegisterGameClasses(); }

    // The manager is appended right behind the given nodes, so their text has to end with a comma.
    // This Load hides the one of WorldTest, which is why that is called by its full name.
    void Load(const std::string& nodes) {
        m_pxWorld =
            WorldTest::Load<CGameMode_World>("sectors: [{name: World, nodes: [" + nodes +
                                             "{keyword: refpoint, name: Manager, entityClass: Camera Manager}]}]");
        m_pxManager = CCameraManager::Find(*m_pxWorld);
    }
    std::string GetCurrent() const { return m_pxManager->GetCurrent() ? m_pxManager->GetCurrent()->GetName() : "none"; }

    Ref<CGameMode_World> m_pxWorld;
    CCameraManager* m_pxManager = nullptr;
};

// Writes down a room only when the base class reports a change, so a room that is set again in
// each frame gives one entry.
struct RoomDiary : CGameMode_World {
    bool SetCurrentRoom(CVWorldNodeRoom* room) override {
        const bool hasChanged = CGameMode_World::SetCurrentRoom(room);
        if (hasChanged) m_asEntered.push_back(room->GetName());
        return hasChanged;
    }
    std::vector<std::string> m_asEntered;
};

}  // namespace

TEST_F(Cameras, APopBringsBackWhatWasThereBefore) {
    Load(R"(
{keyword: camera, name: A, entityClass: Static Camera, enabled: no},
{keyword: camera, name: B, entityClass: Static Camera},
{keyword: camera, name: C, entityClass: Static Camera},)");
    // A comes first but is not enabled, so B is shown. It was not pushed, so there is nothing for
    // Pop to take away.
    EXPECT_EQ(GetCurrent(), "B") << "the first that is enabled";
    EXPECT_FALSE(m_pxManager->Pop());
    EXPECT_TRUE(m_pxManager->Push("A"));
    EXPECT_FALSE(m_pxManager->Push("missing"));
    EXPECT_EQ(GetCurrent(), "A");
    EXPECT_TRUE(m_pxManager->Push("C"));
    EXPECT_EQ(m_pxWorld->m_pxCameraContext->GetCamera(), m_pxManager->GetCamera());
    EXPECT_TRUE(m_pxManager->Pop() && m_pxManager->Pop());
    EXPECT_EQ(GetCurrent(), "A");
    EXPECT_TRUE(m_pxManager->Pop());
    EXPECT_EQ(GetCurrent(), "B");
    EXPECT_FALSE(m_pxManager->Pop());
    m_pxWorld->FindNode("B")->Destroy();
    // C still stands and is enabled, but the manager does not turn to it by itself.
    EXPECT_EQ(GetCurrent(), "none");
}

TEST_F(Cameras, OfTwoWithOneNameTheLaterIsMeant) {
    Load(R"(
{keyword: camera, name: A, entityClass: Static Camera},
{keyword: camera, name: A, entityClass: Debug Camera},)");
    // Both have the same name, so only the kind tells them apart. The world begins with the first
    // enabled one, the static camera, while a push by name finds the later one, the debug camera.
    EXPECT_EQ(m_pxManager->GetKind(), CCameraKind::Static);
    EXPECT_TRUE(m_pxManager->Push("A"));
    EXPECT_EQ(m_pxManager->GetKind(), CCameraKind::Debug);
}

TEST_F(Cameras, WhoeverLetsGoTakesAwayHisOwnCameraAlone) {
    std::string nodes;
    for (const char* name : {"City", "Talk", "Photo", "Script"}) {
        nodes += "{keyword: camera, name: " + std::string(name) + ", entityClass: Static Camera},";
    }
    Load(nodes);
    CHeldCamera talk(*m_pxWorld, "Talk"), photo(*m_pxWorld, "Photo");
    // Talk lies beneath Photo by now. Letting go of it must take it out of the middle and leave
    // the picture as it is.
    talk.Release();
    EXPECT_EQ(GetCurrent(), "Photo");
    talk = {*m_pxWorld, "Talk"};
    talk.Release();
    EXPECT_EQ(GetCurrent(), "Photo");
    // It holds nothing any more, so a second release must not take away Photo, which somebody else
    // still holds.
    talk.Release();
    EXPECT_FALSE(CHeldCamera(*m_pxWorld, "missing"));
    EXPECT_EQ(GetCurrent(), "Photo");

    // Scripts take away nothing but what they showed.
    EXPECT_FALSE(m_pxManager->Pop());
    EXPECT_TRUE(m_pxManager->Push("Script"));
    talk = {*m_pxWorld, "Talk"};
    // Talk is held above Script. Pop takes Script out from beneath it, and Talk stays in the
    // picture.
    m_pxManager->Pop();
    EXPECT_EQ(GetCurrent(), "Talk");
    // The assignment also lets go of Photo, which photo held until now. Beneath Script there is
    // then Talk, and beneath that only City. This matters for the last check: with City destroyed
    // as well, nothing is left below Talk.
    photo = {*m_pxWorld, "Script"};
    EXPECT_EQ(GetCurrent(), "Script");
    photo.Release();
    EXPECT_EQ(GetCurrent(), "Talk");
    m_pxWorld->FindNode("City")->Destroy();
    talk.Release();
    EXPECT_EQ(GetCurrent(), "Talk") << "nothing is left to be shown in its place";
}

// Another girl is played while a script shows the ice: back on the path she is the one who is followed.
TEST_F(Cameras, AllThatShowedTheOneShowTheNext) {
    Load(R"(
{keyword: prop, name: Mirel},
{keyword: prop, name: Tavi},
{keyword: prop, name: Moon},
{keyword: camera, name: Path, entityClass: {Hint Camera: {target: Mirel}}},
{keyword: camera, name: Ice, enabled: no, entityClass: {Drag Camera: {target: Mirel}}},
{keyword: camera, name: Sky, enabled: no, entityClass: {Drag Camera: {target: Moon}}},)");
    auto shows = [&](const char* camera) {
        auto& node = dynamic_cast<CStaticCameraNode&>(*m_pxWorld->FindNode(camera));
        return node.GetGameCamera()->GetTarget().m_xNode->GetName();
    };
    m_pxManager->Push("Ice");
    // With an old target given, the cameras that showed Mirel change to Tavi, whether they are
    // shown, as Ice is, or wait, as Path does. Sky looks at the moon and keeps it.
    m_pxManager->Follow(m_pxWorld->FindNode("Tavi")->GetRef(), m_pxWorld->FindNode("Mirel"), false);
    EXPECT_EQ(shows("Ice") + shows("Path") + shows("Sky"), "TaviTaviMoon");
    m_pxManager->Push("Sky");
    // Without an old target only the camera that is shown changes. Sky turns from the moon to
    // Mirel, while Ice and Path stay with Tavi.
    m_pxManager->Follow(m_pxWorld->FindNode("Mirel")->GetRef(), nullptr, true);
    EXPECT_EQ(shows("Ice") + shows("Path") + shows("Sky"), "TaviTaviMirel");
}

// A tripod would fill the picture. Whoever shows it from elsewhere sees it, and a copy of the camera is like it.
TEST_F(Cameras, WhatACameraLooksOutOfIsNotDrawn) {
    Load(R"(
{keyword: prop, name: Tripod, meshes: [{name: tripod}]},
{keyword: prop, name: Bench, meshes: [{name: bench}]},
{keyword: camera, name: Around, entityClass: {Follow Camera: {target: Tripod}}},
{keyword: camera, name: Lens, enabled: no, entityClass: {First Person Camera: {target: Tripod}}},
{keyword: camera, name: Shop, enabled: no, entityClass: {Shop Camera: {target: Bench}}},)");
    // The mark sits on the actor of the target, not on the camera. So it has to move along when
    // the camera is changed, gets another target or is popped.
    const auto hides = [&](const char* thing) {
        return dynamic_cast<CVWorldNodeAdvanced&>(*m_pxWorld->FindNode(thing)).GetActor()->m_bCameraTarget;
    };
    EXPECT_FALSE(hides("Tripod"));
    m_pxManager->Push("Lens");
    EXPECT_TRUE(hides("Tripod"));
    const Ref<CVCamera> copy = m_pxManager->GetCamera()->Clone();
    EXPECT_EQ(static_cast<CStaticCamera&>(*copy).GetTarget().m_xNode.Get(), m_pxWorld->FindNode("Tripod"));
    // The copy still aims at the tripod and lives until the end of the test. The tripod must lose
    // its mark all the same, because only the camera that the manager shows counts.
    m_pxManager->Follow(m_pxWorld->FindNode("Bench")->GetRef(), nullptr, true);
    EXPECT_TRUE(hides("Bench") && !hides("Tripod"));
    m_pxManager->Pop();
    EXPECT_FALSE(hides("Bench"));
    m_pxManager->Push("Shop");
    EXPECT_FALSE(hides("Bench")) << "it is watched";
}

// What goes with the camera, or comes and goes with the distance, would else be wrong for one picture.
TEST_F(Cameras, ACutIsRightFromItsFirstPicture) {
    Pack("things", {{Name("post"), qkResourceKind::Actor, WriteActor(Walker().m_xActor)}});
    m_pxEngine->m_xPackages.RequestByName("things", 4, nullptr);
    Load(R"(
{keyword: dynamic_light, name: Lamp, attachment: {node: Torch}},
{keyword: dynamic_light, name: Torch, entityClass: Follow Cam Light},
{keyword: prop, name: Post, meshes: [{name: post}, {name: post, distance: 500}], placement: {position: [0, 0, 300]}},
{keyword: camera, name: Near, entityClass: Static Camera},
{keyword: camera, name: Far, entityClass: Static Camera, enabled: no, placement: {position: [0, 0, -900]}},)");
    const auto getLevel = [&] {
        return dynamic_cast<CVWorldNodeAdvanced&>(*m_pxWorld->FindNode("Post")).GetActor()->GetLevel();
    };
    Run(10);
    EXPECT_EQ(getLevel(), 0);
    // The cut comes after the nodes have been updated for this frame, which is the worst moment
    // for it. The post is 300 away from Near, below the 500 of its second mesh, and so at level 0.
    // From Far it is 1200 away, which gives level 1, and that has to be true after a single frame.
    m_pxWorld->RunAfterUpdates([&] { m_pxManager->Activate("Far"); });
    Run(1);
    EXPECT_EQ(getLevel(), 1);
    // Lamp hangs on Torch, and Torch goes with the camera. Lamp also stands before Torch in the
    // world, so its place is right only if the whole chain is brought up to date after the cut.
    EXPECT_EQ(m_pxWorld->FindNode("Lamp")->m_pxWorldTransform->m_xPosition, (qmVector{0, 0, -900}));
}

TEST_F(Cameras, TheFollowCameraLooksTheWayItsAnglesSay) {
    Load(R"(
{keyword: refpoint, name: Girl, placement: {position: [1000, 0, 0]}},
{keyword: camera, name: Eye, placement: {position: [1000, 0, 300]}, entityClass: {Follow Camera: {target: Girl, collisionMode: 0}}},)");
    auto& camera = static_cast<CFollowCamera&>(*m_pxManager->GetCamera());
    auto expectAt = [&](const qmVector& place) {
        Run(1);
        EXPECT_LT(qmDistance(camera.GetTransform()->m_xPosition, place), 0.1f);
    };
    // The camera keeps the distance at which it was placed, here 300. A first angle of 90 degrees
    // makes it look along x, so it stands at 1000 - 300 = 700. A second angle of 30 degrees lifts
    // it by 300 * sin 30 = 150 and leaves 300 * cos 30 = 259.8 along z.
    expectAt({1000, 0, 300});
    camera.SetAngles(qmPi / 2, 0);
    expectAt({700, 0, 0});
    camera.SetAngles(0, qmPi / 6);
    expectAt({1000, 150, -259.8f});
    // The place is straight above her, at a distance of 200, and that distance is taken over. The
    // angle is held at 75 degrees, which gives a height of 200 * sin 75 = 193.2 and 200 * cos 75 =
    // 51.8 to the side.
    camera.PlaceAt({1000, 200, 0});
    expectAt({1000, 193.2f, -51.8f});  // no steeper than 75 degrees

    camera.PlaceAt({1000, 0, 300});
    camera.SetRates(0, 0, 60);
    m_pxWorld->SetRequestedServices(CVServiceInput, CVServiceInput);
    Console::FollowScript("stick 1 0 1 30\ncstick 1 1 1 30");
    Run(60);
    // Half a second at a rate of 60 makes 30. The other two rates are 0, so x must not change
    // although the second stick is also pushed aside.
    EXPECT_NEAR(std::abs(camera.GetTransform()->m_xPosition.z - 300), 30, 3);
    EXPECT_NEAR(camera.GetTransform()->m_xPosition.x, 1000, 0.1f);
}

TEST_F(Cameras, TheHintCameraGoesBehindWhoWalks) {
    Load("{keyword: prop, name: Girl}, {keyword: camera, name: Eye, entityClass: {Hint Camera: {target: Girl}}},");
    CVWorldNode& girl = *m_pxWorld->FindNode("Girl");
    auto eye = [&] {
        return m_pxManager->GetCamera()->GetTransform()->m_xPosition - girl.m_pxWorldTransform->m_xPosition;
    };
    // Figures look along their negative z axis.
    EXPECT_NEAR(eye().z, 240, 5);
    EXPECT_NEAR(eye().x, 0, 1);

    girl.m_pxLocalTransform->m_xRotation = qmQuatRotationY(qmPi / 3);
    qmVector step = qmQuatRotateVector(girl.m_pxLocalTransform->m_xRotation, {0, 0, -3});
    for (int frame = 0; frame < 200; ++frame) {
        girl.Move(step);
        Run(1);
    }
    // Both vectors have length 1, so 0.98 means that the camera stands within about 11 degrees of
    // straight behind her. The height is left out, as she walks on level ground.
    EXPECT_GT(qmDot(qmVectorNormalise({eye().x, 0, eye().z}), qmVectorNormalise(-step)), 0.98f);

    // Put elsewhere, she is followed at once.
    girl.m_pxLocalTransform->m_xPosition = {5000, 0, 0};
    girl.TransformChanged();
    // She has leapt by thousands of units. A camera that glided after her would still be far away
    // after two frames.
    Run(2);
    EXPECT_LT(qmVectorLength(eye()), 300);
    m_pxManager->GetCamera()->ResetView(CCameraView::Face);
    Run(1);
    // The step points where she walks, so a positive product puts the camera in front of her.
    EXPECT_GT(qmDot(eye(), step), 0);

    // It can also be sent down to her, until she walks on.
    const float before = eye().y;
    auto& camera = static_cast<CHintCamera&>(*m_pxManager->GetCamera());
    for (int frame = 0; frame < 10; ++frame) {
        girl.Move(step);
        Run(1);
        // It begins after the third of ten frames, so seven more steps are left to bring the eye
        // down by over 10 while she goes on walking.
        if (frame == 2) camera.BeginRecentre(0, {.m_eElevation = CHintCamera::Elevation::Near, .m_iSpeed = 4});
    }
    EXPECT_LT(eye().y, before - 10);
}

// As on a rope: it keeps its distance, and turns only as far as she draws it.
TEST_F(Cameras, SheDrawsTheHintCameraAfterHer) {
    Load("{keyword: prop, name: Girl}, {keyword: camera, name: Eye, entityClass: {Hint Camera: {target: Girl}}},");
    CVWorldNode& girl = *m_pxWorld->FindNode("Girl");
    // Each way is an angle from the view: the angle by which that has turned in the end.
    const struct {
        const char* m_sWay;
        float m_fWay, m_fLeast, m_fMost;  // degrees
    } cases[] = {
        {"away from it", 0, -1, 1}, {"a little aside", 30, 25, 31}, {"aside", 90, 30, 89}, {"towards it", 180, -5, 5}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_sWay);
        // Each case starts from a view that has settled, not from the end of the case before.
        m_pxManager->GetCamera()->Snap();
        Run(1);
        const qmVector ahead = qmQuatAxisZ(m_pxManager->GetCamera()->GetTransform()->m_xRotation);
        const float before = qmAtan2(ahead.x, ahead.z), way = before + qmRadians(c.m_fWay);
        // Figures look along -z, while a way of 0 points along +z, hence the half turn. At the
        // start the camera looks along -z, so before is about 180 degrees, and who walks straight
        // away from it gets a rotation of about 0.
        girl.m_pxLocalTransform->m_xRotation = qmQuatRotationY(qmPi - way);
        for (int frame = 0; frame < 60; ++frame) {
            // The way is fixed at the start of the case and does not turn with the view. So this
            // shows only how far she pulls the camera round: at 90 degrees aside it follows by at
            // least 30 but does not get wholly behind her.
            girl.Move(qmVector{qmSin(way), 0, qmCos(way)} * 3.8f);
            Run(1);
        }
        const CVTransform& eye = *m_pxManager->GetCamera()->GetTransform();
        const qmVector after = qmQuatAxisZ(eye.m_xRotation),
                       offset = eye.m_xPosition - girl.m_pxWorldTransform->m_xPosition;
        // The first view lies near 180 degrees, where the arctangent leaps to -180. A plain
        // subtraction could be wrong by a full turn.
        const float turn = qmDegrees(qmAngleDiff(before, qmAtan2(after.x, after.z)));
        EXPECT_TRUE(turn >= c.m_fLeast && turn <= c.m_fMost) << turn;
        EXPECT_NEAR(offset.y, 170, 30);
        EXPECT_NEAR(std::hypot(offset.x, offset.z), 270, 40) << "it draws back a little before who comes nearer";
    }
}

// Who is steered by what is seen turns with the view, and the view with her. Nearly straight ahead stays straight.
TEST_F(Cameras, TheHintCameraTurnsWithWhoIsSteeredAside) {
    Load("{keyword: prop, name: Girl}, {keyword: camera, name: Eye, entityClass: {Hint Camera: {target: Girl}}},");
    CVWorldNode& girl = *m_pxWorld->FindNode("Girl");
    const auto look = [&] {
        const qmVector ahead = qmQuatAxisZ(m_pxManager->GetCamera()->GetTransform()->m_xRotation);
        return qmAtan2(ahead.x, ahead.z);
    };
    const struct {
        float m_fAside, m_fLeast, m_fMost;  // degrees; the turn in a second
    } cases[] = {{3, 0, 4}, {12, 30, 80}};
    for (const auto& c : cases) {
        m_pxManager->GetCamera()->Snap();
        Run(1);
        const float before = look();
        for (int frame = 0; frame < 60; ++frame) {
            // The way is taken from the present view in each frame, as for a player who holds the
            // stick at one angle. As the view turns she turns too, so the turn can grow past the
            // 12 degrees of the stick, while 3 degrees must lead to hardly any.
            const float way = look() + qmRadians(c.m_fAside);
            girl.m_pxLocalTransform->m_xRotation = qmQuatRotationY(qmPi - way);
            girl.Move(qmVector{qmSin(way), 0, qmCos(way)} * 3.3f);
            Run(1);
        }
        const float turn = qmDegrees(qmAngleDiff(before, look()));
        EXPECT_TRUE(turn >= c.m_fLeast && turn <= c.m_fMost) << c.m_fAside << ": " << turn;
    }
}

// On no machine are all frames equally long.
TEST_F(Cameras, TheHintCameraGoesEvenlyInUnevenFrames) {
    Load("{keyword: prop, name: Girl}, {keyword: camera, name: Eye, entityClass: {Hint Camera: {target: Girl}}},");
    Run(1);
    CStaticCamera& camera = *m_pxManager->GetCamera();
    CVWorldNode& girl = *m_pxWorld->FindNode("Girl");
    float least = 1000, most = 0;
    for (int frame = 0; frame < 200; ++frame) {
        girl.Move({0, 0, -3.3f});
        girl.TransformChanged();
        const qmVector before = camera.GetTransform()->m_xPosition;
        // The test steps the camera itself instead of running frames, so that it can choose their
        // length. One frame of 0.98 and two of 1.01 make 1 on average, while she walks the same
        // 3.3 in each.
        camera.UpdateTransitions(frame % 3 == 0 ? 0.98f : 1.01f);
        const float way = qmDistance(camera.GetTransform()->m_xPosition, before);
        // The first 121 frames are left out, until the camera has gathered its speed. The frame
        // lengths alone differ by 1.01 / 0.98, about 1.03, so a limit of 1.05 allows that and
        // little more.
        if (frame > 120) least = std::min(least, way), most = std::max(most, way);
    }
    EXPECT_LT(most / least, 1.05f);
}

TEST_F(Cameras, TheHintCameraStaysOutOfWalls) {
    struct Wall {
        qmVector m_xMiddle, m_xSize;
        bool Contains(const qmVector& point) const {
            qmVector way = point - m_xMiddle;
            // The size is the whole extent of the box, so the distance from the middle is doubled
            // for the comparison. A point on the surface is not inside.
            return 2 * std::abs(way.x) < m_xSize.x && 2 * std::abs(way.y) < m_xSize.y &&
                   2 * std::abs(way.z) < m_xSize.z;
        }
    };
    // An alley with a bend, a dead end and a post.
    const Wall walls[] = {{{-150, 150, 0}, {60, 300, 1200}},   {{150, 150, 200}, {60, 300, 800}},
                          {{400, 150, -600}, {1200, 300, 60}}, {{650, 150, -180}, {940, 300, 60}},
                          {{1000, 150, -400}, {60, 300, 500}}, {{500, 150, -400}, {40, 300, 40}}};
    std::string nodes =
        R"(
{keyword: simulation, name: Physics},
{keyword: prop, name: Girl},
{keyword: camera, name: Eye, near: 15, entityClass: {Hint Camera: {target: Girl}}},)";
    auto row = [](const qmVector& v) {
        return "[" + std::to_string(v.x) + ", " + std::to_string(v.y) + ", " + std::to_string(v.z) + "]";
    };
    for (const Wall& wall : walls) {
        nodes += "{keyword: simulation_object, name: Wall, placement: {position: " + row(wall.m_xMiddle) +
                 "}, body: {SimBodyBox: {moving: no, size: " + row(wall.m_xSize) + "}}},";
    }
    Load(nodes);
    CVWorldNode& girl = *m_pxWorld->FindNode("Girl");
    // Makes sure that the walls are there for rays. Otherwise nothing would ever be hidden, and
    // the count below would say nothing.
    ASSERT_FALSE(CRayCast(*m_pxWorld, {0, 100, 0}, {-300, 0, 0}).empty());
    const qmVector route[] = {{0, 0, 500},    {0, 0, -400}, {350, 0, -300}, {900, 0, -400},
                              {600, 0, -500}, {0, 0, -400}, {0, 0, 500}};
    girl.m_pxLocalTransform->m_xPosition = route[0];
    girl.TransformChanged();
    int inside = 0, hidden = 0, leaps = 0, frames = 0;
    float distance = 0, nearest = 1000;
    for (size_t i = 1; i < std::size(route); ++i) {
        qmVector way = route[i] - route[i - 1];
        // Steps of about 3 units: the first leg is 900 long and takes 300 steps. She turns at once
        // at the start of each leg, which is the hardest case for a camera that swings after her.
        int steps = int(qmVectorLength(way) / 3);
        girl.m_pxLocalTransform->m_xRotation = qmQuatRotationY(qmAtan2(way.x, -way.z));
        girl.m_pxLocalTransform->m_bRotated = true;
        for (int step = 0; step < steps; ++step, ++frames) {
            girl.Move(way * (1 / float(steps)));
            Run(1);
            const qmVector& eye = m_pxManager->GetCamera()->GetTransform()->m_xPosition;
            qmVector head = girl.m_pxWorldTransform->m_xPosition + qmVector{0, 100, 0};
            inside += std::ranges::any_of(walls, [&](const Wall& wall) { return wall.Contains(eye); });
            hidden += !CRayCast(*m_pxWorld, eye, head - eye).empty();
            // Only the distance across the ground counts, so a camera that escapes upwards over
            // her head is too near as well.
            nearest = std::min(nearest, std::hypot(eye.x - head.x, eye.z - head.z));
            const float before = std::exchange(distance, qmDistance(eye, head));
            // A leap is a change of more than 8 in the distance to her head within one frame,
            // though she moves only about 3. The first frame has no distance to compare with and
            // does not count.
            leaps += frames > 0 && std::abs(distance - before) > 8;
        }
    }
    // The whole route takes 1214 frames. So the eye may be inside a wall in fewer than 48 of them,
    // and the view to her head may be blocked in fewer than 121.
    EXPECT_LT(inside, frames / 25) << "for a moment it looks through a corner";
    EXPECT_GT(nearest, 110) << "else she is out of the picture";
    EXPECT_LT(hidden, frames / 10);
    EXPECT_LT(leaps, 8) << "in a few frames only";
}

TEST_F(Cameras, TheHintCameraStandsOnHerSideOfAWall) {
    Load(R"(
{keyword: simulation, name: Physics},
{keyword: prop, name: Girl},
{keyword: simulation_object, name: Wall, placement: {position: [0, 150, 80]}, body: {SimBodyBox: {moving: no, size: [2000, 300, 40]}}},
{keyword: camera, name: Eye, near: 15, entityClass: {Hint Camera: {target: Girl}}},)");
    Run(2);
    m_pxManager->GetCamera()->Snap();
    const qmVector& eye = m_pxManager->GetCamera()->GetTransform()->m_xPosition;
    // The wall reaches from z = 60 to z = 100, and the usual place of the camera, 240 behind her,
    // lies beyond it. It must choose another side and still keep its distance, not squeeze in
    // between her and the wall.
    EXPECT_LT(eye.z, 60) << "though she has her back to it";
    EXPECT_GT(qmVectorLength(eye), 200);
}

TEST_F(Cameras, TheHintCameraLetsHerPassToTheWallBehindIt) {
    Load(R"(
{keyword: simulation, name: Physics},
{keyword: prop, name: Girl},
{keyword: simulation_object, name: Wall, placement: {position: [0, 150, 300]}, body: {SimBodyBox: {moving: no, size: [2000, 300, 40]}}},
{keyword: camera, name: Eye, near: 15, entityClass: {Hint Camera: {target: Girl}}},)");
    CVWorldNode& girl = *m_pxWorld->FindNode("Girl");
    Run(2);
    float nearest = 1000;
    for (int frame = 0; frame < 60; ++frame) {
        // The near side of the wall is at z = 280, so the camera, at about 240, has hardly any
        // room to draw back. She walks 240 towards it in these 60 frames and has to get past it
        // somewhere.
        girl.Move({0, 0, 4});
        Run(1);
        const qmVector way =
            m_pxManager->GetCamera()->GetTransform()->m_xPosition - girl.m_pxWorldTransform->m_xPosition;
        nearest = std::min(nearest, std::hypot(way.x, way.z));
    }
    EXPECT_GT(nearest, 150) << "else she would fill the picture";
}

TEST_F(Cameras, SheIsSeenFromBesideAGate) {
    Load(R"(
{keyword: portal, name: Gate, axis: 1, firstRoom: Path, secondRoom: Ice},
{keyword: room, name: Path, portals: [Gate]},
{keyword: room, name: Ice, portals: [Gate], children: [{keyword: prop, name: Girl}]},
{keyword: camera, name: Eye, entityClass: {Hint Camera: {target: Girl}}},)");
    CVWorldNode& girl = *m_pxWorld->FindNode("Girl");
    girl.m_pxLocalTransform->m_xPosition = {0, -60, -100};
    girl.TransformChanged();
    Run(2);
    // She is a child of Ice and stands 100 beyond the gate, and the camera, 240 behind her, is on
    // the side of Path.
    EXPECT_EQ(m_pxWorld->GetCurrentRoom(), m_pxWorld->FindNode("Path")) << "the camera looks through the gate";
    for (int frame = 0; frame < 50; ++frame) {
        girl.Move({4, 0, 0});
        Run(1);
    }
    EXPECT_EQ(m_pxWorld->GetCurrentRoom(), m_pxWorld->FindNode("Ice")) << "past the fence";
}

// Else the city's music would begin anew each time.
TEST_F(Cameras, WhoIsPutElsewhereLeadsTheCameraThroughNoOtherRoom) {
    // The diary needs a world class of its own, so the Load of the fixture cannot be used, and
    // m_pxWorld and m_pxManager stay empty in this test.
    auto world = WorldTest::Load<RoomDiary>(R"(
sectors:
  - nodes:
      - {keyword: portal, name: Gate, axis: 1, firstRoom: Path, secondRoom: Ice}
      - {keyword: room, name: Path, portals: [Gate]}
      - {keyword: room, name: Ice, portals: [Gate], children: [{keyword: prop, name: Girl, placement: {position: [200, -60, -100]}}]}
      - {keyword: camera, name: Eye, entityClass: {Hint Camera: {target: Girl}}}
      - {keyword: refpoint, name: Manager, entityClass: Camera Manager})");
    Run(2);
    CVWorldNode& girl = *world->FindNode("Girl");
    girl.m_pxLocalTransform->m_xPosition = {-150, -60, -100};  // the gate is between here and where the camera was
    girl.TransformChanged();
    Run(2);
    EXPECT_EQ(world->m_asEntered, std::vector<std::string>{"Ice"});
}

TEST_F(Cameras, NobodyStandsBetweenHerAndTheHintCamera) {
    Load(R"(
{keyword: simulation, name: Physics},
{keyword: prop, name: Girl},
{keyword: simulation_object, name: Floor, placement: {position: [0, -10, 0]}, body: {SimBodyBox: {moving: no, size: [900, 20, 900]}}},
{keyword: simulation_object, name: Friend, placement: {position: [0, 85, 120]}, body: {SimBodyBox: {size: [50, 170, 50]}}},
{keyword: camera, name: Eye, near: 15, entityClass: {Hint Camera: {target: Girl}}},)");
    // The friend can move and stands 120 behind her, right where the camera would look through
    // him. The camera has these frames to find a free line to her head, and it may not do so by
    // coming close.
    Run(60);
    const qmVector& eye = m_pxManager->GetCamera()->GetTransform()->m_xPosition;
    EXPECT_GT(qmVectorLength(eye), 200);
    EXPECT_TRUE(CRayCast(*m_pxWorld, eye, qmVector{0, 100, 0} - eye).empty());
}

TEST_F(Cameras, TheShopCameraKeepsLevelWithWhoWalks) {
    Load(R"(
{keyword: refpoint, name: Girl, static: no, placement: {position: [0, 0, 0]}},
{keyword: trigger_box, name: Floor, minimum: [-200, 0, -300], maximum: [200, 250, 300], placement: {position: [100, 0, 0]}},
{keyword: camera, name: Eye, entityClass: {Shop Camera: {target: Girl, limits: Floor, distance: 150, side: 3}}},)");
    // The eye is 250 above her and 150 to the side: for a girl at (50, 20, 100) that is (50, 270,
    // 250). In the third case z would be 350 but ends at the wall, at 300. In the last she is
    // beyond x = 300, and x stays at the 50 of the case before, so the order of the cases matters.
    struct {
        qmVector m_xGirl, m_xEye;
    } cases[] = {{{0, 0, 0}, {0, 250, 150}},
                 {{50, 20, 100}, {50, 270, 250}},
                 {{50, 20, 200}, {50, 270, 300}},  // no further than the wall
                 {{500, 20, 0}, {50, 270, 150}}};  // she is out of the shop
    CVWorldNode& girl = *m_pxWorld->FindNode("Girl");
    for (const auto& c : cases) {
        girl.m_pxLocalTransform->m_xPosition = c.m_xGirl;
        girl.TransformChanged();
        Run(2);
        EXPECT_LT(qmDistance(m_pxManager->GetCamera()->GetTransform()->m_xPosition, c.m_xEye), 0.1f) << c.m_xGirl.x;
    }
}
