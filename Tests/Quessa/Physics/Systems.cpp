/*
 * Checks that systems of bodies, joints and controllers load from bytes, are built at a chosen
 * size and then move as they should. Data read from a file or put together in code goes through
 * qcSystemCreate and qcAddSystem, is placed or pushed, and Course::Run plays frames at sixty a
 * second before places and speeds are compared. Further tests cover water, particles, a car, and
 * actors that lead bodies or follow them.
 */
#include "Quessa/Physics/JointPart.h"
#include "Quessa/Physics/SystemData.h"
#include "Tests/Damage.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tests/Quessa/Maths/Near.h"
#include "Tests/Quessa/Physics/Course.h"
#include "Tests/Quessa/Physics/SmallSystem.h"
#include "Tools/Pack/BodiesSource.h"

// The loader is registered on each call, so that a test does not depend on another one having run
// before it. A refused file gives null.
static std::unique_ptr<qkResource> Load(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::SimulationData, qcLoadSimulationData);
    return qkReadResource(qkResourceKind::SimulationData, file);
}

TEST(SystemData, ReadsItsFile) {
    auto data = As<qcSimulationData>(Load(SmallSystemFile()));
    ASSERT_TRUE(data);
    ASSERT_EQ(data->m_axBodies.size(), 2u);
    EXPECT_EQ(data->m_axBodies[1].m_xPosition.y, 80);
    EXPECT_EQ(data->m_axBodies[0].m_axParts[0].m_fMass, 2);
    ASSERT_EQ(data->m_axJoints.size(), 1u);
    EXPECT_EQ(data->m_axJoints[0].m_iBody2, 1);

    Course course;
    qcSystemPtr system = qcSystemCreate(*data, 0, nullptr, 5, 1);
    qcAddSystem(*course.m_pxWorld, *system);
    qcSetSystemPosition(*system, {0, 300, 0});
    course.Run(300);
    const auto& bodies = system->m_apxBodies;
    // Anchors 10 below the upper ball and 10 above the lower one keep the middles 20 apart,
    // however the pair topples.
    EXPECT_NEAR(qmDistance(bodies[0]->m_xPosition, bodies[1]->m_xPosition), 20, 2);
    EXPECT_NEAR(bodies[1]->m_xPosition.y, 5, 2);
}

// Both of its bodies are a triangle that stands still.
static std::vector<uint8_t> TriangleFile() {
    ByteWriter file;
    file.WriteBytes(SmallSystemFile());
    constexpr uint32_t Part = 0x50, Bodies = Part + 208, List = 4;
    // The vertices go behind the 896 bytes of the small system. The part finds them by the
    // distance from its own start, 896 - 80 = 816, while the header counts from the start of the
    // file.
    const uint32_t triangle = file.Position();
    file.Fill(64);
    for (auto [place, value] : {std::pair(Part, 21u),
                                {Part + 32, 1},
                                {Part + 32 + 2 * List, triangle - Part},
                                {Bodies + 52, 1},
                                {Bodies + 96 + 52, 1}})
        file.WriteAt(place, value);
    // Vertices are 16 bytes apart; in x and z they are (-50, -50), (0, 50) and (50, -50).
    for (auto [place, value] : {std::pair(0u, -50.0f), {8, -50}, {16 + 8, 50}, {32, 50}, {32 + 8, -50}})
        file.WriteAt(triangle + place, value);
    return file.Bytes();
}

TEST(SystemData, TrianglesCarry) {
    auto data = As<qcSimulationData>(Load(TriangleFile()));
    ASSERT_TRUE(data);
    Course course;
    qcSystemPtr system = qcSystemCreate(*data, 0, nullptr, 5, 1, qcDriveMode::Physics, 2);
    qcAddSystem(*course.m_pxWorld, *system);
    qcBodyPtr ball = course.Add(s_xBall, {60, 250, -80});  // beside it, were it not twice as large
    course.Run(120);
    // Twice as large, the upper triangle lies at 200 instead of 100, and the ball rests its radius
    // of 10 above it. At z = -80 it reaches 90 to either side, so x = 60 is over it; at its
    // written size it ends at z = -50.
    EXPECT_NEAR(ball->m_xPosition.y, 210, 2);
}

