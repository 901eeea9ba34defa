/*
 * Lets a figure fall, lie, get up, hang or follow her animation, and checks her bodies against her
 * actor. The fixture reads bodies and figure anew for each test, so a test may change m_xData, as
 * long as it does so before qcSystemCreate builds the bodies and joints from it. In a frame the
 * actor's nodes are prepared first and the world is stepped after that. An actor may go before the
 * system that was made for it, and several tests let it.
 */
#include "Quessa/Physics/Ragdoll.h"

#include "Quessa/Actor/Motion/Sampling.h"
#include "Quessa/Physics/JointPart.h"
#include "Quessa/Physics/SystemData.h"
#include "Tests/Quessa/Physics/Course.h"
#include "Tools/Pack/BodiesSource.h"
#include "Tools/Pack/GltfActor.h"

// The loader is set before the read that needs it; the caller owns the result, and whatever refers
// into it must go sooner.
static std::unique_ptr<qkResource> ReadBodies() {
    qkSetResourceLoader(qkResourceKind::SimulationData, qcLoadSimulationData);
    return qkReadResource(qkResourceKind::SimulationData,
                          ReadBodiesSource(HOUSE "/Disc/Packages/course/falling.bodies.yaml"));
}

// Mirel, and the bodies that she falls with.
struct Ragdoll : testing::Test {
    // Places in the lists of bodies, of the data and of the system alike; they follow the order in
    // the bodies file and must change with it.
    static constexpr size_t Torso = 0, Thigh = 1, Shin = 2, Head = 5, UpperArm = 6, Forearm = 7;

    std::unique_ptr<qaActorInstance> MakeGirl(float height = 0) const {
        auto girl = qaCreateActorInstance(m_pxFigure->m_xActor, qaAnimationKind::Channels, 1);
        girl->m_xPosition = {0, height, 0};
        return girl;
    }
    // Her animation wants her to stand as she was modelled.
    void RunPosed(Course& course, qaActorInstance& girl) const {
        // The order counts: the sample sets the pose, the preparation works out the nodes from it,
        // and then the step sees this frame's pose rather than the last one.
        qaSampleAnimationAll(girl, m_pxFigure->m_xActor, 0);
        qaPrepActorInstance(girl, true);
        course.Run();
    }

    std::unique_ptr<qkResource> m_pxFile = ReadBodies();
    // Refers into m_pxFile, which therefore has to be declared above it. Data of another kind
    // would throw std::bad_cast here.
    qcSimulationData& m_xData = dynamic_cast<qcSimulationData&>(*m_pxFile);
    std::unique_ptr<ImportedActor> m_pxFigure = ReadGltfActor(HOUSE "/Disc/Packages/girls/mirel.glb");
};

TEST_F(Ragdoll, FallsAndLiesStill) {
    for (uint32_t rule : {0u, uint32_t(qcQuickAutoDisabling)}) {
        Course course;
        course.m_pxWorld->m_iFlags |= rule;
        course.m_pxWorld->m_iStepFlags |= qcStepSleepsInPlace;
        qcSystemPtr girl = qcSystemCreate(m_xData, 0, nullptr, 5, 1);
        for (const qcJointPtr& joint : girl->m_apxJoints) EXPECT_TRUE(joint->m_iFlags & qcJointNoSolver);
        qcAddSystem(*course.m_pxWorld, *girl);
        qcSetSystemVelocity(*girl, {0, 0, 100}, false);
        course.Run(600);
        auto getDistance = [&](size_t one, size_t other) {
            return qmDistance(girl->m_apxBodies[one]->m_xPosition, girl->m_apxBodies[other]->m_xPosition);
        };
        // Ten seconds later she must still hang together, lie low with every body, and have all of
        // them asleep, under either rule.
        EXPECT_LT(getDistance(Torso, Head), 45);
        EXPECT_LT(getDistance(Thigh, Shin), 35);
        for (const qcBodyPtr& body : girl->m_apxBodies) {
            EXPECT_LT(body->m_xPosition.y, 30);
            EXPECT_TRUE(body->m_iState & qcBodyDisabled) << rule;
        }
    }
}

