/*
 * Times whole frames at four places in each of three cities, under names such as
 * City_Frame/hub_s1/home. The benchmarks are registered while a static is initialised, before main
 * runs.
 */
#include <benchmark/benchmark.h>

#include <ctime>

#include "Console/Graphics/Workers.h"
#include "Console/Internal.h"
#include "Tests/Benchmarks/Game/BenchCity.h"

// A whole frame, game and picture, in what it costs on one core.
static void City_Frame(benchmark::State& state, const std::string& city, const std::string& place) {
    const BenchCity game({"hub=" + city, "place=" + place});
    if (!game.IsReady()) state.SkipWithError("the city doesn't load");
    // Set only after the city has loaded, so that loading may still use all cores.
    Console::LimitCores(1);
    for (auto _ : state) {
        const std::clock_t start = std::clock();
        game->Frame();
        Console::GetShownPicture();
        // Manual time is given in seconds, hence the division of the clock's ticks.
        state.SetIterationTime(double(std::clock() - start) / CLOCKS_PER_SEC);
    }
    Console::LimitCores(Console::AllCores);
}

[[maybe_unused]] static const bool s_bRegistered = [] {
    for (const std::string city : {"hub_s1", "hub_s2", "hub_s3"}) {
        for (const std::string place : {"home", "square", "street", "park"}) {
            benchmark::RegisterBenchmark(("City_Frame/" + city + "/" + place).c_str(), City_Frame, city, place)
                ->UseManualTime()
                ->Iterations(300);
        }
    }
    return true;
}();
