/*
 * Runs small worlds through the physics engine and checks shapes, stepping, rest and sleep,
 * contacts, callbacks, and ray and sweep queries. Where a Course is used, a test adds bodies to
 * its world, lets frames pass with Run and looks at positions, speeds and state bits. The test
 * owns the bodies through its pointers: when a pointer goes, so does the body. Balls and crates
 * rest with their centre at a height of about 10, and things fall with about 980 per second
 * squared, which explains many of the numbers.
 */
#include <random>

#include "Quessa/Physics/SimulationThread.h"
#include "Tests/Quessa/Physics/Course.h"

TEST(Geometry, KnowsItsMassAndSize) {
    auto diagonal = [](const qcGeometry& geometry) {
        const qmMatrix& inertia = geometry.m_xInertia;
        return std::array{inertia[0][0], inertia[1][1], inertia[2][2]};
    };
    qcGeometryPtr box = qcCreateGeometry({qcGeometryType::Box, qcBoxData{{5, 0, 0}, {1, 2, 3}}}, 12);
    // The box is given by half its size. With mass 12 the first value is 12 / 3 * (2 * 2 + 3 * 3)
    // = 52, and the volume is 2 * 4 * 6 = 48.
    EXPECT_EQ(diagonal(*box), (std::array{52.0f, 40.0f, 20.0f}));
    EXPECT_EQ(box->m_xCentreOfMass, (qmVector{5, 0, 0}));
    EXPECT_EQ(box->m_fVolume, 48);
    qcGeometryPtr capsule = qcCreateGeometry({qcGeometryType::Capsule, qcOrientedAxialData{{}, 1, 2}}, 1);
    EXPECT_NEAR(capsule->m_xInertia[0][0], 1.10625f, 1e-5f);
    // The cylinder has a volume of 2 pi and the caps together 4/3 pi, so they share the mass as
    // 0.6 and 0.4. About the axis that gives 0.6 / 2 + 0.4 * 2 / 5 = 0.46.
    EXPECT_NEAR(capsule->m_xInertia[1][1], 0.46f, 1e-5f);
    EXPECT_EQ(capsule->m_xCentreOfMass, (qmVector{0, 1, 0}));

    auto unit = [](float x) { return qcCreateGeometry({qcGeometryType::Sphere, qcSphereData{{x, 0, 0}, 1}}, 1); };
    // A combination starts from null. The centre of mass lies halfway between -1 and 3, at 1, with
    // each ball 2 away from it.
    qcGeometryPtr both = qcCreateCombinedGeometry(qcCreateCombinedGeometry(nullptr, unit(-1)), unit(3));
    EXPECT_EQ(both->m_xCentreOfMass, (qmVector{1, 0, 0}));
    EXPECT_EQ(both->m_fMass, 2);
    EXPECT_NEAR(both->m_xInertia[0][0], 0.8f, 1e-5f);
    // Each ball has 2/5 of its own, 0.8 together, and its distance of 2 adds 1 * 2 * 2 for each, 8
    // together. Along x there is no distance, so the 0.8 stays.
    EXPECT_NEAR(both->m_xInertia[1][1], 0.8f + 8, 1e-5f);
    // The radius reaches to a corner of the box around both balls, which is 3 by 1 by 1 from the
    // centre, and not just to the farthest ball.
    EXPECT_EQ(both->m_fRadius, std::sqrt(9.0f + 1 + 1));
}

TEST(Geometry, BallsInARowStandForACapsule) {
    const qcShape capsule{qcGeometryType::Capsule, qcOrientedAxialData{{}, 10, 60}};
    // Asked for 0 balls, the function chooses the number itself. The mass is shared out, so it
    // stays 6 for any count. Several balls have their centre at half the height, 30, while a
    // single one sits at the start of the axis.
    for (auto [asked, count] : {std::pair(0, 5), {3, 3}, {1, 1}}) {
        qcGeometryPtr chain = qcMakeSphereChainGeometry(capsule, 6, asked);
        EXPECT_EQ(int(chain->m_axParts.size()), count);
        EXPECT_NEAR(chain->m_fMass, 6, 1e-5f);
        EXPECT_NEAR(chain->m_xCentreOfMass.y, count > 1 ? 30 : 0, 1e-4f);
    }
    EXPECT_FALSE(qcMakeSphereChainGeometry(s_xCrate, 6));
}

// Whatever is refused comes back as null. A NaN has to be stopped here, since it would spread to
// everything it is calculated with; that goes for the mass and the position of a body too.
TEST(Geometry, RefusesWhatMakesNoSense) {
    const float nan = std::nanf("");
    EXPECT_FALSE(qcCreateGeometry({qcGeometryType::Sphere, qcSphereData{{}, -1}}, 1));
    EXPECT_FALSE(qcCreateGeometry({qcGeometryType::Sphere, qcSphereData{{nan, 0, 0}, 1}}, 1));
    EXPECT_FALSE(qcCreateGeometry(s_xBall, nan));
    EXPECT_FALSE(qcCreateGeometry({qcGeometryType::User, {}}, 1));
    EXPECT_FALSE(qcCreateBody(qcCreateGeometry(s_xBall, 1), {0, nan, 0}, {}, 0, 0, nullptr));
}

