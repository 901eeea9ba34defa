#include "Game/Characters/People/Way.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Game/Characters/People/RouteManager.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Paths/NavMesh.h"

static qmVector GetLevelWay(const qmVector& from, const qmVector& to) {
    return {to.x - from.x, 0, to.z - from.z};
}

// ---- To one place

bool CWay::Begin(const qmVector& from, CVWorldNode& target, bool jogs) {
    constexpr float SamePlace = 50;
    const qmVector& goal = target.m_pxWorldTransform->m_xPosition;
    if (IsUnderWay() && jogs == m_bJogs && qmDistance(goal, m_xGoal) < SamePlace) return false;
    m_xTarget = target.GetRef();
    m_bJogs = jogs;
    m_xGoal = goal;
    m_xLastDirection = qmQuatNegAxisZ(target.m_pxWorldTransform->m_xRotation);
    const auto* routes = CRouteManager::Find();
    m_axRoute = routes ? routes->FindRoute(from, goal) : std::vector<qmVector>();
    if (m_axRoute.empty()) m_axRoute = {goal};
    m_iNext = 0;
    m_fNearest = std::numeric_limits<float>::max();
    return true;
}

qmVector CWay::GetFirstStep(const qmVector& from) const {
    return GetLevelWay(from, m_axRoute.front());
}

std::optional<qmVector> CWay::Follow(const qmVector& from) {
    constexpr float Reached = 50;
    for (; m_iNext < m_axRoute.size(); ++m_iNext) {
        qmVector way = GetLevelWay(from, m_axRoute[m_iNext]);
        if (qmVectorLength(way) >= Reached) return way;
        m_fNearest = std::numeric_limits<float>::max();
    }
    return {};
}

bool CWay::IsStuck(float distance) {
    constexpr float Patience = 1.5f;  // seconds
    if (distance < m_fNearest - 1) {
        m_fNearest = distance;
        m_fStuckTime = 0;
    }
    return (m_fStuckTime += g_fFrameTime) > Patience;
}

// ---- Shown to somebody

constexpr float Step = 30;

static std::vector<qmVector> DivideIntoSteps(const std::vector<qmVector>& corners) {
    std::vector<qmVector> points{corners.front()};
    for (const qmVector& corner : corners) {
        const qmVector last = points.back();
        const int steps = int(std::ceil(qmDistance(last, corner) / Step));
        for (int i = 1; i <= steps; ++i) points.push_back(qmVectorLerp(last, corner, float(i) / float(steps)));
    }
    return points;
}

// A route crosses each cell somehow. Pulled tight, it bends only round what stands in the way.
std::vector<qmVector> CShownWay::Plan(const qmVector& from, const qmVector& to, const IsFree& isFree) {
    const auto* routes = CRouteManager::Find();
    std::vector<qmVector> corners = routes ? routes->FindRoute(from, to) : std::vector<qmVector>();
    if (corners.empty()) return {};
    corners.insert(corners.begin(), from);
    for (int ends = 0; ends < 2; ++ends) {  // from either end
        const std::vector<qmVector> points = DivideIntoSteps(corners);
        corners = {points.front()};
        for (size_t i = 1; i < points.size(); ++i) {
            if (i + 1 == points.size() || !isFree(corners.back(), points[i + 1])) corners.push_back(points[i]);
        }
        std::ranges::reverse(corners);
    }
    return DivideIntoSteps(corners);
}

void CShownWay::Advance(const qmVector& place, const IsFree& isFree) {
    constexpr size_t Ahead = 3;  // steps: what lies nearer turns too fast while she passes it
    const size_t last = m_axPoints.size() - 1;
    auto getDistance = [&](const qmVector& point) { return qmVectorLength(GetLevelWay(place, point)); };
    const auto known = m_axPoints.begin() + std::ptrdiff_t(m_iHere);
    const auto end = m_axPoints.begin() + std::ptrdiff_t(m_iNext) + 1;
    m_iHere = size_t(std::ranges::min_element(known, end, {}, getDistance) - m_axPoints.begin());
    while (m_iNext > m_iHere && !isFree(place, m_axPoints[m_iNext])) --m_iNext;
    while (m_iNext < last && isFree(place, m_axPoints[m_iNext + 1])) ++m_iNext;
    m_iNext = std::max(m_iNext, std::min(m_iHere + Ahead, last));
}

qmVector CShownWay::FindNext(const CVWorldNode& walker, const qmVector& goal) {
    constexpr float SamePlace = 100, Astray = 150, Gap = 24;  // meshes don't quite touch, and a corner may be cut
    CVMode_World& world = walker.GetWorld();
    const CVNavPlace from = CVWorldNodeNavMesh::FindCell(world, walker.m_pxWorldTransform->m_xPosition);
    const CVNavPlace to = CVWorldNodeNavMesh::FindCell(world, goal);
    if (!from || !to) return goal;
    const IsFree isFree = [&](const auto& a, const auto& b) { return CVWorldNodeNavMesh::GetGap(world, a, b) < Gap; };
    const bool isKnown = !m_axPoints.empty() && qmDistance(goal, m_xGoal) < SamePlace;
    if (isKnown) Advance(from.m_xPoint, isFree);
    if (!isKnown || qmDistance(from.m_xPoint, m_axPoints[m_iHere]) > Astray) {
        m_xGoal = goal;
        m_axPoints = Plan(from.m_xPoint, to.m_xPoint, isFree);
        m_iHere = m_iNext = 0;
        if (m_axPoints.empty()) return goal;
        Advance(from.m_xPoint, isFree);
    }
    return m_iNext + 1 == m_axPoints.size() ? goal : m_axPoints[m_iNext];
}

// ---- From place to place

void CStrollPlaces::SetGroup(const ECNodeRef& group) {
    auto isPlace = [](const auto& child) { return child->GetType() == CVNodeType::RefPoint; };
    m_xGroup = group && std::ranges::all_of(group->GetChildren(), isPlace) ? group : ECNodeRef();
    m_iLast = -1;
    m_iSeed = m_xGroup ? m_xGroup->GetId().GetHash() : 0;
}

CVWorldNode* CStrollPlaces::GetFirst() const {
    return m_xGroup && !m_xGroup->GetChildren().empty() ? m_xGroup->GetChildren().front().get() : nullptr;
}

CVWorldNode* CStrollPlaces::ChooseNext() {
    int count = m_xGroup ? int(m_xGroup->GetChildren().size()) : 0;
    if (count == 0 || (count == 1 && m_iLast >= 0)) return nullptr;
    if (m_iLast < 0) {
        m_iLast = qkRandom(m_iSeed) % count;
    } else {
        int other = qkRandom(m_iSeed) % (count - 1);
        m_iLast = other + (other >= m_iLast);
    }
    return m_xGroup->GetChildren()[size_t(m_iLast)].get();
}

CVWorldNode* CStrollPlaces::FindRefuge(const qmVector& from, const qmVector& other, float range) const {
    if (!m_xGroup) return nullptr;
    CVWorldNode* best = nullptr;
    float lowest = 2;
    const qmVector toOther = qmVectorNormalise(GetLevelWay(from, other));
    for (const auto& place : m_xGroup->GetChildren()) {
        const qmVector& there = place->m_pxWorldTransform->m_xPosition;
        if (qmDistance(there, other) < range) continue;
        float towards = qmDot(qmVectorNormalise(GetLevelWay(from, there)), toOther);
        if (towards < lowest) lowest = towards, best = place.get();
    }
    return best;
}
