/*
 * Turns voices, reverb and movies into 16-bit stereo, one block at a time, and hands it out in
 * pieces of whatever length is asked for. Each block starts from m_xNext, into which FadeOut has
 * already mixed the last, fading stretch of sounds that are about to stop. Voices feed the reverb
 * bus and therefore come before the reverb; movies go straight to left and right. FadeOut must be
 * called while the sound still counts as running, for it does nothing afterwards.
 */
#include "Console/Mixer.h"

#include <algorithm>
#include <utility>

namespace Console {

void Mixer::Mix(std::span<int16_t> samples) {
    for (int16_t& sample : samples) {
        if (m_iUsed == m_aiBlock.size()) MixBlock();
        sample = m_aiBlock[m_iUsed++];
    }
}

void Mixer::MixBlock() {
    // Takes over the fades and leaves silence behind, so that each fade is heard once.
    SoundBus bus = std::exchange(m_xNext, {});
    for (Voice::State* voice : m_apxVoices) {
        if (voice->m_bRunning && m_iHalts == 0) voice->Mix(bus, m_axMemory.data(), voice->m_xGains);
    }
    m_xReverb.Mix(bus.m_afReverb, bus.m_afLeft, bus.m_afRight);
    for (MovieSound::State* movie : m_apxMovies) {
        if (movie->m_bRunning && m_iMovieHalts == 0) MixMovie(*movie, bus, movie->m_fVolume);
    }

    for (size_t i = 0; i < BlockLength; ++i) {
        float left = bus.m_afLeft[i], right = bus.m_afRight[i];
        if (m_eMode == SoundMode::Mono) left = right = (left + right) / 2;
        // Clamped before the cast, since converting a float beyond the range of int16_t is
        // undefined.
        m_aiBlock[2 * i] = int16_t(std::clamp(left, -32768.f, 32767.f));
        m_aiBlock[2 * i + 1] = int16_t(std::clamp(right, -32768.f, 32767.f));
    }
    m_iUsed = 0;
}

void Mixer::MixMovie(MovieSound::State& movie, SoundBus& bus, float volume) {
    size_t count = std::min(movie.m_aiSamples.size() / 2, BlockLength);
    // A movie that has not begun starts at its full volume instead of gliding up to it.
    if (movie.m_fHeard < 0) movie.m_fHeard = volume;
    float step = (volume - movie.m_fHeard) / BlockLength;
    for (size_t i = 0; i < count; ++i) {
        movie.m_fHeard += step;
        bus.m_afLeft[i] += movie.m_aiSamples[2 * i] * movie.m_fHeard;
        bus.m_afRight[i] += movie.m_aiSamples[2 * i + 1] * movie.m_fHeard;
    }
    movie.m_fHeard = volume;
    movie.m_aiSamples.erase(movie.m_aiSamples.begin(), movie.m_aiSamples.begin() + ptrdiff_t(2 * count));
    movie.m_iPlayed += count;
}

void Mixer::FadeOut(Voice::State& voice) {
    if (voice.m_bRunning && m_iHalts == 0) voice.Mix(m_xNext, m_axMemory.data(), {});
}

void Mixer::FadeOut(MovieSound::State& movie) {
    if (movie.m_bRunning && m_iMovieHalts == 0) MixMovie(movie, m_xNext, 0);
}

void Mixer::SetHalted(bool halted, bool movies) {
    // The fades come before the counter goes up, because FadeOut ignores what is already halted.
    // Halts nest: two of them need two releases.
    if (halted && movies) {
        for (MovieSound::State* movie : m_apxMovies) FadeOut(*movie);
    } else if (halted) {
        for (Voice::State* voice : m_apxVoices) FadeOut(*voice);
    }
    (movies ? m_iMovieHalts : m_iHalts) += halted ? 1 : -1;
}

// ---- Voices

bool Voice::State::HasEnded() const {
    // Two samples are decoded ahead into m_aiAround. With an end of 100, the place must reach 102
    // before both of them are silence.
    return !m_xData.m_iLoop && m_iPlace >= m_xData.m_iEnd + m_aiAround.size();
}

static void Add(std::array<float, BlockLength>& __restrict bus, const std::array<int, BlockLength>& __restrict sound,
                float& heard, float gain) {
    if (heard == 0 && gain == 0) return;
    const float before = std::exchange(heard, gain);
    const float step = (gain - before) / BlockLength;
    // From a gain of 0 to 1, the first sample gets 1/160 and the last gets 1, where the next block
    // goes on.
    for (size_t i = 0; i < BlockLength; ++i) bus[i] += float(sound[i]) * (before + step * float(int(i) + 1));
}

void Voice::State::Mix(SoundBus& bus, const uint8_t* memory, const Gains& gains) {
    if (HasEnded()) return;
    if (!m_bBegun) {
        Decode(memory, m_aiAround.data(), m_aiAround.size());
        m_xHeard = gains;
        m_bBegun = true;
    }
    uint32_t place = m_iFraction;
    // Positions are in 65,536ths of a sample. A step of 0x18000 (1.5) from a fraction of 0x8000
    // ends at 240.5, so 240 new samples are decoded and 0x8000 is kept. Steps may not exceed
    // LargestRatio, or the buffer would be too short.
    uint32_t end = place + m_iStep * BlockLength;
    std::array<int16_t, BlockLength * LargestRatio + 3> samples;
    std::ranges::copy(m_aiAround, samples.begin());
    Decode(memory, samples.data() + m_aiAround.size(), end >> 16);

    std::array<int, BlockLength> sound;
    for (int& value : sound) {
        const int16_t* around = &samples[place >> 16];
        int part = int(place & 0xffff) >> 1;  // 15 bits, so that the product fits
        value = around[0] + ((around[1] - around[0]) * part >> 15);
        place += m_iStep;
    }
    // The two neighbours of the next position, which the next block puts in front of its newly
    // decoded samples.
    std::copy_n(&samples[end >> 16], m_aiAround.size(), m_aiAround.begin());
    m_iFraction = end & 0xffff;

    Add(bus.m_afLeft, sound, m_xHeard.m_fLeft, gains.m_fLeft);
    Add(bus.m_afRight, sound, m_xHeard.m_fRight, gains.m_fRight);
    Add(bus.m_afReverb, sound, m_xHeard.m_fReverb, gains.m_fReverb);
}

// Silence follows the end.
void Voice::State::Decode(const uint8_t* memory, int16_t* samples, size_t count) {
    while (count > 0) {
        if (m_iPlace >= m_xData.m_iEnd) {
            if (!m_xData.m_iLoop) {
                std::fill_n(samples, count, 0);
                // The place moves on through the silence as well, which is how HasEnded becomes
                // true.
                m_iPlace += uint32_t(count);
                return;
            }
            m_iPlace = *m_xData.m_iLoop;
            // ADPCM builds on the samples before it, so the jump back also needs the history that
            // belongs to the start of the loop.
            if (m_xData.m_xLoopHistory) m_xHistory = *m_xData.m_xLoopHistory;
        }
        size_t now = std::min<size_t>(count, m_xData.m_iEnd - m_iPlace);
        const uint8_t* bytes = memory + m_xData.m_iAddress;
        switch (m_xData.m_eFormat) {
            case SampleFormat::Adpcm:
                DecodeAdpcm(bytes, m_iPlace, m_xData.m_aiCoefficients, m_xHistory, {samples, now});
                break;
            case SampleFormat::Pcm16:
                bytes += m_iPlace * 2;
                // The high byte comes first in memory, whatever the order of the host.
                for (size_t i = 0; i < now; ++i) samples[i] = int16_t(bytes[2 * i] << 8 | bytes[2 * i + 1]);
                break;
            case SampleFormat::Pcm8:
                for (size_t i = 0; i < now; ++i) samples[i] = int16_t(bytes[m_iPlace + i] << 8);
                break;
        }
        m_iPlace += uint32_t(now);
        samples += now;
        count -= now;
    }
}

}  // namespace Console