TEST(Simulation, CutsFramesIntoSteps) {
    Course course;
    int moves = 0;
    course.m_pxWorld->m_fnMoved = [&](qcSimulation&) { ++moves; };
    const struct {
        float m_fSeconds;
        int m_iMoves;
        float m_fLeft;
    } cases[] = {{1 / 60.0f, 4, 0}, {0.00005f, 0, 0}, {1 / 200.0f, 2, -1 / 300.0f}, {10, 64, 0}, {-1, 0, 0}};
    // A step takes 1/240 s. A frame of 1/200 s is 1.2 steps, which becomes 2, and the 1/300 s too
    // much stays as a debt in the accumulator. A tiny frame is dropped altogether, and ten seconds
    // are cut off after 64 steps without a remainder.
    for (const auto& [seconds, expected, left] : cases) {
        moves = 0;
        // A debt from the row before would change the number of steps in this one.
        course.m_pxWorld->m_fTimeAccumulator = 0;
        EXPECT_EQ(qcStepSimulation(*course.m_pxWorld, seconds), expected) << seconds;
        EXPECT_EQ(moves, expected);
        EXPECT_NEAR(course.m_pxWorld->m_fTimeAccumulator, left, 1e-5f);
    }
    course.m_pxWorld->m_iStepFlags |= qcStepPaused;
    EXPECT_EQ(qcStepSimulation(*course.m_pxWorld, 1), 0);
}

TEST(Simulation, StepsGrowWhileFramesAreSlow) {
    Course course;
    course.m_pxWorld->m_iStepFlags = (course.m_pxWorld->m_iStepFlags & ~qcStepFixed) | qcStepAdaptive;
    constexpr float Quick = 1 / 60.0f, Slow = 1 / 25.0f;
    int longer = 0;
    for (auto [seconds, change] : {std::pair(Quick, 0), {Slow, 1}, {Slow, 0}, {Slow * 1.1f, 1}, {Quick, -1}}) {
        // Counts how many times the step has grown, by 1/1920 or an eighth of 1/240 each time.
        // Over the rows it is 0, 1, 1, 2 and 1: a slow frame as long as the last one doesn't
        // lengthen the step again.
        longer += change;
        qcStepSimulation(*course.m_pxWorld, seconds);
        EXPECT_NEAR(course.m_pxWorld->m_fStepLength, 1 / 240.0f + float(longer) / 1920, 1e-7f);
    }
}

TEST(Simulation, ThingsComeToRest) {
    for (int preset : {0, 2, 3, 4, 5}) {
        Course course;
        qcSetSimulationPreset(*course.m_pxWorld, preset, UnitsPerMetre, 0, 1 / 240.0f);
        // Comes after the preset, so that the preset can't overwrite the flags.
        if (preset == 5) course.m_pxWorld->m_iFlags = qcNoContactRecords;
        qcBodyPtr ball = course.Add(s_xBall, {0, 100, 0});
        course.Run(600);
        EXPECT_NEAR(ball->m_xPosition.y, 10, preset == 4 ? 2 : 1) << preset;
        // Without records nobody knows that it lies on something: it always falls a little.
        if (preset != 5) EXPECT_TRUE(ball->m_iState & qcBodyDisabled) << preset;
    }
}

TEST(Simulation, APileDoesNotPressItselfThroughTheGround) {
    for (int preset : {3, 4, 5}) {
        Course course;
        qcSetSimulationPreset(*course.m_pxWorld, preset, UnitsPerMetre, 0, 1 / 240.0f);
        // The last world remembers no contacts, so nobody sleeps there and each step begins anew.
        if (preset == 5) course.m_pxWorld->m_iFlags = qcNoContactRecords;
        qcBodyPtr crates[3];
        // Starts the crates at heights of 65, 90 and 115. They are 20 high, so there are gaps of 5
        // and they land one after the other.
        for (float height = 40; qcBodyPtr & crate : crates) crate = course.Add(s_xCrate, {0, height += 25, 0});
        course.Run(300);
        // The lowest crate belongs at 10. It may be pressed in a little by the two above it, but
        // not by more than this.
        for (const qcBodyPtr& crate : crates) EXPECT_GT(crate->m_xPosition.y, preset == 5 ? 9 : 7) << preset;
    }
}

// Within a move, and without any speed.
TEST(Simulation, DisplacementsPutThingsWhereTheyBelong) {
    Course course;
    course.m_pxWorld->m_iStepFlags |= qcStepNoGravity;
    // Contacts and joints are solved by shifting positions alone. Since gravity is off as well,
    // nothing may give the balls any speed, and the check at the end is exact.
    course.m_pxWorld->m_iResponse = qcSolveContactDisplacements | qcSolveJointDisplacements;
    qcBodyPtr sunk = course.Add(s_xBall, {0, 5, 0}, 1, 0, qcBodyNoDisable), away = course.Add(s_xBall, {100, 300, 0});
    // The null stands for the world as the second body. The joint holds the ball to a point 50
    // above it, which it has to reach within one frame.
    qcJointPtr joint = qcCreateJoint(qcJointType::BallAndSocket, away.get(), nullptr, {}, {100, 350, 0}, qcJointActive);
    qcAddJoint(*course.m_pxWorld, *joint);
    course.Run();
    EXPECT_NEAR(sunk->m_xPosition.y, 10, 0.1f);
    EXPECT_NEAR(away->m_xPosition.y, 350, 0.1f);
    for (const qcBody* ball : {sunk.get(), away.get()}) EXPECT_EQ(ball->m_xVelocity, qmVector());
}

