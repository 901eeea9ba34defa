// How far apart two convex shapes are, or how deep in each other.
#pragma once

#include <limits>

#include "Quessa/Collision/Hull.h"

constexpr float qcTouching = 0.001f;  // a moving shape that came so near has arrived
constexpr float qcFlat = 0.9999f;     // the cosine between a triangle's normal and one that is the same

// Along its normal. While they are apart they may be further away than it says, never nearer.
struct qcGap {
    static constexpr float Unknown = -std::numeric_limits<float>::max();
    float m_fDistance = Unknown;       // below 0 they overlap
    qmVector m_xNormal{0, 1, 0};       // from B towards A
    std::optional<qmVector> m_xPoint;  // where they touch, if that is known already
    bool m_bCovered = false;           // a neighbour of the triangle has what is nearest to it
};

// The kind of A must not stand behind that of B in qcHull::Kind.
qcGap qcMeasureGap(const qcHull& a, const qcHull& b);
