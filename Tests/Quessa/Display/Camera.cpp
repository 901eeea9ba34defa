/*
 * Checks how world points become screen positions, clip codes and sizes, and how viewport and
 * scissor are cut to the screen. The view is state that the display holds, so a test changes it
 * through one call and reads the outcome through another. What a test does not set is as the
 * fixture's newly opened 512 x 448 display has it.
 */
#include "Quessa/Display/Camera.h"

#include <gtest/gtest.h>

#include "Quessa/Display/Display.h"

class Camera : public testing::Test {
protected:
    void SetUp() override {
        qdInit();
        // A fatal failure here keeps the body of the test from running, so no test works on a
        // closed display.
        ASSERT_TRUE(qdOpenDisplay(512, 448, qdDisplayNTSC));
    }
    void TearDown() override { qdShutdown(); }
};

TEST_F(Camera, LooksAlongZWithXToTheRightAndYUp) {
    struct {
        qmVector m_xEye, m_xTarget;
        qmVector m_xPoint;
        int m_iRight, m_iUp;  // which side of the middle
    } cases[] = {
        {{0, 0, 0}, {0, 0, 1}, {0, 0, 100}, 0, 0},       {{0, 0, 0}, {0, 0, 1}, {10, 20, 100}, 1, 1},
        {{0, 0, 0}, {1, 0, 0}, {100, 0, -10}, 1, 0},     {{0, 0, 0}, {0, 0, -1}, {-10, -5, -100}, 1, -1},
        {{0, 50, -50}, {0, 0, 0}, {0, 0, 0}, 0, 0},      {{0, 50, -50}, {0, 0, 0}, {5, 0, 10}, 1, 1},
        {{30, 0, -50}, {30, 50, 0}, {20, 60, 0}, -1, 1}, {{0, 100, 0}, {0, 0, 0}, {-10, 0, -20}, 1, 1},
    };
    // Rounding seldom leaves an exact zero, so up to 0.01 to either side counts as the middle.
    auto side = [](float distance) { return distance > 0.01f ? 1 : distance < -0.01f ? -1 : 0; };
    for (const auto& c : cases) {
        qdSetViewLookAt(c.m_xEye, c.m_xTarget, 0);
        // Positions count from the middle of the screen. Looking from the origin towards +x, the
        // right is -z, so (100, 0, -10) must come out to the right and at middle height.
        qmVector at = qdWorldToScreen(c.m_xPoint);
        SCOPED_TRACE(testing::Message() << c.m_xPoint.x << " " << c.m_xPoint.y << " " << c.m_xPoint.z);
        EXPECT_EQ(side(at.x), c.m_iRight);
        EXPECT_EQ(side(at.y), c.m_iUp);
        EXPECT_GT(at.z, 0);
        EXPECT_LE(at.z, 1);
        EXPECT_GT(qdWorldToView(c.m_xPoint).z, 0);
    }
}

TEST_F(Camera, TellsWhereAPointLies) {
    struct {
        qmVector m_xPoint;
        uint32_t m_iCode;
    } cases[] = {
        {{0, 0, 100}, 0},
        {{-1000, 0, 100}, qdClipLeft},
        {{1000, 0, 100}, qdClipRight},
        {{0, 1000, 100}, qdClipTop},
        {{0, -1000, 100}, qdClipBottom},
        {{0, 0, 5}, qdClipNear},
        {{0, 0, 20000}, qdClipFar},
    };
    for (const auto& c : cases) {
        qmVector out;
        // With a single point, the codes gathered over all points are just the code of this one.
        EXPECT_EQ(qdProjectPointsClip({&out, 1}, {&c.m_xPoint, 1}).m_iAny, c.m_iCode) << c.m_iCode;
    }
    EXPECT_EQ(qdTestVisibility({}, {-1, -1, 50}, {1, 1, 60}), qdVisibility::Inside);
    EXPECT_EQ(qdTestVisibility({}, {-1, -1, -50}, {1, 1, 60}), qdVisibility::Crossing);
    EXPECT_EQ(qdTestVisibility({}, {-1, -1, -60}, {1, 1, -50}), qdVisibility::Outside);
    // The matrix moves the box that was behind the camera to z 40 to 50, in front of it.
    EXPECT_EQ(qdTestVisibility(qmMatrixSetTranslation({0, 0, 100}), {-1, -1, -60}, {1, 1, -50}), qdVisibility::Inside);
}

// What the processor works out is where the pipe draws, whatever part of the screen the viewport is.
TEST_F(Camera, ProjectsIntoItsViewport) {
    // Both angles are 90 degrees, so at depth 100 the view reaches 100 to each side. A point at 50
    // lies halfway to the edge: 64 of 128 pixels across and 56 of 112 up.
    qdSetFieldOfView(1.5707963f, 1.5707963f);
    qdSetViewport(256, 0, 256, 224);
    qmVector at = qdWorldToScreen({50, 50, 100});
    EXPECT_NEAR(at.x, 64, 0.01);
    EXPECT_NEAR(at.y, 56, 0.01);
    qdProjectedSize size = qdProjectSize({0, 0, 100}, 50, 50);
    EXPECT_NEAR(size.m_fWidth, 64, 0.01);
    EXPECT_NEAR(size.m_fHeight, 56, 0.01);
    EXPECT_EQ(qdProjectSize({0, 0, -100}, 50, 50).m_fDepth, 0);
}

TEST_F(Camera, KeepsViewportAndScissorOnTheScreen) {
    auto expect = [](const Console::Rectangle& r, int x, int y, int width, int height) {
        EXPECT_EQ(r.m_iX, x);
        EXPECT_EQ(r.m_iY, y);
        EXPECT_EQ(r.m_iWidth, width);
        EXPECT_EQ(r.m_iHeight, height);
    };
    // This viewport begins beyond the 512 columns, so nothing of it is left and a single pixel at
    // the origin stands in.
    qdSetViewport(600, 0, 100, 100);
    expect(qdGetView().m_xViewport, 0, 0, 1, 1);
    qdSetViewport(-50, 10, 100, 100);
    expect(qdGetView().m_xScissor, 0, 10, 50, 100);
    // The scissor is cut to the viewport, which spans columns 0 to 50, so 20 to 50 remain.
    qdSetScissorWindow(20, 0, 1000, 1000);
    expect(qdGetView().m_xScissor, 20, 10, 30, 100);
    // A window that begins at column 60 misses the viewport altogether, and the scissor from
    // before stays.
    qdSetScissorWindow(60, 0, 10, 10);
    expect(qdGetView().m_xScissor, 20, 10, 30, 100);
}

TEST_F(Camera, ConvertsFieldsOfView) {
    // The tangent of half the angle is scaled by 3/4: tan 0.611 is 0.700, three quarters of it
    // 0.525, and twice the arc tangent of that 0.967. Swapping the sides undoes it.
    EXPECT_NEAR(qdConvertFieldOfView(1.2217305f), 0.96714f, 1e-4);
    EXPECT_NEAR(qdConvertFieldOfView(0.96714f, 3, 4), 1.2217305f, 1e-4);
}
