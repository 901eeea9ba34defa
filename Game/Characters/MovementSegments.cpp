/*
 * Keeps a looping layer for each speed range under one parent layer and shifts weight between them
 * as the speed changes. Begin must come first, since adding a segment starts its layer at once on
 * the actor and parent given there. After that the speed passed to each update picks one or two
 * layers, which share the weight and a common step while the rest fade out.
 */
#include "Game/Characters/MovementSegments.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Actor/Motion/Animation.h"

void CMovementSegments::Begin(CVNodeActorResource& actor, qaMotionLayer& parent, float speed) {
    m_pxActor = &actor;
    m_pxParent = &parent;
    m_fSpeed = speed;
}

qaMotionLayer* CMovementSegments::PlayMovementSegment(Name segment) const {
    return m_pxActor->PlayLayerAnimation(m_pxParent, segment, {.m_iLoops = -1});
}

// Open below and closed above, so two ranges that merely meet at a speed don't both hold it.
static bool Holds(const CMovementSegment& segment, float speed) {
    return segment.m_fAbove < speed && speed <= segment.m_fUpTo;
}

size_t CMovementSegments::AddMovementSegment(const CMovementSegment& segment) {
    qaMotionLayer* layer = PlayMovementSegment(segment.m_xSegment);
    if (layer) qaSetMotionLayerWeight(*layer, Holds(segment, m_fSpeed), 0);
    // Stored even without a layer, so that the numbers follow the order of adding.
    m_axSegments.push_back({segment, layer});
    return m_axSegments.size() - 1;
}

void CMovementSegments::SetSegmentWeight(Playing& segment, float weight) {
    const float before = segment.m_pxLayer->m_fTargetWeight;
    // An unchanged target ends here, so a fade under way isn't begun anew in each frame.
    if (weight == before) return;
    auto isSeen = [&](const Playing& other) {
        return &other != &segment && other.m_pxLayer && other.m_pxLayer->m_fTargetWeight > 0;
    };
    const auto last = std::ranges::find_if(m_axSegments, isSeen);
    if (before == 0 && segment.m_bSteps && last != m_axSegments.end())
        segment.m_pxLayer->m_fPosition = last->m_bSteps ? last->m_pxLayer->m_fPosition : 0;
    qaSetMotionLayerWeight(*segment.m_pxLayer, weight, FadeTime);
}

static float GetStep(const qaMotionLayer& layer) {
    // The part of the segment that passes in a sixtieth of a second: 2 seconds give 1/120.
    const float seconds = layer.m_pxSegment ? qaFractionToSeconds(*layer.m_pxSegment, 1) : 0;
    return seconds == 0 ? 0 : 1 / (seconds * 60);
}

void CMovementSegments::UpdateMovementSegments(float speed) {
    m_fSpeed = speed;
    Playing *slower = nullptr, *faster = nullptr;
    for (Playing& segment : m_axSegments) {
        if (!segment.m_pxLayer || !Holds(segment, speed)) continue;
        (slower ? faster : slower) = &segment;
    }
    if (!slower) return;
    // With ranges of 0 to 100 and 80 to 200, a speed of 90 gives the faster one (90 - 80) / (100 -
    // 80) = 0.5.
    if (faster && faster->m_fAbove < slower->m_fAbove) std::swap(slower, faster);

    // Both make steps of one length.
    const float share = faster ? (speed - faster->m_fAbove) / (slower->m_fUpTo - faster->m_fAbove) : 0;
    slower->m_pxLayer->m_fStep = GetStep(*slower->m_pxLayer);
    if (faster) {
        const float step = std::lerp(slower->m_pxLayer->m_fStep, GetStep(*faster->m_pxLayer), share);
        slower->m_pxLayer->m_fStep = faster->m_pxLayer->m_fStep = step;
        SetSegmentWeight(*faster, share);
    }
    SetSegmentWeight(*slower, 1 - share);
    // These go last: SetSegmentWeight above must still find the former segment with its weight to
    // take over its position.
    for (Playing& segment : m_axSegments) {
        if (&segment != slower && &segment != faster && segment.m_pxLayer) SetSegmentWeight(segment, 0);
    }
}

bool CMovementSegments::Change(size_t number, Name segment, float seconds) {
    qaMotionLayer* next = number < m_axSegments.size() ? PlayMovementSegment(segment) : nullptr;
    if (!next) return false;
    qaMotionLayer* before = std::exchange(m_axSegments[number].m_pxLayer, next);
    if (!before) return true;
    if (m_axSegments[number].m_bSteps) next->m_fPosition = before->m_fPosition;
    qaSetMotionLayerWeight(*next, before->m_fTargetWeight, seconds, 0);
    before->m_fnCallback = nullptr;
    before->m_iFlags |= qaLayerRemoveWhenSilent;
    qaSetMotionLayerWeight(*before, 0, seconds);
    return true;
}
