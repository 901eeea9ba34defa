// The movements with which somebody stands about, goes and greets, by their names. Some may be missing.
#pragma once

#include "Game/Characters/People/PeopleRecords.h"

// Standing at ease.
struct CRest {
    Name m_xToRest, m_xRest, m_xRestIdle, m_xFromRest;
    Name m_xShift;  // to this rest from the other one
};

struct CMovements : CRest {
    Name m_xBreathe;
    Name m_xWalkStart, m_xWalk, m_xWalkEnd;
    Name m_xJogStart, m_xJog, m_xJogEnd;
    Name m_xGreet;

    CMovements() = default;
    explicit CMovements(const CECNPC& settings);

    bool IsRest(Name segment) const;  // or the way there
    bool IsJog(Name segment) const;
    bool IsStep(Name segment) const;  // walking or jogging

    // Whoever lacks the second of two ways to rest keeps to the first.
    static constexpr Name SecondRest = "seg_rest2";
    void ChangeRest();

    void SitDown(Name seat);  // for good
};
