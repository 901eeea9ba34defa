/*
 * Measures collision on its own, without a world: capsules and rays against a mesh of hills, a
 * heap of shapes against itself, and the loading of the mesh. The hills are written to a file in
 * memory and read back through the loader, so the tests run on the same data as a loaded mesh.
 */
#include <benchmark/benchmark.h>

#include "Quessa/Collision/Collide.h"
#include "Quessa/Collision/Mesh.h"
#include "Quessa/Collision/Node.h"
#include "Tests/Quessa/Collision/Ground.h"

// 60 frames a second of 4 moves each, and each contact is found twice.
static void Collision_FrameOf15WalkersOn20000Triangles(benchmark::State& state) {
    std::vector<uint8_t> file = WriteCollisionMesh(MakeHills(), false);
    auto resource = qcLoadCollisionMesh(ByteReader(file), {});
    // The instance refers to the mesh in the resource, and the shape below to the instance, so all
    // three must live until the loop ends.
    qcMeshInstance ground(dynamic_cast<qcMeshData&>(*resource));
    qcShape mesh{qcGeometryType::Mesh, &ground};
    std::array<qcContact, 8> contacts;
    int touching = 0, frames = 0;
    for (auto _ : state) {
        ++frames;
        for (int walker = 0; walker < 15 * 4 * 2; ++walker) {
            // The capsules stand 70 apart in a row along x. The row shifts by 1 in each frame and
            // jumps back after 100, so that the same triangles aren't met each time.
            qmVector place{500.f + float(walker) * 70 + float(frames % 100), 20, 3000};
            qcShape capsule{qcGeometryType::AACapsule, qcOrientedAxialData{place, 25, 120}};
            touching += qcCollideGeometries(capsule, mesh, nullptr, contacts) > 0;
        }
    }
    // Tests with at least one contact, for each frame, as a whole number rounded down.
    state.counters["touching"] = touching / frames;
}
BENCHMARK(Collision_FrameOf15WalkersOn20000Triangles);

static void Collision_100RaysThrough20000Triangles(benchmark::State& state) {
    std::vector<uint8_t> file = WriteCollisionMesh(MakeHills(), false);
    auto resource = qcLoadCollisionMesh(ByteReader(file), {});
    qcMeshInstance ground(dynamic_cast<qcMeshData&>(*resource));
    qcShape mesh{qcGeometryType::Mesh, &ground};
    qcContact contact;
    for (auto _ : state) {
        for (int ray = 0; ray < 100; ++ray) {
            // The rays fan out in x from -600 to 588, and each starts 80 further along z than the
            // one before.
            qmVector motion{-600 + float(ray) * 12, -200, 700};
            qcShape point{qcGeometryType::Point, qcPointData{{5000, 150, float(ray) * 80}}};
            benchmark::DoNotOptimize(qcCollideGeometries(point, mesh, &motion, {&contact, 1}));
        }
    }
}
BENCHMARK(Collision_100RaysThrough20000Triangles);

// All that a move asks of a heap of spheres, boxes and capsules.
static void Collision_HeapOf200(benchmark::State& state) {
    using enum qcGeometryType;
    std::vector<qcShape> shapes;
    std::vector<qcCollisionNodePtr> nodes;
    qcCollisionGroup group;
    for (int i = 0; i < 200; ++i) {
        // Layers of 6 by 6, 19 apart: shape 40 is a box at 76, 19, 0. Spheres are 20 across, so
        // two that are neighbours along z overlap by 1.
        qmVector place{float(i % 6) * 19, float(i / 36) * 19, float(i / 6 % 6) * 19};
        // The last part of 1 keeps the length above 0, whatever the sines give.
        qmQuat turn = qmQuatNormalise({qmSin(float(i)), qmCos(float(i)), qmSin(float(3 * i)), 1});
        const qcShape kinds[] = {{Sphere, qcSphereData{place, 10}},
                                 {Box, qcBoxData{place, {9, 9, 9}, turn}},
                                 {Capsule, qcOrientedAxialData{place, 7, 10, turn}}};
        shapes.push_back(kinds[i % 3]);
    }
    // A loop of its own, as the nodes keep pointers to the shapes, which would move while the
    // vector still grows.
    for (qcShape& shape : shapes) {
        qcAABoxData box = qcShapeBounds(shape);
        nodes.push_back(qcCreateCollisionNode(qcNodeMoving, &shape, box));
        // Half the diagonal reaches from the middle of the box to its corners. For a box of 20 a
        // side that is about 17.3.
        nodes.back()->m_fRadius = qmDistance(box.m_xMinimum, box.m_xMaximum) / 2;
        qcSetCollisionNodeBox(*nodes.back(), (box.m_xMinimum + box.m_xMaximum) * 0.5f, {0, 0, 0});
        qcAddCollisionNode(group, *nodes.back());
    }
    std::array<qcContact, 8> contacts;
    int pairs = 0, touches = 0;
    for (auto _ : state) {
        // Set back each time, so that the counters tell of a single pass and not of the sum.
        pairs = touches = 0;
        qcCollideGroupPairs(group, [&](qcCollisionNode& a, qcCollisionNode& b) {
            ++pairs;
            const auto &shapeA = *static_cast<qcShape*>(a.m_pxOwner), &shapeB = *static_cast<qcShape*>(b.m_pxOwner);
            touches += qcCollideGeometries(shapeA, shapeB, nullptr, contacts);
            return qcNext::Others;
        });
    }
    state.counters["pairs"] = pairs;
    state.counters["touches"] = touches;
}
BENCHMARK(Collision_HeapOf200);

static void Collision_Load20000Triangles(benchmark::State& state) {
    std::vector<uint8_t> file = WriteCollisionMesh(MakeHills(), false);
    // Each iteration reads from the start with a new reader, and the time includes freeing the
    // mesh again.
    for (auto _ : state) benchmark::DoNotOptimize(qcLoadCollisionMesh(ByteReader(file), {}));
}
BENCHMARK(Collision_Load20000Triangles);