// Among several parts each is placed by its middle.
TEST(SystemData, PutsPartsTogether) {
    ByteWriter file;
    file.WriteBytes(SmallSystemFile());
    constexpr uint32_t Part = 0x50, Several = 1;
    file.WriteAt(Part + 8, Several);
    file.WriteAt(Part + 16 + 4, 7.0f);
    file.WriteAt(Part + 32 + 4, 3.0f);
    auto resource = Load(file.Bytes());
    qcSystemPtr system = qcSystemCreate(dynamic_cast<qcSimulationData&>(*resource), 0, nullptr, 5, 1);
    // The word at 8 marks the part as one of several. The middle given at 16 then decides: 7, not
    // the shape's own 3 nor the sum of both.
    EXPECT_EQ(system->m_apxBodies[0]->m_pxGeometry->m_xCentreOfMass.y, 7);
}

// A strength of zero sets no limit. The upper ball is thrown sideways at 300; a joint that holds
// keeps the two about 20 apart, so a distance beyond 30 shows that it tore.
TEST(SystemData, WeakJointsBreak) {
    for (float strength : {0.0f, 100.0f}) {
        ByteWriter file;
        file.WriteBytes(SmallSystemFile());
        constexpr uint32_t Joint = 0x50 + 208 + 3 * 96 + 160;
        file.WriteAt(Joint + 0x48, strength);
        auto resource = Load(file.Bytes());
        Course course;
        qcSystemPtr system = qcSystemCreate(dynamic_cast<qcSimulationData&>(*resource), 0, nullptr, 5, 1);
        qcAddSystem(*course.m_pxWorld, *system);
        qcSetBodyLinearVelocity(*system->m_apxBodies[0], {300, 0, 0}, qcSpace::World);
        course.Run(60);
        const auto& bodies = system->m_apxBodies;
        EXPECT_EQ(qmDistance(bodies[0]->m_xPosition, bodies[1]->m_xPosition) > 30, strength > 0);
    }
}

// Whatever still loads can be built, and moves.
static void LoadAndBuild(const std::vector<uint8_t>& file) {
    auto data = As<qcSimulationData>(Load(file));
    if (!data) return;
    qcSimulationPtr world = qcCreateSimulation({}, 0, nullptr);
    qcSystemPtr system = qcSystemCreate(*data, 0, nullptr, 5, 1);
    qcAddSystem(*world, *system);
    for (const qcBodyPtr& body : system->m_apxBodies) {
        // Full input makes each controller take part in the single move that follows.
        for (const auto& controller : body->m_apxControllers) qcSetControllerInput(*controller, 1);
    }
    qcStepSimulation(*world, 1 / 240.0f);
}

TEST(SystemData, BearsDamage) {
    Damage(SmallSystemFile(), LoadAndBuild);
    Damage(TriangleFile(), LoadAndBuild);
    std::vector<uint8_t> endless = SmallSystemFile();
    endless[0x50 + 208 + 3 * 96 + 160 + 4] = 0x80;  // the least number that there is
    EXPECT_FALSE(Load(endless));
}

// Two balls stuck together, and one that hangs below them; the upper ones hang from the world.
static qcSimulationData Pendulum() {
    auto ball = [](float x) { return qcSimulationData::Part{{qcGeometryType::Sphere, qcSphereData{{x, 0, 0}, 5}}, 5}; };
    qcSimulationData data;
    data.m_axBodies.push_back({.m_axParts = {ball(5), ball(15)}, .m_xPosition{0, 280, 0}});
    data.m_axBodies.push_back({.m_axParts = {ball(0)}, .m_xPosition{0, 260, 0}});
    // Body -1 is the world. The anchors meet from the start: 280 + 20 = 300 for the first joint,
    // and 280 - 10 = 260 + 10 = 270 for the second. Tests without weight rely on this, as the
    // joints then have nothing to correct.
    data.m_axJoints.push_back({.m_iBody1 = -1, .m_iBody2 = 0, .m_xAnchor1{0, 300, 0}, .m_xAnchor2{0, 20, 0}});
    data.m_axJoints.push_back({.m_iBody1 = 0, .m_iBody2 = 1, .m_xAnchor1{0, -10, 0}, .m_xAnchor2{0, 10, 0}});
    return data;
}

