#include "Game/Characters/WayRound.h"

#include <algorithm>
#include <cmath>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/AnimalNPC.h"
#include "Game/Characters/Pets/PetNPC.h"
#include "Game/Common/Prompt.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"

constexpr float Ahead = 60;                          // must be free before she ends a detour
constexpr float SameWish = 0.9f;                     // within 25 degrees
constexpr float Square = 0.1f;                       // within 6 degrees she means the wall
constexpr float Slow = 0.3f;                         // on skates
constexpr float Asides[] = {30, 60, 90}, More = 20;  // where she looks past what she faces, and how much farther

static qmVector GetRight(const qmVector& way) {
    return {-way.z, 0, way.x};
}

// The direction in which the wall faces that her body would touch on its way, or nothing. Aside: as if she stood so far
// to the right. Animals are no walls, since she pushes them aside, nor is what she can step onto.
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
        return isWall && !dynamic_cast<const CPetNPC*>(hit.m_pxNode) && !dynamic_cast<const CAnimalNPC*>(hit.m_pxNode);
    };
    std::vector<CHit> hits = CShapeCast(*world, body, place, way * reach, {.m_pxIgnored = &m_xGirl, .m_iMost = 8});
    auto hit = std::ranges::find_if(hits, stops);
    if (hit == hits.end()) return {};
    return qmVectorNormalise({hit->m_xNormal.x, 0, hit->m_xNormal.z});
}

// Along a wall, or else round a post or a flower box, and past the end of a wall.
bool CWayRound::LeadsPast(int side, const qmVector& wish, const qmVector& wall, float reach) const {
    const float slant = qmDot(wall, GetRight(wish)) * float(side);
    if (slant > Square) return true;
    return std::ranges::any_of(Asides, [&](float aside) {
        const float receding = aside * std::max(slant, 0.0f) * 1.1f;
        return !FindWall(wish, reach + More + receding, aside * float(side));
    });
}

