/*
 * Plays stick and button scripts to the cameras of the game and checks where they then stand and
 * look. Load puts one camera into a world with the target in the middle and a line from Left to
 * Right through her, and lets it run for two frames. Look holds a stick for 20 frames and returns
 * the transform. The camera is not put back in between, so each look goes on from where the last
 * one ended.
 */
#include "Console/Script.h"
#include "Game/App/Classes.h"
#include "Game/Cameras/CameraManager.h"
#include "Game/Cameras/PhotoCamera.h"
#include "Game/World/GameWorld.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Overlays/Overlay.h"

namespace {

// Her target stands in the middle and looks along -z, so a camera that looks the same way has -x to its right.
class SteeredCameras : public WorldTest {
protected:
    SteeredCameras() { CRegisterGameClasses(); }

    // The text is the rest of the camera's node without its closing brace, which is added here. A
    // test can therefore close that node itself and add more, as long as it leaves the last one
    // open.
    void Load(const std::string& camera) {
        m_pxWorld = WorldTest::Load<CGameMode_World>(R"(
sectors: [{name: World, nodes: [
{keyword: refpoint, name: Girl, static: no},
{keyword: refpoint, name: Left, placement: {position: [400, 0, 0]}},
{keyword: refpoint, name: Right, placement: {position: [-400, 0, 0]}},
{keyword: textureoverlay, name: Frame, visible: no},
{keyword: camera, name: Eye, )" + camera + "}, {keyword: refpoint, name: Manager, entityClass: Camera Manager}]}]");
        m_pxWorld->SetRequestedServices(CVServiceInput, CVServiceInput);
        Run(2);
    }
    CStaticCamera& GetCamera() const { return *CCameraManager::Find(*m_pxWorld)->GetCamera(); }
    // The 20 is the number of frames for which the stick is held, and one more frame lets it go.
    // The result is a copy, so that it can be compared with a later look.
    CVTransform Look(const std::string& script = "") const {
        if (!script.empty()) Console::FollowScript(script + " 20");
        Run(21);
        return *GetCamera().GetTransform();
    }

    Ref<CGameMode_World> m_pxWorld;
};

}  // namespace

// Who looks about turns to the right, and up is up. Who goes round somebody goes to the right, and so turns to the
// left.
TEST_F(SteeredCameras, TurnAsTheSticksDo) {
    const struct {
        const char *m_sCamera, *m_sStick;
        bool m_bLooksAbout;
    } cases[] = {
        {"entityClass: {First Person Camera: {target: Girl, height: 100}}", "cstick", true},
        {"entityClass: {Photo Camera: {target: Girl, height: 100}}", "stick", true},
        {"placement: {position: [0, 50, 300], rotation: [0, 1, 0, 0]}, entityClass: {Drag Camera: {target: Girl}}",
         "cstick", false},
        {"placement: {rotation: [0, 1, 0, 0]}, entityClass: {Fashion Event Camera: {lineStart: Left, lineEnd: Right}}",
         "cstick", false},
    };
    for (const auto& c : cases) {
        Load(c.m_sCamera);
        std::string stick = std::string(c.m_sStick) + " 1 ";
        // All four look along -z at first, two of them through a half turn in their placement.
        // Otherwise the sign of x below would mean the opposite side.
        EXPECT_LT(qmQuatAxisZ(Look().m_xRotation).z, -0.9f) << c.m_sCamera;
        const float side = qmQuatAxisZ(Look(stick + "1 0").m_xRotation).x;
        // Right is -x here. Who looks about to the right gets a negative x. Who goes round her to
        // the right has to turn left to keep her in view, and gets a positive one.
        EXPECT_GT(c.m_bLooksAbout ? -side : side, 0.1f) << c.m_sCamera;
        if (c.m_bLooksAbout) {
            EXPECT_GT(qmQuatAxisZ(Look(stick + "0 1").m_xRotation).y, 0.1f) << c.m_sCamera;
            EXPECT_LT(qmQuatAxisZ(Look(stick + "0 -1").m_xRotation).y, 0.1f) << c.m_sCamera;
        }
    }
}

