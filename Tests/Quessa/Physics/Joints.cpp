/*
 * Fastens bodies to the world or to each other, lets the world run, and compares where they end up
 * with what the joint allows. A joint takes a point in the space of each of its bodies; a null
 * body stands for the world, and its point is then a place there. Limits and motors are set
 * between making a joint and adding it. Each case builds its own Course, so nothing carries over.
 * Expected loads and falls rest on a gravity of 980 units per second squared.
 */
#include "Tests/Quessa/Physics/Course.h"

TEST(Joints, HoldBodiesWhereTheyAreFastened) {
    using enum qcJointType;
    const struct {
        qcJointType m_eType;
        qcJointParams m_xParameters;
    } cases[] = {
        {BallAndSocket, {}}, {Hinge, {{{0, 0, 1}}}}, {Fixed, {}}, {LimitedHinge, {{{0, 0, 1}, {-0.5f, 0.5f, 0}}}}};
    for (const auto& [type, parameters] : cases) {
        for (int preset : {0, 1}) {
            Course course;
            qcSetSimulationPreset(*course.m_pxWorld, preset, UnitsPerMetre, 0, 1 / 240.0f);
            // The box is 20 long to either side, so with its centre at x = 20 its left end already
            // lies where the joint holds it.
            qcBodyPtr box = course.Add({qcGeometryType::Box, qcBoxData{{}, {20, 5, 5}}}, {20, 300, 0});
            qcJointPtr joint =
                qcCreateJoint(type, box.get(), nullptr, {-20, 0, 0}, {0, 300, 0}, qcJointActive, parameters);
            qcAddJoint(*course.m_pxWorld, *joint);
            course.Run(300);
            // The held end is found again from the centre and the rotation, since the box may have
            // swung anywhere around it in those five seconds.
            qmVector end = box->m_xPosition + qmMatrixRotateVector(box->m_xRotation, {-20, 0, 0});
            EXPECT_LT(qmDistance(end, {0, 300, 0}), 3) << int(type) << " " << preset;
        }
    }
}

// A beam held at one end falls with the other, unless the world leaves out how things turn.
TEST(Joints, HoldWithoutAngularEffectsToo) {
    for (bool turns : {true, false}) {
        Course course;
        course.m_pxWorld->m_iResponse = qcSolveJointForces;
        if (!turns) course.m_pxWorld->m_iStepFlags |= qcStepNoAngularEffects;
        qcBodyPtr beam = course.Add({qcGeometryType::Box, qcBoxData{{}, {20, 5, 5}}}, {20, 300, 0});
        qcJointPtr joint =
            qcCreateJoint(qcJointType::BallAndSocket, beam.get(), nullptr, {-20, 0, 0}, {0, 300, 0}, qcJointActive);
        qcAddJoint(*course.m_pxWorld, *joint);
        // In one step of 1/240 second a free fall reaches about 4 units a second, so -1 tells a
        // falling beam from a held one. Where nothing turns, the joint has to stop the whole beam.
        qcStepSimulation(*course.m_pxWorld, 1 / 240.0f);
        EXPECT_EQ(beam->m_xVelocity.y < -1, turns);
    }
}