// Whoever steers at a wall beside a door means the door. The answer is where the wall faces that she looks at, not the
// doorpost that she touches.
std::optional<qmVector> CWayRound::FindDoorWall(const qmVector& wish) const {
    constexpr float Knee = 40, Reach = 100, Straight = 0.7f, Beside = 110, Deep = 40;  // doors lie a little back
    const std::optional<qmVector> door = CPrompt::FindPlace();
    auto* world = CGetGameWorld(m_xGirl);
    if (!door || !world) return {};
    const qmVector& place = m_xPlace;
    const auto hits = CRayCast(*world, place + qmVector{0, Knee, 0}, wish * Reach, {.m_pxIgnored = &m_xGirl});
    if (hits.empty() || qmDot(wish, hits[0].m_xNormal) > -Straight) return {};
    const qmVector wall = qmVectorNormalise({hits[0].m_xNormal.x, 0, hits[0].m_xNormal.z}), way = *door - place;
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

// 0: it can't be passed.
int CWayRound::ChooseSide(const qmVector& wish, const qmVector& wall, float reach) const {
    const float slant = qmDot(wall, GetRight(wish));
    const int side = slant > 0 ? 1 : -1;
    if (std::abs(slant) > Square && !FindWall(GetRight(wall) * float(-side), reach)) return side;
    for (float aside : Asides) {
        for (int other : {side, -side}) {
            if (!FindWall(wish, reach + More, aside * float(other))) return other;
        }
    }
    return 0;
}

// Out of a nook, when she could go on beside it: as she wishes, or along the wall.
void CWayRound::BeginDetour(const qmVector& wish, const qmVector& wall, float reach) {
    const qmVector along = GetRight(wall) * float(-m_iSide);
    for (const qmVector& goal : {wish, along}) {
        for (float aside : {30, -30, 60, -60, 90, -90, 120, -120}) {
            const qmVector out = GetRight(goal) * (aside > 0 ? 1.0f : -1.0f);
            const bool leadsIntoWall = qmDot(out, wall) < -0.5f;
            if (leadsIntoWall || FindWall(goal, reach + Ahead, aside)) continue;
            m_xDetour = {wish, goal, out, m_xPlace};
            if (LeadsOn()) return;
        }
    }
    m_xDetour.reset();
    m_xDeadEnd = wish;
}

// Tries the detour before she takes it: out of a corner she would only come back.
bool CWayRound::LeadsOn() {
    constexpr float Stride = 12, Gain = 30;
    constexpr int Strides = 24;
    const auto& [wish, goal, out, start] = *m_xDetour;
    bool leadsOn = false;
    for (int i = 0; i < Strides && !leadsOn; ++i) {
        std::optional<qmVector> way = FollowDetour(wish);
        if (!way && !FindWall(wish, Stride)) way = wish;
        if (!way) break;
        m_xPlace += qmVectorNormalise(*way) * Stride;
        leadsOn = qmDot(m_xPlace - start, goal) > Gain;
    }
    m_xPlace = start;
    return leadsOn;
}

std::optional<qmVector> CWayRound::FollowDetour(const qmVector& wish) {
    constexpr float Longest = 250, Pace = 0.5f, Step = 12;
    const auto& [first, goal, out, start] = *m_xDetour;
    const bool isOver = qmDot(wish, first) < SameWish || qmDistance(m_xPlace, start) > Longest;
    if (isOver || !FindWall(wish, Ahead)) return {};
    if (!FindWall(goal, Ahead)) return goal * Pace;
    // Aside, or else back out of the nook.
    for (const qmVector& way : {out, out - goal * 0.6f, out - goal * 1.7f, -goal}) {
        const qmVector direction = qmVectorNormalise(way);
        if (!FindWall(direction, Step)) return direction * Pace;
    }
    return {};
}

std::optional<qmVector> CWayRound::Find(const qmVector& wish, float reach) {
    m_xPlace = m_xGirl.m_pxWorldTransform->m_xPosition;
    if (m_xDetour) {
        if (auto way = FollowDetour(wish)) return way;
        Forget();
    }
    auto wall = FindWall(wish, reach);
    if (!wall) {
        Forget();
        return wish;
    }
    if (auto doorWall = FindDoorWall(wish)) return GoToDoor(wish, *doorWall, reach);
    if (m_iSide == 0) m_iSide = ChooseSide(wish, *wall, reach);
    // Where one side is shut, as between somebody and a bench, the other may be open.
    for (int tries = 0; m_iSide != 0 && tries < 2; ++tries, m_iSide = -m_iSide) {
        if (!LeadsPast(m_iSide, wish, *wall, reach)) continue;
        if (auto way = FindAlong(wish, *wall, reach)) return way;
    }
    const bool isTooQuick = m_xGirl.IsSkating() && m_xGirl.GetSpeed() > Slow;  // it would throw her about
    const bool isDeadEnd = m_xDeadEnd && qmDot(wish, *m_xDeadEnd) > SameWish;
    if (m_iSide != 0 && !isTooQuick && !isDeadEnd) BeginDetour(wish, *wall, reach);
    m_iSide = 0;
    return m_xDetour ? FollowDetour(wish) : std::nullopt;
}

// On her side along what she meets, and along what stands beside that.
std::optional<qmVector> CWayRound::FindAlong(const qmVector& wish, const qmVector& met, float reach) const {
    constexpr float FarthestBack = -0.1f;
    // Whoever only grazes a wall keeps her speed. On skates she would soon be far from the door that she steers at.
    const float slowest = m_xGirl.IsSkating() ? 0.25f : 0.5f, gain = m_xGirl.IsSkating() ? 1.5f : 2.5f;
    std::optional<qmVector> wall = met;
    for (int walls = 0; walls < 3; ++walls) {
        const qmVector way = GetRight(*wall) * float(-m_iSide);
        const float part = qmDot(way, wish);
        if (part < FarthestBack) return {};
        wall = FindWall(way, reach);
        if (!wall) return way * std::clamp(part * gain, slowest, 1.0f);
    }
    return {};
}
