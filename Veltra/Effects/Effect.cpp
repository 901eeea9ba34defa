/*
 * Runs an effect through its states. Update counts the time, stops a running effect when its
 * duration is over, and lets End hide it, destroy it or park it until its restart delay has
 * passed. Start, Stop and Restart change the same state and time from outside, and Tell reports
 * the changes. Settings with several keys are blended along the way.
 */
#include "Veltra/Effects/Effect.h"

#include "Quessa/Display/RenderState.h"
#include "Veltra/Core/FrameTime.h"

CVWorldNodeEffect::CVWorldNodeEffect() : CVWorldNodeAdvanced(CVNodeType::Effect) {
    m_bWantsUpdate = true;
}

CVWorldNodeEffect::~CVWorldNodeEffect() {
    // The derived part is already gone here, so OnEvent runs as this class defines it, and a
    // listener must not use the effect as its derived class.
    Tell(CVEffectEvent::Destroyed);
}

// An effect that its template enables starts with the world.
void CVWorldNodeEffect::Resolve() {
    CVWorldNodeAdvanced::Resolve();
    if (!Has(CVNodeEnabled)) return;
    // Cleared so that Restart finds the effect off: it then enables it properly and tells of the
    // start.
    m_iFlags &= ~CVNodeEnabled;
    Restart();
}

void CVWorldNodeEffect::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    auto& effect = static_cast<CVWorldNodeEffect&>(target);
    effect.m_eState = State::Running;
    std::vector<Key> keys = m_axKeys;
    for (Key& key : keys) key.m_pxSettings = CECEntityClassRegistry::Copy(*key.m_pxSettings);
    if (!keys.empty()) effect.SetKeys(std::move(keys));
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
    // Also when it isn't running: a restart delay that is being counted begins anew.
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
    if (m_eState == State::Finished) return End();
    if (m_axKeys.size() > 1) UpdateKeys();
}

void CVWorldNodeEffect::SetKeys(std::vector<Key> keys) {
    m_axKeys = std::move(keys);
    m_iKey = 0;
    m_fKeyTime = 0;
    // A copy, because UpdateKeys writes the blend into the entity class and would otherwise
    // overwrite the first key.
    if (!m_axKeys.empty()) SetEntityClass(CECEntityClassRegistry::Copy(*m_axKeys.front().m_pxSettings));
}

void CVWorldNodeEffect::UpdateKeys() {
    m_fKeyTime += g_fFrameTime;
    if (m_fKeyTime > m_axKeys[m_iKey].m_fDuration) {
        m_fKeyTime = 0;
        m_iKey = (m_iKey + 1) % m_axKeys.size();
    }
    const Key &key = m_axKeys[m_iKey], &next = m_axKeys[(m_iKey + 1) % m_axKeys.size()];
    // Half a second into a key of 2 seconds gives 0.25, a quarter of the way to the next; the last
    // key passes into the first.
    const float passed = key.m_fDuration > 0 ? m_fKeyTime / key.m_fDuration : 0;
    GetEntityClass()->Lerp(*key.m_pxSettings, *next.m_pxSettings, passed);
}

void CVWorldNodeEffect::End() {
    Tell(CVEffectEvent::Finished);
    if (m_eState != State::Finished) return;  // whoever heard of the end has started the effect again
    if (GetRecord<Record>().m_bDestroysItself) return Destroy();
    if (GetRecord<Record>().m_bRestarts) {
        // Stays enabled, since Update still has to count the delay.
        m_eState = State::Parked;
    } else {
        SetEnabled(false);
    }
    SetVisible(false);
}

void CVWorldNodeEffect::DrawUnblended(const CVPortalView* view) {
    qdStateChange solid(QRENDERSTATE_ALPHABLEND, 0, 0, true);
    RenderPass(CVPassTranslucent, view);
}
