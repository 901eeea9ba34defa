/*
 * Rates places for a bubble on the screen and picks the cheapest. The constructor takes the
 * speaker's head, chooses the free part of the screen and lists what stands in the picture just
 * once, so an object describes one moment and a new one is needed after figures or the camera have
 * moved. FindBetter walks a grid over the free part and asks GetCost about its points, which adds
 * up hidden areas, the distance to the head and fixed penalties. Tops are greater than bottoms
 * here: y grows upwards.
 */
#include "Game/Common/BubbleRoom.h"

#include <algorithm>
#include <cmath>

#include "Game/Common/Hub.h"
#include "Game/Common/OverPicture.h"
#include "Game/Common/Speech.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/WorldMode.h"

CVOverlayRectangle CFindBareFace(const CVWorldNode& figure) {
    constexpr float Half = 15;
    return CFindOnScreen(figure, CFindFace(figure), Half, Half);
}

// Also from the side, and somewhat from behind: who talks turns his head.
static bool ShowsFace(const CVWorldNode& figure) {
    // A cosine: a figure may turn about 127 degrees away from the camera before its face stops
    // counting. The vector to the camera isn't normalised, so the limit is multiplied by its
    // length along the ground instead.
    constexpr float Profile = -0.6f;
    const CVCamera* lens = CVCamera::GetCurrent();
    const CVTransform& place = *figure.m_pxWorldTransform;
    if (!lens) return true;
    const qmVector way = lens->GetView().m_xPosition - place.m_xPosition;
    return qmDot(qmQuatNegAxisZ(place.m_xRotation), way) > Profile * std::hypot(way.x, way.z);
}

static float GetWidth(const CVOverlayRectangle& place) {
    return place.m_fRight - place.m_fLeft;
}

CBubbleRoom::CBubbleRoom(const CVWorldNode& speaker, const CVOverlayRectangle& head, bool isInCity) : m_xHead(head) {
    constexpr CVOverlayRectangle City{-304, 304, 166, -176}, Shop{-304, 14, 215, -176};  // what signs and cards leave
    constexpr float Hat = 6;
    m_xFree = isInCity ? City : Shop;
    ListFigures(speaker);
    m_axFigures.push_back({head, Hat});
}

// All faces and whoever speaks, somewhat less the bodies of others, and the arrow over the played girl. Nobody far
// behind him seems to talk in his place.
void CBubbleRoom::ListFigures(const CVWorldNode& speaker) {
    constexpr float Face = 40, Speaker = 30, Body = 3, HalfWidth = 25, Hair = 130, Arrow = 190, FarBehind = 0.4f;
    // What lies wholly off the screen is left out, as no bubble can hide it. Weights add up where
    // listed rectangles overlap.
    auto add = [&](const CVOverlayRectangle& place, float weight) {
        if (CGetSharedArea(place, CScreen) > 0) m_axFigures.push_back({place, weight});
    };
    auto findBody = [](const CVWorldNode& figure, float top) {
        return CFindOnScreen(figure, {0, top / 2, 0}, HalfWidth, top / 2);
    };
    auto addBody = [&](const CVWorldNode& figure, float top) {
        add(findBody(figure, top), &figure == &speaker ? Speaker : Body);
    };
    auto isThere = [&](const CVWorldNode* figure) {
        return figure && &figure->GetWorld() == &speaker.GetWorld() && figure->Has(CVNodeVisible);
    };
    // If the speaker's head is 50 wide, another must be wider than 20 to get into m_axOthers.
    // Smaller ones still count in m_axFigures, as something to hide.
    const float leastHead = FarBehind * GetWidth(CFindHead(speaker));
    add(CFindBareFace(speaker), Face);
    for (const CSpeaker* other : CSpeaker::GetAll()) {
        const auto* figure = dynamic_cast<const CVWorldNode*>(other);
        if (!isThere(figure)) continue;
        if (ShowsFace(*figure)) add(CFindBareFace(*figure), Face);
        addBody(*figure, Hair);
        const CVOverlayRectangle head = CFindHead(*figure);
        const bool isNear = figure != &speaker && GetWidth(head) > leastHead;
        if (isNear && CGetSharedArea(head, CScreen) > 0) m_axOthers.push_back(findBody(*figure, Hair));
    }
    const CVWorldNode* played = CHub::FindPlayedGirl();
    if (isThere(played)) addBody(*played, Arrow);
}

