/*
 * Measures what it costs to mix one second of sound. The noise is encoded and written to audio
 * memory once, all voices share that one copy, and each iteration only moves the clock on.
 */
#include "Console/Audio.h"

#include <benchmark/benchmark.h>

#include <memory>

#include "Console/Internal.h"
#include "Tools/Pack/AdpcmEncoder.h"

// One second of 64 ADPCM voices at many pitches, all with reverb.
static void Audio_Mix64Voices(benchmark::State& state) {
    std::vector<int16_t> noise(Console::SoundRate);
    uint32_t seed = 1;
    // A fixed seed gives the same noise in each run. The shift leaves 14 bits, 0 to 16,383, which
    // fit an int16_t.
    for (int16_t& sample : noise) sample = int16_t((seed = seed * 214013 + 2531011) >> 18);
    AdpcmSound sound = EncodeAdpcm(noise);
    Console::WriteAudioMemory(Console::AudioMemoryStart, sound.m_axBlocks);

    Console::VoiceData data{.m_eFormat = Console::SampleFormat::Adpcm,
                            .m_iAddress = Console::AudioMemoryStart,
                            .m_iEnd = uint32_t(noise.size()),
                            .m_iLoop = 0,
                            .m_aiCoefficients = sound.m_aiCoefficients};
    std::vector<std::unique_ptr<Console::Voice>> voices;
    for (int i = 0; i < 64; ++i) {
        voices.push_back(std::make_unique<Console::Voice>(data));
        // Rates run from 22,050 to 34,650, so no two voices step through the sound alike.
        voices.back()->SetRate(22050.f + 200.f * float(i));
        voices.back()->SetLevel({0.1f, float(i) / 32 - 1, 0.5f});
        voices.back()->SetRunning(true);
    }
    Console::SetReverb(Console::ReverbSettings{});
    Console::StartSound(false, {});
    Console::Ticks now = Console::Now();
    for (auto _ : state) Console::AdvanceSound(now += Console::TicksPerSecond);
    // Reverb belongs to the whole console and not to a voice, so it is switched off for the
    // benchmarks that follow.
    Console::SetReverb(std::nullopt);
}
BENCHMARK(Audio_Mix64Voices)->Unit(benchmark::kMillisecond);
