// Convex shapes in the one form that the collision tests read.
#pragma once

#include <array>
#include <optional>

#include "Quessa/Collision/Collide.h"

struct qcInterval {
    float m_fLow, m_fHigh;
};

// Whatever is within a radius of a point or line is round: points, lines, spheres and capsules.
struct qcHull {
    // Tests of two hulls want as A the one whose kind stands first here.
    enum class Kind : uint8_t { Round, Box, Cylinder, Cone, Triangle, Plane };

    Kind m_eKind = Kind::Round;
    uint8_t m_iTriangleFlags = 0;
    bool m_bHollow = false;
    float m_fRadius = 0;
    std::array<qmVector, 3> m_axPoints;  // both ends; corners; a box's centre
    std::array<qmVector, 3> m_axAxes;    // unit vectors; of a triangle or plane its normal
    float m_afHalfSize[3] = {};          // of a box, along its axes
};

// Nothing for meshes, lists, and what has no shape of its own.
std::optional<qcHull> qcMakeHull(const qcShape& shape);
qcHull qcMakeTriangleHull(const qcTriangle& triangle);
qcHull qcMoveHull(const qcHull& hull, const qmVector& offset);

qcInterval qcProject(const qcHull& hull, const qmVector& axis);  // a unit vector
qcBox qcHullBounds(const qcHull& hull);

// The point of the solid that is nearest to another one; of round shapes, that of the line inside them.
qmVector qcNearest(const qcHull& hull, const qmVector& point);

// The places that touch first when it moves in a direction.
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
    float m_fAlongB;  // from 0 to 1
};
// The middle ones of two parallel segments that lie side by side.
qcSegmentPoints qcClosestSegmentPoints(const qmVector& startA, const qmVector& endA, const qmVector& startB,
                                       const qmVector& endB);

struct qcTrianglePoint {
    qmVector m_xPoint;
    qcFeature m_eFeature;  // the corner, edge or face on which the point lies
};
qcTrianglePoint qcClosestOnTriangle(const std::array<qmVector, 3>& corners, const qmVector& point);
