#include "Game/Tasks/Photography/Pursuit.h"

#include <utility>

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Hub/Places/WorldSpawn.h"
#include "Game/Tasks/Steps.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Log.h"

// Doors that belong together, whichever they are.
static void HoldDoors(std::optional<bool> open) {
    ECBitSet all;
    all.m_iBits = ~0u;
    CHoldPlaces(all, open);
}

CPursuit::CPursuit(const ECNodeRef& followed, const CSurveillanceSettings& distances, std::vector<Leg> legs,
                   float haste)
    : m_xFollowed(followed), m_xDistances(distances), m_axLegs(std::move(legs)), m_xMeter(distances, haste) {
    HoldDoors(false);
    constexpr float LongEnoughToRead = 6;
    CShowHelp("SURVEILLANCE_BAR", CHintHelp, LongEnoughToRead);
}

CPursuit::~CPursuit() {
    if (CHub::Find()) HoldDoors({});
    StopSneaking();
    if (CHubPlayer* girl = CGetPlayedGirl(); girl && IsWatched()) girl->StopAction({}, 0.2f);
    if (auto* followed = m_xFollowed.As<CNPC>()) followed->m_bWanders = followed->m_bOffersTalk = true;
}

void CPursuit::StopSneaking() {
    CForEachGirl([](CHubPlayer& girl) {
        if (girl.IsSneaking()) girl.SetSneaking(false);
    });
}

void CPursuit::Place(CHubPlayer& girl, const ECNodeRef& girlPlace, const ECNodeRef& followedPlace) {
    if (girlPlace) girl.PlaceAtNode(*girlPlace.Get(), true, false);
    if (followedPlace) GetFollowed().PlaceAtNode(*followedPlace.Get(), true, false);
    GetFollowed().StopMotion();
    GetFollowed().m_bWanders = GetFollowed().m_bOffersTalk = false;
    girl.SetSneaking(true);
    m_bArrived = m_bWaits = false;
    m_eLook = Look::Ahead;
    m_xMeter.Show();
}

void CPursuit::Begin() {
    const Leg& leg = m_axLegs[m_iLeg];
    qkPrintf("Pursuit: leg %zu\n", m_iLeg);
    MoveBoth(leg.m_xGirlPlace, leg.m_xFollowedPlace);
}

void CPursuit::MoveBoth(const ECNodeRef& girlPlace, const ECNodeRef& followedPlace, std::function<void()> placed) {
    auto place = [=, this](CHubPlayer& girl) { Place(girl, girlPlace, followedPlace); };
    m_pxMove = nullptr;
    m_pxMove = std::make_unique<CMoveGirl>(place, CMoveGirl::Options{.m_fFade = 0.5f, .m_fnPlaced = std::move(placed)});
}

void CPursuit::Update() {
    if (m_pxMove && m_pxMove->IsUnderWay()) return;
    m_pxMove = nullptr;
    if (IsWatched()) StandStill();
    m_xTurn.Update();
    const bool turnsBack = !m_xTurn.IsOver() && GetFollowed().GetState() != CNPC::State::Walking;
    if (!turnsBack && !m_xMeter.Update(*CGetPlayedGirl(), GetFollowed(), IsWatched())) {
        CStopSpeech();
        return Begin();
    }
    if (m_bArrived) return;
    constexpr float Near = 100;
    const ECNodeRef& destination = m_axLegs[m_iLeg].m_xDestination;
    m_bArrived = m_bIsNewThere = !destination || CIsWithinRange(GetFollowed(), *destination.Get(), Near);
    if (m_bArrived) return;
    // They walk faster than she steals: who has fallen behind and comes after them is waited for until she has caught
    // up.
    constexpr float CaughtUp = 0.8f;
    const float farthest = m_xDistances.m_fFar * (m_bWaits ? CaughtUp : 1);
    m_bWaits = CGetPlayedGirl()->GetSpeed() > 0 && !CIsGirlNear(&GetFollowed(), farthest);
    if (m_bWaits) return GetFollowed().StopMotion();
    GetFollowed().SetMoveTarget(*destination.Get());  // also when something held them up
}

bool CPursuit::HasArrived() const {
    return m_bArrived && !m_pxMove;
}

bool CPursuit::LookRound() {
    constexpr float TimeToStop = 1, TimeToLook = 2.5f;
    if (m_iLeg + 1 >= m_axLegs.size()) return false;
    m_xLook.Update();
    if (m_eLook == Look::Ahead) {
        if (CIsSpeaking()) return true;
        m_eLook = Look::Wonders;
        m_xLook.Begin(TimeToStop);
        CTaskHud::Call("SURVEILLANCE_FREEZE");
        CPlaySoundEffect(&GetFollowed().GetWorld(), "time_out.wav");
    } else if (m_eLook == Look::Wonders && m_xLook.IsOver()) {
        m_eLook = Look::Sees;
        m_xLook.Begin(TimeToLook);
        GetFollowed().TurnTo(*CGetPlayedGirl());
        constexpr int Remarks[] = {1665, 1666, 1667};  // on what she stands there as
        CSay(Remarks[m_iLeg / 2 % std::size(Remarks)],
             {.m_iPriority = 3, .m_xSpeaker = m_xFollowed, .m_bAwaitsReader = true});
    }
    return m_eLook != Look::Sees || !m_xLook.IsOver();
}

void CPursuit::StandStill() {
    constexpr Name Things[] = {"seg_statue1", "seg_statue2", "seg_statue3"};
    CHubPlayer& girl = *CGetPlayedGirl();
    if (girl.GetSpeed() == 0 && !girl.IsActing())
        girl.PlayAction(Things[m_iLeg / 2 % std::size(Things)], {.m_bLoop = true});
}

bool CPursuit::TakeArrival() {
    return HasArrived() && std::exchange(m_bIsNewThere, false);
}

CNPC* CPursuit::GetLost() const {
    return CIsGirlNear(&GetFollowed(), m_xDistances.m_fFar) ? nullptr : &GetFollowed();
}

// Who goes on at the first sign of that isn't seen any more.
void CPursuit::EndLook() {
    if (std::exchange(m_eLook, Look::Ahead) != Look::Sees) return;
    CGetPlayedGirl()->StopAction({}, 0.2f);
    m_xMeter.Show();
    CTaskHud::Call("SURVEILLANCE_GO");
}

bool CPursuit::GoOn() {
    EndLook();
    if (m_iLeg + 1 >= m_axLegs.size()) return false;
    ++m_iLeg;
    m_bArrived = false;
    constexpr float LongestTurn = 2;
    m_xTurn.Begin(LongestTurn);
    qkPrintf("Pursuit: leg %zu\n", m_iLeg);
    return true;
}
