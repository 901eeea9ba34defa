/*
 * Turns a goal node into a row of points and hands out level vectors towards them, and picks the
 * nodes between which somebody strolls. Begin must come before GetFirstStep and Follow: it fills
 * the route and sets back the index that Follow moves on. The chooser remembers the index of the
 * child it chose last, so that ChooseNext can avoid it.
 */
#include "Game/Characters/People/Way.h"

#include <algorithm>

#include "Game/Characters/People/RouteManager.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Random.h"

static qmVector GetLevelWay(const qmVector& from, const qmVector& to) {
    return {to.x - from.x, 0, to.z - from.z};
}

// ---- To one place

bool CWay::Begin(const qmVector& from, CVWorldNode& target, bool jogs) {
    constexpr float SamePlace = 50;
    const qmVector& goal = target.m_pxWorldTransform->m_xPosition;
    // Compares positions, not nodes. A goal that has moved by less than 50 keeps the route and its
    // progress, so repeated calls don't start over.
    if (IsUnderWay() && jogs == m_bJogs && CIsWithinRange(goal, m_xGoal, SamePlace)) return false;
    m_xTarget = target.GetRef();
    m_bJogs = jogs;
    m_xGoal = goal;
    m_xLastDirection = qmQuatNegAxisZ(target.m_pxWorldTransform->m_xRotation);
    auto* routes = CRouteManager::Find();
    m_axRoute = routes ? routes->FindRoute(from, goal) : std::vector<qmVector>();
    // Without a route it walks straight to the goal. GetFirstStep needs at least this one point.
    if (m_axRoute.empty()) m_axRoute = {goal};
    m_iNext = 0;
    return true;
}

qmVector CWay::GetFirstStep(const qmVector& from) const {
    return GetLevelWay(from, m_axRoute.front());
}

std::optional<qmVector> CWay::Follow(const qmVector& from) {
    constexpr float Reached = 50;
    // Passes over several points in one call if they all lie within 50.
    for (; m_iNext < m_axRoute.size(); ++m_iNext) {
        qmVector way = GetLevelWay(from, m_axRoute[m_iNext]);
        if (qmVectorLength(way) >= Reached) return way;
    }
    return {};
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
    if (count == 0) return nullptr;
    // A lone place is given every other time: null in between sets m_iLast back.
    if (count == 1 && m_iLast >= 0) {
        m_iLast = -1;
        return nullptr;
    }
    if (m_iLast < 0) {
        m_iLast = qkRandom(m_iSeed) % count;
    } else {
        int other = qkRandom(m_iSeed) % (count - 1);
        // Skips the last place: of 4 with m_iLast 1, the draws 0, 1, 2 become 0, 2, 3.
        m_iLast = other + (other >= m_iLast);
    }
    return m_xGroup->GetChildren()[size_t(m_iLast)].get();
}

CVWorldNode* CStrollPlaces::ChooseFirst() {
    m_iLast = 0;
    return GetFirst();
}

CVWorldNode* CStrollPlaces::ChooseRefuge(const qmVector& from, const qmVector& other, float range) {
    CVWorldNode* best = ChooseFirst();
    float lowest = 1;
    const qmVector toOther = qmVectorNormalise(GetLevelWay(from, other));
    for (size_t i = 0; best && i < m_xGroup->GetChildren().size(); ++i) {
        CVWorldNode& place = *m_xGroup->GetChildren()[i];
        const qmVector& there = place.m_pxWorldTransform->m_xPosition;
        const float towards = qmDot(qmVectorNormalise(GetLevelWay(from, there)), toOther);
        // The cosine is 1 straight towards the other and -1 straight away. If no place qualifies,
        // the first one stays chosen.
        if (towards >= lowest || CIsWithinRange(there, other, range)) continue;
        lowest = towards;
        best = &place;
        m_iLast = int(i);
    }
    return best;
}
