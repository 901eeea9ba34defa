#include <benchmark/benchmark.h>

#include "Console/Console.h"
#include "Console/Script.h"
#include "Game/App/Hooks.h"
#include "Game/Common/Hub.h"
#include "Game/World/GameWorld.h"

// Four dressed girls in their yard, of whom one walks about. Nothing is drawn. Wants the packed disc.
static void GirlsInTheirYard(benchmark::State& state) {
    constexpr CVGameHooks Game{GameHookPreInit, GameAppSetup, GameAppStart, GameHookPostLoop, GameAppShutdown};
    Console::SwitchOn({"--headless", "--disc", "build/fast/disc"});
    qkSetCommandLine({"hub=walk", "xres=64", "yres=64"});
    qInit(0, qkInitAllMemory | qkInitNoOutput);
    {
        CVEngine engine;
        engine.Start(Game);
        constexpr int LoadingTime = 600;
        for (int frame = 0; frame < LoadingTime; ++frame) engine.Frame();
        if (!CHub::Find() || !CHub::Get().IsReady()) {
            state.SkipWithError("the yard doesn't load");
        } else {
            Console::FollowScript("stick 1 0.7 0.7 10");
            engine.Frame();
            for (auto _ : state) CHub::Get().GetWorld().Update();
        }
        engine.End(Game);
    }
    qShutdown();
}
BENCHMARK(GirlsInTheirYard)->Unit(benchmark::kMicrosecond);
