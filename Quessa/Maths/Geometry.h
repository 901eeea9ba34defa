// Distances between points, lines and planes.
#pragma once

#include "Quessa/Maths/Vector.h"

struct qmLineDistance {
    float m_fDistance;
    float m_fA, m_fB;  // where along each line its nearest point lies, from 0 to 1 between its two points
    bool m_bParallel;
};
qmLineDistance qmLineLineClosest(const qmVector& a0, const qmVector& a1, const qmVector& b0, const qmVector& b1);

struct qmClosestPoint {
    qmVector m_xPoint;
    float m_fDistance;
};
qmClosestPoint qmPointSegmentDistance(const qmVector& start, const qmVector& end, const qmVector& point);
qmClosestPoint qmPointLineDistance(const qmVector& start, const qmVector& end, const qmVector& point);

// A plane is its unit normal and, in w, its distance from the origin along it.
qmVector qmPlaneFromTriangle(const qmVector& p0, const qmVector& p1, const qmVector& p2);
