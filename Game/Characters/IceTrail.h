// What a skate has cut into the ice: a strip that fades towards its old end.
#pragma once

#include <deque>

#include "Quessa/Display/Primitive.h"

class CIceTrail {
public:
    // Once in each frame: where the blade is, and half its width. A foot in the air leaves a gap.
    void Add(const qmVector& place, const qmVector& side, bool isCut);
    void Draw() const;

private:
    struct Cut {
        qmVector m_xLeft, m_xRight;
        bool m_bCut;
        float m_fV;  // of the texture, which lies on the ice
    };
    std::deque<Cut> m_axCuts;  // the newest first
};
