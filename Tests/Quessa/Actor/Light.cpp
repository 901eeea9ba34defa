/*
 * Checks the kinds of light on a row of balls, and the limit on how many lights are active at
 * once. For the picture each light is switched on for one ball and off again, so that no ball
 * shows two of them. The camera is applied after each light is switched on and before its ball is
 * drawn.
 */
#include "Quessa/Actor/Drawing/Light.h"
#include "Quessa/Actor/CameraRecord.h"

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Tests/Frame.h"
#include "Tests/Quessa/Ball.h"

static void DrawBallAt(float x) {
    const Ball ball(45, 24, 32);
    qdSetObjectMatrix(qmMatrixSetTranslation({x, 0, 0}));
    qdDrawPrimitiveIndex(QPRIM_TRILIST, ball.m_axVertices, ball.m_aiTriangles);
}

// From the left: ambient light alone, a sun from the upper right, a lamp in front, a spot from above, and a shine.
TEST(Light, FallsOnSpheres) {
    Frame frame(400, 300);
    qdSetViewLookAt({0, 0, -520}, {0, 0, 0}, 0);
    qdSetFieldOfView(1);
    qdProjectionChange projection(qdProjection::Perspective);
    qdStateChange lighting(QRENDERSTATE_LIGHTING, 1), bothSides(QRENDERSTATE_CULLMODE, 0);
    qdSetTexture(0, nullptr);
    qaSetAmbientColour({20, 20, 30, 127});
    qaLight lights[4];
    for (qaLight& light : lights) qaSetLightColour(light, qWhite);
    qaSetLightDirectional(lights[0], {1, 1, -1});
    // Stands 45 units before the surface of the middle ball, whose radius is 45.
    qaSetLightPoint(lights[1], {0, 0, -90}, 0.02f);
    qaSetLightColour(lights[1], {127, 90, 30, 127});
    qaSetLightSpot(lights[2], {110, 150, 0}, {110, 0, 0}, 0.004f, 0.8f);
    lights[3].m_bSpecular = true;
    lights[3].m_fShininess = 0.9f;
    qaSetLightDirectional(lights[3], {-1, 1, -1});

    // Drawn before any of the lights is on; the others follow at -110, 0, 110 and 220, and the
    // spot is aimed at the one at 110.
    DrawBallAt(-220);
    for (int i = 0; i < 4; ++i) {
        qaEnableLight(lights[i], true);
        qdApplyCamera();
        DrawBallAt(float(i - 1) * 110);
        qaEnableLight(lights[i], false);
    }
    frame.Expect("actor-lights");
}

TEST(Light, ShinesSixTimesAtMost) {
    qaLight lights[7];
    for (qaLight& light : lights) qaEnableLight(light, true);
    EXPECT_TRUE(lights[5].m_bActive);
    // The seventh is refused without an error and stays inactive. It has to be enabled again once
    // another light has left its place.
    EXPECT_FALSE(lights[6].m_bActive);
    qaEnableLight(lights[0], false);
    qaEnableLight(lights[6], true);
    EXPECT_TRUE(lights[6].m_bActive);
}
