/*
 * Chooses where a pet goes beside a girl and bends its way round her. CFindPlaceForPet tries six
 * offsets in order and takes the first that is free, disturbs no talk and isn't hidden behind her.
 * It returns the offset from her, not the place in the world.
 */
#include "Game/Characters/Pets/PetPlace.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/RoomBeside.h"
#include "Game/Common/Prompt.h"
#include "Game/World/Queries.h"
#include "Quessa/Maths/Geometry.h"
#include "Veltra/View/Camera.h"

bool CIsUnderWay(const CHubPlayer& girl) {
    constexpr float Walk = 0.75f, RollsOut = 0.2f;
    return girl.GetSpeed() > (girl.IsSkating() ? RollsOut : Walk);
}

bool CDisturbsTalk(const CHubPlayer& girl, const CVWorldNode& pet, const qmVector& place) {
    constexpr float Least = 65;
    const std::optional<qmVector> partner = CPrompt::FindPartner();
    // A partner within 1 of the pet is taken for the pet itself, which cannot disturb its own
    // talk.
    const bool isPet = partner && CIsWithinRange(pet.m_pxWorldTransform->m_xPosition, *partner, 1);
    return partner && !isPet &&
           qmPointSegmentDistance(girl.m_pxWorldTransform->m_xPosition, *partner, place).m_fDistance < Least;
}

bool CIsBehindGirl(const CHubPlayer& girl, const qmVector& place) {
    constexpr float Skirt = 35;
    const CVCamera* lens = CVCamera::GetCurrent();
    if (!lens) return false;
    const qmVector& start = girl.m_pxWorldTransform->m_xPosition;
    qmVector line = start - lens->GetView().m_xPosition, way = place - start;
    line.y = way.y = 0;
    line = qmVectorNormalise(line);
    // Splits the way from her into a part along the line of sight and a part across it. A place 80
    // behind her and 20 aside is hidden, as 20 is less than 35.
    const float behind = qmDot(way, line);
    return behind > 0 && qmVectorLength(way - line * behind) < Skirt;
}

// Away from the lens.
static qmVector GetFarSide(const CHubPlayer& girl) {
    const qmVector ahead = qmQuatNegAxisZ(girl.m_pxWorldTransform->m_xRotation);
    const CVCamera* lens = CVCamera::GetCurrent();
    const bool looksThere =
        lens && qmDot(lens->GetView().m_xPosition - girl.m_pxWorldTransform->m_xPosition, ahead) > 0;
    return looksThere ? -ahead : ahead;
}

std::optional<qmVector> CFindPlaceForPet(const CHubPlayer& girl, const CVWorldNode& pet) {
    constexpr float Ahead = 0.75f, Aside = 0.66f, Away = 106;
    const qmQuat& turn = girl.m_pxWorldTransform->m_xRotation;
    const qmVector toGirl = girl.m_pxWorldTransform->m_xPosition - pet.m_pxWorldTransform->m_xPosition;
    const qmVector ahead = (CIsUnderWay(girl) ? qmQuatNegAxisZ(turn) : GetFarSide(girl)) * Ahead;
    // The side where the pet already is comes first, so it needn't cross over.
    const qmVector aside = qmQuatAxisX(turn) * (qmDot(toGirl, qmQuatAxisX(turn)) > 0 ? -1.0f : 1.0f);  // where it is
    // About 99 ahead and 37 aside once multiplied by Away, against 80 and 70 for the first two.
    const qmVector narrow = ahead * 1.25f, step = aside * 0.35f;  // between a bench and a wall
    for (const qmVector& side :
         {ahead + aside * Aside, ahead - aside * Aside, aside, -aside, narrow + step, narrow - step}) {
        const auto place = CFindFreePlace(girl, pet, side * Away);
        if (place && !CDisturbsTalk(girl, pet, *place) && !CIsBehindGirl(girl, *place)) return side * Away;
    }
    return {};
}

qmVector CLeadRound(const qmVector& girl, const qmVector& way) {
    constexpr float Skirt = 60;
    // Where along the way she is nearest, from 0 to 1; outside that she isn't passed. The lower
    // limit of 1 avoids dividing by zero when there is no way to go.
    const float part = qmDot(girl, way) / std::max(qmDot(way, way), 1.0f);
    if (part <= 0 || part >= 1) return way;
    const qmVector off = way * part - girl;
    const float distance = qmVectorLength(off);
    if (distance >= Skirt) return way;
    // With the girl at (50, 0, 10) and a way of (100, 0, 0), the result is (50, 0, -50). A way
    // straight through her gives no direction to push, so one square to the way is taken.
    return girl + (distance > 1 ? off * (1 / distance) : qmVectorNormalise({-way.z, 0, way.x})) * Skirt;
}
