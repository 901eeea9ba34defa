/*
 * Plays one sound after a delay, repeats it and fades it, driven by Update. Play, Load and the
 * repeats go through Wait, which draws the delay, and then Start, which hands the sample or patch
 * to the sound library. m_bPlaying holds the wish to play and m_bStarted tells that a voice or
 * patch was obtained, so a play asked for too early lasts until Load.
 */
#include "Veltra/Sound/SoundPatchResource.h"

#include <algorithm>

#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

bool CVSoundPatchResource::Load(const qkPackage& package) {
    m_pxSample = qkFindResource<qsSampleRecord>(qkResourceKind::Sample, GetId(), &package, qkAnyUserTag, true);
    if (!m_pxSample)
        m_pxPatch = qkFindResource<qsSoundPatch>(qkResourceKind::SoundPatch, GetId(), &package, qkAnyUserTag, true);
    // A play that was asked for before the data came begins here with its full count of repeats.
    // Its level and fade stay as they are.
    if (m_bPlaying) {
        m_iRepeatsLeft = m_iRepeats;
        Wait();
    }
    return m_pxSample || m_pxPatch;
}

void CVSoundPatchResource::Unload() {
    m_pxSample = nullptr;
    m_pxPatch = nullptr;
}

void CVSoundPatchResource::Play(float fadeInSeconds) {
    m_iRepeatsLeft = m_iRepeats;
    m_fLevel = fadeInSeconds > 0 ? 0 : 1;
    m_fFadeRate = fadeInSeconds > 0 ? 1 / fadeInSeconds : 0;
    Wait();
}

void CVSoundPatchResource::Stop(float fadeOutSeconds) {
    if (fadeOutSeconds > 0 && m_bPlaying && m_fLevel > 0) {
        // The rate starts from the present level: at 0.5, a fade of 2 seconds gives -0.25 a
        // second. Update calls Stop without a time once the level is 0, and that ends the play.
        m_fFadeRate = -m_fLevel / fadeOutSeconds;
        return;
    }
    Silence();
    m_bPlaying = false;
}

void CVSoundPatchResource::Wait() {
    m_bPlaying = true;
    m_bStarted = false;
    m_fDelay = m_fMinimumDelay;
    // With limits of 2 and 5, a random part of 0.5 gives 3.5 seconds.
    if (m_fMaximumDelay > m_fMinimumDelay) m_fDelay += (m_fMaximumDelay - m_fMinimumDelay) * qkRandomPart();
    if (m_fDelay <= 0) Start();
}

void CVSoundPatchResource::Start() {
    Silence();
    int volume = int(float(m_iVolume) * m_fLevel);
    // The callback holds a reference of its own, so the place outlives a later SetTransform or
    // SetPosition.
    auto place = [transform = m_pxTransform] { return transform->m_xPosition; };
    if (m_pxSample) {
        m_iVoice = !m_pxTransform ? qsPlaySample(*m_pxSample, volume, 0, 0, m_iPlayFlags)
                   : m_bFollows   ? qsPlaySample3DTracked(*m_pxSample, nullptr, volume, m_iPlayFlags, m_xRange, place)
                                  : qsPlaySample3D(*m_pxSample, place(), volume, m_iPlayFlags, m_xRange);
        // Without a voice this stays false while the delay is used up, so the next Update tries
        // again.
        m_bStarted = m_iVoice >= 0;
    } else if (m_pxPatch) {
        m_iSound = !m_pxTransform ? qsStartSoundPatch(*m_pxPatch, volume, 0, m_iPlayFlags)
                   : m_bFollows   ? qsPlaySound(*m_pxPatch, nullptr, volume, m_iPlayFlags, m_xRange, place)
                                  : qsPlaySoundAt(*m_pxPatch, place(), volume, m_iPlayFlags, m_xRange);
        m_bStarted = m_iSound != 0;
    }
}

void CVSoundPatchResource::Update() {
    if (!m_bPlaying) return;
    if (!m_bStarted) {
        m_fDelay -= g_fFrameTime;
        if (m_fDelay <= 0) Start();
        return;
    }
    // Reached only after the delay, so a fade stands still while the sound waits.
    if (m_fFadeRate != 0) {
        m_fLevel = std::clamp(m_fLevel + m_fFadeRate * g_fFrameTime, 0.0f, 1.0f);
        ApplyVolume();
        if (m_fLevel == 0) return Stop();
        if (m_fLevel == 1) m_fFadeRate = 0;
    }
    if (IsSounding()) return;
    if (m_iRepeatsLeft == 0) return Stop();
    // Two repeats make three plays. A negative count is not lowered, so it never runs out.
    if (m_iRepeatsLeft > 0) --m_iRepeatsLeft;
    Wait();
}

void CVSoundPatchResource::SetVolume(int volume) {
    m_iVolume = volume;
    ApplyVolume();
}

void CVSoundPatchResource::SetDistances(const qsRange& range) {
    m_xRange = range;
    if (m_iSound) qsSetSoundRange(m_iSound, range);
    qsSetVoiceRange(m_iVoice, range);
}

void CVSoundPatchResource::SetTransform(const Ref<CVTransform>& transform) {
    m_pxTransform = transform;
    m_bFollows = true;
}

void CVSoundPatchResource::SetPosition(const qmVector& position) {
    // A new transform, because writing into the old one would move whatever else shares it.
    m_pxTransform = MakeRef<CVTransform>();
    m_pxTransform->m_xPosition = position;
    m_bFollows = false;
}

void CVSoundPatchResource::ApplyVolume() {
    int volume = int(float(m_iVolume) * m_fLevel);
    if (m_iSound) qsSetSoundVolume(m_iSound, volume);
    qsSetVoiceVolume(m_iVoice, volume);
}

bool CVSoundPatchResource::IsSounding() const {
    return qsGetVoiceState(m_iVoice) != qsVoiceState::Free ||
           (m_iSound && qsGetSoundStatus(m_iSound) != qsSoundStatus::None);
}

void CVSoundPatchResource::Silence() {
    if (m_iSound) qsStopSounds(m_iSound);
    qsStopVoice(m_iVoice);
    m_iVoice = -1;
    m_iSound = 0;
}
