// The played girl steals after somebody who walks from place to place. When she is seen or left behind, both begin
// again where this leg of the way began. All is as before when this goes.
#pragma once

#include <memory>
#include <vector>

#include "Game/Characters/People/NPC.h"
#include "Game/Hub/MoveGirl.h"
#include "Game/Tasks/Photography/StealthMeter.h"

class CPursuit {
public:
    struct Leg {
        ECNodeRef m_xGirlPlace, m_xFollowedPlace, m_xDestination;
    };
    CPursuit(const ECNodeRef& followed, const CSurveillanceSettings& distances, std::vector<Leg> legs, float haste = 1);
    ~CPursuit();

    // For who loads a game in which a girl sneaks: her pursuit doesn't exist yet, and may never begin again.
    static void StopSneaking();

    // Puts both to the start of this leg, behind a black screen.
    void Begin();
    void MoveBoth(const ECNodeRef& girlPlace, const ECNodeRef& followedPlace, std::function<void()> placed = {});

    void Update();            // once in each frame
    bool HasArrived() const;  // whether the followed person is at the end of this leg
    bool TakeArrival();       // true once on each leg, and again after who was seen or lost has begun it anew
    CNPC* GetLost() const;    // whom she follows, when so far ahead that she may lose sight of them; or null

    // Where they have arrived: whom she follows has heard something, and soon looks round. The girl stands still, as
    // something that belongs there. True in each frame until that is over; never at the end of their way.
    bool LookRound();
    bool GoOn();  // goes on to the next leg. False: there is none
    size_t GetLeg() const { return m_iLeg; }
    CStealthMeter& GetMeter() { return m_xMeter; }

private:
    CNPC& GetFollowed() const { return *m_xFollowed.As<CNPC>(); }
    bool IsWatched() const { return m_eLook == Look::Sees; }
    void StandStill();
    void EndLook();
    void Place(CHubPlayer& girl, const ECNodeRef& girlPlace, const ECNodeRef& followedPlace);

    ECNodeRef m_xFollowed;
    const CSurveillanceSettings& m_xDistances;
    std::vector<Leg> m_axLegs;
    size_t m_iLeg = 0;
    bool m_bArrived = false, m_bIsNewThere = false, m_bWaits = false;
    enum class Look { Ahead, Wonders, Sees } m_eLook = Look::Ahead;
    CTaskClock m_xLook;  // until the next of these
    CTaskClock m_xTurn;  // back to her way
    CStealthMeter m_xMeter;
    CLock m_xPeople{CLocked::People}, m_xGirl{CLocked::Girl};
    std::unique_ptr<CMoveGirl> m_pxMove;
};
