#include "Quessa/Sound/Sound.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "Console/Audio.h"
#include "Quessa/Kernel/Resources.h"
#include "Quessa/Sound/AudioMemory.h"
#include "Quessa/Sound/LipSync.h"
#include "Quessa/Sound/Sample.h"
#include "Quessa/Sound/SoundPatch.h"
#include "Quessa/Sound/Stream.h"

namespace {
struct SoundState {
    bool m_bReverb = false;
    qsReverbSettings m_xReverb;
};
}  // namespace
static SoundState s_xSound;

bool qsInit() {
    s_xSound = {};
    qARAMInit();
    qkSetResourceLoader(qkResourceKind::Sample, qsLoadSample);
    qkSetResourceLoader(qkResourceKind::AudioStream, qsLoadAudioStream);
    qkSetResourceLoader(qkResourceKind::SoundBank, qsLoadSoundBank);
    qkSetResourceLoader(qkResourceKind::LipSync, qsLoadLipSync);
    qsSetVoiceMasterVolume(255);
    qsSetStreamMasterVolume(255);
    qsSetListenerMatrix(nullptr);
    qsUpdateSounds();  // their time begins
    return true;
}

void qsShutdown() {
    qsCloseAllStreams();
    qsStopAllSounds();
    qsStopAllVoices();
    qsReverbOff();
    qARAMShutdown();
}

void qsUpdate() {
    qARAMProcessTransfers();
    qsUpdateStreams();
    qsUpdateSounds();
}

// Nothing is placed behind the listener, so surround sounds as stereo does.
void qsSetOutputMode(qsOutputMode mode) {
    Console::SetSoundMode(mode == qsOutputMode::Mono ? Console::SoundMode::Mono : Console::SoundMode::Stereo);
}

// ---- Reverb

// Time, delay, damping, colouration, mix.
static constexpr Console::ReverbSettings s_xPlain = {0.1f, 0.05f, 0.75f, 0.5f, 0.25f};
static constexpr Console::ReverbSettings s_axPresets[] = {
    {0.1f, 0, 1, 0, 0},
    s_xPlain,
    s_xPlain,
    {0.1606f, 0.001f, 0.3842f, 1, 0.5f},
    s_xPlain,
    s_xPlain,
    s_xPlain,
    {1.928f, 0.006667f, 0.3158f, 1, 0.5f},
    s_xPlain,
    s_xPlain,
    s_xPlain,
    {1.37f, 0.004667f, 0.02105f, 0.6f, 0.5f},
    {0.04514f, 0.0003333f, 0, 1, 0.5f},
    {0.7078f, 0.002333f, 0.2316f, 0.6f, 0.5f},
    {0.2108f, 0.001f, 0, 1, 0.5f},
    {1.119f, 0.004f, 0.2842f, 1, 0.5f},
    {2.128f, 0.006667f, 0.2579f, 1, 0.5f},
    {1.928f, 0.006667f, 0.3158f, 1, 0.5f},
    {1.421f, 0.005f, 0.6316f, 1, 0.5f},
    {3.594f, 0.006667f, 0.1211f, 1, 0.5f},
    {5.005f, 0.006667f, 0.06842f, 1, 0.5f},
    {0.7078f, 0.002333f, 0.2579f, 1, 0.5f},
    {0.1104f, 0.001f, 0, 1, 0.5f},
    {1.315f, 0.004f, 0.3632f, 1, 0.5f},
    {0.7078f, 0.002333f, 0.4f, 1, 0.5f},
    {0.7078f, 0.054f, 0.2316f, 1, 0.5f},
    {0.7078f, 0.002333f, 0.3f, 1, 0.5f},
    {0.7078f, 0.1f, 0.05789f, 1, 0.5f},
    {0.7078f, 0.02033f, 0.3842f, 1, 0.5f},
    {0.7078f, 0.05967f, 0.2105f, 1, 0.5f},
    {0.7881f, 0.002667f, 0.7368f, 1, 0.5f},
    {1.37f, 0.004667f, 0.02105f, 0.6f, 0.5f},
    {0.7078f, 0.002333f, 0, 1, 0.5f},
    s_xPlain,
    s_xPlain,
    s_xPlain,
    s_xPlain,
    s_xPlain,
    s_xPlain,
};

void qsSetReverb(const qsReverbSettings& settings) {
    s_xSound = {true, settings};
    size_t preset = std::min(size_t(std::max(settings.m_iPreset, 0)), std::size(s_axPresets) - 1);
    Console::SetReverb(s_axPresets[preset]);
}

void qsReverbOff() {
    s_xSound.m_bReverb = false;
    Console::SetReverb(std::nullopt);
}

qsReverbSettings qsGetReverb() {
    return s_xSound.m_xReverb;
}

// From -46 decibels at level 0 to none at 255.
float qsReverbSend() {
    if (!s_xSound.m_bReverb) return 0;
    float level = float(std::clamp(s_xSound.m_xReverb.m_iLevel, 0, 255)) / 255;
    return std::pow((150 + 105 * level) / 255, 10.f);
}
