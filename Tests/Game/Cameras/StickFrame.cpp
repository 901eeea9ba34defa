#include "Game/Cameras/StickFrame.h"

#include <gtest/gtest.h>

#include "Game/Cameras/StaticCamera.h"
#include "Veltra/Core/FrameTime.h"

// The view turns evenly while she is steered, as it does after who runs towards it.
TEST(StickFrame, SheKeepsHerWayWhileTheViewTurns) {
    Ref<CStaticCamera> camera = new CStaticCamera;
    CStickFrame frame;
    float view = 0;
    auto push = [&](const qmVector& stick, int frames) {
        qmVector way;
        for (int i = 0; i < frames; ++i) {
            camera->GetTransform()->m_xRotation = qmQuatRotationY(view += 0.04f);
            way = frame.Push(stick, *camera);
        }
        return way;
    };
    const qmVector up{0, 0, 1}, right{1, 0, 0}, back{0, 0, -1}, first = push(up, 1);
    EXPECT_GT(qmDot(first, push(up, 7)), 0.999f);
    EXPECT_GT(qmDot(first, push({0.2f, 0, 1}, 7)), 0.97f) << "a little aside";
    const qmVector aside = push(right, 20);
    EXPECT_GT(qmDot(aside, push(right, 25)), 0.999f) << "it comes behind her";

    // Where a railing leads her aside, up is soon where the picture shows it.
    const qmVector led = push(up, 100);
    EXPECT_GT(qmDot(led, qmQuatAxisZ(camera->GetTransform()->m_xRotation)), 0.7f);

    // Pushed elsewhere she goes by the view of that moment.
    const qmVector ahead = qmQuatAxisZ(camera->GetTransform()->m_xRotation), wayBack = push(back, 60);
    EXPECT_LT(qmDot(ahead, wayBack), -0.99f);
    EXPECT_GT(qmDot(wayBack, push(back, 60)), 0.999f) << "not in circles";

    // So she does after the stick was let go, but not after a thumb slipped off.
    g_fTotalTime += 0.05f;
    EXPECT_GT(qmDot(wayBack, push(back, 1)), 0.999f);
    g_fTotalTime += 0.5f;
    const qmVector now = push(up, 1);
    EXPECT_GT(qmDot(now, qmQuatAxisZ(camera->GetTransform()->m_xRotation)), 0.999f);
}

// The view comes behind her. Half aside she runs in a bend, so that she never goes straight on for who steers aside.
TEST(StickFrame, HeldHalfAsideItLeadsIntoABend) {
    Ref<CStaticCamera> camera = new CStaticCamera;
    CStickFrame frame;
    qmVector way, first = frame.Push({0.7f, 0, 0.7f}, *camera, 1.5f);
    for (int i = 0; i < 120; ++i) {
        way = frame.Push({0.7f, 0, 0.7f}, *camera, 1.5f);
        camera->GetTransform()->m_xRotation =
            qmQuatSlerp(camera->GetTransform()->m_xRotation, qmQuatFromVectors(way, qmVector{0, 1, 0}), 0.03f);
    }
    EXPECT_LT(qmDot(first, way), 0.8f);
}

// She has run towards the view, which has come behind her.
TEST(StickFrame, SheTurnsAsideTheShortWay) {
    Ref<CStaticCamera> camera = new CStaticCamera;
    CStickFrame frame;
    frame.Push({0, 0, -1}, *camera);
    camera->GetTransform()->m_xRotation = qmQuatRotationY(qmPi);
    frame.Push({0, 0, -1}, *camera);
    const qmVector way = frame.Push({1, 0, 0}, *camera);
    EXPECT_GT(qmDot(way, qmQuatAxisX(camera->GetTransform()->m_xRotation)), 0.9f);
}
