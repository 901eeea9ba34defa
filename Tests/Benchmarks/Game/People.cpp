#include <benchmark/benchmark.h>

#include "Game/Characters/People/NPC.h"
#include "Tests/Benchmarks/Game/BenchCity.h"
#include "Veltra/World/WorldMode.h"

// The people of the city, who sit, stroll and look out for the girl, without the rest of it. Nothing is drawn.
static void People_Frame(benchmark::State& state) {
    const BenchCity game({"hub=hub_s1", "xres=64", "yres=64"});
    if (!game.IsReady()) return state.SkipWithError("the city doesn't load");
    std::vector<CNPC*> people;
    CHub::Get().GetWorld().GetNodesOfClass(CECAnimTreeNPC::Info).ForEach([&](CVWorldNode& node) {
        if (auto* npc = dynamic_cast<CNPC*>(&node)) people.push_back(npc);
    });
    state.counters["people"] = double(people.size());
    for (auto _ : state) {
        for (CNPC* npc : people) npc->Update();
    }
}
BENCHMARK(People_Frame)->Unit(benchmark::kMicrosecond);
