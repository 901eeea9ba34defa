// Convex shapes in the one form that the collision tests read.
#pragma once

#include <array>
#include <optional>

#include "Quessa/Collision/Collide.h"

// A round hull is all that lies within a radius of its middle line: a point, line, sphere or capsule.
struct qcHull {
    // Tests of two hulls expect them in this order.
    enum class Kind : uint8_t { Round, Box, Cylinder, Cone, Triangle, Plane };

    Kind m_eKind = Kind::Round;
    uint8_t m_iTriangleFlags = 0;
    bool m_bHollow = false;
    bool m_bStaysUpright = false;  // a cylinder or cone that never turns
    float m_fRadius = 0;
    std::array<qmVector, 3> m_axPoints;  // the ends of the middle line, a triangle's corners or a box's centre
    std::array<qmVector, 3> m_axAxes;    // unit vectors; the first one of a triangle or plane is its normal
    float m_afHalfSize[3] = {};          // of a box, along each axis
};

constexpr bool qcIsColumn(const qcHull& hull) {
    return hull.m_eKind == qcHull::Kind::Cylinder || hull.m_eKind == qcHull::Kind::Cone;
}
constexpr bool qcIsPointOrBall(const qcHull& hull) {
    return hull.m_eKind == qcHull::Kind::Round && hull.m_axPoints[0] == hull.m_axPoints[1];
}
constexpr bool qcIsBall(const qcHull& hull) {
    return hull.m_fRadius > 0 && qcIsPointOrBall(hull);
}
constexpr bool qcIsLine(const qcHull& hull) {
    return hull.m_eKind == qcHull::Kind::Round && hull.m_fRadius == 0 && !qcIsPointOrBall(hull);
}

// Nothing for meshes, triangle lists and types without a shape.
std::optional<qcHull> qcMakeHull(const qcShape& shape);
qcHull qcMakeTriangleHull(const qcTriangleData& triangle);
qcHull qcMoveHull(const qcHull& hull, const qmVector& offset);

qcInterval qcProject(const qcHull& hull, const qmVector& axis);  // a unit vector
qcAABoxData qcHullBounds(const qcHull& hull);

qmVector qcFindFurthest(const qcHull& hull, const qmVector& direction);  // not of a plane

// The point of the hull that is nearest to the given one. For a round hull: the nearest point of its middle line.
qmVector qcNearest(const qcHull& hull, const qmVector& point);

// What of a hull lies foremost in a direction: a corner, an edge between two corners, or a face. Of a face the ends are
// two of its corners; of a disc both are its middle.
struct qcFront {
    bool IsCorner() const { return !m_bFace && m_xStart == m_xEnd; }
    qmVector Middle() const { return (m_xStart + m_xEnd) * 0.5f; }

    qmVector m_xStart, m_xEnd;
    bool m_bFace = false;
};
qcFront qcFindFront(const qcHull& hull, const qmVector& direction);  // a unit vector

// The corners of a box or triangle, or the foremost points of a round hull's ends. Other hulls have none.
struct qcCorners {
    std::array<qmVector, 8> m_axPoints;
    int m_iCount = 0;

    void Add(const qmVector& point) { m_axPoints[size_t(m_iCount++)] = point; }
    const qmVector* begin() const { return m_axPoints.data(); }
    const qmVector* end() const { return begin() + m_iCount; }
};
qcCorners qcGetCorners(const qcHull& hull, const qmVector& direction);

struct qcSegmentPoints {
    qmVector m_xA, m_xB;
};
// Of parallel segments many points are equally close: then the middle ones.
qcSegmentPoints qcClosestSegmentPoints(const qmVector& startA, const qmVector& endA, const qmVector& startB,
                                       const qmVector& endB);

struct qcTrianglePoint {
    qmVector m_xPoint;
    qcFeature m_eFeature;  // the corner, edge or face on which the point lies
};
qcTrianglePoint qcClosestPointOnTriangle(const std::array<qmVector, 3>& corners, const qmVector& point);
