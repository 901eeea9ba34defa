/*
 * Times measuring and printing one page of text in the ROM font of size 16. Measuring works
 * without a display; printing opens one and shuts it down after the loop.
 */
#include "Quessa/Display/Text/Text.h"

#include <benchmark/benchmark.h>

#include "Console/Graphics.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Text/ROMFont.h"

// A page of a thousand characters.
static std::u16string MakePage() {
    // Whole pieces of 26 characters are added, so the page ends up with 39 of them, 1,014
    // characters.
    std::u16string page;
    while (page.size() < 1000) page += u"A text of ordinary length ";
    return page;
}

static void Text_Measure(benchmark::State& state) {
    std::u16string page = MakePage();
    for (auto _ : state) benchmark::DoNotOptimize(qdMeasureText(*qLoadROMFont(16), page, {0, 0, 500, 400}));
}
BENCHMARK(Text_Measure);

static void Text_Print(benchmark::State& state) {
    qdInit();
    qdOpenDisplay(512, 448, qdDisplayNTSC);
    {
        // The inner block ends these changes before qdShutdown.
        qdProjectionChange projection(qdProjection::Screen);
        qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), inFront(QRENDERSTATE_ZFUNC, qdCompareAlways);
        std::u16string page = MakePage();
        for (auto _ : state) {
            qdPrintWide(*qLoadROMFont(16), page, {-250, 220, 500, 400}, qWhite);
            // Brings the drawing itself into the time, and not just the calls that ask for it.
            Console::FinishDrawing();
        }
    }
    qdShutdown();
}
BENCHMARK(Text_Print)->UseRealTime();
