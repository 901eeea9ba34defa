#include "Veltra/Effects/Effect.h"

#include "Quessa/Display/RenderState.h"
#include "Veltra/Core/FrameTime.h"

CVWorldNodeEffect::CVWorldNodeEffect() : CVWorldNodeAdvanced(CVNodeType::Effect) {
    m_bWantsUpdate = true;
}

CVWorldNodeEffect::~CVWorldNodeEffect() {
    Tell(CVEffectEvent::Destroyed);
}

// An effect that its template enables starts with the world.
void CVWorldNodeEffect::Resolve() {
    CVWorldNodeAdvanced::Resolve();
    if (!Has(CVNodeEnabled)) return;
    m_iFlags &= ~CVNodeEnabled;
    Restart();
}

void CVWorldNodeEffect::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    static_cast<CVWorldNodeEffect&>(target).m_eState = State::Running;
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
    m_fTime = 0;
    if (!IsRunning()) return;
    m_eState = State::Stopping;
    Tell(CVEffectEvent::Stopped);
}

void CVWorldNodeEffect::Restart() {
    bool wasOff = !Has(CVNodeEnabled) || m_eState == State::Parked;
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
    const CVEffectRecord& own = GetRecord<Record>();
    m_fTime += g_fFrameTime;
    if (!IsRunning()) {
        if (own.m_bRestarts && m_fTime > own.m_fRestartDelay) Restart();
        if (m_eState == State::Parked) return;
    } else if (!own.m_bEndless && m_fTime > own.m_fDuration) {
        Stop();
    }
    if (m_eState == State::Stopping && !m_bDrains) Finish();
    if (m_eState == State::Finished) End();
}

void CVWorldNodeEffect::End() {
    Tell(CVEffectEvent::Finished);
    if (m_eState != State::Finished) return;  // whoever heard of the end has started the effect again
    if (GetRecord<Record>().m_bDestroysItself) return Destroy();
    if (GetRecord<Record>().m_bRestarts) {
        m_eState = State::Parked;
    } else {
        SetEnabled(false);
    }
    SetVisible(false);
}

void CVWorldNodeEffect::DrawUnblended(const CVPortalView* view) {
    qdStateChange solid(QRENDERSTATE_ALPHABLEND, 0, 0, true);
    RenderPass(2, view);
}
