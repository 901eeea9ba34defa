/*
 * Starts, updates and shuts down sound as a whole, and holds the settings that apply to all of it:
 * output mode and reverb. qsInit has to run first, because it empties the shared state and sets up
 * audio memory before voices, sounds and streams. Settings go to the console at once; s_xSound
 * keeps them for the getters and for qsReverbSend. Volumes become mixer levels by way of decibels.
 */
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
    qsOutputMode m_eOutputMode = qsOutputMode::Stereo;
    bool m_bReverb = false;
    qsReverbSettings m_xReverb;
};
}  // namespace
static SoundState s_xSound;

static void qsInitVoices() {
    s_xSound = {};
    qARAMInitHeap();
    const bool mono = Console::GetSoundMode() == Console::SoundMode::Mono;
    qsSetOutputMode(mono ? qsOutputMode::Mono : qsOutputMode::Stereo);
}

bool qsInit() {
    qsInitVoices();
    qsInitVoicePool();
    qsInitSounds();
    qsInitStreams();
    qkSetResourceLoader(qkResourceKind::Sample, qsLoadSample);
    qkSetResourceLoader(qkResourceKind::AudioStream, qsLoadAudioStream);
    qkSetResourceLoader(qkResourceKind::SoundBank, qsLoadSoundBank);
    qkSetResourceLoader(qkResourceKind::LipSync, qsLoadLipSync);
    qsSetListenerMatrix(nullptr);
    return true;
}

// Streams and sound patches stop first, then qsStopAllVoices takes the voices that were started
// without a patch. Audio memory goes last, when nothing is left to play from it.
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
    // Surround is kept as it was asked for, so qsGetOutputMode answers Surround although the
    // console was told Stereo.
    s_xSound.m_eOutputMode = mode;
    Console::SetSoundMode(mode == qsOutputMode::Mono ? Console::SoundMode::Mono : Console::SoundMode::Stereo);
    qsApplyVoiceLevels();
    qsApplyStreamLevels();
}

qsOutputMode qsGetOutputMode() {
    return s_xSound.m_eOutputMode;
}

// How loud a volume is, in hundredths of a decibel.
static int GetHundredths(int volume) {
    constexpr int Full = 254;  // all that is left of 255 once it was multiplied by another 255
    // The volume must be above 0, for the logarithm of 0 does not fit an int. 128 gives -598,
    // which qsGetLevel cuts to -59 tenths, a level of about 0.507.
    return volume >= Full ? 0 : int(2000 * std::log10(float(volume) / 255));
}

// The mixer knows tenths of a decibel.
static float MixerLevel(int tenths) {
    return std::pow(10.f, float(tenths) / 200);
}

float qsGetLevel(int volume) {
    return volume > 0 ? MixerLevel(GetHundredths(volume) / 10) : 0;
}

// ---- Reverb

// Time, delay, damping, colouration, mix.
static constexpr Console::ReverbSettings s_xPlain = {0.1f, 0.05f, 0.75f, 0.5f, 0.25f};
// The place in the table is the number of the preset, so the order is fixed.
static constexpr Console::ReverbSettings s_axPresets[] = {
    {0.1f, 0, 1, 0, 0},
    s_xPlain,
    s_xPlain,
    {0.16060303f, 0.001f, 0.3842105f, 1, 0.5f},
    s_xPlain,
    s_xPlain,
    s_xPlain,
    {1.9276785f, 0.0066666664f, 0.31578946f, 1, 0.5f},
    s_xPlain,
    s_xPlain,
    s_xPlain,
    {1.3704473f, 0.004666667f, 0.02105263f, 0.59999996f, 0.5f},
    {0.045140706f, 0.00033333336f, 0, 1, 0.5f},
    {0.70779395f, 0.0023333335f, 0.23157896f, 0.59999996f, 0.5f},
    {0.21080402f, 0.001f, 0, 1, 0.5f},
    {1.1194422f, 0.004f, 0.2842105f, 1, 0.5f},
    {2.1284826f, 0.0066666664f, 0.25789472f, 1, 0.5f},
    {1.9276785f, 0.0066666664f, 0.31578946f, 1, 0.5f},
    {1.4206483f, 0.005f, 0.6315789f, 1, 0.5f},
    {3.5943518f, 0.0066666664f, 0.121052645f, 1, 0.5f},
    {5.005f, 0.0066666664f, 0.06842105f, 1, 0.5f},
    {0.70779395f, 0.0023333335f, 0.25789472f, 1, 0.5f},
    {0.11040201f, 0.001f, 0, 1, 0.5f},
    {1.3152262f, 0.004f, 0.3631579f, 1, 0.5f},
    {0.70779395f, 0.0023333335f, 0.4f, 1, 0.5f},
    {0.70779395f, 0.054f, 0.23157896f, 1, 0.5f},
    {0.70779395f, 0.0023333335f, 0.3f, 1, 0.5f},
    {0.70779395f, 0.1f, 0.057894733f, 1, 0.5f},
    {0.70779395f, 0.020333333f, 0.3842105f, 1, 0.5f},
    {0.70779395f, 0.059666667f, 0.21052632f, 1, 0.5f},
    {0.78811556f, 0.0026666669f, 0.7368421f, 1, 0.5f},
    {1.3704473f, 0.004666667f, 0.02105263f, 0.59999996f, 0.5f},
    {0.70779395f, 0.0023333335f, 0, 1, 0.5f},
    s_xPlain,
    s_xPlain,
    s_xPlain,
    s_xPlain,
    s_xPlain,
    s_xPlain,
};

// A number outside the table takes the nearest end: -3 gives preset 0, 50 gives 38. Negative ones
// are raised before the cast, which would make them huge and so pick the last preset.
static void SetPreset(int preset) {
    s_xSound.m_bReverb = true;
    Console::SetReverb(s_axPresets[std::min(size_t(std::max(preset, 0)), std::size(s_axPresets) - 1)]);
}

void qsSetReverb(const qsReverbSettings& settings) {
    s_xSound.m_xReverb = settings;
    SetPreset(settings.m_iPreset);
}
// m_xReverb stays untouched, so qsGetReverb still names the preset that was set before.
void qsSetReverb() {
    SetPreset(0);
}

void qsReverbOff() {
    s_xSound.m_bReverb = false;
    Console::SetReverb(std::nullopt);
}

qsReverbSettings qsGetReverb() {
    return s_xSound.m_xReverb;
}

// Falls ten times as fast as a volume: from -46 decibels at level 0 to none at 255.
float qsReverbSend() {
    if (!s_xSound.m_bReverb) return 0;
    int level = std::clamp(s_xSound.m_xReverb.m_iLevel, 0, 255);
    // Hundredths go where MixerLevel expects tenths, which makes the fall ten times as steep.
    // Level 128 becomes volume 202, then -202, a send of about 0.098. Level 0 becomes 150 and
    // still sends about 0.005; only a reverb that is off sends nothing.
    return MixerLevel(GetHundredths(level * 105 / 255 + 150));
}