// ---- Places

qmVector CBubbleRoom::GetSpeaker() const {
    return {(m_xHead.m_fLeft + m_xHead.m_fRight) / 2, (m_xHead.m_fTop + m_xHead.m_fBottom) / 2, 0};
}

// std::clamp needs a lower bound that isn't above the upper one, so the bubble must fit into the
// free part. Outside the city that is 318 wide, so halfWidth may be 159 at most.
qmVector CBubbleRoom::KeepWithin(const qmVector& place, float halfWidth, float halfHeight) const {
    return {std::clamp(place.x, m_xFree.m_fLeft + halfWidth, m_xFree.m_fRight - halfWidth),
            std::clamp(place.y, m_xFree.m_fBottom + halfHeight, m_xFree.m_fTop - halfHeight), 0};
}

std::optional<qmVector> CBubbleRoom::FindBetter(const qmVector& place, bool isThere, float halfWidth,
                                                float halfHeight) const {
    constexpr float Step = 16, Change = 9000, Better = 0.6f;
    auto getCost = [&](float x, float y) {
        return GetCost({x - halfWidth, x + halfWidth, y + halfHeight, y - halfHeight});
    };
    std::optional<qmVector> best;
    float least = getCost(place.x, place.y);
    // A bubble that stands already moves only for a clear gain, else it would jump about with
    // small changes of cost. If its place costs 20000, another must cost less than 20000 * 0.6 -
    // 9000 = 3000; at 15000 the limit is down to zero.
    if (isThere) least = least * Better - Change;
    // With a bubble too large for the free part the loops find no point, and the answer is none.
    for (float x = m_xFree.m_fLeft + halfWidth; x <= m_xFree.m_fRight - halfWidth; x += Step) {
        for (float y = m_xFree.m_fTop - halfHeight; y >= m_xFree.m_fBottom + halfHeight; y -= Step) {
            const float cost = getCost(x, y);
            if (cost < least) best = {x, y, 0}, least = cost;
        }
    }
    return best;
}

constexpr float Tail = 16;

// Zero if they touch or overlap. On each axis at most one difference is positive: 30 apart
// sideways and 40 in height give 50.
static float GetGap(const CVOverlayRectangle& a, const CVOverlayRectangle& b) {
    return std::hypot(std::max({a.m_fLeft - b.m_fRight, b.m_fLeft - a.m_fRight, 0.0f}),
                      std::max({a.m_fBottom - b.m_fTop, b.m_fBottom - a.m_fTop, 0.0f}));
}

// With the head off the screen this is Tail, so that distance adds nothing in GetCost, and
// SeemsAnothers asks whether somebody else is within 16.
float CBubbleRoom::GetGapToSpeaker(const CVOverlayRectangle& place) const {
    const bool isSeen = CGetSharedArea(m_xHead, CScreen) > 0;  // else any place does that hides nothing
    return isSeen ? GetGap(place, m_xHead) : Tail;
}

bool CBubbleRoom::SeemsAnothers(const CVOverlayRectangle& place) const {
    const float gap = GetGapToSpeaker(place);
    // A tie counts as the other's: a bubble that overlaps both heads and bodies has a gap of 0 to
    // each.
    return std::ranges::any_of(m_axOthers, [&](const auto& other) { return GetGap(place, other) <= gap; });
}

float CBubbleRoom::GetCost(const CVOverlayRectangle& place) const {
    constexpr float Thing = 30, Away = 25;
    constexpr float BelowChin = 2500;   // there his body seems to talk
    constexpr float NearOther = 30000;  // there somebody else does
    // The best gap is Tail, and being closer costs as well. A gap of 56 costs 25 * 40 = 1000, as
    // much as hiding an area of 25 of a face.
    float cost = Thing * CGetHidden(COver::Remark, place) + Away * std::abs(GetGapToSpeaker(place) - Tail);
    if (place.m_fTop < m_xHead.m_fBottom) cost += BelowChin;
    for (const Hidden& figure : m_axFigures) cost += figure.m_fWeight * CGetSharedArea(place, figure.m_xPlace);
    return SeemsAnothers(place) ? cost + NearOther : cost;
}
