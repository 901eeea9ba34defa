// The footprints that somebody leaves in the snow.
#pragma once

#include <deque>

#include "Quessa/Maths/Vector.h"

class CVMode_World;

constexpr uint32_t CNodeSnow = 4;  // of the flags that worlds use as they like

class CSnowPrints {
public:
    // Where a foot touches the ground, and its direction. False: there is no snow.
    bool Add(CVMode_World& world, const qmVector& foot, const qmVector& ahead);
    void Draw();  // in each frame

private:
    struct Print {
        qmVector m_xPlace, m_xAhead, m_xAside;
        float m_fMade;  // on the game's clock
    };
    std::deque<Print> m_axPrints;  // the oldest first
};
