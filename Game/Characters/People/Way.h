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

    qmVector m_xLastDirection;  // to which it turns there
    bool m_bJogs = false;

private:
    ECNodeRef m_xTarget;
    qmVector m_xGoal;
    std::vector<qmVector> m_axRoute;
    size_t m_iNext = 0;
};

// The places between which somebody strolls: the nodes below a group. Only places can be gone to.
class CStrollPlaces {
public:
    void SetGroup(const ECNodeRef& group);
    CVWorldNode* GetFirst() const;  // null: there are none

    // The next one is never the one where it went last. Null: there is no other.
    CVWorldNode* ChooseNext();
    CVWorldNode* ChooseFirst();
    // Out of the other's range, and least in his direction. Null: there are none.
    CVWorldNode* ChooseRefuge(const qmVector& from, const qmVector& other, float range);

private:
    ECNodeRef m_xGroup;
    int m_iLast = -1;  // a child of the group
    uint32_t m_iSeed = 0;
};
