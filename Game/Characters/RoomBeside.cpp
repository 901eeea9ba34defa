/*
 * Looks for a spot near the girl where a newcomer can stand. CFindRoomBeside goes through six
 * directions in order of preference, CFindFreePlace tests each with ray casts and a search for
 * ground, and the first that passes is taken.
 */
#include "Game/Characters/RoomBeside.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"

std::optional<qmVector> CFindFreePlace(const CHubPlayer& girl, const CVWorldNode& newcomer, const qmVector& way) {
    constexpr float Height = 30, Margin = 30, HalfWidth = 22, Below = 15;
    const qmVector& start = girl.m_pxWorldTransform->m_xPosition;
    auto* world = CGetGameWorld(girl);
    if (!world) return start + way;
    auto isFree = [&](const qmVector& from, const qmVector& ray) {
        // Two hits are asked for, since one may be the newcomer, who is no obstacle.
        const auto hits = CRayCast(*world, from + qmVector{0, Height, 0}, ray, {.m_pxIgnored = &girl, .m_iMost = 2});
        return std::ranges::all_of(hits, [&](const CHit& hit) { return hit.m_pxNode == &newcomer; });
    };
    const qmVector ahead = qmVectorNormalise(way), aside = qmVector{-ahead.z, 0, ahead.x} * HalfWidth;
    // The way is tested to 30 beyond its end, then 22 to either side of that end, so that more
    // than a thin line is free.
    if (!isFree(start, way + ahead * Margin) || !isFree(start + way, aside) || !isFree(start + way, -aside)) return {};
    if (!CFindGround(*world, start, Height, Below)) return start + way;  // nor is there any below her
    const std::optional<CHit> ground = CFindGround(*world, start + way, Height, Below);
    return ground ? std::optional(ground->m_xPoint) : std::nullopt;
}

qmVector CFindRoomBeside(const CHubPlayer& girl, const CVWorldNode& newcomer, float distance) {
    constexpr float Half = 0.7f;
    const CVTransform& place = *girl.m_pxWorldTransform;
    const qmVector ahead = qmQuatNegAxisZ(place.m_xRotation), aside = qmQuatAxisX(place.m_xRotation);
    // Half keeps the diagonals close to full length: for a distance of 100 they lead 70 ahead and
    // 70 aside, about 99 in all.
    for (const qmVector& way : {(ahead + aside) * Half, (ahead - aside) * Half, aside, -aside, ahead, -ahead}) {
        if (auto room = CFindFreePlace(girl, newcomer, way * distance)) return *room;
    }
    return place.m_xPosition;
}
