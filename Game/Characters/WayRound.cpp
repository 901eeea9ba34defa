#include "Game/Characters/WayRound.h"

#include <algorithm>
#include <cmath>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/AnimalNPC.h"
#include "Game/Common/Prompt.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Veltra/Core/FrameTime.h"

constexpr float Ahead = 60;  // must be free before she goes on as she wishes
constexpr float Stride = 12;
constexpr int MostStrides = 12;  // by which she looks ahead

static qmVector GetRight(const qmVector& way) {
    return {-way.z, 0, way.x};
}

// The direction in which the wall faces that her body would touch on its way, or nothing. Aside: as if she stood so far
// to the right. Animals are no walls, since she pushes them aside, nor is who lets her pass or what she can step onto.
std::optional<qmVector> CWayRound::FindWall(const qmVector& way, float reach, float aside) const {
    constexpr float Step = 15, Height = 100, Radius = 23;
    constexpr float Along = 0.02f, Touching = 3;  // she may go along what she touches
    auto* world = CGetGameWorld(m_xGirl);
    if (!world) return {};
    const qmVector place = m_xPlace + GetRight(way) * aside;
    const qcShape body{qcGeometryType::AlignedCylinder, qcColumn{{0, Step, 0}, Radius, Height, {}}};
    auto stops = [&](const CHit& hit) {
        const bool standsInIt = aside != 0 && hit.m_fDepth > Touching;
        const bool isAhead = standsInIt || qmDot(hit.m_xNormal, way) < -Along;
        const bool isWall = isAhead && hit.m_xNormal.y < CSteepestFloor;
        auto* object = dynamic_cast<CSimulationObject*>(hit.m_pxNode);
        const bool letsPass = object && !object->HandleContact(&m_xGirl);
        return isWall && !letsPass && !dynamic_cast<const CAnimalNPC*>(object);
    };
    std::vector<CHit> hits = CShapeCast(*world, body, place, way * reach, {.m_pxIgnored = &m_xGirl, .m_iMost = 8});
    auto hit = std::ranges::find_if(hits, stops);
    if (hit == hits.end()) return {};
    return qmVectorNormalise({hit->m_xNormal.x, 0, hit->m_xNormal.z});
}

// Whoever steers at a wall beside a door means the door. The answer is where the wall faces that she looks at, not the
// doorpost that she touches.
std::optional<qmVector> CWayRound::FindDoorWall(const qmVector& wish) const {
    constexpr float Knee = 40, Reach = 100, Straight = 0.7f, Beside = 110, Deep = 40;  // doors lie a little back
    const std::optional<qmVector> door = CPrompt::FindPlace();
    auto* world = CGetGameWorld(m_xGirl);
    if (!door || !world) return {};
    const auto hits = CRayCast(*world, m_xPlace + qmVector{0, Knee, 0}, wish * Reach, {.m_pxIgnored = &m_xGirl});
    if (hits.empty() || qmDot(wish, hits[0].m_xNormal) > -Straight) return {};
    const qmVector wall = qmVectorNormalise({hits[0].m_xNormal.x, 0, hits[0].m_xNormal.z}), way = *door - m_xPlace;
    const bool isBeside = qmDot(way, wall) < Deep && std::abs(qmDot(way, GetRight(wall))) < Beside;
    // Round a snowman, who has something to say, she can go.
    const bool isBroad = FindWall(wish, Reach, Beside) && FindWall(wish, Reach, -Beside);
    return isBeside && isBroad ? std::optional(wall) : std::nullopt;
}

std::optional<qmVector> CWayRound::GoToDoor(const qmVector& wish, const qmVector& wall, float reach) const {
    constexpr float Before = 15, Back = -0.1f, Pace = 0.5f;
    const qmVector along = GetRight(wall);
    const float aside = qmDot(*CPrompt::FindPlace() - m_xPlace, along);
    const qmVector way = along * std::copysign(1.0f, aside);
    const bool isThere = std::abs(aside) < Before || qmDot(way, wish) < Back || FindWall(way, reach);
    return isThere ? std::nullopt : std::optional(way * Pace);
}