TEST(Systems, ACapsuleStandsForWhatWasPutTogether) {
    Course course;
    course.m_pxWorld->m_iStepFlags |= qcStepNoGravity;
    qcSystemPtr system = qcSystemCreate(Pendulum(), 0, nullptr, 0, 1);
    // The joints are already built when the geometry changes. If their anchors no longer fitted,
    // they would drag the bodies away from 280 and 260, as no weight acts here.
    qcReplaceCombinedBodyGeometry(*system, {0, -5, 0}, 5, 10);
    EXPECT_EQ(system->m_apxBodies[0]->m_pxGeometry->m_eType, qcGeometryType::Capsule);
    EXPECT_EQ(system->m_apxBodies[0]->m_pxGeometry->m_fMass, 10);
    qcAddSystem(*course.m_pxWorld, *system);
    course.Run(30);
    EXPECT_NEAR(system->m_apxBodies[0]->m_xPosition.y, 280, 0.1f) << "its joints hold it where it was";
    EXPECT_NEAR(system->m_apxBodies[1]->m_xPosition.y, 260, 0.1f);
}

TEST(Systems, SlideAndSwingAsFarAsTheyAreLarge) {
    qcSimulationData data = Pendulum();
    data.m_axJoints[0].m_eType = qcJointType::LimitedPrismatic;
    data.m_axJoints[0].m_xParameters.m_axVectors[0] = {1, 0, 0};
    data.m_axJoints[0].m_xParameters.m_axVectors[1] = {0, 100, qcNoLimit, qcNoLimit};
    data.m_axJoints[1].m_eType = qcJointType::LimitedHinge;
    data.m_axJoints[1].m_xParameters = {{{0, 0, 1}, {-0.5f, 0.5f, 0}}};
    const qcSystemPtr small = qcSystemCreate(data, 0, nullptr, 0, 1);
    // The first number is the size given at creation, the second the one set afterwards. The
    // latter counts from the data, not from what was made: 2 and then 2 gives 260 * 2 = 520, not
    // 1040.
    for (auto [made, scale] : {std::pair(1.0f, 1.0f), {2, 2}, {1, 2}}) {
        qcSystemPtr system = qcSystemCreate(data, 0, nullptr, 0, 1, qcDriveMode::Physics, made);
        qcSetSystemScale(*system, scale);
        EXPECT_FLOAT_EQ(system->m_apxBodies[1]->m_xPosition.y, 260 * scale);
        EXPECT_FLOAT_EQ(system->m_apxBodies[1]->m_pxGeometry->m_fRadius, 5 * scale);
        const qcSubJoint& slide = qcSystemFindJoint(*system, qcJointType::LimitedPrismatic)->m_axParts[0];
        EXPECT_FLOAT_EQ(slide.m_xAnchor1.y, 300 * scale);
        // The slide's anchor sits in the middle of its range, and the reach is half of that range:
        // 50 and 50 at size 1, 100 and 100 at size 2. Less and plus the reach are therefore its
        // two ends.
        EXPECT_FLOAT_EQ(slide.m_xAnchor1.x - slide.m_afReach[2], 0);
        EXPECT_FLOAT_EQ(slide.m_xAnchor1.x + slide.m_afReach[2], 100 * scale);
        const qcSubJoint &hinge = system->m_apxJoints[1]->m_axParts[0], &other = small->m_apxJoints[1]->m_axParts[0];
        ExpectNear(hinge.m_xAnchor1, other.m_xAnchor1 * scale);
        // The hinge keeps its angles at any size, but the chord is a length and grows with the
        // anchors.
        EXPECT_FLOAT_EQ(hinge.m_xCone->m_fChord, other.m_xCone->m_fChord * scale);
    }
}

TEST(Systems, MayBeNothingButTheirRoot) {
    Course course;
    qcSimulationData data;
    // With m_axBodies empty the lead has to come from the root, and with no joint to hold it, it
    // falls from 280.
    data.m_xRoot = Pendulum().m_axBodies[0];
    qcSystemPtr system = qcSystemCreate(data, 0, nullptr, 0, 1);
    qcAddSystem(*course.m_pxWorld, *system);
    ASSERT_TRUE(qcGetSystemLead(*system));
    course.Run(30);
    EXPECT_LT(qcGetSystemLead(*system)->m_xPosition.y, 280);
}

