/*
 * Builds a town of nodes as YAML, packs it, and times loading it and updating the engine while it
 * is shown. All its nodes but the first, a camera, are of class Ghost, so both benchmarks register
 * that class before they load.
 */
#include <benchmark/benchmark.h>

#include "Tests/Benchmarks/BenchEngine.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/Nodes/RefPoint.h"
#include "Veltra/World/WorldLoader.h"

namespace {

// Whoever is drawn, but costs nothing itself.
class Ghost : public CVWorldNodeRefPoint {
public:
    Ghost() {
        m_bWantsUpdate = true;
        m_iPasses = CVPassSolid;
    }
};

// Twenty streets of houses, each of which names its neighbour.
std::vector<uint8_t> WriteTown(int64_t nodes) {
    YAML::Node source;
    source["lights"] = 4;
    for (int64_t i = 0; i < nodes; ++i) {
        // Nodes are dealt to the 20 sectors in turn. A YAML node shares its data when it is
        // assigned, so each pass needs a new one.
        YAML::Node sector = source["sectors"][i % 20], node;
        if (i < 20) sector["name"] = i ? "Street" + std::to_string(i) : "World";
        node["keyword"] = i ? "refpoint" : "camera";
        if (i) node["class"] = "Ghost";
        node["name"] = "House" + std::to_string(i);
        // The house before is in another sector, so the references cross sectors. The camera names
        // itself.
        node["target"] = "House" + std::to_string(i ? i - 1 : 0);
        // A hundred houses to a row, 10 apart, with rows 100 apart: house 237 is at -130, 0, 200.
        // The camera stays at the origin.
        for (int64_t part : {i % 100 * 10 - 500, int64_t(0), i / 100 * 100}) {
            node["placement"]["position"].push_back(i ? part : 0);
        }
        sector["nodes"].push_back(node);
    }
    return WriteWorld("town.yaml", source);
}

}  // namespace

// From the template to a world that stands.
static void World_Load(benchmark::State& run) {
    BenchEngine engine;
    engine->m_xNodes.RegisterClass<Ghost>("Ghost");
    const std::vector<uint8_t> town = WriteTown(run.range(0));
    for (auto _ : run) {
        auto world = MakeRef<CVMode_World>();
        CVWorldLoader loader(*world, town);
        while (!loader.Work(1000)) continue;
        // Taking the world down is not part of loading it.
        run.PauseTiming();
        world = nullptr;
        run.ResumeTiming();
    }
}
BENCHMARK(World_Load)->Arg(5000)->Unit(benchmark::kMillisecond);

// All nodes are active, move and are drawn.
static void World_Frame(benchmark::State& run) {
    BenchEngine engine;
    engine->m_xNodes.RegisterClass<Ghost>("Ghost");
    auto world = engine.Show(WriteTown(run.range(0)));
    for (auto _ : run) engine->Update();
}
BENCHMARK(World_Frame)->Arg(2000)->Unit(benchmark::kMicrosecond);
