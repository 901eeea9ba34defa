#include <benchmark/benchmark.h>

#include "Console/Script.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Tests/Benchmarks/Game/BenchCity.h"

// A city in which the stick is held; nothing is drawn.
static void MeasureCity(benchmark::State& state, std::vector<std::string> options, void (*begin)(), void (*frame)()) {
    options.insert(options.end(), {"xres=64", "yres=64"});
    const BenchCity game(std::move(options));
    if (!game.IsReady()) return state.SkipWithError("the yard doesn't load");
    Console::FollowScript("stick 1 0.7 0.7 10");
    begin();
    game->Frame();
    for (auto _ : state) frame();
}

// Four dressed girls, of whom one walks about.
static void Girls_Frame(benchmark::State& state) {
    MeasureCity(
        state, {"hub=walk"}, [] {}, [] { CHub::Get().GetWorld().Update(); });
}
BENCHMARK(Girls_Frame)->Unit(benchmark::kMicrosecond);

// A dog that runs after her, with all that it is made of.
static void Pets_Frame(benchmark::State& state) {
    auto update = [] {
        CPetNPC& pet = *CPetManager::Get().GetPet();
        pet.Update();
        for (const auto& part : pet.GetChildren()) part->Update();
    };
    MeasureCity(
        state, {"hub=people", "pet=0"}, [] { CPetManager::Get().TogglePetMode(); }, update);
}
BENCHMARK(Pets_Frame)->Unit(benchmark::kMicrosecond);