TEST(Simulation, ShowsWhoPushes) {
    Course course;
    // At 9 the ball already reaches into the ground, so there is a contact in the first frame.
    qcBodyPtr ball = course.Add(s_xBall, {0, 9, 0});
    course.Run();
    EXPECT_TRUE(course.m_pxWorld->m_axShownForces.empty());
    // Forces are collected while the world moves, so the switch has to be on before the frame that
    // is to be looked at.
    course.m_pxWorld->m_bShowsForces = true;
    course.Run();
    ASSERT_FALSE(course.m_pxWorld->m_axShownForces.empty());
    const qcShownForce& push = course.m_pxWorld->m_axShownForces.front();
    EXPECT_GT(push.m_xForce.y, 0);
    EXPECT_LT(qmDistance(push.m_xPoint, ball->m_xPosition), 20);
}

TEST(Simulation, MeasuresItsPhases) {
    Course course;
    qcBodyPtr ball = course.Add(s_xBall, {0, 9, 0});
    course.Run();
    EXPECT_TRUE(course.m_pxWorld->m_axTimes.empty());
    course.m_pxWorld->m_iStepFlags |= qcStepTiming;
    course.Run();
    // The phases are found by their names, so these strings must match those of the engine
    // exactly.
    for (const char* phase : {"total step", "integrate", "collision prim tests"})
        EXPECT_TRUE(course.m_pxWorld->m_axTimes.contains(phase)) << phase;
}

TEST(Simulation, WhatWasPushedWakes) {
    Course course;
    qcBodyPtr ball = course.Add(s_xBall, {0, 10, 0});
    course.Run(300);
    ASSERT_TRUE(ball->m_iState & qcBodyDisabled);
    // The second ball comes down slightly off the middle, by 1, so it must push the sleeping one
    // sideways and wake it for that.
    qcBodyPtr other = course.Add(s_xBall, {1, 60, 0});
    course.Run(60);
    EXPECT_NE(ball->m_xPosition.x, 0);

    // A body that is held stays asleep when a force acts on it. A call to qcWakeBody with true
    // wakes it nevertheless.
    ball->m_iState |= qcBodyHeld;
    qcDisableBody(*ball, true, true);
    qcApplyForce(*ball, {1e5f, 0, 0});
    EXPECT_TRUE(ball->m_iState & qcBodyDisabled);
    qcWakeBody(*ball, true);
    EXPECT_FALSE(ball->m_iState & qcBodyDisabled);
}

TEST(Simulation, WhatFellAsleepTogetherWakesTogether) {
    Course course;
    qcBodyPtr lower = course.Add(s_xCrate, {0, 10, 0}), upper = course.Add(s_xCrate, {0, 30, 0}),
              other = course.Add(s_xCrate, {200, 10, 0});
    course.Run(300);
    for (const qcBody* crate : {lower.get(), upper.get(), other.get()}) ASSERT_TRUE(crate->m_iState & qcBodyDisabled);
    // Waking the upper crate must wake the one below, as they fell asleep in contact. The third
    // lies 200 away and sleeps on.
    qcWakeBody(*upper);
    EXPECT_FALSE(lower->m_iState & qcBodyDisabled);
    EXPECT_TRUE(other->m_iState & qcBodyDisabled);
}

TEST(Simulation, ABoxThatFallsIsNotThrownBack) {
    Course course;
    auto box = course.Add(s_xCrate, {0, 60, 0}, 1, 0, qcBodyNoRotation);
    for (int frame = 0; frame < 300; ++frame) {
        course.Run();
        // A contact that is resolved too strongly would lift the crate above its start. The
        // assertion stops at the first such frame.
        ASSERT_LE(box->m_xPosition.y, 60) << "frame " << frame;
    }
}

// In a step they fall further than they are thick.
TEST(Simulation, ThinRodsThatFallAreNotThrownBack) {
    Course course;
    // A fixed seed gives the same rods in every run, so a failure can be repeated.
    std::mt19937 random(3);
    auto any = [&] { return std::uniform_real_distribution<float>(-1, 1)(random); };
    std::vector<qcBodyPtr> rods(100);
    for (qcBodyPtr& rod : rods) {
        rod = course.Add({qcGeometryType::Capsule, qcOrientedAxialData{{}, 1, 60}},
                         {100 * any(), 150, 450 + 400 * any()});
        qcWakeAndSetBodyOrientation(*rod, qmQuatNormalise({any(), any(), any(), any()}), qcBodyPoint::CentreOfMass);
        // The rods belong to the group that they themselves exclude. They meet the ground but pass
        // through each other, so a rod can be thrown up only by the ground.
        rod->m_pxNode->m_iGroups = rod->m_pxNode->m_iExcludedGroups = qcGroupMoving;  // not each other
    }
    float highest = 0;
    for (int frame = 0; frame < 240; ++frame) {
        course.Run();
        for (const qcBodyPtr& rod : rods) highest = std::max(highest, rod->m_xPosition.y);
    }
    EXPECT_LT(highest, 200);
}

