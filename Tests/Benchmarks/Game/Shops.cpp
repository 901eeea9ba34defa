/*
 * Measures how long it takes to put another top on the girl in the shop. WriteShop builds a world
 * as YAML text, with three models, the girl and a table of parts, and the benchmark loads it and
 * tries on one part in each iteration.
 */
#include <benchmark/benchmark.h>

#include "Game/App/Classes.h"
#include "Game/Progress/Progress.h"
#include "Game/Shops/ClothesStock.h"
#include "Game/World/GameWorld.h"
#include "Tests/Benchmarks/BenchEngine.h"

// As many tops as there can be parts, of two models in turn.
static std::vector<uint8_t> WriteShop() {
    std::string parts = "{Character Part DT Header: {part: 391, node: skirt_plum, slot: 10}}";
    for (int part = 0; part < CNoPart; ++part) {
        // The skirt already has this number, from the first row above.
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

static void Shops_TryOn(benchmark::State& run) {
    BenchEngine engine({"palmode=0"});
    // Comes before the world is loaded, as its nodes name game classes.
    CRegisterGameClasses();
    CStateStore store;
    CProgress progress;
    auto world = engine.Show<CGameMode_World>(WriteShop(), "figures");
    auto* girl = dynamic_cast<CShopCharacter*>(world->FindNode("Girl"));
    // Null if the world didn't load, as Show returns it even then, or if the node is of another
    // class.
    if (!girl) return run.SkipWithError("the shop doesn't load");
    CClothesStock shop(*girl, {}, CCharacterPartManager::Get(), *girl);
    int part = 0;
    // Parts 0 to 389, which leaves out the skirt. Odd parts are tee_star and even ones hoodie_sea,
    // so the model changes with each call, even from 389 back to 0.
    for (auto _ : run) shop.TryOn(part++ % 390);
}
BENCHMARK(Shops_TryOn)->Unit(benchmark::kMicrosecond);
