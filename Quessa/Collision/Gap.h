// How far apart two convex shapes are, or how deep in each other.
#pragma once

#include <functional>
#include <limits>

#include "Quessa/Collision/Hull.h"

// A moving shape that is this close to another one touches it. Rooms may lie so far out that floats are hardly finer.
constexpr float qcTouching = 0.004f;
constexpr float qcFlat = 0.9999f;  // two normals with a greater cosine between them count as the same

// The distance of two shapes A and B along a normal. Shapes that are apart may be further away from each other than
// this distance, never nearer.
struct qcGap {
    static constexpr float Unknown = -std::numeric_limits<float>::max();
    float m_fDistance = Unknown;  // below 0: the depth of their overlap
    qmVector m_xNormal{0, 1, 0};  // from B towards A
    bool m_bCovered = false;      // the nearest corner or edge of triangle B is left to its neighbours
};

// The kind of A must not come after that of B in qcHull::Kind.
qcGap qcMeasureGap(const qcHull& a, const qcHull& b);

// Whether A lies so nearly flat on a triangle B that it is pushed along the triangle's own normal.
bool qcIsFlat(const qcHull& a, const qcHull& b, const qmVector& normal);

// The way from B to A along which two convex solids are furthest apart, or least deep in each other. The function
// gives, for any way, the point of A that lies least far along it minus the point of B that lies furthest.
qmVector qcFindWayBetween(const qmVector& start, const std::function<qmVector(const qmVector& way)>& nearest);
