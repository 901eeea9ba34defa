// Sound: a memory of its own for sound data, voices that play from it, one reverb, and an input for a movie's sound. In
// a window the sound device's own thread mixes them, in a headless run the virtual clock does.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "Console/Adpcm.h"

namespace Console {

constexpr int SoundRate = 32000;  // stereo samples in a second of the output

// Mono joins both sides of everything that is heard.
enum class SoundMode { Mono, Stereo };
SoundMode GetSoundMode();
void SetSoundMode(SoundMode mode);

// ---- Audio memory

constexpr uint32_t AudioMemoryStart = 0x4000, AudioMemoryEnd = 0x1000000;
void WriteAudioMemory(uint32_t address, std::span<const uint8_t> bytes);
void ReadAudioMemory(uint32_t address, std::span<uint8_t> bytes);

// ---- Voices

enum class SampleFormat {
    Adpcm,  // blocks of 8 bytes: predictor and scale, then 14 samples of 4 bits
    Pcm16,  // big-endian
    Pcm8,
};

// What a voice plays. Places count samples from the address on, which is a multiple of 8.
struct VoiceData {
    SampleFormat m_eFormat = SampleFormat::Pcm16;
    uint32_t m_iAddress = 0;
    uint32_t m_iStart = 0, m_iEnd = 0;
    std::optional<uint32_t> m_iLoop;  // where it goes on after the end
    AdpcmCoefficients m_aiCoefficients{};
    AdpcmHistory m_xHistory;
    std::optional<AdpcmHistory> m_xLoopHistory;  // none: the decoder runs on
};

struct VoiceLevel {
    float m_fVolume = 1;  // 0 to 1
    float m_fPan = 0;     // -1 is left, 1 right; equally loud all the way
    float m_fReverb = 0;  // the part that goes through the reverb as well
};

// Stands still at first. It falls silent when it goes.
class Voice {
public:
    explicit Voice(const VoiceData& data);
    ~Voice();
    Voice(const Voice&) = delete;
    Voice& operator=(const Voice&) = delete;

    void SetRunning(bool running);
    void SetRate(float hertz);
    void SetLevel(const VoiceLevel& level);
    uint32_t GetPlace() const;
    bool HasEnded() const;  // never with a loop

private:
    friend class Mixer;
    struct State;
    std::unique_ptr<State> m_pxState;
};

// Nothing is mixed while one of these lives, so what is changed meanwhile is heard from the same moment on.
class SoundChange {
public:
    SoundChange();
    ~SoundChange();
    SoundChange(const SoundChange&) = delete;
    SoundChange& operator=(const SoundChange&) = delete;
};

// While one of these lives, all voices stand still where they are: a movie fills the screen. Or the movie does: the
// player has to look after the disc first.
class SoundHalt {
public:
    explicit SoundHalt(bool movies);
    ~SoundHalt();
    SoundHalt(const SoundHalt&) = delete;
    SoundHalt& operator=(const SoundHalt&) = delete;

private:
    const bool m_bMovies;
};

// ---- Reverb

struct ReverbSettings {
    float m_fTime = 1;      // seconds until it has died away
    float m_fPreDelay = 0;  // seconds before it begins
    float m_fDamping = 0;   // 0 to 1: how much faster high sounds die away
    float m_fColouration = 0.5f;
    float m_fMix = 0.5f;  // 0 to 1: how loud it is
};
void SetReverb(const std::optional<ReverbSettings>& settings);  // none: off

// ---- A movie's sound

// Plays samples in the order in which it gets them: left and right in turn, at the output's rate.
class MovieSound {
public:
    explicit MovieSound(float volume = 1);
    ~MovieSound();
    MovieSound(const MovieSound&) = delete;
    MovieSound& operator=(const MovieSound&) = delete;

    void Add(std::span<const int16_t> samples);
    void SetVolume(float volume);
    void SetRunning(bool running);  // it runs from the start

    // Stereo samples that were heard so far, and that are still to come. Pictures follow the first.
    uint64_t GetPlayed() const;
    size_t GetWaiting() const;

private:
    friend class Mixer;
    struct State;
    std::unique_ptr<State> m_pxState;
};

}  // namespace Console
