/*
 * Drives the camera, display and lighting contexts by hand and checks what they do to the picture,
 * the current camera and the lights. Time passes in a camera context only through Update, and
 * Apply then puts its state to use, so the tests call both themselves. Each test builds its own
 * contexts.
 */
#include "Tests/Frame.h"
#include "Tests/Veltra/Cube.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/DisplayContext.h"
#include "Veltra/View/LightingContext.h"

static Ref<CVCamera> MakeCamera(const qmVector& position, float fieldOfView) {
    auto camera = MakeRef<CVCamera>();
    camera->GetTransform()->PlaceLookingAt(position, {0, 0, 0});
    camera->SetFieldOfView(fieldOfView);
    camera->SetClipPlanes(1, 50000);
    return camera;
}

TEST(CameraContext, BlendsFromOneCameraToAnother) {
    g_fFrameTime = 1 / 60.0f;
    g_fFrameStep = 1;
    CVCameraContext context;
    Ref<CVCamera> front = MakeCamera({0, 1, -6}, 60), side = MakeCamera({6, 3, 0}, 40);
    context.AddCamera(front);
    context.AddCamera(side);
    context.SetCamera(front);
    context.SetCamera(side, CVRampKind::EaseInOut, 1);
    int frames = 0;
    // The blend lasts 1 second, or 60 updates of 1/60. The pictures are taken after 0, 31 and 62
    // updates, so the last one shows the blend already over.
    for (const char* picture : {"camera-blend-start", "camera-blend-middle", "camera-blend-end"}) {
        Frame frame(256, 224);
        context.Apply();
        DrawCube();
        frame.Expect(picture);
        for (int i = 0; i < 31; ++i) context.Update();
        frames += 31;
    }
    EXPECT_FALSE(side->IsBlending());
    EXPECT_EQ(side->GetFieldOfView(), 40);
    EXPECT_EQ(CVCamera::GetCurrent(), side.Get());

    // A blend that another camera ends leaves nothing half done.
    context.SetCamera(front, CVRampKind::Linear, 1);
    // One update leaves the front camera just begun on its blend. The cut to the side must still
    // give it back its own 60 degrees.
    context.Update();
    context.SetCamera(side);
    EXPECT_EQ(front->GetFieldOfView(), 60);
    context.RemoveCamera(side);
    EXPECT_EQ(context.GetCamera(), nullptr);
}

TEST(CameraContext, ShakesAndComesToRest) {
    Frame frame(64, 64);
    CVCameraContext context;
    context.SetCamera(MakeCamera({0, 0, -6}, 60));
    context.Shake(CVShake::Random, 2, 0.5f, 0);
    float farthest = 0;
    for (int i = 0; i < 40; ++i) {
        context.Update();
        context.Apply();
        float away = qmDistance(qdGetView().m_xEye, {0, 0, -6});
        farthest = std::max(farthest, away);
        // Half a second is 30 updates at 1/60, after which the eye must be back exactly, not
        // nearly.
        if (i > 30) EXPECT_EQ(away, 0);
    }
    EXPECT_GT(farthest, 0.5f);
    EXPECT_LT(farthest, 3);
}

TEST(DisplayContext, PaintsOverWhatIsThere) {
    Frame frame(64, 64, {127, 0, 0, 127});
    CVDisplayContext context;
    context.m_bClearScreen = true;
    context.SetClearColour({0, 0, 127, 63});
    context.Apply();
    Console::Colour mixed = frame.Read()[64 * 32 + 32];
    // Blue with alpha 63 of 127 covers about half of the red, so both end up near the same value.
    EXPECT_NEAR(mixed.r, mixed.b, 6);
    context.SetClearColour({0, 0, 127, 127});
    context.Apply();
    EXPECT_EQ(frame.Read()[0].r, 0);
}

TEST(LightingContext, ShinesAlone) {
    auto light = MakeRef<CVLight>(), other = MakeRef<CVLight>(), off = MakeRef<CVLight>();
    CVLightingContext first;
    first.AddLight(light, true);
    first.AddLight(off, false);
    EXPECT_FALSE(light->m_xLight.m_bActive);
    first.Apply();
    EXPECT_TRUE(light->m_xLight.m_bActive);
    EXPECT_FALSE(off->m_xLight.m_bActive);
    {
        CVLightingContext second;
        second.Apply();
        second.AddLight(other, true);
        // The second context is the applied one, so a light added to it shines at once, while the
        // first context's light is out.
        EXPECT_FALSE(light->m_xLight.m_bActive);
        EXPECT_TRUE(other->m_xLight.m_bActive);
    }
    // The end of the scope destroys the second context, which puts out its light.
    EXPECT_FALSE(other->m_xLight.m_bActive);
    first.Apply();
    first.DisableAllLights();
    EXPECT_FALSE(light->m_xLight.m_bActive);
}
