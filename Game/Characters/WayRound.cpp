#include "Game/Characters/WayRound.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"

// The direction in which the wall faces that her body would touch on its way, or nothing. Aside: as if she stood so far
// to the right. Her pet is no wall, nor is what she can step onto.
static std::optional<qmVector> FindWall(const CHubPlayer& girl, const qmVector& way, float reach, float aside = 0) {
    constexpr float Step = 15, Height = 100, Radius = 23, SteepestFloor = 0.134f;
    constexpr float Along = 0.02f;  // she may go along what she touches
    auto* world = CGetGameWorld(girl);
    if (!world) return {};
    const qmVector place = girl.m_pxWorldTransform->m_xPosition + qmVector{-way.z, 0, way.x} * aside;
    const qcShape body{qcGeometryType::AlignedCylinder, qcColumn{{0, Step, 0}, Radius, Height, {}}};
    const CVWorldNode* pet = CPetManager::Find() ? CPetManager::Get().GetPet() : nullptr;
    auto stops = [&](const CHit& hit) {
        const bool isSteep = hit.m_xNormal.y < SteepestFloor && qmDot(hit.m_xNormal, way) < -Along;
        return isSteep && (!hit.m_pxNode || hit.m_pxNode != pet);
    };
    std::vector<CHit> hits = CShapeCast(*world, body, place, way * reach, {.m_pxIgnored = &girl, .m_iMost = 8});
    auto hit = std::ranges::find_if(hits, stops);
    if (hit == hits.end()) return {};
    return qmVectorNormalise({hit->m_xNormal.x, 0, hit->m_xNormal.z});
}

std::optional<qmVector> CFindWayRound(const CHubPlayer& girl, const qmVector& wish, float reach) {
    auto wall = FindWall(girl, wish, reach);
    if (!wall) return wish;
    constexpr float Square = 0.1f;  // within 6 degrees
    const qmVector along = wish - *wall * qmDot(wish, *wall);
    const float part = qmVectorLength(along);
    if (part > Square) {
        const qmVector way = qmVectorNormalise(along);
        constexpr float Slowest = 0.5f, Gain = 1.5f;  // whoever only grazes a wall keeps her speed
        if (!FindWall(girl, way, reach)) return way * std::clamp(part * Gain, Slowest, 1.0f);
    }
    // She goes round a post or a flower box, and past the end of a wall.
    for (float shoulder : {30, -30, 60, -60, 90, -90}) {
        const qmVector aside = qmVectorNormalise(qmVector{-wish.z, 0, wish.x} * shoulder);
        if (!FindWall(girl, wish, reach + 20, shoulder) && !FindWall(girl, aside, reach)) return aside;
    }
    return {};
}
