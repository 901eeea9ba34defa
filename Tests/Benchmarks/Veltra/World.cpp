#include <benchmark/benchmark.h>

#include <fstream>

#include "Console/Console.h"
#include "Quessa/Start/Start.h"
#include "Tests/Benchmarks/NoGame.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Worlds/WorldSource.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/Nodes/RefPoint.h"
#include "Veltra/World/WorldLoader.h"
#include "Veltra/World/WorldMode.h"

namespace {

// Whoever is drawn, but costs nothing itself.
class Ghost : public CVWorldNodeRefPoint {
public:
    Ghost() {
        m_bWantsUpdate = true;
        m_iPasses = 2;
    }
};

// Twenty streets of houses, each of which names its neighbour.
std::vector<uint8_t> WriteTown(int64_t nodes) {
    YAML::Node source;
    source["lights"] = 4;
    for (int64_t i = 0; i < nodes; ++i) {
        YAML::Node sector = source["sectors"][i % 20], node;
        if (i < 20) sector["name"] = i ? "Street" + std::to_string(i) : "World";
        node["keyword"] = i ? "refpoint" : "camera";
        if (i) node["class"] = "Ghost";
        node["name"] = "House" + std::to_string(i);
        node["target"] = "House" + std::to_string(i ? i - 1 : 0);
        for (int64_t part : {i % 100 * 10 - 500, int64_t(0), i / 100 * 100}) {
            node["placement"]["position"].push_back(i ? part : 0);
        }
        sector["nodes"].push_back(node);
    }
    return WriteWorld("town.yaml", source);
}

class Town {
public:
    explicit Town(int64_t nodes) {
        auto disc = std::filesystem::temp_directory_path() / "town";
        std::filesystem::create_directories(disc);
        Console::SwitchOn({"--headless", "--disc", disc});
        qkSetCommandLine({"xres=64", "yres=64"});
        qInit(0, qkInitAllMemory | qkInitNoOutput);
        m_pxEngine = std::make_unique<CVEngine>();
        m_pxEngine->Start(NoGame);
        m_pxEngine->m_xNodes.RegisterClass<Ghost>("Ghost");
        m_axTemplate = WriteTown(nodes);
        std::vector<uint8_t> package =
            WritePackage("town_vetm", {{HashOfName("town.vetm"), qkResourceKind::Any, m_axTemplate}});
        std::ofstream(disc / "town_vetm.gcp", std::ios::binary)
            .write(reinterpret_cast<const char*>(package.data()), std::streamsize(package.size()));
    }
    ~Town() {
        m_pxEngine->End(NoGame);
        m_pxEngine = nullptr;
        qShutdown();
    }

    std::unique_ptr<CVEngine> m_pxEngine;
    std::vector<uint8_t> m_axTemplate;
};

}  // namespace

// From the template to a world that stands.
static void World_Load(benchmark::State& run) {
    Town town(run.range(0));
    for (auto _ : run) {
        auto world = MakeRef<CVMode_World>();
        CVWorldLoader loader(*world, town.m_axTemplate);
        while (loader.Work(1000) == CVWorldLoader::Result::Busy) continue;
        run.PauseTiming();
        world = nullptr;
        run.ResumeTiming();
    }
}
BENCHMARK(World_Load)->Arg(5000)->Unit(benchmark::kMillisecond);

// All nodes are active, move and are drawn.
static void World_Frame(benchmark::State& run) {
    Town town(run.range(0));
    auto world = MakeRef<CVMode_World>();
    world->SetWorldName("town");
    town.m_pxEngine->m_xModes.QueuePush(world);
    while (!world->IsRunning()) town.m_pxEngine->Frame();
    for (auto _ : run) town.m_pxEngine->Update();
}
BENCHMARK(World_Frame)->Arg(2000)->Unit(benchmark::kMicrosecond);
