/*
 * Mixes voices and movies under one lock and sends the result to the sound device, a recording or
 * both. StartSound settles who drives it: with a device SDL calls FillDevice on its own thread,
 * without one the program has to call AdvanceSound, and both end in Mix. Voice and MovieSound own
 * their state, while the mixer holds plain pointers to it from constructor to destructor.
 */
#include "Console/Audio.h"

#include <SDL2/SDL.h>

#include <mutex>
#include <numbers>

#include "Console/Internal.h"
#include "Console/Mixer.h"
#include "Console/Wav.h"

namespace Console {

// The device's thread holds the lock while it fills its buffer, the program for a copy at most.
static std::recursive_mutex s_xLock;
// Never destroyed: what ends after main() may still hold a voice.
static Mixer& s_xMixer = *new Mixer;

static SDL_AudioDeviceID s_iDevice = 0;
static std::unique_ptr<WavWriter> s_pxRecording;
static uint64_t s_iMixed = 0;  // stereo samples since the clock began

// ---- Output

static void Mix(std::span<int16_t> samples) {
    std::lock_guard lock(s_xLock);
    s_xMixer.Mix(samples);
    if (s_pxRecording) s_pxRecording->Write(samples);
}

static void FillDevice(void*, uint8_t* bytes, int size) {
    Mix({reinterpret_cast<int16_t*>(bytes), size_t(size) / sizeof(int16_t)});
}

void StartSound(bool device, const std::filesystem::path& recording) {
    // The clock may have run before the sound starts; counting from now keeps AdvanceSound from
    // mixing that time too.
    s_iMixed = Now() * SoundRate / TicksPerSecond;
    if (!recording.empty()) s_pxRecording = std::make_unique<WavWriter>(recording, SoundRate, 2);
    if (!device || SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return;
    SDL_AudioSpec wanted{};
    wanted.freq = SoundRate;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = 2;
    wanted.samples = 512;
    wanted.callback = FillDevice;
    // With no place given for the obtained format SDL converts where it must, so the callback can
    // rely on 16-bit stereo at SoundRate.
    s_iDevice = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (s_iDevice) SDL_PauseAudioDevice(s_iDevice, 0);
}

void AdvanceSound(Ticks now) {
    if (s_iDevice) return;
    uint64_t due = now * SoundRate / TicksPerSecond;
    std::array<int16_t, 2 * BlockLength> samples;
    while (s_iMixed < due) {
        std::span part(samples.data(), 2 * std::min<size_t>(BlockLength, due - s_iMixed));
        Mix(part);
        s_iMixed += part.size() / 2;
    }
}

void StopSound() {
    // Closing waits for the callback's thread, which needs the lock, so it is not held here. Only
    // then may the recording go, as Mix writes to it.
    if (s_iDevice) SDL_CloseAudioDevice(s_iDevice);
    s_iDevice = 0;
    s_pxRecording.reset();
}

SoundMode GetSoundMode() {
    return s_xMixer.m_eMode;
}

void SetSoundMode(SoundMode mode) {
    std::lock_guard lock(s_xLock);
    s_xMixer.m_eMode = mode;
}

void SetReverb(const std::optional<ReverbSettings>& settings) {
    std::lock_guard lock(s_xLock);
    s_xMixer.m_xReverb.Set(settings);
}

// ---- Audio memory

void WriteAudioMemory(uint32_t address, std::span<const uint8_t> bytes) {
    std::lock_guard lock(s_xLock);
    std::ranges::copy(bytes, s_xMixer.m_axMemory.begin() + address);
}

void ReadAudioMemory(uint32_t address, std::span<uint8_t> bytes) {
    std::copy_n(s_xMixer.m_axMemory.begin() + address, bytes.size(), bytes.begin());
}

// ---- Voices

Voice::Voice(const VoiceData& data) : m_pxState(std::make_unique<State>()) {
    m_pxState->m_xData = data;
    // A loop that starts at the end or behind it has nothing to repeat, so the voice plays as one
    // without a loop.
    if (data.m_iLoop >= data.m_iEnd) m_pxState->m_xData.m_iLoop.reset();
    m_pxState->m_iPlace = data.m_iStart;
    m_pxState->m_xHistory = data.m_xHistory;
    SetLevel({});
    std::lock_guard lock(s_xLock);
    s_xMixer.m_apxVoices.push_back(m_pxState.get());
}

Voice::~Voice() {
    std::lock_guard lock(s_xLock);
    s_xMixer.FadeOut(*m_pxState);
    // The pointer must leave the list before m_pxState frees the state, which happens after this
    // body.
    std::erase(s_xMixer.m_apxVoices, m_pxState.get());
}

void Voice::SetRunning(bool running) {
    std::lock_guard lock(s_xLock);
    if (!running) s_xMixer.FadeOut(*m_pxState);
    m_pxState->m_bRunning = running;
}

void Voice::SetRate(float hertz) {
    std::lock_guard lock(s_xLock);
    // 16.16 fixed point, rounded: 16000 Hz is half of SoundRate and gives 0x8000.
    m_pxState->m_iStep = uint32_t(std::clamp(hertz / SoundRate, 0.f, float(LargestRatio)) * 0x10000 + 0.5f);
}

void Voice::SetLevel(const VoiceLevel& level) {
    // Maps -1 to 1 onto 0 to a quarter turn. In the middle both gains are 0.707, whose squares add
    // up to 1, so the power is the same at every pan.
    float angle = (std::clamp(level.m_fPan, -1.f, 1.f) + 1) * std::numbers::pi_v<float> / 4;
    std::lock_guard lock(s_xLock);
    m_pxState->m_xGains = {level.m_fVolume * std::cos(angle), level.m_fVolume * std::sin(angle),
                           level.m_fVolume * level.m_fReverb};
}

uint32_t Voice::GetPlace() const {
    std::lock_guard lock(s_xLock);
    return m_pxState->m_iPlace;
}

bool Voice::HasEnded() const {
    std::lock_guard lock(s_xLock);
    return m_pxState->HasEnded();
}

SoundChange::SoundChange() {
    // The lock is recursive, so this thread can go on calling the functions above. The same thread
    // also has to end the object.
    s_xLock.lock();
}

SoundChange::~SoundChange() {
    s_xLock.unlock();
}

SoundHalt::SoundHalt(bool movies) : m_bMovies(movies) {
    std::lock_guard lock(s_xLock);
    s_xMixer.SetHalted(true, movies);
}

SoundHalt::~SoundHalt() {
    std::lock_guard lock(s_xLock);
    s_xMixer.SetHalted(false, m_bMovies);
}

// ---- A movie's sound

MovieSound::MovieSound(float volume) : m_pxState(std::make_unique<State>()) {
    m_pxState->m_fVolume = volume;
    std::lock_guard lock(s_xLock);
    s_xMixer.m_apxMovies.push_back(m_pxState.get());
}

MovieSound::~MovieSound() {
    std::lock_guard lock(s_xLock);
    s_xMixer.FadeOut(*m_pxState);
    std::erase(s_xMixer.m_apxMovies, m_pxState.get());
}

void MovieSound::Add(std::span<const int16_t> samples) {
    std::lock_guard lock(s_xLock);
    m_pxState->m_aiSamples.insert(m_pxState->m_aiSamples.end(), samples.begin(), samples.end());
}

void MovieSound::SetVolume(float volume) {
    std::lock_guard lock(s_xLock);
    m_pxState->m_fVolume = volume;
}

void MovieSound::SetRunning(bool running) {
    std::lock_guard lock(s_xLock);
    if (!running) s_xMixer.FadeOut(*m_pxState);
    m_pxState->m_bRunning = running;
}

uint64_t MovieSound::GetPlayed() const {
    std::lock_guard lock(s_xLock);
    return m_pxState->m_iPlayed;
}

size_t MovieSound::GetWaiting() const {
    std::lock_guard lock(s_xLock);
    // Left and right count as one: 960 values are 480 stereo samples.
    return m_pxState->m_aiSamples.size() / 2;
}

}  // namespace Console
