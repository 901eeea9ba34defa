#include "Veltra/Effects/Effect.h"

#include "Veltra/Core/FrameTime.h"

CVWorldNodeEffect::CVWorldNodeEffect() : CVWorldNodeAdvanced(CVNodeType::Effect) {
    m_bWantsUpdate = true;
}

CVWorldNodeEffect::~CVWorldNodeEffect() {
    Tell(CVEffectEvent::Destroyed);
}

void CVWorldNodeEffect::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    auto& own = static_cast<CVEffectRecord&>(record);
    m_bEndless = own.m_bEndless;
    m_bRestarts = own.m_bRestarts;
    m_bDestroysItself = own.m_bDestroysItself;
    m_fDuration = own.m_fDuration;
    m_fRestartDelay = own.m_fRestartDelay;
}

// What its template switches on starts with the world.
void CVWorldNodeEffect::Join() {
    CVWorldNodeAdvanced::Join();
    if (!Has(CVNodeEnabled)) return;
    m_iFlags &= ~CVNodeEnabled;
    Restart();
}

void CVWorldNodeEffect::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeEffect&>(target);
    copy.m_eState = State::Running;
    copy.m_bEndless = m_bEndless;
    copy.m_bRestarts = m_bRestarts;
    copy.m_bDestroysItself = m_bDestroysItself;
    copy.m_fDuration = m_fDuration;
    copy.m_fRestartDelay = m_fRestartDelay;
}

void CVWorldNodeEffect::Start() {
    if (!Has(CVNodeEnabled)) SetEnabled(true);
    if (!Has(CVNodeVisible)) SetVisible(true);
    if (IsFinished()) {
        Reset();
        Tell(CVEffectEvent::Started);
    } else {
        m_eState = State::Running;
        m_fTime = 0;
    }
}

void CVWorldNodeEffect::Stop() {
    if (IsRunning()) {
        Tell(CVEffectEvent::Stopped);
        m_eState = State::Stopping;
    }
    m_fTime = 0;
}

void CVWorldNodeEffect::Restart() {
    bool wasOff = !Has(CVNodeEnabled) || m_eState == State::Waiting;
    if (!Has(CVNodeEnabled)) SetEnabled(true);
    if (!Has(CVNodeVisible)) SetVisible(true);
    Reset();
    if (wasOff) Tell(CVEffectEvent::Started);
}

void CVWorldNodeEffect::Reset() {
    m_eState = State::Running;
    m_fTime = 0;
}

void CVWorldNodeEffect::Update() {
    CVWorldNodeAdvanced::Update();
    m_fTime += g_fFrameTime;
    if (!IsRunning()) {
        if (m_bRestarts && m_fTime > m_fRestartDelay) Restart();
        if (m_eState == State::Waiting) return;
    } else if (!m_bEndless && m_fTime > m_fDuration) {
        Stop();
    }
    if (m_eState == State::Stopping && !m_bDrains) Finish();
    if (m_eState == State::Finished) End();
}

void CVWorldNodeEffect::End() {
    Tell(CVEffectEvent::Finished);
    if (m_bDestroysItself) return Destroy();
    if (m_bRestarts) {
        m_eState = State::Waiting;
    } else {
        SetEnabled(false);
    }
    SetVisible(false);
}
