/*
 * Times setting a slowly moving object matrix and then preparing the pipe, with one texture bound
 * in slot 0 and nothing drawn.
 */
#include <benchmark/benchmark.h>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Pipe.h"

// What a draw costs before its first vertex.
static void Display_PrepareDraw(benchmark::State& state) {
    qdInit();
    qdTexture texture;
    qdSetTexture(0, &texture);
    qmMatrix place;
    for (auto _ : state) {
        place[3][0] += 0.01f;
        qdSetObjectMatrix(place);
        benchmark::DoNotOptimize(&qdPreparePipe());
    }
}
BENCHMARK(Display_PrepareDraw);