TEST(Simulation, ALogTipsWhereItsMiddleHangsOver) {
    // A quarter turn about z lays the axis of a shape, its y, along x.
    const qmQuat lying = qmQuatFromAxisAngle({0, 0, 1, qmPi / 2});
    for (qcGeometryType type : {qcGeometryType::Capsule, qcGeometryType::Cylinder}) {
        Course course;
        // The top of the shelf lies at 210 and its edge at x = 50. Without the flag for moving it
        // stays in the air.
        const auto shelf = qcCreateBody(qcCreateGeometry({qcGeometryType::Box, qcBoxData{{}, {50, 10, 50}}}, 0),
                                        {0, 200, 0}, {}, 0, 0, nullptr);
        qcAddBody(*course.m_pxWorld, *shelf);
        for (float place : {40.f, 60.f, 90.f}) {
            // The axis starts at -60 and is 120 long, so the position is the middle of the log.
            // With a radius of 8 it begins 1 above the shelf.
            auto log = course.Add({type, qcOrientedAxialData{{0, -60, 0}, 8, 120}}, {place, 219, 0});
            qcWakeAndSetBodyOrientation(*log, lying, qcBodyPoint::CentreOfMass);
            course.Run(120);
            // At 60 the log reaches from 0 to 120 and still has 50 of its length on the shelf, but
            // its middle is past the edge, so it must fall. At 40 it has to stay.
            EXPECT_EQ(log->m_xPosition.y<150, place> 50) << "type " << int(type) << " at " << place;
        }
    }
}

TEST(Simulation, WhatSleepsFallsWhenItsShelfGoes) {
    // Four ways to lose a support: it is taken out of the world, freed, moved away, or no longer
    // collides. Each has to wake what sleeps on it, because a sleeping body doesn't notice by
    // itself that it hangs in the air.
    const std::function<void(qcBodyPtr&)> ways[] = {
        [](qcBodyPtr& shelf) { qcRemoveBody(*shelf); }, [](qcBodyPtr& shelf) { shelf = nullptr; },
        [](qcBodyPtr& shelf) {
            // The shelf reaches 50 to each side, so 300 along z takes it away from under the
            // crate.
            qcSetBodyPoint(*shelf, {0, 100, 300}, qcBodyPoint::Origin);
        },
        [](qcBodyPtr& shelf) {
            qcChangeBodyFlags(*shelf, {qcBodyNoCollision, qcBodyNoCollision});
        }};
    for (const auto& takeAway : ways) {
        for (float mass : {0.0f, 50.0f}) {  // it hangs there, or sleeps on a post
            Course course;
            // The post ends at 95, just where the shelf begins. It is 20 wide to each side, so the
            // crate at 35 falls past it to the ground.
            auto post = course.Add({qcGeometryType::Box, qcBoxData{{}, {20, 50, 20}}}, {0, 45, 0}, 0);
            auto shelf = course.Add({qcGeometryType::Box, qcBoxData{{}, {50, 5, 50}}}, {0, 100, 0}, mass);
            auto crate = course.Add(s_xCrate, {35, 115, 0});
            course.Run(300);
            ASSERT_TRUE(crate->m_iState & qcBodyDisabled);
            takeAway(shelf);
            course.Run(180);
            // The difference of the pointers is the index of the way that failed.
            EXPECT_LT(crate->m_xPosition.y, 20) << &takeAway - ways << " " << mass;
        }
    }
}

TEST(Simulation, WhatWasFixedLandsOnTheGroundOnceItMoves) {
    Course course;
    // The crate has a mass, but without the flag for moving it is fixed and must not fall by even
    // a rounding error.
    auto crate = qcCreateBody(qcCreateGeometry(s_xCrate, 1), {0, 50, 0}, {}, 0, 0, nullptr);
    qcAddBody(*course.m_pxWorld, *crate);
    course.Run(60);
    EXPECT_EQ(crate->m_xPosition.y, 50);
    // Ground contacts weren't needed while the crate was fixed. They must be found once it can
    // move, or it would fall through.
    qcChangeBodyFlags(*crate, {qcBodyMoving, qcBodyMoving});
    course.Run(120);
    EXPECT_NEAR(crate->m_xPosition.y, 10, 0.5f);
}

// A heavy ball rolls towards a light one that stands fast, and then pushes it on.
TEST(Simulation, SomeBodiesArePushedButNeverByOthers) {
    constexpr uint32_t Kind = 0x10;
    for (bool standsFast : {false, true}) {
        Course course;
        qcBodyPtr heavy = course.Add(s_xBall, {0, 10, 0}, 20), light = course.Add(s_xBall, {40, 10, 0});
        // The heavy ball carries the bit in its second set in both runs. That has an effect only
        // when the light ball has the same bit in its first set.
        qcSetBodyPairBits(*heavy, {}, {Kind, Kind});
        if (standsFast) qcSetBodyPairBits(*light, {Kind, Kind}, {});
        qcSetBodyLinearVelocity(*heavy, {100, 0, 0}, qcSpace::World);
        course.Run(60);
        // Pushed on, the light ball leaves 40 and the heavy one follows it past 41. If the light
        // one stands fast, the heavy one is stopped about 20 before it.
        EXPECT_EQ(light->m_xPosition.x > 41, !standsFast);
        EXPECT_EQ(heavy->m_xPosition.x > 41, !standsFast);
    }
}

