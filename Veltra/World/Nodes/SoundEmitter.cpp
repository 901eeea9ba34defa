/*
 * Lets world nodes be heard in two ways. The first node creates a sound patch in Link and starts
 * or stops it through SetPlaying as the listener crosses the far distance. The second fills a
 * stream emitter and hands it to the sound manager, so it needs no Update of its own. Both give up
 * their sound in Unresolve.
 */
#include "Veltra/World/Nodes/SoundEmitter.h"

#include "Quessa/Sound/Listener.h"
#include "Veltra/Sound/SoundContext.h"
#include "Veltra/World/WorldMode.h"

// ---- Sounds of a package

void CVWorldNodeSoundEmitter::Link() {
    const CVSoundEmitterRecord& own = GetRecord<Record>();
    CVSoundContext* context = GetWorld().m_pxSoundContext.Get();
    if (own.m_sSound.empty() || !context || !m_pxWorldTransform) return;
    m_pxSound = context->CreatePatch(CVAnyPackage, own.m_sSound, nullptr, own.m_iVolume);
    m_pxSound->SetDistances({own.m_fNear, own.m_fFar});
    m_pxSound->m_fMinimumDelay = own.m_fMinimumDelay;
    m_pxSound->m_fMaximumDelay = own.m_fMaximumDelay;
    m_pxSound->m_iRepeats = own.m_iRepeatCount;
    m_pxSound->m_iPlayFlags = own.m_bDry != 0 ? uint32_t(qsDry) : 0;
    // An odd mode hands over the transform itself; an even one passes just the position held at
    // linking.
    if (own.m_iMode & 1) {
        m_pxSound->SetTransform(m_pxWorldTransform);
    } else {
        m_pxSound->SetPosition(m_pxWorldTransform->m_xPosition);
    }
    // Comes last, since the patch should have its distances, delays and flags before it plays.
    if (Has(CVNodeEnabled) && InRange()) SetPlaying(true);
}

void CVWorldNodeSoundEmitter::Unresolve() {
    if (m_pxSound) {
        if (GetWorld().m_pxSoundContext) GetWorld().m_pxSoundContext->StopPatch(*m_pxSound);
        m_pxSound = nullptr;
    }
}

bool CVWorldNodeSoundEmitter::InRange() const {
    return m_pxWorldTransform &&
           qmDistance(m_pxWorldTransform->m_xPosition, qsGetListener().m_xPosition) < GetRecord<Record>().m_fFar;
}

void CVWorldNodeSoundEmitter::Update() {
    // The first 20 updates just count down, so a sound begun in Link isn't stopped by an early
    // range test.
    if (m_iFramesToWait > 0) {
        --m_iFramesToWait;
    } else {
        SetPlaying(InRange());
    }
}

void CVWorldNodeSoundEmitter::SetEnabled(bool enabled) {
    // Must come before the base call, as it compares with the old flag. Enabling plays without a
    // range test; a later Update corrects that.
    if (enabled != Has(CVNodeEnabled)) SetPlaying(enabled);
    CVWorldNode::SetEnabled(enabled);
}

void CVWorldNodeSoundEmitter::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    static_cast<CVWorldNodeSoundEmitter&>(target).m_iFramesToWait = m_iFramesToWait;
}

void CVWorldNodeSoundEmitter::SetPlaying(bool playing) {
    // The wish is stored and compared in one step, so Play and Stop are called on a change and not
    // again each frame. Without a patch the stored wish stays as it was.
    if (!m_pxSound || playing == std::exchange(m_bPlaying, playing)) return;
    if (playing) {
        m_pxSound->Play();
    } else {
        m_pxSound->Stop();
    }
}

// ---- Streams of the disc

void CVWorldNodeAudioStreamEmitter::Link() {
    const CVAudioStreamEmitterRecord& own = GetRecord<Record>();
    if (own.m_sStream.empty() || own.m_sTrack.empty() || !m_pxWorldTransform) return;
    m_pxEmitter = new CVStreamEmitter;
    m_pxEmitter->m_xStream = Name(own.m_sStream);
    m_pxEmitter->m_xTrack = Name(own.m_sTrack);
    m_pxEmitter->m_xRange = {own.m_fNear, own.m_fFar};
    m_pxEmitter->m_fVolume = float(own.m_iVolume) / 255;
    // Modes 0 and 1 fade, 2 and 3 fade and pan, and 4 does neither.
    m_pxEmitter->m_bFades = own.m_iMode != 4;
    m_pxEmitter->m_bPans = own.m_iMode == 2 || own.m_iMode == 3;
    m_pxEmitter->m_pxPlace = m_pxWorldTransform;
    // SetEnabled reaches the emitter only once it exists, so the present state is copied here.
    m_pxEmitter->m_bEnabled = Has(CVNodeEnabled);
    CVSoundManager::Get().AddEmitter(m_pxEmitter);
}

void CVWorldNodeAudioStreamEmitter::Unresolve() {
    if (m_pxEmitter) {
        CVSoundManager::Get().RemoveEmitter(m_pxEmitter);
        m_pxEmitter = nullptr;
    }
}

void CVWorldNodeAudioStreamEmitter::SetEnabled(bool enabled) {
    CVWorldNode::SetEnabled(enabled);
    if (m_pxEmitter) m_pxEmitter->m_bEnabled = enabled;
}
