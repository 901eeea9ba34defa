/*
 * Finds nearest points with cross and dot products. Both questions about a point go through
 * ClosestAt and differ only in how far along the line the answer may lie; two parallel lines fall
 * back on it as well.
 */
#include "Quessa/Maths/Geometry.h"

#include <algorithm>
#include <cmath>
#include <limits>

static constexpr float s_fNothing = std::numeric_limits<float>::min();

qmLineDistance qmLineLineClosest(const qmVector& a0, const qmVector& a1, const qmVector& b0, const qmVector& b1) {
    qmVector alongA = a1 - a0, alongB = b1 - b0, between = b0 - a0;
    qmVector normal = qmCross(alongA, alongB);
    float square = qmDot(normal, normal);
    // Parallel lines, or one without length, have no common normal to divide by. Any point of B
    // will do then, so b0 is measured against A.
    if (square < s_fNothing) return {qmPointLineDistance(a0, a1, b0).m_fDistance, 0, 0, true};
    return {std::fabs(qmDot(between, normal)) / std::sqrt(square), qmDot(qmCross(between, alongB), normal) / square,
            qmDot(qmCross(between, alongA), normal) / square, false};
}

// Where the perpendicular from the point meets the line, from 0 at its start to 1 at its end.
static qmClosestPoint ClosestAt(const qmVector& start, const qmVector& end, const qmVector& point, float lowest,
                                float highest) {
    qmVector along = end - start;
    float length = qmVectorLength(along);
    float place = length < s_fNothing ? 0 : qmDot(point - start, along) / length / length;
    place = std::clamp(place, lowest, highest);
    // The end itself, since start + along may miss it by a rounding.
    qmVector closest = place == 1 ? end : start + along * place;
    return {closest, qmDistance(closest, point)};
}

qmClosestPoint qmPointSegmentDistance(const qmVector& start, const qmVector& end, const qmVector& point) {
    return ClosestAt(start, end, point, 0, 1);
}

qmClosestPoint qmPointLineDistance(const qmVector& start, const qmVector& end, const qmVector& point) {
    constexpr float Endless = std::numeric_limits<float>::max();
    return ClosestAt(start, end, point, -Endless, Endless);
}

qmVector qmPlaneFromTriangle(const qmVector& p0, const qmVector& p1, const qmVector& p2) {
    // The order of the corners decides which side the normal faces: (0,0,2), (1,0,2), (0,1,2) give
    // +Z and 2 for w; swapping the last two turns both signs.
    qmVector plane = qmVectorNormalise(qmCross(p1 - p0, p2 - p0));
    plane.w = qmDot(plane, p0);
    return plane;
}