// On that side along what she would meet, and along what stands beside it.
std::optional<qmVector> CWayRound::FindAlong(const qmVector& wish, int side) const {
    qmVector way = wish;
    std::optional<qmVector> wall = FindWall(wish, Ahead);
    for (int walls = 0; wall && walls < 4; ++walls) {
        way = GetRight(*wall) * float(-side);
        wall = FindWall(way, Stride);
    }
    return wall ? std::nullopt : std::optional(way);
}

// Until that side has brought her on. More than the most: it never does, or only by a way back.
int CWayRound::CountStrides(const qmVector& wish, int side) {
    constexpr float Gain = 12, FarthestBack = -25;
    const qmVector start = m_xPlace;
    int strides = 0;
    for (float gain = 0; gain < Gain && strides <= MostStrides; ++strides) {
        const std::optional<qmVector> way = FindAlong(wish, side);
        if (way) m_xPlace += *way * Stride;
        gain = qmDot(m_xPlace - start, wish);
        if (!way || gain < FarthestBack) strides = MostStrides;
    }
    m_xPlace = start;
    return strides;
}

// The one that she has begun, or else the one that brings her on soonest; of two that are nearly alike the one for
// which she needn't turn round. 0: none does.
int CWayRound::ChooseSide(const qmVector& wish) {
    if (m_iSide != 0 && CountStrides(wish, m_iSide) <= MostStrides) return m_iSide;
    const int right = CountStrides(wish, 1), left = CountStrides(wish, -1);
    if (std::min(right, left) > MostStrides) return 0;
    constexpr int Alike = 3;
    const bool areAlike = std::max(right, left) <= MostStrides && std::abs(right - left) <= Alike;
    const qmVector facing = qmQuatNegAxisZ(m_xGirl.m_pxWorldTransform->m_xRotation);
    const float turn = areAlike ? qmDot(facing, GetRight(wish)) : 0;
    constexpr float Aside = 0.3f;
    if (std::abs(turn) > Aside) return turn > 0 ? 1 : -1;
    return right < left ? 1 : -1;
}

constexpr float Beside = 0.5f;  // seconds

std::optional<qmVector> CWayRound::FindOpening(const qmVector& wish, float since) const {
    constexpr float Deep = 150, Long = 3, SameWay = 0.8f;
    const bool isBeside = g_fTotalTime - m_fLedUntil < Beside && m_fLedUntil - m_fLedSince < Long;
    const bool isAstray = m_fLedSince > since && qmDot(wish, m_xFirstWish) < SameWay;
    return isBeside && isAstray && !FindWall(m_xFirstWish, Deep) ? std::optional(m_xFirstWish) : std::nullopt;
}

std::optional<qmVector> CWayRound::Find(const qmVector& wish, float reach) {
    m_xPlace = m_xGirl.m_pxWorldTransform->m_xPosition;
    const std::optional<qmVector> wall = FindWall(wish, reach);
    if (!wall && (m_iSide == 0 || !FindWall(wish, Ahead))) {
        Forget();
        return wish;
    }
    if (auto doorWall = FindDoorWall(wish)) return GoToDoor(wish, *doorWall, reach);
    m_iSide = ChooseSide(wish);
    if (m_iSide == 0) return wall ? std::nullopt : std::optional(wish);
    // Whoever only grazes a wall keeps her speed. On skates she would soon be far from the door that she steers at.
    const float slowest = m_xGirl.IsSkating() ? 0.25f : 0.5f, gain = m_xGirl.IsSkating() ? 1.5f : 2.5f;
    if (g_fTotalTime - m_fLedUntil > Beside) m_fLedSince = g_fTotalTime, m_xFirstWish = wish;
    m_fLedUntil = g_fTotalTime;
    const qmVector way = *FindAlong(wish, m_iSide);
    return way * std::clamp(qmDot(way, wish) * gain, slowest, 1.0f);
}