TEST(Simulation, PairsOfMaterialsMayHaveValuesOfTheirOwn) {
    float heights[2];
    for (bool own : {false, true}) {
        Course course;
        qcSetSimulationPreset(*course.m_pxWorld, 2, UnitsPerMetre, 0, 1 / 240.0f);
        // The key is a pair of materials, here 0 for both ball and ground. Comes after the preset,
        // so that the preset can't undo it.
        if (own) course.m_pxWorld->m_axMaterialPairs[{0, 0}] = {.m_fRestitution = 1};
        qcBodyPtr ball = course.Add(s_xBall, {0, 100, 0});
        float& highest = heights[own] = 0;
        for (int frame = 0; frame < 60; ++frame) {
            course.Run();
            // A fall of 90 takes about 0.43 s or 26 frames, so after 30 frames the ball has landed
            // and the highest point is that of the bounce, not of the start.
            if (frame > 30) highest = std::max(highest, ball->m_xPosition.y);
        }
    }
    EXPECT_GT(heights[1], heights[0] + 20);
}

TEST(Simulation, NothingBouncesHigherThanItFell) {
    for (float height : {260.0f, 400.0f}) {
        Course course;
        qcSetSimulationPreset(*course.m_pxWorld, 3, UnitsPerMetre, 0, 1 / 240.0f);
        course.m_pxWorld->m_axMaterialPairs[{0, 0}] = {.m_fRestitution = 1};
        // The top of the table is at 210, so the balls fall 40 and 180 before they meet it.
        const qcShape table{qcGeometryType::Box, qcBoxData{{}, {100, 10, 100}}};
        qcBodyPtr ground = qcCreateBody(qcCreateGeometry(table, 0), {0, 200, 0}, {}, 0, 0, nullptr);
        qcAddBody(*course.m_pxWorld, *ground);
        qcBodyPtr ball = course.Add(s_xBall, {0, height, 0});
        float highest = 0;
        for (int frame = 0; frame < 120; ++frame) {
            course.Run();
            highest = std::max(highest, ball->m_xPosition.y);
        }
        // With full restitution the ball may come back up to its start. The 10 above it leave room
        // for the error of the steps.
        EXPECT_LT(highest, height + 10);
    }
}

TEST(Simulation, ForcesMoveThingsInOneOfThreeWays) {
    // In one second a thing falls 980 / 2 = 490. The usual way raises the speed first and then
    // moves by it, which adds half a step's gain in speed: 490 * (1 + 1/240) is about 492. The
    // mean of the old and new speed gives 490.
    for (auto [way, fallen] : {std::pair(qcIntegrator::Usual, 492.0f), {qcIntegrator::MeanSpeed, 490}}) {
        Course course;
        course.m_pxWorld->m_eIntegrator = way;
        course.m_pxWorld->m_iStepFlags |= qcStepNoAirResistance;
        qcBodyPtr ball = course.Add(s_xBall, {0, 1000, 0});
        course.Run(60);
        EXPECT_NEAR(1000 - ball->m_xPosition.y, fallen, 0.5f);
    }
    Course course;
    // Here a force sets the speed instead of changing it: 100 / 2 is 50 per second, so the ball is
    // at about 50 after a second. It stops at once when the force is gone.
    course.m_pxWorld->m_eIntegrator = qcIntegrator::SpeedByForce;
    course.m_pxWorld->m_iStepFlags |= qcStepNoGravity;
    qcBodyPtr ball = course.Add(s_xBall, {0, 1000, 0}, 2);
    ball->m_fnForces = [](qcBody& body, float) { qcApplyForce(body, {100, 0, 0}); };
    course.Run(60);
    EXPECT_NEAR(ball->m_xPosition.x, 50, 1);
    ball->m_fnForces = nullptr;
    course.Run();
    EXPECT_EQ(ball->m_xVelocity.x, 0);
    // A preset also puts the integrator back to the usual one, so a world that needs another must
    // set it afterwards.
    qcSetSimulationPreset(*course.m_pxWorld, 0, UnitsPerMetre, 0, 1 / 240.0f);
    EXPECT_EQ(course.m_pxWorld->m_eIntegrator, qcIntegrator::Usual);
}

TEST(Simulation, MayHaveAThreadThatStepsIt) {
    // With 0 the thread is never given anything to do, and freeing the world has to end it while
    // it still waits. With 4 it gets one frame of 1/60 s.
    for (int expected : {0, 4}) {
        qcSimulationPtr world = qcCreateSimulation({}, qcOwnThread, nullptr);
        int moves = 0;
        world->m_fnMoved = [&](qcSimulation&) { ++moves; };
        if (expected > 0) {
            qcSimulationThread& thread = *world->m_pxThread;
            // The time must be set before the step is marked as pending and the thread is
            // signalled, or it could run with an old value.
            thread.m_fStepTime = 1 / 60.0f;
            thread.m_bStepPending = true;
            qkSignalSemaphore(thread.m_xSemaphore);
            while (thread.m_bStepPending) std::this_thread::yield();
        }
        // The world goes before the count is read, so its thread has ended and can't change the
        // plain int any more.
        world = nullptr;
        EXPECT_EQ(moves, expected);
    }
}

// Their owners free them whenever they like.
TEST(Simulation, BodiesMayGoWithinAStep) {
    Course course;
    // The balls are 18 apart and the lower one reaches into the ground, so they touch in the very
    // first step.
    qcBodyPtr ball = course.Add(s_xBall, {0, 9, 0}), other = course.Add(s_xBall, {0, 27, 0});
    int met = 0;
    ball->m_fnCollision = [&](qcBody&, qcBody&, std::span<const qcBodyCollision>) {
        ++met;
        // This frees the body whose callback is running, and with it the owner of this very
        // function. The engine has to keep both until the call returns, and must not touch the
        // other ball afterwards either.
        ball = nullptr;
        other = nullptr;
        return true;
    };
    course.Run(10);
    EXPECT_EQ(met, 1);
    // What is left is the ground.
    EXPECT_EQ(course.m_pxWorld->m_apxBodies.size(), 1u);
}