// As long as it was made, whatever hangs from it, and however it swings.
TEST(Joints, ChainsKeepTheirLength) {
    constexpr float Link = 30;
    const qmVector top{0, 900, 0};
    // The last ball weighs as much as load says, the others 1; swing is its sideways speed at the
    // start.
    for (auto [count, load, swing] : {std::tuple(10, 1.0f, 0.0f), {20, 10, 0}, {20, 10, 300}}) {
        Course course;
        qcSetSimulationPreset(*course.m_pxWorld, 1, UnitsPerMetre, 0, 1 / 240.0f);
        std::vector<qcBodyPtr> balls;
        std::vector<qcJointPtr> joints;
        for (int i = 1; i <= count; ++i) {
            qcBody* above = balls.empty() ? nullptr : balls.back().get();
            balls.push_back(course.Add({qcGeometryType::Sphere, qcSphereData{{}, 5}},
                                       top - qmVector{0, Link * float(i), 0}, i == count ? load : 1));
            // The point 30 above the new ball is the centre of the ball before it, or the fixed
            // top for the first, so the chain starts with its joints already satisfied.
            joints.push_back(qcCreateJoint(qcJointType::BallAndSocket, balls.back().get(), above, {0, Link, 0},
                                           above ? qmVector() : top, qcJointActive));
            qcAddJoint(*course.m_pxWorld, *joints.back());
        }
        balls.back()->m_xVelocity.x = swing;
        for (int second = 0; second < 5; ++second) {
            course.Run(60);
            qmVector above = top;
            float length = 0;
            for (const qcBodyPtr& ball : balls) {
                // The exchange hands out the place before this ball and puts this ball's in its
                // stead, so the sum runs from the top along the chain. Twenty links make 600, of
                // which 0.2 percent is 1.2.
                length += qmDistance(std::exchange(above, ball->m_xPosition), ball->m_xPosition);
            }
            EXPECT_NEAR(length / (Link * float(count)), 1, 0.002f) << count << " " << load << " " << swing;
        }
    }
}

// Its load hangs on it, but a blow to the load does not count. Nor does the solver hold a spring.
TEST(Joints, OnlyForcesBreakWhatTheSolverHolds) {
    for (auto [type, blow] : {std::pair(qcJointType::BallAndSocket, -50000.0f), {qcJointType::Spring, 0}}) {
        for (float strength : {0.5f, 2.0f}) {
            Course course;
            qcSetSimulationPreset(*course.m_pxWorld, 1, UnitsPerMetre, 0, 1 / 240.0f);
            qcBodyPtr load = course.Add(s_xBall, {0, 300, 0}, 10, 0, qcBodyNoDisable);
            const qcJointParams spring{{{9800, 60, 0}}};
            qcJointPtr joint = qcCreateJoint(type, load.get(), nullptr, {}, {0, 300, 0}, qcJointActive, spring);
            // The load weighs 10 * 980 = 9800. Half of that, 4900, must break the joint, and twice
            // that, 19600, must hold, even with a blow that alone would give the load a speed of
            // 5000.
            qcJointSetLimits(*joint, qcBreakMostForce, {}, strength * 10 * 980);
            qcAddJoint(*course.m_pxWorld, *joint);
            qcApplyBodyImpulse(*load, {0, blow, 0});
            course.Run(60);
            EXPECT_EQ(load->m_xPosition.y > 290, strength > 1) << load->m_xPosition.y;
        }
    }
}

