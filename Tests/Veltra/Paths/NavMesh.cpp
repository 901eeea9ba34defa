/*
 * Checks how points are placed on navigation meshes and how routes are found between them, in a
 * small world that each test loads afresh from the YAML text below. FindCell turns a point into a
 * place, which is a mesh, a cell and a squared distance, and FindPath takes such a place for both
 * its start and its goal. The tests compare routes as text and block parts of the mesh; the last
 * two feed in damaged worlds and bad numbers, where it counts only that the search returns.
 */
#include "Veltra/Paths/NavMesh.h"

#include "Tests/Damage.h"
#include "Tests/Veltra/World/WorldTest.h"

// Two cells beside each other, and a bridge (another mesh) that leads on from the second one.
constexpr const char* Paths = R"(
sectors:
  - name: World
    nodes:
      - keyword: navmesh
        name: Square
        vertices: [[0, 0], [0, 100], [100, 100], [100, 0], [200, 100], [200, 0]]
        innerEdges: [{a: 2, b: 3}]
        walls: [{a: 0, b: 1}, {a: 1, b: 2}, {a: 3, b: 0}, {a: 2, b: 4}, {a: 4, b: 5}, {a: 5, b: 3}]
        rectangles:
          - {vertices: [0, 1, 2, 3], sides: [[1], [2], [0], [3]]}
          - {vertices: [3, 2, 4, 5], sides: [[0], [4], [5], [6]]}
        links: [{edge: 5, targetCell: 0, target: Bridge}]
      - keyword: navmesh
        name: Bridge
        placement: {position: [200, 10, 0]}
        vertices: [[0, 0], [0, 100], [300, 100]]
        walls: [{a: 0, b: 1}, {a: 1, b: 2}, {a: 2, b: 0}]
        triangles: [{vertices: [0, 1, 2], sides: [[0], [1], [2]]}]
      - keyword: navmesh  # leads up at 20 degrees
        name: Ramp
        placement: {position: [2000, 0, 0], rotation: [0.17365, 0, 0, 0.98481]}
        vertices: [[0, 0], [0, 400], [100, 400], [100, 0]]
        walls: [{a: 0, b: 1}, {a: 1, b: 2}, {a: 2, b: 3}, {a: 3, b: 0}]
        rectangles: [{vertices: [0, 1, 2, 3], sides: [[0], [1], [2], [3]]}]
      - keyword: navmesh  # lies on its side
        name: Wall
        placement: {position: [1000, 0, 0], rotation: [0.3, 0, 0, 0.95]}
        vertices: [[0, 0], [0, 100], [100, 100]]
        walls: [{a: 0, b: 1}, {a: 1, b: 2}, {a: 2, b: 0}]
        triangles: [{vertices: [0, 1, 2], sides: [[0], [1], [2]]}]
)";

struct NavMesh : WorldTest {
    using Mesh = CVWorldNodeNavMesh;

    Ref<CVMode_World> m_pxWorld = Load(Paths);
};

// The distance is measured flat, without height: (-3, 0, 104) lies 3 and 4 outside the corner (0,
// 100), hence 25. From (1020, 0, 50) the nearest corner of Bridge is (500, 100), hence 520 and 50.
// Height still decides whether a mesh is found at all, as the point 500 above Square gets none. On
// the ramp, 360 tan 20 degrees is about 131, so a height of 130 is close to its surface.
TEST_F(NavMesh, FindsTheCellOfAPoint) {
    struct {
        qmVector m_xPoint;
        const char* m_sMesh;
        int m_iCell;
        float m_fSquaredDistance;
    } cases[] = {
        {{50, 0, 50}, "Square", 0, 0},    {{100, 20, 100}, "Square", 0, 0},
        {{150, -20, 50}, "Square", 1, 0}, {{250, 10, 60}, "Bridge", 0, 0},
        {{-3, 0, 104}, "Square", 0, 25},  {{2050, 130, 360}, "Ramp", 0, 0},
        {{50, 500, 50}, nullptr, -1, 0},  {{1020, 0, 50}, "Bridge", 0, 520 * 520 + 50 * 50},
    };
    for (const auto& c : cases) {
        CVNavPlace place = Mesh::FindCell(*m_pxWorld, c.m_xPoint);
        EXPECT_EQ(place ? place.m_pxMesh->GetName() : "", c.m_sMesh ? c.m_sMesh : "");
        EXPECT_EQ(place.m_iCell, c.m_iCell);
        EXPECT_FLOAT_EQ(place.m_fSquaredDistance, c.m_fSquaredDistance);
        if (place) EXPECT_EQ(place.m_pxMesh->ContainsPoint(place.m_iCell, c.m_xPoint), place.IsInside());
    }
}