// Air holds hair back, but not what is made of one of the game's own surfaces.
TEST(Simulation, AirBrakesByMaterial) {
    constexpr int Hair = 14, Marble = 20;
    float speeds[3] = {};
    for (size_t i = 0; i < 3; ++i) {
        Course course;
        // From 2000 a fall of one second, about 490, ends far above the ground, so air alone can
        // change the speed.
        qcBodyPtr ball = course.Add(s_xBall, {0, 2000, 0}, 1, std::array{0, Marble, Hair}[i]);
        course.Run(60);
        speeds[i] = -ball->m_xVelocity.y;
    }
    EXPECT_NEAR(speeds[0], 980, 5);
    EXPECT_NEAR(speeds[1], 980, 5);
    EXPECT_LT(speeds[2], 900);
}

// What has come through lies on the ground.
TEST(Simulation, SomeBodiesAreOnlyReported) {
    for (auto [flag, isHeard] : {std::pair(qcContactOnlyReported, true), {qcContactUnnoticed, false}}) {
        Course course;
        const qcShape pool{qcGeometryType::Box, qcBoxData{{}, {100, 40, 100}}};
        qcBodyPtr gate = course.Add(pool, {}, 0), crate = course.Add(s_xCrate, {0, 100, 0});
        qcChangeBodyFlags(*gate, {qcBodyMoving, 0});
        qcSetBodyFlagsRaw(*gate, {flag, flag});
        int heard = 0;
        gate->m_fnCollision = [&](auto&&...) { return ++heard > 0; };
        // The ray ends at 30, above the ground but inside the pool, whose top is at 40, and it
        // passes beside the crate. So the hit can only be the gate: bodies that don't push are
        // still found by queries.
        EXPECT_FALSE(qcRayCast(*course.m_pxWorld, {50, 200, 0}, {0, -170, 0}).empty());
        course.Run(120);
        EXPECT_NEAR(crate->m_xPosition.y, 10, 2);
        // Both kinds let the crate through to the ground. They differ in whether the callback is
        // called.
        EXPECT_EQ(heard > 0, isHeard);
    }
}

// A ball that is swept along its way cuts the move short in which it meets the ground.
TEST(Simulation, WhoHearsOfACollisionMayPushOthers) {
    Course course;
    qcBodyPtr ball = course.Add(s_xBall, {0, 300, 0}, 1, 0, qcBodyMovingCollisions),
              pushed = course.Add(s_xBall, {200, 900, 0}), frozen = course.Add(s_xBall, {400, 900, 0});
    qcSetBodyLinearVelocity(*frozen, {50, 0, 0}, qcSpace::World);
    course.Run(10);
    // The ball is put to sleep while it has a speed of 50. That speed must be gone for good and
    // not come back when it is woken.
    qcDisableBody(*frozen, true);
    bool isHeard = false;
    ball->m_fnCollision = [&](auto&&...) {
        // An impulse of 30 on a mass of 1 gives a speed of 30. It must outlast the move that is
        // cut short, and not be overwritten by speeds saved before the callback.
        qcApplyBodyImpulse(*pushed, {30, 0, 0});
        qcWakeBody(*frozen, true);
        return isHeard = true;
    };
    while (!isHeard) course.Run();
    EXPECT_GT(pushed->m_xVelocity.x, 29);
    EXPECT_EQ(frozen->m_xVelocity.x, 0);
}

TEST(Simulation, SomethingIsAlwaysMet) {
    Course course;
    // This shape needs no data and has no place or size that matters: the ball is 3000 away. As it
    // is only reported, it doesn't push the ball.
    qcBodyPtr ball = course.Add(s_xBall, {3000, 500, 0}), all = course.Add({qcGeometryType::AlwaysCollide, {}}, {}, 0);
    qcSetBodyFlagsRaw(*all, {qcContactOnlyReported, qcContactOnlyReported});
    int heard = 0;
    all->m_fnCollision = [&](auto&&...) { return ++heard > 0; };
    course.Run();
    EXPECT_GT(heard, 0);
}

// A ball in one corner of the box around a beam touches the beam, in the next one it doesn't. A beam that meets nobody
// doesn't stand in the way.
TEST(Simulation, WhatHangsFromABodyIsMetOnlyWithThatBody) {
    // Counts over all three rows, so it stands outside the loop.
    int heard = 0;
    for (auto [height, flags] : {std::pair(475.0f, 0u), {525, 0}, {525, qcBodyNoCollision}}) {
        Course course;
        qcBodyPtr beam = course.Add({qcGeometryType::Box, qcBoxData{{}, {50, 5, 5}}}, {0, 500, 0}, 0, 0, flags),
                  block = qcCreateBody(qcCreateGeometry({qcGeometryType::Box, qcBoxData{{}, {40, 40, 40}}}, 0),
                                       {0, 500, 0}, {}, 0, 0, nullptr),
                  ball = course.Add(s_xBall, {25, height, 0});
        // Turned by 45 degrees the beam passes 25 above the middle at x = 25, where the second
        // ball is. The first ball, 25 below, is about 35 away from it, more than the 10 + 5 at
        // which they would touch.
        qcWakeAndSetBodyOrientation(*beam, qmQuatFromAxisAngle({0, 0, 1, qmPi / 4}), qcBodyPoint::Origin);
        // The block is hung below the beam's node, so the beam decides whether the block is tested
        // at all.
        qcAddBody(*course.m_pxWorld, *block, beam->m_pxNode.get());
        block->m_fnCollision = [&](auto&&...) { return ++heard > 0; };
        // A single step, so that each ball can be reported at most once.
        qcStepSimulation(*course.m_pxWorld, 1 / 240.0f);
    }
    // The rows give 0, 1 and 1. The beam in the last row doesn't collide, so it can't keep the
    // block from being tested.
    EXPECT_EQ(heard, 2);
}

