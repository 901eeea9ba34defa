/*
 * Runs whole engine frames with a mode that shows a cube through a free camera, and steers that
 * camera with scripted pad input. Each test pushes the mode, queues a script, runs a few frames
 * more than the script lasts, and then compares the last picture or the camera's transform.
 */
#include "Veltra/View/FreeCameras.h"

#include "Tests/Pictures.h"
#include "Tests/Veltra/Cube.h"
#include "Tests/Veltra/EngineTest.h"
#include "Veltra/View/CameraContext.h"

// A cube, seen through a camera that the pads move.
class CubeMode : public CVMode {
public:
    explicit CubeMode(const Ref<CVCamera>& camera) : CVMode("CubeMode"), m_pxCamera(camera) {}
    void Activate() override {
        constexpr uint32_t Services = CVServiceInput | CVServiceUpdate | CVServiceRender;
        SetRequestedServices(Services, Services);
        // The contexts must exist before the lines below set them up.
        CreateContexts();
        m_pxDisplayContext->m_bClearScreen = m_pxDisplayContext->m_bClearDepth = true;
        m_pxDisplayContext->SetClearColour({40, 60, 90, 127});
        m_pxCameraContext->AddCamera(m_pxCamera);
        m_pxCameraContext->SetCamera(m_pxCamera);
    }
    void Render() override {
        CVMode::Render();
        DrawCube(50);
        // The picture is read while the frame is being drawn and kept, so that Expect can compare
        // it after Run has returned.
        m_axPicture = ReadFrame({0, 0, 256, 224});
    }
    void Expect(const char* name) const { ExpectPicture(name, m_axPicture, 256, 224); }

private:
    Ref<CVCamera> m_pxCamera;
    std::vector<Console::Colour> m_axPicture;
};

class FreeCameras : public EngineTest {
protected:
    FreeCameras() : EngineTest(256, 224) {}
};

TEST_F(FreeCameras, FlyAroundACube) {
    auto camera = MakeRef<CVFlyAroundCamera>();
    camera->GetTransform()->m_xPosition = {0, 0, -300};
    Ref<CubeMode> mode = Push<CubeMode>(camera);
    Run(2);
    mode->Expect("fly-start");

    // To the right, and turned back to the cube, over and over: an eighth of the way around it.
    std::string script;
    // Each step holds one stick for 5 frames and the other for 3, so ten steps take 80 of the 82
    // frames run below.
    for (int step = 0; step < 10; ++step) script += "cstick 1 1 0 5\nstick 1 -0.5 0 3\n";
    Console::FollowScript(script);
    Run(82);
    mode->Expect("fly-side");

    const qmQuat tilted = qmQuatFromEuler(qmEulerOrder::ZXY, {0.1f, 0.2f, 0.3f});
    camera->GetTransform()->m_xRotation = tilted;
    Run(2);
    // With the script used up, a rotation set from outside, roll included, must outlast the
    // camera's own updates.
    EXPECT_GT(qmQuatSameHemisphere(camera->GetTransform()->m_xRotation, tilted), 0.9999f);
}

TEST_F(FreeCameras, CircleTheirPivot) {
    auto camera = MakeRef<CVPivotCamera>();
    camera->GetTransform()->m_xPosition = {0, 0, -500};
    Ref<CubeMode> mode = Push<CubeMode>(camera);
    Run(2);
    Console::FollowScript("stick 1 0.6 0.4 20");
    Run(22);
    mode->Expect("pivot");
    EXPECT_NEAR(qmVectorLength(camera->GetTransform()->m_xPosition), 500, 1);
    Console::FollowScript("press Y\nstick 1 0.6 0.4 20");
    qmVector before = camera->GetTransform()->m_xPosition;
    Run(22);
    // After Y the same stick movement that circled the pivot before must not move the camera at
    // all.
    EXPECT_EQ(camera->GetTransform()->m_xPosition, before);
}
