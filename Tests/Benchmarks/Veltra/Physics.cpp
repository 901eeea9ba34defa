// Frames of a world that holds nothing but the things that are measured.
#include <benchmark/benchmark.h>

#include <fstream>

#include "Console/Console.h"
#include "Quessa/Start/Start.h"
#include "Tests/Benchmarks/NoGame.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Worlds/WorldSource.h"
#include "Veltra/Paths/NavMesh.h"
#include "Veltra/World/WorldMode.h"

namespace {

class Place {
public:
    explicit Place(const std::string& nodes) {
        auto disc = std::filesystem::temp_directory_path() / "place";
        std::filesystem::create_directories(disc);
        Console::SwitchOn({"--headless", "--disc", disc});
        qkSetCommandLine({"xres=64", "yres=64"});
        qInit(0, qkInitAllMemory | qkInitNoOutput);
        m_pxEngine = std::make_unique<CVEngine>();
        m_pxEngine->Start(NoGame);
        std::string source = "unitScale: 100\nsectors: [{nodes: [" + nodes + "]}]";
        std::vector<uint8_t> package = WritePackage("place_vetm", {{HashOfName("place.vetm"), qkResourceKind::Any,
                                                                    WriteWorld("place.yaml", YAML::Load(source))}});
        std::ofstream(disc / "place_vetm.gcp", std::ios::binary)
            .write(reinterpret_cast<const char*>(package.data()), std::streamsize(package.size()));
        m_pxWorld = new CVMode_World;
        m_pxEngine->m_xModes.QueuePush(m_pxWorld);
        m_pxWorld->SetWorldName("place");
        for (int frame = 0; frame < 300; ++frame) m_pxEngine->Frame();
    }
    ~Place() {
        m_pxWorld = nullptr;
        m_pxEngine->End(NoGame);
        m_pxEngine = nullptr;
        qShutdown();
    }

    std::unique_ptr<CVEngine> m_pxEngine;
    Ref<CVMode_World> m_pxWorld;
};

void RunFrames(benchmark::State& state, const std::string& nodes) {
    Place place(nodes);
    for (auto _ : state) place.m_pxEngine->Frame();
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
    Place place("{keyword: navmesh, areas: [" + areas + "]}");
    const qmVector start{50, 0, 50}, goal{3150, 0, 3050};
    for (auto _ : state) {
        CVNavPlace from = CVWorldNodeNavMesh::FindCell(*place.m_pxWorld, start),
                   to = CVWorldNodeNavMesh::FindCell(*place.m_pxWorld, goal);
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
