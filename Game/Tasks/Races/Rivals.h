// Who races the girl: all that stand below a node of the disc fly or skate along her course, and stay near enough to be
// seen. Their places there are those in the flock.
#pragma once

#include <vector>

#include "Veltra/World/Node.h"

class CRivals {
public:
    // From the start through all gates of all laps. They need that long for it, or less. Patient ones wait for her
    // until the end.
    CRivals(CVWorldNode& flock, const std::vector<qmVector>& gates, float seconds, bool patient);
    ~CRivals();
    CRivals(const CRivals&) = delete;

    // Once in each frame. She has passed so many gates in that time.
    void Update(const CVWorldNode& girl, size_t passed, float time);

    bool AreAhead() const { return m_bAhead; }  // until she has clearly passed them
    float GetTimeToFinish() const;

private:
    struct Rival {
        ECNodeRef m_xNode;
        qmVector m_xPlace;  // in the flock
    };

    size_t FindNextGate(size_t passed) const;  // on the way
    float GetProgress(const CVWorldNode& girl, size_t passed) const;
    void Run(float hers, float time);                   // she has come so far
    float GetSlowest(float done, float herPace) const;  // done: a part of the way; paces: parts of their usual one
    void Compare(const CVWorldNode& girl, size_t passed);
    qmVector GetPoint(float along) const;
    void Place(const Rival& rival, const CVWorldNode& girl, float time) const;

    ECNodeRef m_xFlock;
    bool m_bPatient;
    std::vector<Rival> m_axRivals;
    std::vector<qmVector> m_axWay;
    std::vector<float> m_afAlong;  // how far it is to each of its points
    float m_fPace;                 // units in a second
    float m_fAlong = 0, m_fHeight = 0;
    float m_fIdle = 0;  // how much slower than that they are for her sake: 0 to 1
    bool m_bAhead = true;
    float m_fUnchanged = 0;  // for so many seconds that is so
};