TEST_F(NavMesh, FindsRoutes) {
    // Gives the route as rounded x,z pairs, so heights are not compared; no route gives an empty
    // text.
    auto find = [&](const qmVector& start, const qmVector& goal, const CVRouteOptions& options = {}) {
        std::vector<qmVector> route =
            Mesh::FindPath(start, Mesh::FindCell(*m_pxWorld, start), goal, Mesh::FindCell(*m_pxWorld, goal), options);
        std::string text;
        for (const qmVector& point : route)
            text += std::to_string(int(std::lround(point.x))) + "," + std::to_string(int(std::lround(point.z))) + " ";
        return text;
    };
    EXPECT_EQ(find({10, 0, 50}, {20, 0, 50}), "10,50 20,50 ");
    // Even a straight way gets a point where it enters the next cell, here halfway between z 20
    // and 80.
    EXPECT_EQ(find({50, 0, 20}, {150, 0, 80}), "50,20 100,50 150,80 ");
    EXPECT_EQ(find({50, 0, 50}, {250, 10, 50}), "50,50 100,50 200,50 250,50 ");
    EXPECT_EQ(find({50, 0, 50}, {50, 0, 130}), "50,50 50,100 50,130 ");  // it steps off the mesh
    EXPECT_EQ(find({250, 10, 50}, {50, 0, 50}), "");                     // the link leads one way
    EXPECT_EQ(find({50, 900, 50}, {50, 0, 50}), "");

    EXPECT_EQ(find({90, 0, 5}, {110, 0, 5}), "90,5 100,5 110,5 ");
    // The margin keeps the crossing away from the ends of the shared edge, so z 5 becomes 20. That
    // edge is 100 long, so 60 from both ends cannot be had.
    EXPECT_EQ(find({90, 0, 5}, {110, 0, 5}, {.m_fWallMargin = 20}), "90,5 100,20 110,5 ");
    EXPECT_EQ(find({90, 0, 5}, {110, 0, 5}, {.m_fWallMargin = 60}), "90,5 100,50 110,5 ") << "in the middle";
    // The options name a second goal, and the nearer one wins: 30 is 20 away from the start and
    // beats 150, while 190 is 140 away and loses.
    for (auto [x, way] : {std::pair(30.0f, "50,50 30,50 "), {190.0f, "50,50 100,50 150,50 "}}) {
        const qmVector other{x, 0, 50};
        EXPECT_EQ(find({50, 0, 50}, {150, 0, 50}, {0, other, Mesh::FindCell(*m_pxWorld, other)}), way);
    }

    auto& square = dynamic_cast<Mesh&>(*m_pxWorld->FindNode("Square"));
    // Edge 0 is the inner edge between the two cells. It is opened again so that the last check
    // depends on the blocked cell alone.
    square.BlockEdge(0, true);
    EXPECT_EQ(find({50, 0, 20}, {150, 0, 80}), "");
    square.BlockEdge(0, false);
    square.BlockCell(1, true);
    EXPECT_EQ(find({50, 0, 50}, {250, 10, 50}), "");
}

// Whatever still loads can be searched, and each search ends.
TEST_F(NavMesh, BearsDamage) {
    const std::vector<uint8_t> bytes = WriteWorld("damaged.yaml", YAML::Load(Paths));
    Damage(bytes, [](const std::vector<uint8_t>& damaged) {
        Ref<CVMode_World> world = LoadDamaged(damaged);
        for (const Ref<CVSector>& sector : world->GetSectors()) sector->ResolveNodes(0);
        const qmVector start{10, 0, 50}, goal{250, 10, 50};
        Mesh::FindPath(start, Mesh::FindCell(*world, start), goal, Mesh::FindCell(*world, goal));
    });
}

TEST_F(NavMesh, EndsItsSearch) {
    const CVNavPlace start = Mesh::FindCell(*m_pxWorld, {50, 0, 50}), goal = Mesh::FindCell(*m_pxWorld, {150, 0, 50});
    const float nan = std::nanf("");
    Mesh::FindPath({nan, 0, 50}, start, {150, 0, nan}, goal);
    for (float cost : {-1.0f, nan}) {
        // With a negative cost each further round would look cheaper, and comparisons with NaN are
        // false, so either could keep a search going.
        for (const Mesh::Cell& cell : start.m_pxMesh->GetCells()) const_cast<Mesh::Cell&>(cell).m_fCost = cost;
        Mesh::FindPath({50, 0, 50}, start, {250, 10, 50}, Mesh::FindCell(*m_pxWorld, {250, 10, 50}));
    }
}
