/*
 * Times what the engine costs by itself: an update with five modes that have nothing to do, and a
 * start up to the end of the first frame.
 */
#include "Veltra/Engine/Engine.h"

#include <benchmark/benchmark.h>

#include "Tests/Benchmarks/BenchEngine.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Sound/SoundContext.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/LightingContext.h"

// Has all that a mode can have, and nothing to do.
class IdleMode : public CVMode {
public:
    IdleMode() : CVMode("IdleMode") {}
    void Activate() override {
        // All bits are set, so no service is left out of the request.
        SetRequestedServices(UINT32_MAX, UINT32_MAX);
        CreateContexts();
        m_pxCameraContext->AddCamera(MakeRef<CVCamera>());
        // The camera has to be added first, as it is taken from the list.
        m_pxCameraContext->SetCamera(m_pxCameraContext->GetCameras()[0]);
        AddController(0, {}, {});
    }
};

static void Engine_FrameWithFiveIdleModes(benchmark::State& state) {
    BenchEngine engine;
    for (int i = 0; i < 5; ++i) engine->m_xModes.QueuePush(MakeRef<IdleMode>());
    // Lets the queued modes take their places before the clock runs.
    engine->Frame();
    for (auto _ : state) engine->Update();
}
BENCHMARK(Engine_FrameWithFiveIdleModes)->Unit(benchmark::kMicrosecond);

static void Engine_StartToFirstFrame(benchmark::State& state) {
    for (auto _ : state) {
        auto engine = std::make_unique<BenchEngine>();
        (*engine)->Frame();
        // Taking the engine down is no part of a start, and it has to be gone before the next one
        // is made.
        state.PauseTiming();
        engine = nullptr;
        state.ResumeTiming();
    }
}
BENCHMARK(Engine_StartToFirstFrame)->Unit(benchmark::kMillisecond);
