// Frames of a world that holds nothing but the things that are measured.
#include <benchmark/benchmark.h>

#include "Tests/Benchmarks/BenchEngine.h"

namespace {

std::vector<uint8_t> WritePlace(const std::string& nodes) {
    // The nodes go into a list in brackets, so callers pass them as one text, separated by commas.
    return WriteWorld("place.yaml", YAML::Load("unitScale: 100\nsectors: [{nodes: [" + nodes + "]}]"));
}

// Shows a world of the given nodes, lets it run untimed until it is steady, then times whole
// frames.
void RunFrames(benchmark::State& state, const std::string& nodes) {
    BenchEngine engine;
    auto world = engine.Show(WritePlace(nodes));
    constexpr int UntilAllRests = 300;
    for (int frame = 0; frame < UntilAllRests; ++frame) engine->Frame();
    for (auto _ : state) engine->Frame();
}

// The baseline: what the other two take beyond this is the cost of their nodes.
void Physics_FrameOfNothing(benchmark::State& state) {
    RunFrames(state, "{keyword: node}");
}

void Physics_FrameOfThingsAtRest(benchmark::State& state) {
    std::string nodes = "{keyword: simulation}, {keyword: simulation_object, body: {SimBodyPlane: {moving: no}}}";
    for (int i = 0; i < 100; ++i) {
        // A row along x from 0 to 14,850, all at height 51. The boxes can move, so they have to
        // come to rest in the untimed frames.
        nodes += ", {keyword: simulation_object, placement: {position: [" + std::to_string(i * 150) +
                 ", 51, 0]}, body: SimBodyBox}";
    }
    RunFrames(state, nodes);
}

void Physics_FrameOfParticles(benchmark::State& state) {
    // Fifty bursts of 20 reach the limit of 1,000 if none dies before. Being endless, the effect
    // does not run out while it is timed.
    RunFrames(state,
              "{keyword: effect, endless: yes, entityClass: {DefaultParticleSystem: {maxParticles: 1000, burstSize: "
              "20, burstInterval: 0.01}}}");
}

}  // namespace

BENCHMARK(Physics_FrameOfNothing)->Unit(benchmark::kMicrosecond);
BENCHMARK(Physics_FrameOfThingsAtRest)->Unit(benchmark::kMicrosecond);
BENCHMARK(Physics_FrameOfParticles)->Unit(benchmark::kMicrosecond);
