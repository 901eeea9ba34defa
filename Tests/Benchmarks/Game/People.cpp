#include <benchmark/benchmark.h>

#include "Console/Console.h"
#include "Game/App/Hooks.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Common/Hub.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Start/Start.h"
#include "Veltra/World/WorldMode.h"

// The people of the city, who sit, stroll and look out for the girl, without the rest of it. Nothing is drawn. Wants
// the packed disc.
static void PeopleOfTheCity(benchmark::State& state) {
    constexpr CVGameHooks Game{GameHookPreInit, GameAppSetup, GameAppStart, GameHookPostLoop, GameAppShutdown};
    Console::SwitchOn({"--headless", "--disc", "build/fast/disc"});
    qkSetCommandLine({"hub=hub_s1", "xres=64", "yres=64"});
    qInit(0, qkInitAllMemory | qkInitNoOutput);
    {
        CVEngine engine;
        engine.Start(Game);
        constexpr int LoadingTime = 1500;
        for (int frame = 0; frame < LoadingTime; ++frame) engine.Frame();
        if (!CHub::Find() || !CHub::Get().IsReady()) {
            state.SkipWithError("the city doesn't load");
        } else {
            std::vector<CNPC*> people;
            CHub::Get().GetWorld().GetNodesOfClass(CECAnimTreeNPC::Info).ForEach([&](CVWorldNode& node) {
                if (auto* npc = dynamic_cast<CNPC*>(&node)) people.push_back(npc);
            });
            state.counters["people"] = double(people.size());
            for (auto _ : state) {
                for (CNPC* npc : people) npc->Update();
            }
        }
        engine.End(Game);
    }
    qShutdown();
}
BENCHMARK(PeopleOfTheCity)->Unit(benchmark::kMicrosecond);
