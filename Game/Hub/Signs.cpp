#include "Game/Hub/Signs.h"

#include <algorithm>
#include <cmath>

#include "Game/Characters/People/RouteManager.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Game/Hub/Places/SectorTeleport.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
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
    const bool isStrong = m_xTarget && !m_bWeak;
    if (weak && !target) {
        if (isStrong) return;
        if (m_xLater) return SetTarget(m_xLater.Get(), false);
    }
    if (!weak || isStrong) m_xLater = weak ? m_xTarget : ECNodeRef();
    m_bWeak = target && weak;
    SetEnabled(target);
    if (target == m_xTarget.Get() && target) return;
    m_fLooksAgain = 0;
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

// No arrow can point through a door to what lies behind it: it shows the door. Indoors that is the way out, unless she
// was to come here through another one.
static const CVWorldNode* FindDoorTo(const CVWorldNode& target, const CVWorldNode& girl) {
    CHub& hub = CHub::Get();
    int here = hub.GetLocation(girl), there = hub.GetLocation(target);
    bool isOutside = hub.AllowsSkates(girl);
    if (here == CNoLocation || CGetLocationBehind(target) == here) return nullptr;
    const CVWorldNode* found = nullptr;
    girl.GetWorld().GetNodesOfClass(CECSectorTeleport::Info).ForEach([&](CVWorldNode& door) {
        bool leadsThere = hub.GetLocation(door) == here && (!isOutside || CGetLocationBehind(door) == there);
        if (!found && leadsThere) found = &door;
    });
    return found;
}

// Whether houses leave a way between the two. It is looked for above people and benches, and past a post on both sides.
static bool CanWalkStraight(const CVWorldNode& girl, const qmVector& to) {
    constexpr float Height = 150, Aside = 35;
    const qmVector& from = girl.m_pxWorldTransform->m_xPosition;
    const qmVector way{to.x - from.x, 0, to.z - from.z}, right = qmVectorNormalise({way.z, 0, -way.x}) * Aside;
    auto isFree = [&](const qmVector& aside) {
        return CRayCast(*CGetGameWorld(girl), from + aside + qmVector{0, Height, 0}, way).empty();
    };
    return isFree(right) || isFree(-right);
}

// The goal, or the last corner on the way there that she sees.
static qmVector FindNextCorner(const CVWorldNode& girl, const qmVector& goal) {
    const auto* routes = CRouteManager::Find();
    if (!routes || CanWalkStraight(girl, goal)) return goal;
    std::vector<qmVector> route = routes->FindRoute(girl.m_pxWorldTransform->m_xPosition, goal);
    auto corner = std::ranges::find_if(route.rbegin(), route.rend(),
                                       [&](const qmVector& point) { return CanWalkStraight(girl, point); });
    return corner == route.rend() ? goal : *corner;
}

void CDirectionIndicator::Update() {
    CVWorldNodeProp::Update();
    const CVWorldNode* girl = CHub::Find() ? CHub::Get().GetPlayedGirl() : nullptr;
    if (!girl || !m_xTarget) return SetVisible(false);
    qmVector place = girl->m_pxWorldTransform->m_xPosition, way = m_xTarget->m_pxWorldTransform->m_xPosition - place;
    constexpr float Near = 100, Elsewhere = 9000;
    const CVWorldNode* door = qmVectorLength(way) >= Elsewhere ? FindDoorTo(*m_xTarget.Get(), *girl) : nullptr;
    if (door) way = door->m_pxWorldTransform->m_xPosition - place;
    float distance = qmVectorLength(way);
    m_bReached = m_bReached || (m_bWeak && !door && distance < Near);
    if (m_bReached && m_xLater) return SetTarget(nullptr, true);
    constexpr float AboveHead = 142;  // from her middle. Lower, it looks like a hat
    m_pxLocalTransform->m_xPosition = place + qmVector{0, AboveHead, 0};
    constexpr float Large = 150;  // before a camera that a wall keeps near her
    const CVCamera* camera = CVCamera::GetCurrent();
    const bool isLarge = camera && qmDistance(camera->GetView().m_xPosition, m_pxLocalTransform->m_xPosition) < Large;
    const bool isShown = distance >= Near && distance < Elsewhere && !m_bReached && !isLarge;
    SetVisible(isShown && !CLock::IsLocked(CLocked::Icons));
    constexpr float Pause = 0.25f;
    if (g_fTotalTime >= m_fLooksAgain) {
        m_xCorner = FindNextCorner(*girl, place + way);
        m_fLooksAgain = g_fTotalTime + Pause;
    }
    qmQuat rotation = qmQuatFromVectors(m_xCorner - place, qmVector{0, 1, 0});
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