// Without weight it stays as it was put, upside down.
TEST(Systems, TurnWithWhatTheyHangFrom) {
    Course course;
    course.m_pxWorld->m_iStepFlags |= qcStepNoGravity;
    qcSystemPtr system = qcSystemCreate(Pendulum(), 0, nullptr, 0, 1);
    qcAddSystem(*course.m_pxWorld, *system);
    // Half a turn about x, around the first body at 280: the second goes from 20 below it to 20
    // above, 300. The world's anchor has to turn along, from 300 to 260, or that joint would pull
    // both away during the run.
    qcSetSystemOrientation(*system, {1, 0, 0, 0});
    const qmVector place = system->m_apxBodies[1]->m_xPosition;
    EXPECT_NEAR(place.y, 300, 0.1f);
    course.Run(30);
    EXPECT_LT(qmDistance(system->m_apxBodies[1]->m_xPosition, place), 0.1f);
    qcBody& first = *system->m_apxBodies[0];
    // The first body alone is turned half about z. Were the system's turn added to this, the
    // result would be a half turn about y, with x near 0. Either sign of x will do, as both mean
    // the same turn.
    qcWakeAndSetBodyOrientation(first, {0, 0, 1, 0}, qcBodyPoint::Origin);
    qcSetSystemOrientation(*system, {1, 0, 0, 0});
    EXPECT_NEAR(std::abs(first.m_xOrientation.x), 1, 1e-5f) << "however it stood before";
}

TEST(Systems, TellTheirJointsToStretchTheActor) {
    qcSystemPtr system = qcSystemCreate(Pendulum(), 0, nullptr, 0, 1);
    // The pair names the flag to change and its new value. Setting comes first, so that the second
    // pass has something to take away.
    for (uint32_t stretches : {uint32_t(qcSystemStretchActor), 0u}) {
        qcChangeSystemFlags(*system, {qcSystemStretchActor, stretches});
        for (const qcJointPtr& joint : system->m_apxJoints)
            EXPECT_EQ(bool(joint->m_iFlags & qcJointStretchesActor), stretches != 0);
    }
}

// Not what hangs from the world: that always gives way a little.
TEST(Systems, HoldTighterWithASolverOfTheirOwn) {
    float gaps[2];
    for (bool own : {false, true}) {
        Course course;
        // The world's own solving of joints is switched off, so the two runs differ only in the
        // system's solver.
        course.m_pxWorld->m_iResponse &= ~(qcSolveJointForces | qcSolveJointImpulses);
        qcSystemPtr system = qcSystemCreate(Pendulum(), 0, nullptr, 0, 1);
        if (own) qcSystemCreateSolver(*system);
        qcAddSystem(*course.m_pxWorld, *system);
        float& gap = gaps[own] = 0;
        for (int frame = 0; frame < 60; ++frame) {
            course.Run();
            gap = std::max(gap, qmVectorLength(system->m_apxJoints[1]->m_axParts[0].m_xSeparation));
        }
    }
    EXPECT_LT(gaps[1], gaps[0] / 4);
}

// As weight does, whatever the body's mass.
TEST(Systems, FieldsPullAtEachMass) {
    for (float mass : {1.0f, 50.0f}) {
        Course course;
        course.m_pxWorld->m_iStepFlags |= qcStepNoGravity;
        qcSimulationData data;
        data.m_axBodies.push_back({.m_axParts = {{{qcGeometryType::Sphere, qcSphereData{{}, 5}}, mass}}});
        // Both pulls are equal, so the push stays even: 600 by a factor of 2 for half a second
        // makes 600. If mass were not allowed for, the heavy ball would reach only a fiftieth of
        // the light one's speed.
        qcForceField field{
            .m_xDirection{0, 0, 1}, .m_xAxis{0, 0, 1}, .m_fSlowPull = 600, .m_fFastPull = 600, .m_fFactor = 2};
        data.m_axBodies[0].m_axControllers.push_back({.m_xKind = field});
        qcSystemPtr system = qcSystemCreate(data, 0, nullptr, 0, 1);
        qcAddSystem(*course.m_pxWorld, *system);
        qcSetSystemPosition(*system, {0, 300, 0});
        course.Run(30);
        EXPECT_NEAR(system->m_apxBodies[0]->m_xVelocity.z, 600, 20) << mass;
    }
}