// Pushed forwards or backwards, and then from her front or back.
TEST_F(Ragdoll, GetsUp) {
    auto moves = ReadGltfActor(HOUSE "/Disc/Packages/figures/figure_moves.glb");
    // The movements come from a figure of their own, so each segment is pointed at the actor that
    // holds its channels. That actor must outlive the playing.
    for (qaAnimSegment& segment : moves->m_xActor.m_axSegments) segment.m_pxActor = &moves->m_xActor;
    for (qaActorNode& node : moves->m_xActor.m_axNodes) {
        if (node.m_xPositions.Moves()) node.m_iFlags |= qaPositionKeys;
    }
    auto find = [&](Name name) {
        // Segments are known by the hash of their name; one that is not there gives null.
        auto segment = std::ranges::find(moves->m_xActor.m_axSegments, name.GetHash(), &qaAnimSegment::m_iId);
        return segment == moves->m_xActor.m_axSegments.end() ? nullptr : &*segment;
    };
    for (float push : {-150.0f, 150.0f}) {
        Course course;
        auto girl = MakeGirl(5);
        qaBindAnimation(moves->m_xActor, *girl);
        qcSystemPtr system = qcSystemCreate(m_xData, qcSystemStretchActor, girl.get(), 5, 1);
        qcAddSystem(*course.m_pxWorld, *system);
        auto& ragdoll = dynamic_cast<qcRagdoll&>(*system);
        const qaNodeInstance& neck = *system->m_apxBodies[Head]->m_xActorLink->m_pxNode;
        ragdoll.Fall({2, 30, 0.7f, find("seg_getup_front"), find("seg_getup_back")});
        qcSetBodyLinearVelocity(*system->m_apxBodies[Torso], {0, 0, push}, qcSpace::World);
        int frames = 0, lay = 0;
        // Ends once she is back to normal, or after 20 seconds with frames at exactly 1200, which
        // the check below then reports.
        while (ragdoll.GetState() != qcRagdoll::State::Normal && ++frames < 1200) {
            if (ragdoll.GetState() == qcRagdoll::State::Down) {
                ++lay;
                EXPECT_EQ(neck.m_xPosition, qaGetStartPose(*neck.m_pxNode).m_xPosition) << "a fall stretches nobody";
            }
            // Time moves on in the movement only while she gets up; while she is down, the fall
            // decides her pose. The nodes are prepared in both cases, before the step.
            if (ragdoll.GetState() == qcRagdoll::State::GettingUp) qaUpdateActorAnimation(*girl, 1);
            qaPrepActorInstance(*girl, true);
            course.Run();
        }
        EXPECT_LT(frames, 1200) << push;
        // At least two seconds on the ground, at 60 frames each, as Fall was told. Then she must
        // stand: her head high, her root on the ground, and her own y axis within about 3 degrees
        // of upright.
        EXPECT_GE(lay, 120);
        EXPECT_GT(system->m_apxBodies[Head]->m_xPosition.y, 95);
        EXPECT_NEAR(girl->m_xPosition.y, 0, 3);
        EXPECT_GT(qmQuatAxisY(girl->m_xOrientation).y, 0.999f);
        girl = nullptr;  // before its system
    }
}

