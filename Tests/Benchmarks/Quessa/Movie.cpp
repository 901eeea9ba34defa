/*
 * Builds a one-second movie in memory, writes it to build/benchmark.thp and times the player from
 * opening it to its last step. The console is switched on with build as its disc, so the file has
 * to be written before the first open.
 */
#include "Quessa/Display/Movies/ThpPlayer.h"

#include <benchmark/benchmark.h>

#include <ctime>
#include <fstream>

#include "Console/Audio.h"
#include "Console/Console.h"
#include "Console/Jpeg.h"
#include "Console/Video.h"
#include "Tools/Pack/MovieWriter.h"

// A second of a movie that fills the screen, all threads counted.
static void Movie_PlaySecond(benchmark::State& state) {
    constexpr int Width = 640, Height = 448;
    PackedMovie source{Width, Height};
    for (int i = 0; i < 30; ++i) {
        Console::Picture picture{Width, Height, std::vector<qColour>(size_t(Width * Height))};
        for (size_t p = 0; p < picture.m_axPixels.size(); ++p) {
            // The squared term gives red fine detail, the row plus i makes the thirty pictures
            // differ, and the column / 3 ends at 213.
            picture.m_axPixels[p] = {uint8_t(p * p >> 12), uint8_t(p / Width + size_t(i)), uint8_t(p % Width / 3), 255};
        }
        source.m_axPictures.push_back(Console::WriteJpeg(picture, 85));
    }
    source.m_xSound = {Console::SoundRate, 2, std::vector<int16_t>(2 * Console::SoundRate, 1000)};
    std::vector<uint8_t> file = WriteThp(source);
    std::ofstream("build/benchmark.thp", std::ios::binary)
        .write(reinterpret_cast<const char*>(file.data()), std::streamsize(file.size()));

    Console::SwitchOn({"--headless", "--disc", "build"});
    for (auto _ : state) {
        // Processor time of the whole process: work on other threads counts, sleeping until a
        // retrace does not.
        std::clock_t start = std::clock();
        qdMoviePtr movie = qdThpOpen("benchmark.thp");
        qdThpPrepare(*movie);
        qdThpPlay(*movie);
        while (qdThpStep(*movie)) Console::WaitForRetrace();
        state.SetIterationTime(double(std::clock() - start) / CLOCKS_PER_SEC);
    }
}
BENCHMARK(Movie_PlaySecond)->UseManualTime();
