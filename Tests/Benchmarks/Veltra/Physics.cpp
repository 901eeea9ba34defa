// Frames of a world that holds nothing but the things that are measured.
#include <benchmark/benchmark.h>

#include "Tests/Benchmarks/BenchEngine.h"
#include "Veltra/Paths/NavMesh.h"

namespace {

std::vector<uint8_t> WritePlace(const std::string& nodes) {
    return WriteWorld("place.yaml", YAML::Load("unitScale: 100\nsectors: [{nodes: [" + nodes + "]}]"));
}

void RunFrames(benchmark::State& state, const std::string& nodes) {
    BenchEngine engine;
    auto world = engine.Show(WritePlace(nodes));
    constexpr int UntilAllRests = 300;
    for (int frame = 0; frame < UntilAllRests; ++frame) engine->Frame();
    for (auto _ : state) engine->Frame();
}

void FrameOfNothing(benchmark::State& state) {
    RunFrames(state, "{keyword: node}");
}

void FrameOfThingsAtRest(benchmark::State& state) {
    std::string nodes = "{keyword: simulation}, {keyword: simulation_object, body: {SimBodyPlane: {moving: no}}}";
    for (int i = 0; i < 100; ++i) {
        nodes += ", {keyword: simulation_object, placement: {position: [" + std::to_string(i * 150) +
                 ", 51, 0]}, body: SimBodyBox}";
    }
    RunFrames(state, nodes);
}

void FrameOfParticles(benchmark::State& state) {
    RunFrames(state,
              "{keyword: effect, endless: yes, entityClass: {DefaultParticleSystem: {maxParticles: 1000, burstSize: "
              "20, burstInterval: 0.01}}}");
}

void RouteAcross1000Cells(benchmark::State& state) {
    std::string areas;
    for (int i = 0; i < 1024; ++i) {
        int x = i % 32 * 100, z = i / 32 * 100;
        areas += (i ? ", [" : "[") + std::to_string(x) + ", " + std::to_string(z) + ", " + std::to_string(x + 100) +
                 ", " + std::to_string(z + 100) + ", 0]";
    }
    BenchEngine engine;
    auto world = engine.Show(WritePlace("{keyword: navmesh, areas: [" + areas + "]}"));
    const qmVector start{50, 0, 50}, goal{3150, 0, 3050};
    for (auto _ : state) {
        CVNavPlace from = CVWorldNodeNavMesh::FindCell(*world, start), to = CVWorldNodeNavMesh::FindCell(*world, goal);
        auto route = CVWorldNodeNavMesh::FindRoute(start, from, goal, to);
        if (route.empty()) state.SkipWithError("no route");
        benchmark::DoNotOptimize(route);
    }
}

}  // namespace

BENCHMARK(FrameOfNothing)->Unit(benchmark::kMicrosecond);
BENCHMARK(FrameOfThingsAtRest)->Unit(benchmark::kMicrosecond);
BENCHMARK(FrameOfParticles)->Unit(benchmark::kMicrosecond);
BENCHMARK(RouteAcross1000Cells)->Unit(benchmark::kMicrosecond);
