// Bodies, joints and systems go whenever their owners like, also in the middle of a step; the memory checker watches.
#include <cmath>
#include <set>

#include "Tests/Quessa/Physics/Course.h"

// Runs twice: a body of the joint is taken out of the world before it goes, or goes while still in
// it. The joint outlives both bodies and is stepped with one of them, then with none.
TEST(Ends, JointsHoldNothingWithoutTheirBodies) {
    for (bool isRemovedFirst : {false, true}) {
        Course course;
        std::vector<qcBodyPtr> others;  // who are awake at first, and counted before these two
        for (int i = 0; i < 10; ++i) others.push_back(course.Add(s_xBall, {100.0f + 30 * float(i), 10, 0}));
        qcBodyPtr one = course.Add(s_xBall, {0, 100, 0}), other = course.Add(s_xBall, {0, 130, 0});
        qcJointPtr joint =
            qcCreateJoint(qcJointType::BallAndSocket, one.get(), other.get(), {0, 15, 0}, {0, -15, 0}, qcJointActive);
        qcAddJoint(*course.m_pxWorld, *joint);
        course.Run(15);
        if (isRemovedFirst) qcRemoveBody(*one);
        course.Run(60);
        one = nullptr;
        course.Run(60);
        EXPECT_NEAR(other->m_xPosition.y, 10, 2);
        qcRemoveJoint(*joint);
        qcAddJoint(*course.m_pxWorld, *joint);  // its owner knows nothing of it
        other = nullptr;
        course.Run();
    }
}

TEST(Ends, WhatWasMetMayHaveGone) {
    Course course;
    // The floor's top is at 5 + 5 = 10, so a ball of radius 10 rests at 20 and starts half a unit
    // above that.
    qcBodyPtr floor = qcCreateBody(qcCreateGeometry({qcGeometryType::Box, qcBoxData{{}, {50, 5, 50}}}, 0), {0, 5, 0},
                                   {}, 0, 0, nullptr);
    qcAddBody(*course.m_pxWorld, *floor);
    qcBodyPtr ball = course.Add(s_xBall, {0, 20.5f, 0}, 1, 0, qcBodyMovingCollisions | qcBodyNoDisable);
    course.Run(30);
    for (int frame = 0; frame < 30; ++frame) {
        // Reaches from x = -20 to 80 and up to 10.2, so it stands 0.2 higher than the floor under
        // the ball. It goes right after one frame of contact.
        qcBodyPtr step = qcCreateBody(qcCreateGeometry({qcGeometryType::Box, qcBoxData{{}, {50, 5, 50}}}, 0),
                                      {30, 5.2f, 0}, {}, 0, 0, nullptr);
        qcAddBody(*course.m_pxWorld, *step);
        course.Run();
        step = nullptr;
        // Moves the ball when the step has just gone. Thirty such moves come to 0.3, well inside
        // the tolerance of 2.
        qcTranslateBody(*ball, {0, 0.01f, 0}, qcSpace::World);
        course.Run();
    }
    EXPECT_NEAR(ball->m_xPosition.y, 20, 2);
}

// Its triangles are known to whoever stands on it.
TEST(Ends, GroundMayLoseItsShape) {
    Course course;
    // Starts half a unit deep in the ground, to touch it at once, and may not fall asleep, or it
    // could stay up when the ground goes.
    qcBodyPtr ball = course.Add(s_xBall, {0, 9.5f, 0}, 1, 0, qcBodyNoDisable);
    course.Run(30);
    ASSERT_TRUE(qcFindSupport(*ball));
    qcSetBodyGeometry(*course.m_pxGround, qcCreateGeometry({}, 0), {});
    course.Run(30);
    EXPECT_LT(ball->m_xPosition.y, 0);
}

TEST(Ends, AShapeMayBeTakenAwayAndGivenBack) {
    Course course;
    // The sphere sits 30 to the side of the body's origin, and m_xPosition follows the centre of
    // mass, hence x = 30 below, even once the shape is detached.
    qcBodyPtr ball = course.Add({qcGeometryType::Sphere, qcSphereData{{30, 0, 0}, 10}}, {0, 10, 0});
    course.Run(60);
    qcGeometryPtr shape = qcDetachBodyGeometry(*ball);
    EXPECT_NEAR(ball->m_xPosition.x, 30, 0.1f);
    course.Run(30);
    EXPECT_LT(ball->m_xPosition.y, 0);
    // By now the body has fallen through the ground for half a second; it gets its shape back
    // together with a new place above the ground.
    qcSetBodyGeometry(*ball, std::move(shape), {0, 20, 0});
    course.Run(60);
    EXPECT_NEAR(ball->m_xPosition.y, 10, 1);
}