// Half as heavy as the water, half of each is under it.
TEST(Systems, WaterCarries) {
    using enum qcGeometryType;
    constexpr float Volume = 8000;
    for (const qcShape& shape :
         {qcShape{Box, qcBoxData{{}, {10, 10, 10}}},
          qcShape{Sphere, qcSphereData{{}, std::cbrt(Volume * 3 / 4 / qmPi)}},
          qcShape{Cylinder, qcOrientedAxialData{{0, -10, 0}, std::sqrt(Volume / 20 / qmPi), 20}}}) {
        Course course;
        const qcShape pool{Box, qcBoxData{{0, 50, 0}, {200, 50, 200}}};
        // The level is 100, the top of the pool, and 8000 of water weigh 2. A shape of that volume
        // with a mass of 1 sinks in by half, which puts its middle at the level.
        qcSystemPtr water = qcCreateBuoyancySystem(qcCreateGeometry(pool, 0), {100, 2 / Volume, 0.01f, 0});
        qcAddSystem(*course.m_pxWorld, *water);
        qcBodyPtr body = course.Add(shape, {0, 130, 0});
        course.Run(900);
        EXPECT_NEAR(body->m_xPosition.y, 100, 4) << int(shape.m_eType);
        qcSetWaterLevel(*water, 60);
        course.Run(600);
        EXPECT_NEAR(body->m_xPosition.y, 60, 4) << int(shape.m_eType);
        // The ray passes beside the body and ends at 50, deep in the water, which must not count
        // as a hit.
        EXPECT_TRUE(qcRayCast(*course.m_pxWorld, {50, 200, 0}, {0, -150, 0}).empty());
    }
}

// By what they displace, over its area: for the first of two by both, for the other one by the first.
TEST(Systems, WaterRisesWithWhatSwimsInIt) {
    for (auto [area, rise] : {std::pair(0.0f, 0.0f), {800.0f, 15.0f}}) {
        Course course;
        const qcShape pool{qcGeometryType::Box, qcBoxData{{0, 75, 0}, {200, 75, 200}}};
        qcSystemPtr water = qcCreateBuoyancySystem(qcCreateGeometry(pool, 0), {100, 2 / 8000.0f, 0.01f, 0, area});
        qcAddSystem(*course.m_pxWorld, *water);
        qcBodyPtr crates[] = {course.Add(s_xCrate, {-50, 110, 0}), course.Add(s_xCrate, {50, 110, 0})};
        course.Run(900);
        // A crate of mass 1 displaces 4000 at this density. The first stands in water raised by
        // 8000 / 800 = 10, the second by 4000 / 800 = 5, together 15. An area of 0 leaves the
        // level alone.
        EXPECT_NEAR(crates[0]->m_xPosition.y + crates[1]->m_xPosition.y, 200 + rise, 4);
    }
}

TEST(Systems, ParticlesBounceAndEnd) {
    Course course;
    // There is room for two, so a third is refused until the one that lives 0.1 seconds is gone.
    // The first lives 2 seconds, longer than the loop runs, so its pointer can be read throughout.
    qcSystemPtr sparks = qcCreateParticleSystem(2, 0, {qcGeometryType::Sphere, qcSphereData{{}, 100}}, {0, 50, 0});
    qcAddSystem(*course.m_pxWorld, *sparks);
    const qcParticle* first = qcEmitParticle(*sparks, 2);
    ASSERT_TRUE(first && qcEmitParticle(*sparks, 0.1f));
    EXPECT_FALSE(qcEmitParticle(*sparks, 1));
    float lowest = 50, highest = 0;
    for (int frame = 0; frame < 60; ++frame) {
        course.Run();
        lowest = std::min(lowest, first->m_xPosition.y);
        // The fall from 50 takes about 19 frames, so from here on only the height of the bounces
        // counts.
        if (frame > 20) highest = std::max(highest, first->m_xPosition.y);
    }
    EXPECT_GT(lowest, -0.1f);
    EXPECT_GT(highest, 3);
    EXPECT_LT(highest, 25);
    EXPECT_TRUE(qcEmitParticle(*sparks, 1));
}

TEST(Systems, MayComeAndGoWhileOthersPlay) {
    Course course;
    std::vector<qcSystemPtr> all;
    qcParticleRules rules;
    // Takes the rules by reference, because m_fnEmit is set only after this and every system added
    // needs it.
    auto add = [&] {
        const qcShape region{qcGeometryType::Sphere, qcSphereData{{}, 10}};
        all.push_back(qcCreateParticleSystem(1, 0, region, {0, 500, 0}, rules));
        qcAddSystem(*course.m_pxWorld, *all.back());
    };
    int played = 0;
    // Changes the world's systems in the middle of a move. The others are let go, but not the one
    // whose function is still running, and four are added: five in all. New ones wait for the next
    // move, so the four moves of a frame play four.
    rules.m_fnEmit = [&](qcSystem& system) {
        ++played;
        std::erase_if(all, [&](const qcSystemPtr& other) { return other.get() != &system; });
        for (int i = 0; i < 4; ++i) add();
    };
    for (int i = 0; i < 4; ++i) add();
    course.Run();
    EXPECT_EQ(played, 4) << "one in each move";
    EXPECT_EQ(course.m_pxWorld->m_apxSystems.size(), 5u);
}

