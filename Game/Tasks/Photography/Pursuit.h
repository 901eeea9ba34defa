// The played girl steals after somebody who walks from place to place. When she is seen or left behind, both begin
// again where this leg of the way began. All is as before when this goes.
#pragma once

#include <vector>

#include "Game/Characters/People/NPC.h"
#include "Game/Tasks/Photography/StealthMeter.h"
#include "Game/Tasks/TaskMove.h"

class CPursuit {
public:
    struct Leg {
        ECNodeRef m_xGirlPlace, m_xFollowedPlace, m_xDestination;
    };
    CPursuit(const ECNodeRef& followed, const CSurveillanceSettings& distances, std::vector<Leg> legs, float haste = 1);
    ~CPursuit();

    // For who loads a game in which a girl sneaks: her pursuit doesn't exist yet, and may never begin again.
    static void StopSneaking();

    void Place(CHubPlayer& girl, const ECNodeRef& girlPlace, const ECNodeRef& followedPlace);  // none: stays there
    void Begin();  // at the places of the first leg
    void MoveBoth(const ECNodeRef& girlPlace, const ECNodeRef& followedPlace, std::function<void()> placed);
    bool AreMoved() const { return m_xMove.IsUnderWay(); }  // behind a dark screen
    void SendOn();                                          // whom she follows, to the end of this leg

    void Update();  // once in each frame
    // Whom she follows is at the end of this leg.
    bool HasArrived() const { return m_bArrived && !AreMoved(); }
    bool GoOn();  // to the next leg. False: there is none
    size_t GetLeg() const { return m_iLeg; }
    CStealthMeter& GetMeter() { return m_xMeter; }

private:
    CNPC& GetFollowed() const { return *m_xFollowed.As<CNPC>(); }

    ECNodeRef m_xFollowed;
    std::vector<Leg> m_axLegs;
    size_t m_iLeg = 0;
    bool m_bArrived = false;
    CStealthMeter m_xMeter;
    CLock m_xPeople{CLocked::People};  // else who is followed halts for her
    CTaskMove m_xMove;
};