TEST(Ends, CallbacksMayChangeWhatTheyLike) {
    using Change = std::function<void(Course&, qcSystemPtr&)>;
    const struct {
        const char* m_sName;
        Change m_fnChange;
        bool m_bStays;
    } cases[] = {
        {"drive", [](Course&, qcSystemPtr& water) { qcSetSystemDriveMode(*water, qcDriveMode::Actor); }, true},
        {"flags",
         [](Course&, qcSystemPtr& water) {
             qcChangeSystemFlags(*water, {qcSystemNoSelfCollision, ~0u});
         },
         true},
        {"again", [](Course& course, qcSystemPtr& water) { qcAddSystem(*course.m_pxWorld, *water); }, true},
        {"out and in",
         [](Course& course, qcSystemPtr& water) {
             qcRemoveSystem(*water);
             qcAddSystem(*course.m_pxWorld, *water);
         },
         true},
        {"out", [](Course&, qcSystemPtr& water) { qcRemoveSystem(*water); }, false},
        {"gone", [](Course&, qcSystemPtr& water) { water = nullptr; }, false},
    };
    for (const auto& c : cases) {
        Course course;
        // Reaches from the ground up to 100, so the ball at 9 starts inside the water, and 1 deep
        // in the ground, and collides at once.
        const qcShape pool{qcGeometryType::Box, qcBoxData{{0, 50, 0}, {200, 50, 200}}};
        qcSystemPtr water = qcCreateBuoyancySystem(qcCreateGeometry(pool, 0), {.m_fLevel = 100});
        qcAddSystem(*course.m_pxWorld, *water);
        qcBodyPtr ball = course.Add(s_xBall, {0, 9, 0});
        int heard = 0;
        ball->m_fnCollision = [&](qcBody& own, qcBody&, std::span<const qcBodyCollision>) {
            // Deaf after the first call, so that the change is made once although five frames run.
            own.m_fnCollision = nullptr;
            ++heard;
            c.m_fnChange(course, water);
            return true;
        };
        course.Run(5);
        EXPECT_EQ(heard, 1) << c.m_sName;
        EXPECT_EQ(course.m_pxWorld->m_apxSystems.size(), c.m_bStays ? 1u : 0u) << c.m_sName;
        // Ground, ball and the water's own body make 3; when the water leaves, its body leaves
        // with it.
        EXPECT_EQ(course.m_pxWorld->m_apxBodies.size(), c.m_bStays ? 3u : 2u) << c.m_sName;
    }
}

TEST(Ends, WhatFollowsABodyStaysWithoutIt) {
    Course course;
    const qcShape pool{qcGeometryType::Box, qcBoxData{{0, 50, 0}, {200, 50, 200}}};
    qcSystemPtr water = qcCreateBuoyancySystem(qcCreateGeometry(pool, 0), {.m_fLevel = 100});
    qcAddSystem(*course.m_pxWorld, *water);
    qcBodyPtr ball = course.Add(s_xBall, {70, 10, 0});
    qcAttachSystemToBody(*water, ball.get(), {0, 0, 30});
    course.Run();
    ball = nullptr;
    course.Run();
    // The water was taken to the ball's place plus the offset, {70, 10, 0} + {0, 0, 30}, and stays
    // there without the ball. The box of its body came along: 70 + 200 = 270.
    EXPECT_LT(qmDistance(water->m_xPosition, {70, 10, 30}), 1);
    EXPECT_NEAR(water->m_apxBodies[0]->m_xBox.m_xMaximum.x, 270, 1);
}

TEST(Ends, ATouchThatLastsIsToldToBoth) {
    Course course;
    // The centres are 19.5 apart and the radii add up to 20, so the two touch from the start.
    qcBodyPtr ball = course.Add(s_xBall, {0, 10, 0}), rider = course.Add(s_xBall, {0, 29.5f, 0});
    std::set<std::pair<const qcBody*, const qcBody*>> told;
    for (qcBody* body : {ball.get(), rider.get()}) {
        body->m_fnContact = [&](const qcBody& own, const qcBody& other, const qcBodyContact&) {
            told.emplace(&own, &other);
            return false;
        };
    }
    course.Run(2);
    EXPECT_TRUE(told.contains({ball.get(), rider.get()}) && told.contains({rider.get(), ball.get()}));
    EXPECT_TRUE(qcFindContactPair(*ball, *rider));
}

TEST(Ends, OneLostBodyLeavesOthersAlone) {
    Course course;
    qcBodyPtr ball = course.Add(s_xBall, {0, 10, 0}, 1, 0, qcBodyNoDisable);
    qcBodyPtr rider = course.Add(s_xBall, {0, 29.5f, 0}, 1, 0, qcBodyNoDisable);
    course.Run(2);
    ASSERT_TRUE(qcFindContactPair(*ball, *rider));
    rider->m_xVelocity = {50, 0, 0};
    // An impulse that is not a number: the ball's velocity must come out as a number again, and
    // the rider, who touches it, must keep more than 20 of its 50.
    qcApplyBodyImpulse(*ball, {std::nanf(""), 0, 0});
    course.Run();
    EXPECT_GT(rider->m_xVelocity.x, 20);
    EXPECT_FALSE(std::isnan(ball->m_xVelocity.x));
}
