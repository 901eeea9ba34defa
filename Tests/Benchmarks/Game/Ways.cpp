/*
 * Measures a search for a route over a navmesh of 32 by 32 square areas, including the search for
 * the cells of both ends.
 */
#include <benchmark/benchmark.h>

#include "Game/App/Classes.h"
#include "Game/World/GameWorld.h"
#include "Tests/Benchmarks/BenchEngine.h"
#include "Veltra/Paths/NavMesh.h"

static void Ways_RouteAcross1000Cells(benchmark::State& state) {
    std::string areas;
    for (int i = 0; i < 1024; ++i) {
        // Area 33 lies in column 1 of row 1 and becomes [100, 100, 200, 200, 0]. Neighbours share
        // an edge exactly.
        int x = i % 32 * 100, z = i / 32 * 100;
        areas += (i ? ", [" : "[") + std::to_string(x) + ", " + std::to_string(z) + ", " + std::to_string(x + 100) +
                 ", " + std::to_string(z + 100) + ", 0]";
    }
    BenchEngine engine;
    CRegisterGameClasses();
    std::string source = "sectors: [{nodes: [{keyword: navmesh, areas: [" + areas + "]}]}]";
    auto world = engine.Show<CGameMode_World>(WriteWorld("ways.yaml", YAML::Load(source)));
    // From the middle of area 0 to that of area 991, which is column 31 of row 30.
    const qmVector start{50, 0, 50}, goal{3150, 0, 3050};
    for (auto _ : state) {
        CVNavPlace from = CVWorldNodeNavMesh::FindCell(*world, start), to = CVWorldNodeNavMesh::FindCell(*world, goal);
        auto route = CVWorldNodeNavMesh::FindPath(start, from, goal, to);
        if (route.empty()) state.SkipWithError("no route");
        benchmark::DoNotOptimize(route);
    }
}
BENCHMARK(Ways_RouteAcross1000Cells)->Unit(benchmark::kMicrosecond);
