/*
 * Checks how FindPath leads over navigation meshes that are joined only by their sides. Each test
 * writes a small world as text, loads it, runs it briefly and asks for ways between points whose
 * cells FindCell has looked up first. The first test looks at how many points a way has, the
 * second at the points themselves.
 */
#include "Game/App/Classes.h"
#include "Game/World/GameWorld.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Paths/NavMesh.h"

// Two places, 100 wide and 10 apart. Each tells which of its sides is the door to the other; a third one has none.
TEST_F(WorldTest, WaysLeadThroughTheDoorOfTheNextMesh) {
    CRegisterGameClasses();
    auto mesh = [](const std::string& name, int x, const std::string& neighbour, int door) {
        std::string text =
            "      - {keyword: navmesh, name: " + name + ", entityClass: Transworld Navigation Mesh, " +
            "edgeClass: Transworld Navigation Mesh Edge, vertexCount: 4, wallCount: 4, rectangleCount: 1, " +
            "vertices: [";
        // The corners go left near, left far, right far, right near, and side i runs from corner i
        // to corner i + 1. So side 0 is the left one and side 2 the right one; another order would
        // move the doors.
        for (auto [right, far] : {std::pair(0, 0), {0, 1}, {1, 1}, {1, 0}})
            text += "{x: " + std::to_string(x + 100 * right) + ", z: " + std::to_string(100 * far) + "}, ";
        text += "], walls: [";
        for (int side = 0; side < 4; ++side) {
            text += "{a: " + std::to_string(side) + ", b: " + std::to_string((side + 1) % 4) +
                    (side == door ? ", values: {neighbour: " + neighbour + "}}, " : "}, ");
        }
        return text + "], rectangles: [{vertices: [0, 1, 2, 3], sides: [[0], [1], [2], [3]]}]}\n";
    };
    // Hall's right side, 2, lies at x = 100 and Yard's left side, 0, at x = 110, so the two doors
    // face each other. Attic gets -1, which equals no side.
    auto world = Load<CGameMode_World>("sectors:\n  - name: World\n    nodes:\n" + mesh("Hall", 0, "Yard", 2) +
                                       mesh("Yard", 110, "Hall", 0) + mesh("Attic", 400, "", -1));
    Run(2);
    auto countPoints = [&](float x) {
        qmVector from{50, 0, 50}, to{x, 0, 50};
        return CVWorldNodeNavMesh::FindPath(from, CVWorldNodeNavMesh::FindCell(*world, from), to,
                                            CVWorldNodeNavMesh::FindCell(*world, to))
            .size();
    };
    // 80 is still in Hall, so the way is just its two ends. 150 is in Yard and adds one point for
    // the crossing. 450 is in Attic, and a place that can't be reached gives an empty way.
    EXPECT_EQ(countPoints(80), 2u);
    EXPECT_EQ(countPoints(150), 3u);
    EXPECT_EQ(countPoints(450), 0u);
}

// From each of the road's two areas one gets into another one of the yard.
TEST_F(WorldTest, WidePassagesAreCrossedStraightOn) {
    CRegisterGameClasses();
    auto world = Load<CGameMode_World>(R"(
sectors:
  - name: World
    nodes:
      - {keyword: navmesh, name: Road, areas: [[0, 0, 100, 100, 0], [0, 100, 100, 200, 0]]}
      - {keyword: navmesh, name: Yard, areas: [[110, 0, 210, 100, 0], [110, 100, 210, 200, 0]]}
)");
    Run(2);
    for (float z : {50.f, 150.f}) {
        qmVector from{50, 0, z}, to{160, 0, z};
        std::vector<qmVector> way = CVWorldNodeNavMesh::FindPath(from, CVWorldNodeNavMesh::FindCell(*world, from), to,
                                                                 CVWorldNodeNavMesh::FindCell(*world, to));
        // The point between lies on the road's edge and keeps the z of both ends, such as (100, 0,
        // 150) for the second pair of areas. A way through a fixed point of the passage would
        // bend.
        EXPECT_EQ(way, (std::vector<qmVector>{from, {100, 0, z}, to}));
    }
}
