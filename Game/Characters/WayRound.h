// Leads a girl along walls and round what stands in her way, so that she stops only before what she faces squarely, and
// in corners.
#pragma once

#include <optional>

#include "Quessa/Maths/Vector.h"

class CHubPlayer;

class CWayRound {
public:
    explicit CWayRound(const CHubPlayer& girl) : m_xGirl(girl) {}

    // In each frame: the level direction in which she goes on in place of the wished one, within the reach of her next
    // steps. It is as long as the part of her speed that she keeps. Nothing: she must stop.
    std::optional<qmVector> Find(const qmVector& wish, float reach);
    void Forget() {
        m_iSide = 0;
        m_xDetour.reset();
        m_xDeadEnd.reset();
    }

private:
    struct Detour {
        qmVector m_xWish, m_xGoal, m_xOut, m_xStart;  // out: aside, until she can go towards the goal
    };

    std::optional<qmVector> FindWall(const qmVector& way, float reach, float aside = 0) const;
    std::optional<qmVector> FindAlong(const qmVector& wish, const qmVector& met, float reach) const;
    std::optional<qmVector> FindDoorWall(const qmVector& wish) const;
    std::optional<qmVector> GoToDoor(const qmVector& wish, const qmVector& wall, float reach) const;
    void BeginDetour(const qmVector& wish, const qmVector& wall, float reach);
    std::optional<qmVector> FollowDetour(const qmVector& wish);  // nothing: it is over
    bool LeadsOn();
    bool LeadsPast(int side, const qmVector& wish, const qmVector& wall, float reach) const;
    int ChooseSide(const qmVector& wish, const qmVector& wall, float reach) const;

    const CHubPlayer& m_xGirl;
    qmVector m_xPlace;
    std::optional<Detour> m_xDetour;
    std::optional<qmVector> m_xDeadEnd;  // the wish that leads nowhere from here
    int m_iSide = 0;  // on which she goes round it, so that she doesn't turn back halfway: 1 right, -1 left
};