// Movements are played on channels, which this figure lacks.
TEST_F(Ragdoll, StaysAsItLiesWhereNoMovementHelps) {
    Course course;
    auto girl = qaCreateActorInstance(m_pxFigure->m_xActor, qaAnimationKind::MotionLayers, 1);
    qcSystemPtr system = qcSystemCreate(m_xData, 0, girl.get(), 5, 1);
    qcAddSystem(*course.m_pxWorld, *system);
    // Both movements are there, so it is the figure's lack of channels that keeps her from rising,
    // not a null segment.
    const qaAnimSegment segment{.m_pxActor = &m_pxFigure->m_xActor};
    auto& ragdoll = dynamic_cast<qcRagdoll&>(*system);
    ragdoll.Fall({0, 30, 0.7f, &segment, &segment});
    qcSetBodyLinearVelocity(*system->m_apxBodies[Torso], {0, 0, 150}, qcSpace::World);
    // Stops at the first state other than Down, so passing through GettingUp on the way would fail
    // the check too.
    for (int frame = 0; frame < 600 && ragdoll.GetState() == qcRagdoll::State::Down; ++frame) course.Run();
    EXPECT_EQ(ragdoll.GetState(), qcRagdoll::State::Normal);
    girl = nullptr;  // before its system
}

// A neck that was torn.
TEST_F(Ragdoll, StretchesItsActorWhenAsked) {
    constexpr size_t Neck = 4;
    m_xData.m_eKind = qcSimulationData::Kind::Basic;
    for (auto [flags, longer] : {std::pair(0u, 0.0f), {qcSystemStretchActor, 10.0f}}) {
        auto girl = MakeGirl();
        qcSystemPtr system = qcSystemCreate(m_xData, flags, girl.get(), 5, 1);
        qcBody& head = *system->m_apxBodies[Head];
        const qaNodeInstance& node = *head.m_xActorLink->m_pxNode;
        const float before = qaGetNodePosition(*girl, node).y;
        // The head's body alone is lifted by 10, without any step of the world. The joint then
        // hands this to the actor, whose nodes must be prepared again before they show it: 10 with
        // the flag, 0 without.
        qcSetBodyPoint(head, head.m_xPosition + qmVector{0, 10, 0}, qcBodyPoint::CentreOfMass);
        qcJointDriveActor(*system->m_apxJoints[Neck]);
        qaPrepActorInstance(*girl, true);
        EXPECT_NEAR(qaGetNodePosition(*girl, node).y - before, longer, 0.1f);
    }
}

// In the air, one limb thrown. Her animation may hold her pose, hold her up, or both.
TEST_F(Ragdoll, IsPulledToItsAnimation) {
    const Name ends[] = {"j_spine_4_head", "j_knee_r", "j_ankle_r", "j_knee_l", "j_ankle_l"};
    // Partners for the first five bodies, in their order, set before the systems below are made.
    for (size_t i = 0; i < std::size(ends); ++i) m_xData.m_axBodies[i].m_iPartner = ends[i].GetHash();
    struct Case {
        qcDriveMode m_eMode;
        size_t m_iThrown, m_iHolder;
        bool m_bHoldsPose, m_bHangs;
    };
    for (auto [mode, thrown, holder, holdsPose, hangs] :
         {Case{qcDriveMode::Physics, Head, Torso, false, false}, Case{qcDriveMode::Blended, Head, Torso, true, false},
          Case{qcDriveMode::Pulled, Shin, Thigh, true, true}, Case{qcDriveMode::PulledByForce, Shin, Thigh, true, true},
          Case{qcDriveMode::PulledByTorque, Shin, Thigh, true, false}}) {
        Course course;
        auto girl = MakeGirl(300);
        qcSystemPtr system = qcSystemCreate(m_xData, 0, girl.get(), 5, 1, mode);
        qcAddSystem(*course.m_pxWorld, *system);
        qcBody& limb = *system->m_apxBodies[thrown];
        // The blow would turn the limb away from its holder, unless the mode pulls it back.
        qcSetBodyLinearVelocity(limb, {0, 0, thrown == Head ? 200.0f : -300.0f}, qcSpace::World);
        // In 44 frames, 0.73 seconds, a free fall covers about 263, less than the 300 she starts
        // at. So the ground holds nobody up, and whoever is still above 300 was held by her
        // animation.
        for (int frame = 0; frame < 44; ++frame) RunPosed(course, *girl);
        qmQuat turn = qmQuatMultiply(limb.m_xOrientation, qmQuatConjugate(system->m_apxBodies[holder]->m_xOrientation));
        // The turn between limb and holder. A quaternion and its negative mean the same turn,
        // hence the absolute value; the minimum keeps a rounding above 1 from making acos return
        // no number.
        const float angle = 2 * std::acos(std::min(std::abs(turn.w), 1.0f));
        EXPECT_EQ(angle < 0.25f, holdsPose) << int(mode) << " " << angle;
        if (mode == qcDriveMode::Blended) EXPECT_LT(angle, 0.01f) << "pulled in each move";
        EXPECT_EQ(limb.m_xPosition.y > 300, hangs) << int(mode) << " " << limb.m_xPosition.y;
        girl = nullptr;  // before its system
    }
}