// It belongs to nobody: one stick turns it, the other moves it along its view, and both can be exchanged.
TEST_F(SteeredCameras, ADebugCameraFliesByHand) {
    Load("entityClass: Debug Camera");
    const qmVector start = Look().m_xPosition;
    const float ahead = qmQuatAxisZ(Look("stick 1 1 0").m_xRotation).z;
    EXPECT_LT(ahead, 0.99f);
    // The two are worked out in this order, so before is the view ahead of the push. The way
    // between them is measured along that view: 100 in 20 frames is 5 a frame.
    const CVTransform before = Look(), after = Look("cstick 1 0 1");
    EXPECT_LT(qmDistance(start, before.m_xPosition), 0.1f);
    EXPECT_NEAR(qmDot(after.m_xPosition - before.m_xPosition, qmQuatAxisZ(before.m_xRotation)), 100, 1);
    Console::FollowScript("press B");
    Run(4);
    EXPECT_EQ(qmDistance(GetCamera().GetTransform()->m_xPosition, Look("cstick 1 0 1").m_xPosition), 0);
}

// Two degrees a frame, to the side to which the stick is pushed. There it stays.
TEST_F(SteeredCameras, TheHintCameraGoesRoundHer) {
    Load("entityClass: {Hint Camera: {target: Girl}}");
    for (float side : {-1, 1}) {
        GetCamera().Snap();
        Look(side > 0 ? "cstick 1 1 0" : "cstick 1 -1 0");
        Run(120);
        const qmVector& eye = GetCamera().GetTransform()->m_xPosition;
        // Twenty frames of two degrees make 40. The camera stands at +z and right is -x, hence the
        // sign of x. The 120 frames before this show that it does not swing back behind her once
        // the stick is let go.
        EXPECT_NEAR(qmAtan2(-eye.x, eye.z), side * qmRadians(40), 0.04f);
        Run(120);
        EXPECT_LT(qmDistance(eye, GetCamera().GetTransform()->m_xPosition), 1);
    }
}

// Even where it finds no room for itself.
TEST_F(SteeredCameras, TheHintCameraLooksAfterHerBetweenWalls) {
    std::string walls;
    // Each piece ends the offset that is begun below and adds the size. The walls leave a shaft of
    // 110 by 110 around her, far too narrow for the usual distance of the camera.
    for (const char* wall : {"60, 0, 0], size: [10, 600, 130]", "-60, 0, 0], size: [10, 600, 130]",
                             "0, 0, 60], size: [130, 600, 10]", "0, 0, -60], size: [130, 600, 10]"})
        walls += std::string("{keyword: simulation_object, body: {SimBodyBox: {moving: no, offset: [") + wall + "}}}, ";
    Load("entityClass: {Hint Camera: {target: Girl}}}, " + walls + "{keyword: simulation, name: Physics");
    int still = 0;
    for (int i = 0; i < 150; ++i) {
        m_pxWorld->FindNode("Girl")->m_pxLocalTransform->m_xPosition.x = 20 * qmSin(float(i) / 20);
        const qmQuat before = GetCamera().GetTransform()->m_xRotation;
        Run(1);
        // She sways by 20 to both sides and hardly moves at the turning points, so a few frames
        // without any turn are allowed.
        still += GetCamera().GetTransform()->m_xRotation == before;
    }
    EXPECT_LT(still, 10);
}

TEST_F(SteeredCameras, APhotoCameraZoomsAndTurnsWithinItsLimits) {
    Load("entityClass: {Photo Camera: {target: Girl, zoomSteps: 2, yawLimits: [-30, 20], viewfinder: Frame}}");
    auto& camera = static_cast<CPhotoCamera&>(GetCamera());
    EXPECT_TRUE(m_pxWorld->FindNode("Frame")->Has(CVNodeVisible));
    float widest = camera.GetFieldOfView();
    // Two steps make three settings, so Y leads from 1 to 2 and 3 and back to 1. The field of view
    // is the widest one divided by the zoom.
    for (int zoom : {2, 3, 1}) {
        Console::FollowScript("press Y");
        Run(60);
        EXPECT_EQ(camera.GetZoom(), zoom);
        EXPECT_NEAR(camera.GetFieldOfView(), widest / float(zoom), 0.1f);
    }
    Console::FollowScript("press Y");
    Run(60);
    camera.OnDeselected(0);
    camera.OnSelected();
    EXPECT_EQ(camera.GetFieldOfView(), widest) << "the next look begins without zoom";
    // The limits are 20 degrees to the right and 30 to the left, and right is -x: -sin 20 = -0.342
    // and sin 30 = 0.5. The stick is held for 60 frames so that the view surely comes up against
    // each limit.
    for (auto [stick, sine] : {std::pair("1 0", -0.342f), std::pair("-1 0", 0.5f)}) {
        Console::FollowScript("stick 1 " + std::string(stick) + " 60");
        Run(60);
        EXPECT_NEAR(qmQuatAxisZ(camera.GetTransform()->m_xRotation).x, sine, 0.01f);
    }
    camera.LookAhead();
    EXPECT_NEAR(qmQuatAxisZ(camera.GetTransform()->m_xRotation).x, 0, 0.01f);
}

