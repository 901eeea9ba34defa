/*
 * Times the update of an engine that shows a screen of 50 panels with six overlays each, panel
 * included. The screen is composed as YAML text and packed as a world. Running with and without
 * drawing separates the cost of drawing from the rest.
 */
#include "Veltra/Overlays/OverlaySet.h"

#include <benchmark/benchmark.h>

#include "Quessa/Display/Display.h"
#include "Tests/Benchmarks/BenchEngine.h"

// Fifty panels that fade, each with a picture and four texts.
static std::vector<uint8_t> WriteScreen() {
    std::string panels;
    for (int i = 0; i < 50; ++i) {
        // Ten panels to a row, 60 apart, in five rows 80 apart: panel 23 is at -90, 0.
        std::string place = std::to_string(i % 10 * 60 - 270) + ", " + std::to_string(i / 10 * 80 - 160);
        panels += "{keyword: textureboxoverlay, name: p" + std::to_string(i) + ", placement: {position: [" + place +
                  "]}, width: 60, height: 70, texture: panel, children: [{keyword: textureoverlay, texture: star, " +
                  "width: 20, height: 20}";
        for (int line = 0; line < 4; ++line) {
            panels += ", {keyword: stringoverlay, width: 300, height: 20, font: text, table: demo, key: ABOUT_TAVI}";
        }
        // The last panel leaves a comma too, which a YAML list in brackets permits.
        panels += "]}, ";
    }
    std::string source = "sectors: [{nodes: [{keyword: overlayset, name: screen, children: [" + panels + "]}]}]";
    return WriteWorld("screen.yaml", YAML::Load(source));
}

// A frame with 300 visible overlays; the argument is 0 for one in which they are not drawn.
static void Overlays_Frame(benchmark::State& run) {
    BenchEngine engine({"palmode=0"});
    auto world = engine.Show(WriteScreen(), "demo");
    g_bOverlaysEnabled = run.range(0) != 0;
    for (auto _ : run) {
        engine->Update();
        // The frame has to be flipped before the next one, but that is not what is measured.
        run.PauseTiming();
        qdFlip({});
        run.ResumeTiming();
    }
    // The flag is global, so it is put back for whatever runs next in this process.
    g_bOverlaysEnabled = true;
}
BENCHMARK(Overlays_Frame)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
