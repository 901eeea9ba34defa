#include "Game/Characters/MovementSegments.h"

#include <algorithm>

qaMotionLayer* CMovementSegments::Play(Name segment) const {
    return m_pxActor->PlayLayerAnimation(m_pxParent, segment, {.m_iLoops = -1});
}

static bool Holds(const CMovementSegment& gait, float speed) {
    return gait.m_fAbove < speed && speed <= gait.m_fUpTo;
}

void CMovementSegments::Begin(CVNodeActorResource& actor, qaMotionLayer& parent,
                              const std::vector<CMovementSegment>& gaits, float speed) {
    m_pxActor = &actor;
    m_pxParent = &parent;
    for (const CMovementSegment& gait : gaits) {
        qaMotionLayer* layer = Play(gait.m_xSegment);
        m_axGaits.push_back({gait, layer});
        if (layer) qaSetMotionLayerWeight(*layer, Holds(gait, speed), 0);
    }
}

void CMovementSegments::SetSpeed(float speed) {
    auto next = std::ranges::find_if(m_axGaits, [&](const Playing& gait) { return Holds(gait, speed); });
    if (next == m_axGaits.end() || !next->m_pxLayer) return;
    if (next->m_pxLayer->m_fTargetWeight == 1) return;
    for (const Playing& gait : m_axGaits) {
        if (!gait.m_pxLayer || gait.m_pxLayer->m_fTargetWeight == 0) continue;
        if (next->m_bSteps) next->m_pxLayer->m_fPosition = gait.m_bSteps ? gait.m_pxLayer->m_fPosition : 0;
        qaSetMotionLayerWeight(*gait.m_pxLayer, 0, FadeTime);
    }
    qaSetMotionLayerWeight(*next->m_pxLayer, 1, FadeTime);
}

bool CMovementSegments::Change(size_t gait, Name segment, float seconds) {
    qaMotionLayer* next = gait < m_axGaits.size() ? Play(segment) : nullptr;
    if (!next) return false;
    qaMotionLayer* before = std::exchange(m_axGaits[gait].m_pxLayer, next);
    if (!before) return true;
    if (m_axGaits[gait].m_bSteps) next->m_fPosition = before->m_fPosition;
    qaSetMotionLayerWeight(*next, before->m_fTargetWeight, seconds, 0);
    before->m_fnCallback = nullptr;
    before->m_iFlags |= qaLayerRemoveWhenSilent;
    qaSetMotionLayerWeight(*before, 0, seconds);
    return true;
}
