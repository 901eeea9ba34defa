// Where somebody walks by himself: to one place, point by point round what stands in the way, or from place to place.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "Veltra/Records/NodeRef.h"
#include "Veltra/World/Node.h"

class CWay {
public:
    // From here to where the node stands now. False: it goes there already.
    bool Begin(const qmVector& from, CVWorldNode& target, bool jogs);
    void End() { m_xTarget = {}; }
    bool IsUnderWay() const { return bool(m_xTarget); }

    // Level, from here to the next point. None: it is there.
    std::optional<qmVector> Follow(const qmVector& from);
    qmVector GetFirstStep(const qmVector& from) const;

    // Something stands in the way that no route knows of, like somebody else: it comes no nearer for a while.
    bool IsStuck(float distance);

    qmVector m_xLastDirection;  // to which it turns there
    bool m_bJogs = false;

private:
    ECNodeRef m_xTarget;
    qmVector m_xGoal;
    std::vector<qmVector> m_axRoute;
    size_t m_iNext = 0;
    float m_fNearest = 0, m_fStuckTime = 0;  // to the next point, and since when it comes no nearer
};

// The way that somebody else is shown: straight on as far as she can go, and then round the corner. It is kept while
// she follows it, since another one might lead round the other side of a house.
class CShownWay {
public:
    // Where she is to go now: the farthest point of the way to which nothing stands between, and never one that lies
    // behind her. The goal itself when no way leads there.
    qmVector FindNext(const CVWorldNode& walker, const qmVector& goal);
    void Forget() { m_axPoints.clear(); }

private:
    using IsFree = std::function<bool(const qmVector&, const qmVector&)>;
    static std::vector<qmVector> Plan(const qmVector& from, const qmVector& to, const IsFree& isFree);
    void Advance(const qmVector& place, const IsFree& isFree);

    qmVector m_xGoal;
    std::vector<qmVector> m_axPoints;  // a step apart
    size_t m_iHere = 0, m_iNext = 0;   // of them, where she is and to which she is led
};

// The places between which somebody strolls: the nodes below a group. Only places can be gone to.
class CStrollPlaces {
public:
    void SetGroup(const ECNodeRef& group);
    CVWorldNode* GetFirst() const;  // null: there are none
    CVWorldNode* ChooseNext();      // never the same twice in a row
    // That lies farthest from the other's way; null: all are within the range of it.
    CVWorldNode* FindRefuge(const qmVector& from, const qmVector& other, float range) const;

private:
    ECNodeRef m_xGroup;
    int m_iLast = -1;  // a child of the group
    uint32_t m_iSeed = 0;
};
