/*
 * Times steps of two worlds: 200 mixed bodies heaped in a pit, and 15 capsules that walk over a
 * mesh of hills. MakeWorld and Add build both before the clock runs. The heap first gets time to
 * settle; the walkers are timed from their first frame and get a new root step before each one.
 */
#include <benchmark/benchmark.h>

#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Actor/Motion/MotionLayer.h"
#include "Quessa/Physics/Simulation.h"
#include "Tests/Quessa/Collision/Ground.h"

static qcSimulationPtr MakeWorld(uint32_t flags) {
    qcSimulationPtr world = qcCreateSimulation({.m_iContacts = 4000}, flags, nullptr);
    qcSetSimulationPreset(*world, 0, 100, 0, 1 / 240.0f);
    return world;
}

static qcBodyPtr Add(qcSimulation& world, const qcShape& shape, const qmVector& place, uint32_t flags = qcBodyMoving) {
    qcBodyPtr body = qcCreateBody(qcCreateGeometry(shape, 1), place, {}, flags, 6, nullptr);
    qcAddBody(world, *body);
    return body;
}

// Balls, boxes and capsules in a pit that they fill well. Nobody may sleep.
static void Physics_StepOfHeapOf200(benchmark::State& state) {
    using enum qcGeometryType;
    constexpr float Half = 70;
    qcSimulationPtr world = MakeWorld(qcNoAutoDisabling);
    std::vector<qcBodyPtr> bodies;
    // A plane is a normal and its distance along that normal: {-1, 0, 0, -70} is the wall at x =
    // 70, facing inwards. The first is the floor, and the pit is open at the top.
    const qmVector planes[] = {{0, 1, 0, 0}, {1, 0, 0, -Half}, {-1, 0, 0, -Half}, {0, 0, 1, -Half}, {0, 0, -1, -Half}};
    for (const qmVector& plane : planes) bodies.push_back(Add(*world, {Plane, qcPlaneData{plane}}, {}, 0));
    for (int i = 0; i < 200; ++i) {
        const qcShape kinds[] = {
            {Sphere, qcSphereData{{}, 10}}, {Box, qcBoxData{{}, {9, 9, 9}}}, {Capsule, qcOrientedAxialData{{}, 7, 10}}};
        // Layers of five by five, 25 apart, so body 199 starts in the eighth layer at height 190.
        // The sines break up the columns by at most 9; a centre is then at most 59 from the
        // middle, and a ball of radius 10 still fits inside 70.
        const qmVector place{float(i % 5) * 25 - 50 + 9 * qmSin(float(7 * i)), 15 + float(i / 25) * 25,
                             float(i / 5 % 5) * 25 - 50 + 9 * qmSin(float(5 * i))};
        bodies.push_back(Add(*world, kinds[i % 3], place));
    }
    // Five seconds in which the heap falls together, so that the timed steps have many contacts.
    for (int frame = 0; frame < 300; ++frame) qcStepSimulation(*world, 1 / 60.0f);
    for (auto _ : state) qcStepSimulation(*world, 1 / 240.0f);
    size_t points = 0;
    // Reported beside the time: if this number changes, the heap is another one and the times do
    // not compare.
    for (const auto& touch : world->m_apxContacts) points += touch->m_axPoints.size();
    state.counters["touches"] = double(points);
}
BENCHMARK(Physics_StepOfHeapOf200)->Unit(benchmark::kMicrosecond);

static void Physics_FrameOf15WalkersOn20000Triangles(benchmark::State& state) {
    auto mesh = qcLoadCollisionMesh(ByteReader(WriteCollisionMesh(MakeHills(), false)), {});
    qcSimulationPtr world = MakeWorld(0);
    qcBodyPtr ground = qcCreateBody(qcCreateMeshGeometry(dynamic_cast<qcMeshData&>(*mesh), 0), {}, {}, 0, 0, nullptr);
    qcAddBody(*world, *ground);

    qaActorInstance actor;
    std::vector<qcBodyPtr> walkers;
    for (int i = 0; i < 15; ++i) {
        const qcShape capsule{qcGeometryType::Capsule, qcOrientedAxialData{{0, 25, 0}, 25, 120}};
        walkers.push_back(Add(*world, capsule, {500 + 500 * float(i), 40, 5000}, qcBodyMoving | qcBodyNoRotation));
        // All walkers share one actor, so one root step drives them all.
        qcSetBodyActorLink(*walkers.back(), &actor, 0x353);
    }
    int frame = 0;
    for (auto _ : state) {
        // There and back.
        actor.m_fTicks = 1;
        // The sign changes after 600 frames: 0 to 599 ask for 3 along z, 600 to 1199 for -3, so
        // the steps add up to at most 1,800 from the start.
        actor.m_xRootStep = {0, 0, frame++ / 600 % 2 ? -3.0f : 3.0f};
        qcStepSimulation(*world, 1 / 60.0f);
    }
}
BENCHMARK(Physics_FrameOf15WalkersOn20000Triangles)->Unit(benchmark::kMicrosecond);