TEST(Simulation, LostBodiesGoBack) {
    Course course;
    qcBodyPtr ball = course.Add(s_xBall, {0, 500, 0});
    // The force turns the position into NaN in the next step. The ball must then be put back where
    // it was, since NaN compares equal to nothing and would never leave the world by itself.
    qcApplyForce(*ball, {std::nanf(""), 0, 0});
    course.Run();
    EXPECT_EQ(ball->m_xPosition.x, 0);
    EXPECT_NEAR(ball->m_xPosition.y, 500, 1);
}

// Writes the collision of the glTF file into the engine's own format and reads that back, so the
// tests use a mesh as the loader makes it. Both callers declare the resource before the body, so
// it is freed after it.
static std::unique_ptr<qkResource> LoadPlatform() {
    auto piece = ReadGltfCollision(HOUSE "/Disc/Packages/course/platform_body.collision.glb", false);
    return qkReadResource(qkResourceKind::CollisionMesh, WriteCollisionMesh(piece, false));
}

// They have no inside that the ground could push out.
TEST(Simulation, MeshesLieOnTheGround) {
    Course course;
    auto resource = LoadPlatform();
    // The cast to a reference throws if the resource is of another kind, so a wrong file can't
    // pass for a mesh.
    qcBodyPtr platform = qcCreateBody(qcCreateMeshGeometry(dynamic_cast<qcMeshData&>(*resource), 5), {0, 100, 0}, {},
                                      qcBodyMoving, 5, nullptr);
    qcAddBody(*course.m_pxWorld, *platform);
    course.Run(240);
    // The box is measured and not the position, as the centre of mass of a mesh needn't lie at a
    // known height.
    EXPECT_NEAR(platform->m_xBox.m_xMinimum.y, 0, 2);
    EXPECT_TRUE(platform->m_iState & qcBodyDisabled);
}

TEST(Simulation, MeshesStandWhereTheyWerePutTogether) {
    Course course;
    auto resource = LoadPlatform();
    // The ball stays at the origin and the mesh is set 500 beside it.
    qcGeometryPtr both =
        qcCreateCombinedGeometry(qcCreateCombinedGeometry(nullptr, qcCreateGeometry(s_xBall, 1)),
                                 qcCreateMeshGeometry(dynamic_cast<qcMeshData&>(*resource), 1), {500, 0, 0});
    qcBodyPtr body = qcCreateBody(std::move(both), {0, 1000, 0}, {}, 0, 0, nullptr);
    qcAddBody(*course.m_pxWorld, *body);
    // The ray starts 500 above the place and ends 500 below, well above the ground for places at a
    // height of 1000. The nearest hit must be this body.
    auto finds = [&](const qmVector& place) {
        const auto hits = qcRayCast(*course.m_pxWorld, place + qmVector{0, 500, 0}, {0, -1000, 0});
        return !hits.empty() && hits[0].m_pxBody == body.get();
    };
    EXPECT_TRUE(finds({0, 1000, 0}) && finds({500, 1000, 0}));
    // The box around the body spans the gap between the parts, so the ray has to be tested against
    // the parts themselves.
    EXPECT_FALSE(finds({250, 1000, 0}));
    qcTranslateBody(*body, {0, 0, 400}, qcSpace::World);
    EXPECT_TRUE(finds({500, 1000, 400}));
    EXPECT_FALSE(finds({500, 1000, 0}));
    // The false moves the body but leaves its shape where it is, so the ray still finds the mesh
    // at 400 and not at 800.
    qcTranslateBody(*body, {0, 0, 400}, qcSpace::World, false);
    EXPECT_TRUE(finds({500, 1000, 400}));
    EXPECT_NEAR(qcGetBodyPoint(*body, qcBodyPoint::Origin).z, -400, 1e-3f);
}

