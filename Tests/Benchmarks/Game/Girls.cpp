#include <benchmark/benchmark.h>

#include "Console/Console.h"
#include "Console/Script.h"
#include "Game/App/Hooks.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Hub.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Start/Start.h"

// A city in which the stick is held; nothing is drawn. Wants the packed disc.
static void MeasureCity(benchmark::State& state, std::vector<std::string> options, void (*begin)(), void (*frame)()) {
    constexpr CVGameHooks Game{GameHookPreInit, GameAppSetup, GameAppStart, GameHookPostLoop, GameAppShutdown};
    Console::SwitchOn({"--headless", "--disc", "build/fast/disc"});
    options.insert(options.end(), {"xres=64", "yres=64"});
    qkSetCommandLine(std::move(options));
    qInit(0, qkInitAllMemory | qkInitNoOutput);
    {
        CVEngine engine;
        engine.Start(Game);
        constexpr int LoadingTime = 600;
        for (int i = 0; i < LoadingTime; ++i) engine.Frame();
        if (!CHub::Find() || !CHub::Get().IsReady()) {
            state.SkipWithError("the yard doesn't load");
        } else {
            Console::FollowScript("stick 1 0.7 0.7 10");
            begin();
            engine.Frame();
            for (auto _ : state) frame();
        }
        engine.End(Game);
    }
    qShutdown();
}

// Four dressed girls, of whom one walks about.
static void GirlsInTheirYard(benchmark::State& state) {
    MeasureCity(
        state, {"hub=walk"}, [] {}, [] { CHub::Get().GetWorld().Update(); });
}
BENCHMARK(GirlsInTheirYard)->Unit(benchmark::kMicrosecond);

// A dog that runs after her, with all that it is made of.
static void PetInItsYard(benchmark::State& state) {
    auto update = [] {
        CPetNPC& pet = *CPetManager::Get().GetPet();
        pet.Update();
        for (const auto& part : pet.GetChildren()) part->Update();
    };
    MeasureCity(
        state, {"hub=people", "pet=0"}, [] { CPetManager::Get().TogglePetMode(); }, update);
}
BENCHMARK(PetInItsYard)->Unit(benchmark::kMicrosecond);
