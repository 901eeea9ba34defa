#include "Game/Hub/Signs.h"

#include <cmath>

#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/Camera.h"

const CMarkerIconSettings* CDestinationHighlight::GetIcon() const {
    const auto* settings = GetEntityClass<CECDestinationHighlight>();
    return settings ? &settings->m_xIcon : nullptr;
}

// ---- The arrow

void CDirectionIndicator::Link() {
    CVWorldNodeProp::Link();
    SetTarget(nullptr, false);
}

void CDirectionIndicator::SetTarget(CVWorldNode* target, bool weak) {
    if (weak && m_xTarget && !m_bWeak) return;
    m_bWeak = target && weak;
    SetEnabled(target);
    if (target == m_xTarget.Get() && target) return;
    m_xTarget = target ? target->GetRef() : ECNodeRef();
    m_bReached = false;
    if (target) qkPrintf("The arrow points to \"%s\"\n", target->GetName().c_str());
    SetVisible(false);
}

// Seen from behind, an arrow that lies flat is only a dot: it leans as a page does that the player reads.
static qmQuat LeanToCamera() {
    if (!CVCamera::GetCurrent()) return {};
    qmVector right = qmQuatAxisX(CVCamera::GetCurrent()->GetView().m_xRotation);
    constexpr float Lean = 0.9f;
    return qmQuatFromAxisAngle({right.x, right.y, right.z, Lean});
}

void CDirectionIndicator::Update() {
    CVWorldNodeProp::Update();
    const CVWorldNode* girl = CHub::Find() ? CHub::Get().GetPlayedGirl() : nullptr;
    if (!girl || !m_xTarget) return SetVisible(false);
    qmVector place = girl->m_pxWorldTransform->m_xPosition, way = m_xTarget->m_pxWorldTransform->m_xPosition - place;
    constexpr float Near = 100, Elsewhere = 9000;  // behind a door: there is no way that an arrow could show
    float distance = qmVectorLength(way);
    m_bReached = m_bReached || (m_bWeak && distance < Near);
    SetVisible(distance >= Near && distance < Elsewhere && !m_bReached && !CLock::IsLocked(CLocked::Icons));
    qmQuat rotation = qmQuatFromVectors(way, qmVector{0, 1, 0});
    constexpr float AboveHead = 142;  // from her middle. Lower, it looks like a hat
    m_pxLocalTransform->m_xPosition = place + qmVector{0, AboveHead, 0};
    rotation = qmQuatMultiply(qmQuatRotationY(qmPi / 2), rotation);
    m_pxLocalTransform->m_xRotation = qmQuatMultiply(rotation, LeanToCamera());
}

// ---- The mark

void CExclamationMark::SetVisible(bool visible) {
    CVWorldNodeProp::SetVisible(visible);
    m_bWantsUpdate = visible;
}

void CExclamationMark::Update() {
    CVWorldNodeProp::Update();
    if (m_pxLocalTransform) m_pxLocalTransform->m_xRotation = qmQuatRotationY(std::fmod(g_fTotalTime * qmPi, 2 * qmPi));
}
