#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include "Console/Console.h"
#include "Game/App/Classes.h"
#include "Game/Progress/Progress.h"
#include "Game/Shops/ClothesStock.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Start/Start.h"
#include "Tests/Benchmarks/NoGame.h"
#include "Tools/Pack/Sources.h"
#include "Tools/Worlds/WorldSource.h"
#include "Veltra/Modes/ModeManager.h"

// As many tops as there can be parts, of two models in turn.
static std::vector<uint8_t> WriteShop() {
    std::string parts = "{Character Part DT Header: {part: 391, node: skirt_plum, slot: 10}}";
    for (int part = 0; part < CNoPart; ++part) {
        if (part == 391) continue;
        std::string node = part % 2 ? "tee_star" : "hoodie_sea";
        parts += ", {Character Part DT Header: {part: " + std::to_string(part) + ", node: " + node + ", slot: 7}}";
    }
    std::string models;
    for (const std::string name : {"tee_star", "hoodie_sea", "skirt_plum"}) {
        models += "{keyword: prop, name: " + name +
                  ", enabled: no, visible: no, channelCount: 1, meshes: [{name: " + name +
                  "}], entityClass: {Character Part: {partTexture: t_" + name + "}}}, ";
    }
    std::string girl =
        "{keyword: simulation_object, name: Girl, physics: none, channelCount: 2, animData: figure_moves, "
        "meshes: [{name: mirel_body}], entityClass: {Shop Character: {girl: 0}}}";
    std::string source = "sectors: [{name: World, nodes: [" + models + girl +
                         ", {keyword: datatable, name: Parts, entityClass: Character Part Manager, rows: [" + parts +
                         "]}]}]";
    return WriteWorld("clothes.yaml", YAML::Load(source));
}

static void ShopTryOn(benchmark::State& run) {
    auto disc = std::filesystem::temp_directory_path() / "clothes";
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
        CRegisterGameClasses();
        pack("clothes_vetm", {{HashOfName("clothes.vetm"), qkResourceKind::Any, WriteShop()}});
        pack("clothes", ReadPackageFolder("Disc/Packages/figures"));
        CStateStore store;
        CProgress progress;
        auto world = MakeRef<CGameMode_World>();
        world->SetWorldName("clothes");
        CVModeManager::Get().QueuePush(world);
        for (int frame = 0; frame < 200 && !world->IsRunning(); ++frame) engine.Frame();
        auto* girl = dynamic_cast<CShopCharacter*>(world->FindNode("Girl"));
        if (!girl) {
            run.SkipWithError("the shop doesn't load");
        } else {
            CClothesStock shop(*girl, {}, CCharacterPartManager::Get(), *girl);
            int part = 0;
            for (auto _ : run) shop.TryOn(part++ % 390);
        }
        world = nullptr;
        engine.End(NoGame);
    }
    qShutdown();
}
BENCHMARK(ShopTryOn)->Unit(benchmark::kMicrosecond);