// Two close by, a third one apart; each second another one, and none of them bounces.
TEST(Systems, ParticlesFollowTheirRules) {
    Course course;
    int emitted = 0, hits = 0;
    qcParticleRules rules{.m_fInterval = 1, .m_bNoGravity = true};
    std::vector<qcParticle*> all;
    rules.m_fnEmit = [&](qcSystem& system) {
        all.push_back(qcEmitParticle(system, 100));
        all.back()->m_xPosition.x += emitted++ < 2 ? 0.0f : 50.0f;
    };
    rules.m_fnMeet = [](const qcParticle& one, const qcParticle& other) {
        return qmDistance(one.m_xPosition, other.m_xPosition) < 10;
    };
    // True lets the particle fly on instead of bouncing: at 100 a second it goes from 50 to about
    // -50, through the ground.
    rules.m_fnHit = [&](qcParticle&, qcBody&, const qcContact&) { return ++hits > 0; };
    qcSystemPtr cloud =
        qcCreateParticleSystem(10, 0, {qcGeometryType::Sphere, qcSphereData{{}, 100}}, {0, 50, 0}, rules);
    qcAddSystem(*course.m_pxWorld, *cloud);
    course.Run(200);
    ASSERT_EQ(emitted, 3);
    // Number, neighbours and the first of its group: 0 and 1 are together and share 0, while 2 has
    // nobody near and is its own first.
    for (auto [number, neighbours, first] : {std::tuple(0, 1, 0), {1, 1, 0}, {2, 0, 2}}) {
        EXPECT_EQ(all[size_t(number)]->m_iNeighbours, neighbours);
        EXPECT_EQ(all[size_t(number)]->m_pxFirst, all[size_t(first)]);
        EXPECT_EQ(all[size_t(number)]->m_xPosition.y, 50);
    }
    all[0]->m_xVelocity.y = -100;
    course.Run(60);
    EXPECT_GT(hits, 0);
    EXPECT_LT(all[0]->m_xPosition.y, 0);
}

TEST(Controllers, ReadTheirGraphs) {
    // The 2 multiplies what is read between the points: at 1.5 that is 15 * 2 = 30. Past the ends
    // the result is 0, or, if held, that of the nearest point: at 0 it is 10 * 2 = 20.
    const qcGraph graph{{{1, 10}, {2, 20}, {4, 0}}, 2};
    for (auto [x, beyond, held] :
         {std::tuple(0.0f, 0.0f, 20.0f), {1, 20, 20}, {1.5f, 30, 30}, {3, 20, 20}, {5, 0, 0}}) {
        EXPECT_EQ(qcEvaluateGraph(graph, x), beyond) << x;
        EXPECT_EQ(qcEvaluateGraph(graph, x, true), held) << x;
    }
}

// A wing that flies level lifts by its pressure, and what its user does is done in each move.
TEST(Controllers, WingsLiftAndUsersDoAsTheyLike) {
    Course course;
    course.m_pxWorld->m_iStepFlags |= qcStepNoGravity;
    qcSimulationData data;
    data.m_axBodies.push_back({.m_axParts = {{{qcGeometryType::Sphere, qcSphereData{{}, 5}}, 2}}});
    // Half the density times the speed squared is 0.5 * 0.01 * 100 * 100 = 50, and over an area of
    // 2 the lift is 100. A mass of 2 gains 50 a second from it, so 5 in the 0.1 seconds played.
    const qcWing wing{.m_xLift{.m_fnValue = [](float) { return 1.0f; }}, .m_fArea = 2, .m_fAirDensity = 0.01f};
    float time = 0;
    data.m_axBodies[0].m_axControllers.push_back({.m_xKind = wing});
    data.m_axBodies[0].m_axControllers.push_back(
        {.m_xKind = qcUserController([&](qcBody&, float move) { time += move; })});
    qcSystemPtr system = qcSystemCreate(data, 0, nullptr, 0, 1);
    qcAddSystem(*course.m_pxWorld, *system);
    qcSetSystemPosition(*system, {0, 300, 0});
    qcSetBodyLinearVelocity(*system->m_apxBodies[0], {0, 0, 100}, qcSpace::World);
    course.Run(6);
    EXPECT_NEAR(time, 0.1f, 1e-3f);
    EXPECT_NEAR(system->m_apxBodies[0]->m_xVelocity.y, 0.1f * 100 / 2, 1);
}

