// What tests let sound: each recording is left in build/sounds for a person to hear, and is measured.
#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>

#include "Console/Audio.h"
#include "Console/Console.h"
#include "Console/Internal.h"
#include "Console/Wav.h"

class Recording {
public:
    explicit Recording(const std::string& name) : m_sPath(SOUNDS "/" + name + ".wav") {
        Console::StartSound(false, m_sPath);
    }

    // Lets time pass and runs the work of each frame.
    void Run(double seconds, const std::function<void()>& frame = {}) {
        for (Console::Ticks end = Console::Now() + Console::Ticks(seconds * Console::TicksPerSecond);
             Console::Now() < end;) {
            if (frame) frame();
            Console::Wait();
        }
    }

    void End() {
        Console::StopSound();
        m_xWave = *Console::ReadWav(m_sPath);
    }

    // In decibels below full scale, between two seconds. Side 0 is the left.
    double Level(int side, double from, double to) const {
        double sum = 0;
        ForEach(side, from, to, [&](int, int now) { sum += double(now) * now; });
        return 10 * std::log10(std::max(sum / (to - from) / m_xWave.m_iRate, 0.01) / 32768 / 32768);
    }
    // What is heard beside the samples that should be, in decibels below them. They begin within the first 5 ms.
    double Difference(int side, std::span<const int16_t> expected) const {
        double best = 0;
        for (size_t start = 0; start <= size_t(m_xWave.m_iRate) / 200; ++start) {
            double noise = 0, signal = 0;
            size_t count = std::min(expected.size(), m_xWave.m_aiSamples.size() / 2 - start);
            for (size_t i = 0; i < count; ++i) {
                double difference = m_xWave.m_aiSamples[2 * (start + i) + size_t(side)] - expected[i];
                noise += difference * difference;
                signal += double(expected[i]) * expected[i];
            }
            best = std::min(best, 10 * std::log10(std::max(noise, 1.) / signal));
        }
        return best;
    }
    // Between neighbouring samples.
    int LargestStep(int side, double from, double to) const {
        int largest = 0;
        ForEach(side, from, to, [&](int last, int now) { largest = std::max(largest, std::abs(now - last)); });
        return largest;
    }
    // Of a pure tone, in Hz.
    double Pitch(int side, double from, double to) const {
        int rises = 0;
        ForEach(side, from, to, [&](int last, int now) { rises += last < 0 && now >= 0; });
        return rises / (to - from);
    }

private:
    template <class Visit>
    void ForEach(int side, double from, double to, Visit visit) const {
        auto begin = size_t(from * m_xWave.m_iRate), end = size_t(to * m_xWave.m_iRate);
        end = std::min(end, m_xWave.m_aiSamples.size() / 2);
        for (size_t i = std::max<size_t>(begin, 1); i < end; ++i) {
            visit(m_xWave.m_aiSamples[2 * i - 2 + size_t(side)], m_xWave.m_aiSamples[2 * i + size_t(side)]);
        }
    }

    std::string m_sPath;
    Console::Wave m_xWave;
};

// A tone of half the full scale.
inline Console::Wave MakeTone(double hertz, double seconds, int rate = Console::SoundRate) {
    Console::Wave wave{rate, 1, std::vector<int16_t>(size_t(seconds * rate))};
    for (size_t i = 0; i < wave.m_aiSamples.size(); ++i) {
        wave.m_aiSamples[i] = int16_t(16384 * std::sin(2 * M_PI * hertz * double(i) / rate));
    }
    return wave;
}
