#include "Veltra/Overlays/OverlaySet.h"

#include <benchmark/benchmark.h>

#include <fstream>

#include "Console/Console.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Start/Start.h"
#include "Tests/Benchmarks/NoGame.h"
#include "Tools/Pack/Sources.h"
#include "Tools/Worlds/WorldSource.h"
#include "Veltra/World/WorldMode.h"

// Fifty panels that fade, each with a picture and four texts.
static std::vector<uint8_t> WriteScreen() {
    std::string panels;
    for (int i = 0; i < 50; ++i) {
        std::string place = std::to_string(i % 10 * 60 - 270) + ", " + std::to_string(i / 10 * 80 - 160);
        panels += "{keyword: textureboxoverlay, name: p" + std::to_string(i) + ", placement: {position: [" + place +
                  "]}, width: 60, height: 70, texture: panel, children: [{keyword: textureoverlay, texture: star, " +
                  "width: 20, height: 20}";
        for (int line = 0; line < 4; ++line) {
            panels += ", {keyword: stringoverlay, width: 300, height: 20, font: text, table: demo, key: ABOUT_TAVI}";
        }
        panels += "]}, ";
    }
    std::string source = "sectors: [{nodes: [{keyword: overlayset, name: screen, children: [" + panels + "]}]}]";
    return WriteWorld("screen.yaml", YAML::Load(source));
}

// A frame with 300 visible overlays; the argument is 0 for one in which they are not drawn.
static void Overlays_Frame(benchmark::State& run) {
    auto disc = std::filesystem::temp_directory_path() / "screen";
    std::filesystem::create_directories(disc);
    auto pack = [&](const std::string& name, const std::vector<PackedEntry>& entries) {
        std::vector<uint8_t> package = WritePackage(name, entries);
        std::ofstream(disc / (name + ".gcp"), std::ios::binary)
            .write(reinterpret_cast<const char*>(package.data()), std::streamsize(package.size()));
    };
    Console::SwitchOn({"--headless", "--disc", disc});
    qkSetCommandLine({"palmode=0"});
    qInit(0, qkInitAllMemory | qkInitNoOutput);
    {
        CVEngine engine;
        engine.Start(NoGame);
        pack("screen_vetm", {{HashOfName("screen.vetm"), qkResourceKind::Any, WriteScreen()}});
        pack("screen", ReadPackageFolder("Disc/Packages/demo"));
        auto world = MakeRef<CVMode_World>();
        world->SetWorldName("screen");
        engine.m_xModes.QueuePush(world);
        while (!world->IsRunning()) engine.Frame();
        g_bOverlaysEnabled = run.range(0) != 0;
        for (auto _ : run) {
            engine.Update();
            run.PauseTiming();
            qdFlip({});
            run.ResumeTiming();
        }
        g_bOverlaysEnabled = true;
        world = nullptr;
        engine.End(NoGame);
    }
    qShutdown();
}
BENCHMARK(Overlays_Frame)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
