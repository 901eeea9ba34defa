/*
 * Replaces the states' own behaviour with keeping a place beside a leader, and does nothing while
 * there is none or an asked-for segment plays.
 */
#include "Game/Characters/People/Companion.h"

#include "Game/Characters/HubPlayer.h"

void CCompanion::UpdateBehaviour() {
    const auto* settings = GetEntityClass<CECCompanion>();
    const auto* leader = settings ? settings->m_pxLeader.As<CNPC>() : nullptr;
    if (!leader || IsPlayingSegment()) return;
    constexpr float Ahead = 150, Late = 40;
    const CVTransform& place = *leader->m_pxWorldTransform;
    const qmVector ahead = qmQuatNegAxisZ(place.m_xRotation);
    const qmVector way = GetWayTo(*leader) + qmQuatAxisX(place.m_xRotation) * settings->m_fAside;
    // Also walks when the leader stands but its place is over 40 ahead.
    const bool walks = leader->GetState() == State::Walking || qmDot(way, ahead) > Late;
    SetState(walks ? State::Walking : State::Idle);
    // Aiming 150 beyond the place closes sideways gaps gently: 50 aside gives about 18 degrees.
    TurnTowards(walks ? way + ahead * Ahead : SeesGirl() ? GetWayTo(*CGetPlayedGirl()) : ahead);
}

float CCompanion::GetSegmentSpeed(Name segment) const {
    const auto* settings = GetEntityClass<CECCompanion>();
    return settings && segment == settings->m_iWalk ? settings->m_fPace : 1;
}