// A box is thrown, turning: it goes and turns only where its joint lets it, whichever end of it the world holds.
TEST(Joints, LeaveTheRestFree) {
    using enum qcJointType;
    constexpr float Endless = std::numeric_limits<float>::max();
    const qmVector z{0, 0, 1};
    const struct {
        qcJointType m_eType;
        qcJointParams m_xParameters;
        // The axes along which the box may travel and those about which it may turn; an axis that
        // is not listed must stay put.
        std::string m_sMoves, m_sTurns;
    } cases[] = {{FixedDirection, {}, "xyz", "z"},
                 {FixedOrientation, {}, "xyz", ""},
                 {SlidingHinge, {{z, z, {-30, 30, -1, 1}}}, "z", "z"},
                 {Wheel, {{z, {0, 1, 0}}}, "", "z"},
                 {Prismatic, {{z}}, "z", ""},
                 {LimitedPrismatic, {{z, {-30, 30, Endless, Endless}}}, "z", ""},
                 {TwistablePlanar, {{z}}, "xy", "z"},
                 {Fixed, {}, "", ""}};
    for (const auto& [type, parameters, moves, turns] : cases) {
        for (bool holdsFirst : {false, true}) {
            Course course;
            course.m_pxWorld->m_iStepFlags |= qcStepNoGravity;
            const qmVector start{0, 900, 0};
            qcBodyPtr box = course.Add(s_xCrate, start, 2, 0, qcBodyNoDisable);
            const bool ofDirections = type == FixedDirection || type == FixedOrientation;
            // These two types are fastened by a direction in each space, the others by a point:
            // the box's centre and the place where it starts.
            const qmVector inBox = ofDirections ? z : qmVector(), inWorld = ofDirections ? z : start;
            qcJointPtr joint = holdsFirst
                                   ? qcCreateJoint(type, nullptr, box.get(), inWorld, inBox, qcJointActive, parameters)
                                   : qcCreateJoint(type, box.get(), nullptr, inBox, inWorld, qcJointActive, parameters);
            qcAddJoint(*course.m_pxWorld, *joint);
            box->m_xVelocity = {100, 100, 100};
            box->m_xAngularVelocity = {1, 1, 1};
            // A quarter of a second: a free box goes 25 along each axis, short of the limits of
            // 30, and turns about 0.25 radians. A part of its quaternion is then about half of
            // that, 0.12, so 5 and 0.08 lie well between free and held.
            course.Run(15);
            const qmVector way = box->m_xPosition - start;
            const qmQuat& turn = box->m_xOrientation;
            for (auto [axis, moved, turned] :
                 {std::tuple('x', way.x, turn.x), {'y', way.y, turn.y}, {'z', way.z, turn.z}}) {
                auto has = [name = axis](const std::string& axes) { return axes.find(name) != std::string::npos; };
                EXPECT_EQ(std::fabs(moved) > 5, has(moves)) << int(type) << holdsFirst << axis << moved;
                EXPECT_EQ(std::fabs(turned) > 0.08f, has(turns)) << int(type) << holdsFirst << axis << turned;
            }
        }
    }
}

TEST(Joints, MotorsDriveThemAlongTheirWay) {
    Course course;
    qcBodyPtr ball = course.Add(s_xBall, {0, 300, 0}, 1, 0, qcBodyNoDisable);
    const qcJointParams line{{{1, 0, 0}, {100, 0, 0}}};
    qcJointPtr joint = qcCreateJoint(qcJointType::Line, nullptr, ball.get(), {0, 300, 0}, {}, qcJointActive, line);
    // A force of 100 on a mass of 1 for one second goes 100 / 2 = 50, halfway along the line,
    // while the line itself carries the weight.
    qcJointSetMotorForce(*joint, 100);
    qcAddJoint(*course.m_pxWorld, *joint);
    course.Run(60);
    EXPECT_NEAR(ball->m_xPosition.x, 50, 5);
}

// However heavy a load is, it hangs as low, and in a world without other springs. A spring with a force of its own must
// be the stronger for it.
TEST(Joints, FastSpringsPullAtEachMass) {
    // Without the flag the force counts per unit of mass, so any load sinks by 980 / 98 = 10. With
    // it the weight counts in full: 20 * 980 / 1960 = 10 again.
    const std::tuple<float, float, uint32_t> cases[] = {{1, 98, 0}, {20, 98, 0}, {20, 1960, qcFastSpringOwnForce}};
    for (const auto& [mass, force, flags] : cases) {
        Course course;
        course.m_pxWorld->m_iResponse = 0;
        qcBodyPtr load = course.Add(s_xBall, {0, 300, 0}, mass, 0, qcBodyNoDisable);
        qcJointPtr spring = qcCreateJoint(qcJointType::FastSpring, load.get(), nullptr, {}, {0, 300, 0},
                                          qcJointActive | flags, {{{force, 0, 0}}});
        qcAddJoint(*course.m_pxWorld, *spring);
        course.Run(300);
        EXPECT_NEAR(load->m_xPosition.y, 290, 1) << mass;
    }
}