// Also one that belongs to no system; until the controller is switched off, or taken away.
TEST(Controllers, DriveAnyBody) {
    Course course;
    course.m_pxWorld->m_iStepFlags |= qcStepNoGravity | qcStepNoAirResistance;
    qcBodyPtr ball = course.Add(s_xBall, {0, 300, 0}, 1, 0, qcBodyNoDisable);
    auto thruster = std::make_shared<qcController>(qcController{.m_xKind = qcThruster{{1, 0, 0}, 1000}});
    // With neither weight nor drag the speed stays as it is unless something drives, so any gain
    // within a frame counts.
    auto drives = [&] {
        const float before = ball->m_xVelocity.x;
        course.Run();
        return ball->m_xVelocity.x > before;
    };
    qcAttachController(thruster, *ball);
    EXPECT_TRUE(drives());
    thruster->m_bActive = false;
    EXPECT_FALSE(drives());
    thruster->m_bActive = true;
    EXPECT_TRUE(drives());
    qcDetachController(*thruster);
    EXPECT_FALSE(drives());
    auto drive = std::make_shared<qcController>(
        qcController{.m_xKind = qcGearbox{.m_axWheels = {{0, {1, 0, 0}}},
                                          .m_afRatios = {1, 1},
                                          .m_xTorque = {.m_fnValue = [](float) { return 5000.0f; }},
                                          .m_fAccelerator = 1}});
    qcAttachController(drive, *ball);
    course.Run();
    EXPECT_GT(ball->m_xAngularVelocity.x, 0);

    qcAttachController(thruster, *ball);
    // The thruster is shared and outlives the ball, so its pointer has to be cleared when the ball
    // goes.
    ball = nullptr;
    EXPECT_FALSE(thruster->m_pxBody);
}

static std::vector<uint8_t> CarFile() {
    return ReadBodiesSource(HOUSE "/Disc/Packages/playground/pg_driving.bodies.yaml");
}

TEST(Car, BearsDamage) {
    Damage(CarFile(), LoadAndBuild);
}

TEST(Car, SetsOffTakesABendAndBrakes) {
    auto data = As<qcSimulationData>(Load(CarFile()));
    ASSERT_TRUE(data);
    Course course;
    qcSystemPtr car = qcSystemCreate(*data, qcSystemNoSelfCollision, nullptr, 5, 1);
    qcAddSystem(*course.m_pxWorld, *car);
    qcSetSystemPosition(*car, {0, 22, 200});
    const qcBody& body = *car->m_apxBodies.front();
    // An input stays set after the frames are over: the car takes its bend with the gearbox still
    // at 1, which must go back to 0 before it brakes.
    auto drive = [&](const char* controller, float value, int frames) {
        qcSetControllerInput(*qcSystemFindController(*car, controller), value);
        course.Run(frames);
    };
    drive("gearbox", 1, 40);
    EXPECT_LT(body.m_xVelocity.z, -80);
    EXPECT_NEAR(body.m_xVelocity.x, 0, 5);
    drive("steering", 1, 50);
    EXPECT_GT(body.m_xVelocity.x, 30);
    drive("gearbox", 0, 1);
    drive("brake", 1, 200);
    EXPECT_LT(qmVectorLength(body.m_xVelocity), 2);

    // Held here, the controller outlives the car. Its body has to be cleared with the car, even
    // though it was moved to a ball that still exists.
    const std::shared_ptr<qcController> motor = qcSystemFindController(*car, "gearbox");
    qcBodyPtr ball = course.Add(s_xBall, {0, 300, 0});
    qcAttachController(motor, *ball);
    car = nullptr;
    EXPECT_FALSE(motor->m_pxBody) << "it was the car's";
}