TEST_F(SteeredCameras, ADragCameraIsTowedAndKeepsItsDistance) {
    Load(
        "placement: {position: [0, 50, 300]}, entityClass: {Drag Camera: {target: Girl, height: 50, minDistance: 200, "
        "maxDistance: 400}}");
    // The camera starts at 300, and each case goes on from the one before. At -50 she is 350 away,
    // within 200 to 400, and it stays. At -500 she would be 800 away, so it is towed to -500 + 400
    // = -100. At -200 she is only 100 away, and it backs off to -200 + 200 = 0.
    const struct { float m_fGirl, m_fCamera; } cases[] = {{0, 300}, {-50, 300}, {-500, -100}, {-200, 0}};
    for (const auto& c : cases) {
        CVWorldNode& girl = *m_pxWorld->FindNode("Girl");
        girl.m_pxLocalTransform->m_xPosition = {0, 0, c.m_fGirl};
        girl.TransformChanged();
        qmVector place = Look().m_xPosition;
        EXPECT_LT(qmDistance(place, {0, 50, c.m_fCamera}), 1) << c.m_fGirl << " " << place.z;
    }
}

TEST_F(SteeredCameras, APhotographerSlidesAlongTheCatwalk) {
    Load(
        "placement: {rotation: [0, 1, 0, 0]}, entityClass: {Fashion Event Camera: {lineStart: Left, lineEnd: Right, "
        "distance: 300, zoomSteps: 1, viewfinder: Frame}}");
    EXPECT_LT(qmDistance(Look().m_xPosition, {0, 30, 300}), 1);
    // The line runs from x = 400 to x = -400, so a push to the right leads towards negative x.
    EXPECT_LT(Look("stick 1 1 0").m_xPosition.x, -50);
    EXPECT_GT(Look("stick 1 0 1").m_xPosition.y, 45);
    float widest = GetCamera().GetFieldOfView();
    Console::FollowScript("press Y");
    Run(4);
    // One zoom step allows a zoom of 2, which halves the field of view.
    EXPECT_EQ(GetCamera().GetFieldOfView(), widest / 2);
}

TEST_F(SteeredCameras, ASplineCameraRidesRoundAndKeepsItsHeight) {
    Load(R"(entityClass: {Spline Camera: {path: Way, speed: 5}}},
{keyword: spline, name: Way, points: [[0, 50, 0], [0, 90, 400]], segments: [
 {start: 0, end: 1, control: [0, 40, 400], length: 400}, {start: 1, end: 0, control: [0, -40, -400], length: 400}])");
    float furthest = 0;
    for (int i = 0; i < 240; i++) {
        Run(1);
        furthest = std::max(furthest, GetCamera().GetTransform()->m_xPosition.z);
        // The path climbs from 50 to 90, but the camera keeps the height at which it began.
        EXPECT_NEAR(GetCamera().GetTransform()->m_xPosition.y, 50, 1);
    }
    // The second segment leads back to the first point. A furthest z near the far end at 400 and a
    // last z below 300 show together that the camera got there and did not stop.
    EXPECT_NEAR(furthest, 390, 10);
    EXPECT_LT(GetCamera().GetTransform()->m_xPosition.z, 300);
    EXPECT_GT(qmQuatAxisZ(GetCamera().GetTransform()->m_xRotation).z, 0.9f);
}
