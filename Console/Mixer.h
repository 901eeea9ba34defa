// Mixes voices, reverb and movies, one block after another. It knows neither threads nor the clock.
#pragma once

#include <deque>
#include <vector>

#include "Console/Audio.h"
#include "Console/Reverb.h"

namespace Console {

constexpr size_t BlockLength = 160;  // 5 ms: how often changes are heard
constexpr int LargestRatio = 8;      // of a voice's rate to the output's

struct SoundBus {
    std::array<float, BlockLength> m_afLeft{}, m_afRight{}, m_afReverb{};
};

struct Gains {
    float m_fLeft = 0, m_fRight = 0, m_fReverb = 0;
};

// A voice as the mixer sees it.
struct Voice::State {
    // Goes on by one block and adds it. Gains glide from what they were, so that no change clicks.
    void Mix(SoundBus& bus, const uint8_t* memory, const Gains& gains);
    bool HasEnded() const;

    VoiceData m_xData;
    bool m_bRunning = false;
    uint32_t m_iStep = 0x10000;  // samples for each one of the output, in 65,536ths
    Gains m_xGains;
    uint32_t m_iPlace = 0;  // of the next sample to decode
    AdpcmHistory m_xHistory;

private:
    void Decode(const uint8_t* memory, int16_t* samples, size_t count);

    bool m_bBegun = false;
    std::array<int16_t, 2> m_aiAround{};  // the samples around the present moment
    uint32_t m_iFraction = 0;             // and how far it is from the first to the second
    Gains m_xHeard;
};

struct MovieSound::State {
    bool m_bRunning = true;
    float m_fVolume = 1;
    float m_fHeard = -1;  // how loud it was last; glides, so that no change clicks. Below 0: it hasn't begun
    std::deque<int16_t> m_aiSamples;
    uint64_t m_iPlayed = 0;
};

class Mixer {
public:
    // Stereo, any length.
    void Mix(std::span<int16_t> samples);

    // Silences a voice or a movie within the next block, whatever becomes of it and of its data.
    void FadeOut(Voice::State& voice);
    void FadeOut(MovieSound::State& movie);
    void SetHalted(bool halted, bool movies);

    std::vector<uint8_t> m_axMemory = std::vector<uint8_t>(AudioMemoryEnd);
    std::vector<Voice::State*> m_apxVoices;
    std::vector<MovieSound::State*> m_apxMovies;
    Reverb m_xReverb;
    SoundMode m_eMode = SoundMode::Stereo;

private:
    void MixBlock();
    static void MixMovie(MovieSound::State& movie, SoundBus& bus, float volume);

    int m_iHalts = 0, m_iMovieHalts = 0;
    SoundBus m_xNext;  // what is known of the next block already
    std::array<int16_t, 2 * BlockLength> m_aiBlock{};
    size_t m_iUsed = m_aiBlock.size();
};

}  // namespace Console