TEST(Actors, MovingPlatformsCarry) {
    Course course;
    auto piece = ReadGltfCollision(HOUSE "/Disc/Packages/course/platform_body.collision.glb", true);
    auto resource = qkReadResource(qkResourceKind::CollisionMesh, WriteCollisionMesh(piece, true));
    qaActorData actor;
    actor.m_axNodes.emplace_back();
    auto instance = qaCreateActorInstance(actor, qaAnimationKind::Channels, 1);
    instance->m_xPosition = {0, 200, 0};
    qaPrepActorInstance(*instance, true);
    qcGeometryPtr mesh = qcCreateMeshGeometry(dynamic_cast<qcMeshData&>(*resource), 0);
    qcBindGeometryToActor(*mesh, instance.get());
    qcBodyPtr platform = qcCreateBody(std::move(mesh), {}, {}, 0, 5, nullptr);
    qcAddBody(*course.m_pxWorld, *platform);
    qcBodyPtr box = course.Add({qcGeometryType::Box, qcBoxData{{}, {15, 15, 15}}}, {0, 224, 0}, 5, 5);
    // It sets off when the box has long fallen asleep.
    for (int frame = 0; frame < 240; ++frame) {
        // One unit a frame is 60 a second, which the sleeping box can only take on if the platform
        // wakes it.
        if (frame > 120) instance->m_xPosition.z += 1;
        qaPrepActorInstance(*instance, true);
        course.Run();
    }
    EXPECT_NEAR(box->m_xVelocity.z, 60, 5);
    EXPECT_NEAR(box->m_xPosition.z, instance->m_xPosition.z, 30);
}

// Where no contacts are kept, the ground pushes the body up by moving it.
TEST(Actors, GoWhereverTheirBodyIsPushed) {
    Course course;
    course.m_pxWorld->m_iFlags = qcNoContactRecords;
    qcSetSimulationPreset(*course.m_pxWorld, 5, UnitsPerMetre, 0, 1 / 240.0f);
    qaActorInstance actor;
    // Puts actor and body in the same place, so that they start together and any distance later is
    // the link's doing.
    qcBodyPtr body = course.Add(s_xBall, actor.m_xPosition = {0, 30, 0});
    qcSetBodyActorLink(*body, &actor, qcLinkRoot | qcLinkBodyDrives | qcLinkMovesOrigin);
    qcSetBodyLinearVelocity(*body, {100, 0, 0}, qcSpace::World);
    course.Run(60);
    EXPECT_GT(body->m_xPosition.x, 50);
    EXPECT_LT(qmDistance(actor.m_xPosition, body->m_xPosition), 0.1f);
}

// An actor takes the step of a frame at once, its body in several moves, or in none.
TEST(Actors, PushAsFastAsTheyGo) {
    // At 240 moves a second a frame has four; at 30 only every other frame has one.
    const std::pair<uint32_t, float> cases[] = {{qcBodyMoving | qcBodyNoIntegrate, 240},
                                                {qcBodyNoIntegrate, 240},
                                                {qcBodyMoving, 240},
                                                {qcBodyMoving | qcBodyNoIntegrate, 30}};
    for (const auto& [flags, movesPerSecond] : cases) {
        SCOPED_TRACE(testing::Message() << flags << ", " << movesPerSecond << " moves");
        Course course;
        qcSetSimulationPreset(*course.m_pxWorld, 0, UnitsPerMetre, 0, 1 / movesPerSecond);
        qaActorInstance actor;
        qcBodyPtr limb = qcCreateBody(qcCreateGeometry(s_xBall, 5), {}, {}, flags | qcBodyNoForces, 0, nullptr);
        qcSetBodyActorLink(*limb, &actor, qcLinkActorDrives);
        qcAddBody(*course.m_pxWorld, *limb);
        qcBodyPtr ball = course.Add(s_xBall, {40, 10, 0});
        for (int frame = 0; frame < 120; ++frame) {
            // Stands still for 60 frames, then goes 2 a frame, or 120 a second, and ends at 2 * 60
            // = 120.
            actor.m_xPosition = {std::max(0.0f, 2 * float(frame - 59)), 10, 0};
            qaPrepActorInstance(actor, true);
            course.Run();
        }
        const bool isExact = flags & qcBodyNoIntegrate && movesPerSecond == 240;  // else up to a frame's way off
        EXPECT_NEAR(limb->m_xPosition.x, 120, isExact ? 0.1f : 2.1f);
        EXPECT_NEAR(limb->m_xVelocity.x, 120, 0.1f);
        // Balls with a radius of 10 touch when 20 apart, so this one ends near 140 or beyond, but
        // must not be flung away.
        EXPECT_GT(ball->m_xPosition.x, 135);
        EXPECT_LT(ball->m_xVelocity.x, 200);
    }
}