TEST(Joints, BreakUnderTheirLoad) {
    Course course;
    qcBodyPtr load = course.Add(s_xBall, {0, 300, 0}, 10);
    qcJointPtr joint = qcCreateJoint(qcJointType::BallAndSocket, load.get(), nullptr, {}, {0, 300, 0}, qcJointActive);
    qcJointSetLimits(*joint, qcBreakMostForce | qcBreakRemoves, {}, 2 * 10 * 980);
    qcAddJoint(*course.m_pxWorld, *joint);
    course.Run(60);
    EXPECT_NEAR(load->m_xPosition.y, 300, 2);
    // The load may have fallen asleep in that quiet second. The world keeps preset 0 from Course
    // here, where a blow does count, unlike under preset 1 above: 50000 on a mass of 10 is a speed
    // of 5000.
    qcWakeBody(*load);
    qcApplyBodyImpulse(*load, {0, -50000, 0});
    course.Run(120);
    EXPECT_NEAR(load->m_xPosition.y, 10, 2);
    // The break takes the joint out of the world's list, although its owner here still has it.
    EXPECT_TRUE(course.m_pxWorld->m_apxJoints.empty());
}

// Whoever hears of it may hang the load up again at once.
TEST(Joints, GiveWayToOthers) {
    Course course;
    qcBodyPtr load = course.Add(s_xBall, {0, 300, 0}, 10);
    std::vector<qcJointPtr> joints;
    std::function<void()> hang = [&] {
        // Fastened where the load is now, so a joint made in the middle of a break does not pull
        // it elsewhere.
        joints.push_back(
            qcCreateJoint(qcJointType::BallAndSocket, load.get(), nullptr, {}, load->m_xPosition, qcJointActive));
        const auto broken = [&hang](qcJoint& joint, uint32_t) {
            qcJointSetLimits(joint, 0, {}, 0, 0);
            hang();
        };
        // The first three may break, under a force of 1. Two are hung at the start and each break
        // adds one, so three breaks make 2 + 3 = 5, and the last two, without limits, hold the
        // load.
        if (joints.size() < 4) qcJointSetLimits(*joints.back(), qcBreakMostForce | qcBreakRemoves, broken, 1);
        qcAddJoint(*course.m_pxWorld, *joints.back());
    };
    hang();
    hang();
    course.Run(60);
    EXPECT_EQ(joints.size(), 5u);
    EXPECT_NEAR(load->m_xPosition.y, 300, 2);
}

// A ball hangs on a line that gives way by 10, until it is struck.
TEST(Joints, BreakForAReason) {
    const struct {
        uint32_t m_iConditions;
        float m_fMost, m_fLeast;
        // What the callback must be told, or 0 where the joint must hold and the callback stay
        // silent.
        uint32_t m_iReason;
    } cases[] = {{qcBreakAhead, 0, 0, qcBreakAhead},
                 {qcBreakBack, 0, 0, 0},
                 {qcBreakMostForce | qcBreakOnlyFree, 1, 0, qcBreakMostForce},
                 {qcBreakMostForce | qcBreakOnlyHeld, 1, 0, 0},
                 {qcBreakLeastForce, 0, 1, qcBreakLeastForce}};
    for (const auto& [conditions, most, least, expected] : cases) {
        Course course;
        qcBodyPtr ball = course.Add(s_xBall, {0, 300, 0}, 10);
        const qcJointParams line{{{0, 1, 0}, {10, 0, 0}}};
        qcJointPtr joint = qcCreateJoint(qcJointType::Line, ball.get(), nullptr, {}, {0, 300, 0}, qcJointActive, line);
        uint32_t reason = 0;
        auto broken = [&](qcJoint&, uint32_t why) {
            // Noted before the joint goes, because this callback may go with the joint that it was
            // given to.
            reason = why;
            joint = nullptr;
        };
        qcJointSetLimits(*joint, conditions, broken, most, least);
        qcAddJoint(*course.m_pxWorld, *joint);
        qcApplyBodyImpulse(*ball, {0, -50000, 0});
        course.Run(60);
        EXPECT_EQ(reason, expected) << conditions;
        EXPECT_EQ(joint == nullptr, expected != 0);
    }
}