// Her left arm swings, while her actor holds all the rest.
TEST_F(Ragdoll, OneLimbMayHang) {
    m_xData.m_eKind = qcSimulationData::Kind::Basic;
    // Set before the system is made. The forearm needs no mark of its own: it hangs from the upper
    // arm and swings as well.
    m_xData.m_axBodies[UpperArm].m_bPhysics = true;
    auto girl = MakeGirl(300);
    Course course;
    qcSystemPtr system = qcSystemCreate(m_xData, 0, girl.get(), 5, 1, qcDriveMode::Actor);
    qcAddSystem(*course.m_pxWorld, *system);
    qcSetSystemMass(*system, 100);
    const auto& bodies = system->m_apxBodies;
    // Of 100 in all, the torso's share is 20, but a body that the actor drives counts a
    // hundredfold, 2000, so the arm cannot drag it along. The forearm is free and keeps its plain
    // 2; in Physics the torso is back to 20.
    EXPECT_EQ(bodies[Torso]->m_pxGeometry->m_fMass, 2000);
    EXPECT_EQ(bodies[Forearm]->m_pxGeometry->m_fMass, 2);
    qcSetBodyLinearVelocity(*bodies[Forearm], {0, 0, -200}, qcSpace::World);
    const qmVector torso = bodies[Torso]->m_xPosition, forearm = bodies[Forearm]->m_xPosition;
    float swing = 0;
    for (int frame = 0; frame < 60; ++frame) {
        RunPosed(course, *girl);
        swing = std::max(swing, qmDistance(bodies[Forearm]->m_xPosition, forearm));
        // Checked in each frame, as the arm must stay fastened to the driven bodies throughout its
        // swing, not just at the end.
        for (const qcJointPtr& joint : system->m_apxJoints)
            EXPECT_LT(qmVectorLength(joint->m_axParts[0].m_xSeparation), 3) << frame;
    }
    EXPECT_GT(swing, 10);
    EXPECT_LT(qmDistance(bodies[Torso]->m_xPosition, torso), 0.1f);
    qcSetSystemDriveMode(*system, qcDriveMode::Physics);
    EXPECT_EQ(bodies[Torso]->m_pxGeometry->m_fMass, 20);
    girl = nullptr;  // before its system
}

// A figure that was carried elsewhere: its bodies come after it, or only those that its actor drives.
TEST_F(Ragdoll, ComesToItsActor) {
    for (auto [keepLinks, way] : {std::pair(true, 0.0f), {false, 500.0f}}) {
        auto girl = MakeGirl();
        qaPrepActorInstance(*girl, true);
        qcSystemPtr system = qcSystemCreate(m_xData, 0, girl.get(), 5, 1);
        // Brings the bodies to the actor once, so that what is measured below comes from the move
        // alone.
        qcSystemFollowActor(*system, false);
        const qcBody& head = *system->m_apxBodies[Head];
        const float before = head.m_xPosition.x;
        girl->m_xPosition.x += 500;
        // The nodes still stand at the old place until they are prepared, and the bodies would
        // follow them there.
        qaPrepActorInstance(*girl, true);
        qcSystemFollowActor(*system, keepLinks);
        EXPECT_NEAR(head.m_xPosition.x - before, way, 0.1f);
        girl = nullptr;  // before its system
    }
}
