#include "Veltra/World/Nodes/SoundEmitter.h"

#include "Quessa/Sound/Listener.h"
#include "Veltra/Sound/SoundContext.h"
#include "Veltra/World/WorldMode.h"

// ---- Sounds of a package

void CVWorldNodeSoundEmitter::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    auto& own = static_cast<CVSoundEmitterRecord&>(record);
    m_iVolume = own.m_iVolume;
    m_xRange = {own.m_fNear, own.m_fFar};
    m_fMinimumDelay = own.m_fMinimumDelay;
    m_fMaximumDelay = own.m_fMaximumDelay;
    m_iRepeatCount = own.m_iRepeatCount;
    m_iMode = own.m_iMode;
    m_xSound = own.m_sSound;
    if (own.m_bDry != 0) m_iPlayFlags |= qsDry;
}

void CVWorldNodeSoundEmitter::Link() {
    CVSoundContext* context = GetWorld().m_pxSoundContext.Get();
    if (!m_xSound || !context || !m_pxWorldTransform) return;
    m_pxSound = context->CreatePatch(CVAnyPackage, m_xSound, this, m_iVolume);
    m_pxSound->SetRange(m_xRange);
    m_pxSound->m_fMinimumDelay = m_fMinimumDelay;
    m_pxSound->m_fMaximumDelay = m_fMaximumDelay;
    m_pxSound->m_iRepeats = m_iRepeatCount;
    m_pxSound->m_iPlayFlags = m_iPlayFlags;
    if (m_iMode & 1) {
        m_pxSound->SetTransform(m_pxWorldTransform);
    } else {
        m_pxSound->SetPosition(m_pxWorldTransform->m_xPosition);
    }
}

void CVWorldNodeSoundEmitter::Leave() {
    if (m_pxSound) {
        if (GetWorld().m_pxSoundContext) GetWorld().m_pxSoundContext->StopPatch(*m_pxSound);
        m_pxSound = nullptr;
    }
}

void CVWorldNodeSoundEmitter::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeSoundEmitter&>(target);
    copy.m_iVolume = m_iVolume;
    copy.m_xRange = m_xRange;
    copy.m_fMinimumDelay = m_fMinimumDelay;
    copy.m_fMaximumDelay = m_fMaximumDelay;
    copy.m_iRepeatCount = m_iRepeatCount;
    copy.m_iMode = m_iMode;
    copy.m_iPlayFlags = m_iPlayFlags;
    copy.m_xSound = m_xSound;
}

bool CVWorldNodeSoundEmitter::InRange() const {
    return m_pxWorldTransform &&
           qmDistance(m_pxWorldTransform->m_xPosition, qsGetListener().m_xPosition) < m_xRange.m_fFar;
}

void CVWorldNodeSoundEmitter::Update() {
    if (m_iFramesToWait > 0) {
        --m_iFramesToWait;
    } else {
        SetPlaying(InRange());
    }
}

void CVWorldNodeSoundEmitter::SetEnabled(bool enabled) {
    CVWorldNode::SetEnabled(enabled);
    if (!enabled) SetPlaying(false);
}

void CVWorldNodeSoundEmitter::SetPlaying(bool playing) {
    if (!m_pxSound || playing == m_pxSound->IsPlaying()) return;
    if (playing) {
        m_pxSound->Play();
    } else {
        m_pxSound->Stop();
    }
}

// ---- Streams of the disc

void CVWorldNodeAudioStreamEmitter::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    auto& own = static_cast<CVAudioStreamEmitterRecord&>(record);
    m_xSettings.m_xStream = Name(own.m_sStream);
    m_xSettings.m_xTrack = Name(own.m_sTrack);
    m_xSettings.m_xRange = {own.m_fNear, own.m_fFar};
    m_xSettings.m_fVolume = float(own.m_iVolume) / 255;
    m_xSettings.m_bFades = own.m_iMode != 4;
    m_xSettings.m_bPans = own.m_iMode == 2 || own.m_iMode == 3;
}

void CVWorldNodeAudioStreamEmitter::Link() {
    if (!m_xSettings.m_xStream || !m_xSettings.m_xTrack || !m_pxWorldTransform) return;
    m_pxEmitter = new CVStreamEmitter(m_xSettings);
    m_pxEmitter->m_pxPlace = m_pxWorldTransform;
    m_pxEmitter->m_bEnabled = Has(CVNodeEnabled);
    CVSoundManager::Get().AddEmitter(m_pxEmitter);
}

void CVWorldNodeAudioStreamEmitter::Leave() {
    if (m_pxEmitter) {
        CVSoundManager::Get().RemoveEmitter(m_pxEmitter);
        m_pxEmitter = nullptr;
    }
}

void CVWorldNodeAudioStreamEmitter::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    static_cast<CVWorldNodeAudioStreamEmitter&>(target).m_xSettings = m_xSettings;
}

void CVWorldNodeAudioStreamEmitter::SetEnabled(bool enabled) {
    CVWorldNode::SetEnabled(enabled);
    if (m_pxEmitter) m_pxEmitter->m_bEnabled = enabled;
}