TEST(Simulation, TheWeightMovesWithinItsShape) {
    Course course;
    qcBodyPtr crate = course.Add(s_xCrate, {0, 300, 0});
    // After a quarter turn the crate's own axes differ from those of the world, so a mix-up of the
    // two spaces shows below.
    qcWakeAndSetBodyOrientation(*crate, qmQuatFromAxisAngle({0, 0, 1, qmPi / 2}), qcBodyPoint::Origin);
    const qcAABoxData before = crate->m_xBox;
    const float inertia = qcGetBodyInertia(*crate, qcSpace::World)[1][1];
    qcMoveBodyCentreOfMass(*crate, {5, 0, 0}, qcSpace::World);
    EXPECT_NEAR(crate->m_xPosition.x, 5, 1e-4f);
    EXPECT_NEAR(qmDistance(crate->m_xBox.m_xMinimum, before.m_xMinimum), 0, 1e-4f);
    // Moving the centre by 5 adds mass times distance squared, 1 * 5 * 5 = 25, about an axis at
    // right angles to the move.
    EXPECT_NEAR(qcGetBodyInertia(*crate, qcSpace::World)[1][1], inertia + 25, 1e-3f);

    qcSetBodyAngularVelocity(*crate, {1, 0, 0}, qcSpace::Body);
    // The x axis of the crate lies along the world's y now. The sign depends on which way the
    // crate was turned, so the size alone is compared.
    EXPECT_NEAR(std::abs(qcGetBodyAngularVelocity(*crate, qcSpace::World).y), 1, 1e-5f);
    qcAddBodyTorque(*crate, {10000, 0, 0});
    course.Run();
    EXPECT_GT(qcGetBodyAngularVelocity(*crate, qcSpace::Body).x, 1.4f);
}

TEST(Simulation, RoundThingsLieStillAndCarryOthers) {
    using enum qcGeometryType;
    Course course;
    auto make = [](qcGeometryType type, float radius, float height, const qmQuat& turn) {
        // An axial shape starts at one end of its axis. Stepping back half the height along the
        // turned axis puts its middle at the position of the body.
        return qcShape{type, qcOrientedAxialData{qmQuatAxisY(turn) * (-height / 2), radius, height, turn}};
    };
    const qmQuat lying = qmQuatFromAxisAngle({0, 0, 1, qmPi / 2});
    qcBodyPtr table = course.Add(make(Cylinder, 50, 100, {}), {0, 50, 0}, 1000);
    // The table's top is at 100. The last three things start 1 above it: the upright cylinder, for
    // example, has half its height, 15, below its middle at 116.
    const std::pair<qcShape, qmVector> things[] = {
        {make(Cylinder, 10, 60, lying), {200, 10, 0}},
        {make(Cone, 10, 30, lying), {200, 10, 100}},
        {make(Cylinder, 10, 30, {}), {20, 116, 0}},
        {make(Capsule, 8, 30, lying), {0, 109, 30}},
        {s_xCrate, {0, 111, -30}},
    };
    std::vector<qcBodyPtr> bodies;
    for (const auto& [shape, place] : things) bodies.push_back(course.Add(shape, place));
    course.Run(300);
    for (size_t i = 0; i < bodies.size(); ++i) {
        EXPECT_TRUE(bodies[i]->m_iState & qcBodyDisabled) << i;
        // Round things may settle a little but must not roll away, and they have to fall asleep.
        EXPECT_NEAR(qmDistance(bodies[i]->m_xPosition, things[i].second), 0, 8) << i;
    }
}

TEST(Queries, FindTheNearestFirst) {
    Course course;
    qcBodyPtr near = course.Add(s_xBall, {0, 100, 0}), far = course.Add(s_xBall, {0, 50, 0});
    const qmVector above{0, 200, 0}, down{0, -400, 0};
    // By default a query gives the nearest body alone, though the ray passes through the other
    // ball and the ground as well.
    auto hits = qcRayCast(*course.m_pxWorld, above, down);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].m_pxBody, near.get());
    // The ray starts at 200 and meets the top of the ball at 110, so it has gone 90 of its 400.
    EXPECT_NEAR(hits[0].m_axContacts[0].m_fFraction, 90 / 400.0f, 1e-4f);
    EXPECT_NEAR(hits[0].m_axContacts[0].m_xPoint.y, 110, 1e-2f);
    hits = qcRayCast(*course.m_pxWorld, above, down, {.m_bNearestOnly = false});
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_EQ(hits[1].m_pxBody, far.get());
    EXPECT_EQ(hits[2].m_pxBody, course.m_pxGround.get());
    EXPECT_TRUE(
        qcRayCast(*course.m_pxWorld, above, down, {.m_iExcludedGroups = qcGroupMoving | qcGroupStatic}).empty());

    hits = qcSweepGeometry(*course.m_pxWorld, {qcGeometryType::Sphere, qcSphereData{above, 20}}, down);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].m_pxBody, near.get());
    // The centres are 20 + 10 = 30 apart when they touch, so the sphere stops at 130, after 70 of
    // 400.
    EXPECT_NEAR(hits[0].m_axContacts[0].m_fFraction, 70 / 400.0f, 1e-3f);
    // A sweep of no length asks what overlaps. The sphere at 75 is 25 away from both balls, less
    // than 30, and doesn't reach the ground.
    EXPECT_EQ(qcSweepGeometry(*course.m_pxWorld, {qcGeometryType::Sphere, qcSphereData{{0, 75, 0}, 20}}, {0, 0, 0},
                              {.m_bNearestOnly = false})
                  .size(),
              2u);
    const qcShape pin{qcGeometryType::Point, qcPointData{above}},
        cone{qcGeometryType::Cone, qcOrientedAxialData{above, 5, 10}};
    for (const qcShape& shape : {pin, cone}) EXPECT_EQ(qcSweepGeometry(*course.m_pxWorld, shape, down).size(), 1u);
    // A plane has no end, so it can't be swept, and the answer is empty.
    EXPECT_TRUE(qcSweepGeometry(*course.m_pxWorld, {qcGeometryType::Plane, qcPlaneData{above}}, down).empty());
}
