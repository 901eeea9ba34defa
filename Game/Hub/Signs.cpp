/*
 * Turns and places the signs in each frame. SetTarget stores a reference to the target and enables
 * the arrow, still hidden; Update then sets it beside the girl and shows it when the target is far
 * enough away. Without a target the arrow is disabled.
 */
#include "Game/Hub/Signs.h"

#include <cmath>
#include <utility>

#include "Game/Common/Hub.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"

const CWorldIconParams* CDestinationHighlight::GetIcon() const {
    const auto* settings = GetEntityClass<CECDestinationHighlight>();
    return settings ? &settings->m_xIcon : nullptr;
}

// ---- The arrow

void CDirectionIndicator::Link() {
    CVWorldNodeProp::Link();
    SetVisible(false);
    SetEnabled(false);
}

void CDirectionIndicator::SetTarget(CVWorldNode* target, bool weak) {
    // This also stops a weak call without a target, so that it can't clear what a task has set.
    if (weak && m_xTarget && !m_bWeak) return;
    m_bWeak = weak && target;
    // A target that has gone reads as null, just like none. Without the second test, clearing it
    // would seem no change and the arrow would stay enabled.
    if (target == m_xTarget.Get() && Has(CVNodeEnabled) == bool(target)) return;  // the last one may have gone
    m_xTarget = target ? target->GetRef() : ECNodeRef();
    SetVisible(false);
    // Matches the hidden arrow, so that the next Update sees a change and shows it if the target
    // is far.
    m_bFar = false;
    SetEnabled(target);
    qkPrintf("The arrow points to \"%s\"\n", target ? target->GetName().c_str() : "");
}

void CDirectionIndicator::Update() {
    CVWorldNodeProp::Update();
    constexpr float Near = 100;
    constexpr qmVector Up{0, 1, 0}, Ahead{0, 30, -50};
    const CVWorldNode *girl = CHub::FindPlayedGirl(), *target = m_xTarget.Get();
    if (!girl || !target) return;
    const qmVector& place = girl->m_pxWorldTransform->m_xPosition;
    const qmVector way = target->m_pxWorldTransform->m_xPosition - place;
    const bool isFar = qmVectorLength(way) >= Near;
    if (std::exchange(m_bFar, isFar) != isFar) SetVisible(isFar);
    const qmQuat look = qmQuatFromVectors(way, Up);
    // The offset turns with the look, so the arrow keeps its place between her and the target on
    // whichever side that is.
    m_pxLocalTransform->m_xPosition = place + qmQuatRotateVector(look, Ahead);
    m_pxLocalTransform->m_xRotation = qmQuatMultiply(qmQuatRotationY(qmPi / 2), look);
}

// ---- The mark

void CExclamationMark::SetVisible(bool visible) {
    CVWorldNodeProp::SetVisible(visible);
    m_bWantsUpdate = visible;
}

void CExclamationMark::Update() {
    CVWorldNodeProp::Update();
    // A full turn takes 2 units of time: at 2.5 the angle is 2.5 pi, less one turn, so pi / 2.
    if (m_pxLocalTransform) m_pxLocalTransform->m_xRotation = qmQuatRotationY(std::fmod(g_fTotalTime * qmPi, 2 * qmPi));
}
