/*
 * Leads a followed person along a list of legs while the played girl sneaks behind. The owner
 * calls Update in each frame, asks HasArrived and then calls GoOn; a failed stealth check moves
 * both back to the places of the current leg. There must be at least one leg, and the followed
 * person and a played girl must exist, before Begin or Update is called.
 */
#include "Game/Tasks/Photography/Pursuit.h"

#include <utility>

#include "Game/Common/Speech.h"
#include "Game/Tasks/Steps.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Log.h"

CPursuit::CPursuit(const ECNodeRef& followed, const CSurveillanceSettings& distances, std::vector<Leg> legs,
                   float haste)
    : m_xFollowed(followed), m_axLegs(std::move(legs)), m_xMeter(distances, haste) {}

CPursuit::~CPursuit() {
    StopSneaking();
    if (auto* followed = m_xFollowed.As<CNPC>()) followed->m_bWanders = followed->m_bOffersTalk = true;
}

void CPursuit::StopSneaking() {
    CForEachGirl([](CHubPlayer& girl) {
        if (girl.IsSneaking()) girl.SetSneaking(false);
    });
}

void CPursuit::Place(CHubPlayer& girl, const ECNodeRef& girlPlace, const ECNodeRef& followedPlace) {
    qkPrintf("Pursuit: leg %zu\n", m_iLeg);
    if (girlPlace) girl.PlaceAtNode(*girlPlace.Get(), true, false);
    if (followedPlace) GetFollowed().PlaceAtNode(*followedPlace.Get(), true, false);
    GetFollowed().ResetMotion();
    GetFollowed().m_bWanders = GetFollowed().m_bOffersTalk = false;
    girl.SetSneaking(true);
    m_bArrived = false;
    m_xMeter.Show();
}

void CPursuit::Begin() {
    Place(*CGetPlayedGirl(), m_axLegs[m_iLeg].m_xGirlPlace, m_axLegs[m_iLeg].m_xFollowedPlace);
}

void CPursuit::MoveBoth(const ECNodeRef& girlPlace, const ECNodeRef& followedPlace, std::function<void()> placed) {
    // The places are copied, because the move may use them after this call has returned.
    auto place = [=, this](CHubPlayer& girl) { Place(girl, girlPlace, followedPlace); };
    m_xMove.Begin(place, {.m_fnPlaced = std::move(placed)});
}

void CPursuit::Update() {
    if (m_xMove.IsUnderWay()) return;
    CHubPlayer& girl = *CGetPlayedGirl();
    if (!girl.IsSneaking()) girl.SetSneaking(true);  // another one may be played now
    const Leg& leg = m_axLegs[m_iLeg];
    if (!m_xMeter.StealthCheck(girl, GetFollowed()) && !CIsScreenDark()) {
        return MoveBoth(leg.m_xGirlPlace, leg.m_xFollowedPlace, [this] {
            CStopSpeech();
            SendOn();
        });
    }
    constexpr float Near = 100;
    // Arrival is kept once reached, until Place or GoOn clears it. A leg without a destination is
    // over at once.
    m_bArrived |= !leg.m_xDestination || CIsWithinRange(GetFollowed(), *leg.m_xDestination.Get(), Near);
    if (!m_bArrived) SendOn();  // also when something held them up
}

void CPursuit::SendOn() {
    if (CVWorldNode* goal = m_axLegs[m_iLeg].m_xDestination.Get()) GetFollowed().SetMoveTarget(*goal);
}

bool CPursuit::GoOn() {
    // At the last leg nothing changes, so the arrival stays: with 3 legs, m_iLeg stops at 2.
    if (m_iLeg + 1 >= m_axLegs.size()) return false;
    ++m_iLeg;
    m_bArrived = false;
    qkPrintf("Pursuit: leg %zu\n", m_iLeg);
    return true;
}
