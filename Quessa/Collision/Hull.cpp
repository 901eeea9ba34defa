#include "Quessa/Collision/Hull.h"

#include <algorithm>
#include <cmath>
#include <limits>

using Kind = qcHull::Kind;

static constexpr float s_fNoLength = 1e-5f;

// ---- Making

static qcHull MakeRound(const qmVector& start, const qmVector& end, float radius) {
    qcHull hull;
    hull.m_axPoints = {start, end};
    hull.m_fRadius = radius;
    hull.m_axAxes[0] = qmVectorNormalise(end - start);
    return hull;
}

static qcHull MakeColumn(const qcOrientedAxialData& column, qcGeometryType type) {
    qmVector axis = qmQuatAxisY(column.m_xOrientation);
    qcHull hull = MakeRound(column.m_xBase, column.m_xBase + axis * column.m_fHeight, column.m_fRadius);
    if (qcIsCapsule(type)) return hull;
    hull.m_eKind = qcIsCone(type) ? Kind::Cone : Kind::Cylinder;
    hull.m_axAxes[0] = axis;
    hull.m_bStaysUpright = qcIsAxial(type);
    return hull;
}

static qcHull MakeBox(const qmVector& centre, const qmVector& halfSize, const qmQuat& orientation) {
    qcHull hull;
    hull.m_eKind = Kind::Box;
    hull.m_axPoints[0] = centre;
    hull.m_axAxes = {qmQuatAxisX(orientation), qmQuatAxisY(orientation), qmQuatAxisZ(orientation)};
    hull.m_afHalfSize[0] = halfSize.x, hull.m_afHalfSize[1] = halfSize.y, hull.m_afHalfSize[2] = halfSize.z;
    return hull;
}

qcHull qcMakeTriangleHull(const qcTriangleData& triangle) {
    qcHull hull;
    hull.m_eKind = Kind::Triangle;
    std::ranges::copy(triangle.m_axCorners, hull.m_axPoints.begin());
    hull.m_axAxes[0] = triangle.m_xNormal;
    hull.m_iTriangleFlags = triangle.m_iFlags;
    return hull;
}

std::optional<qcHull> qcMakeHull(const qcShape& shape) {
    const auto& record = shape.m_xRecord;
    if (auto* point = std::get_if<qcPointData>(&record)) return MakeRound(point->m_xPosition, point->m_xPosition, 0);
    if (auto* plane = std::get_if<qcPlaneData>(&record)) {
        qcHull hull;
        hull.m_eKind = Kind::Plane;
        hull.m_axAxes[0] = plane->m_xPlane;
        return hull;
    }
    if (auto* sphere = std::get_if<qcSphereData>(&record)) {
        qcHull hull = MakeRound(sphere->m_xCentre, sphere->m_xCentre, sphere->m_fRadius);
        hull.m_bHollow = shape.m_eType == qcGeometryType::SphereShell;
        return hull;
    }
    if (auto* line = std::get_if<qcLineData>(&record)) return MakeRound(line->m_xStart, line->m_xEnd, 0);
    if (auto* column = std::get_if<qcOrientedAxialData>(&record)) return MakeColumn(*column, shape.m_eType);
    if (auto* triangle = std::get_if<qcTriangleData>(&record)) return qcMakeTriangleHull(*triangle);
    if (auto* box = std::get_if<qcBoxData>(&record))
        return MakeBox(box->m_xCentre, box->m_xHalfSize, box->m_xOrientation);
    if (auto* box = std::get_if<qcAABoxData>(&record)) {
        return MakeBox((box->m_xMinimum + box->m_xMaximum) * 0.5f, (box->m_xMaximum - box->m_xMinimum) * 0.5f, {});
    }
    return {};
}

qcHull qcMoveHull(const qcHull& hull, const qmVector& offset) {
    qcHull moved = hull;
    for (qmVector& point : moved.m_axPoints) point += offset;
    return moved;
}

// ---- Extents

qcInterval qcProject(const qcHull& hull, const qmVector& axis) {
    const auto& points = hull.m_axPoints;
    if (hull.m_eKind == Kind::Plane) {  // ends only where the axis leaves it straight
        constexpr float Endless = std::numeric_limits<float>::max(), Straight = 0.999999f;
        float distance = hull.m_axAxes[0].w, facing = qmDot(hull.m_axAxes[0], axis);
        return {facing < -Straight ? -distance : -Endless, facing > Straight ? distance : Endless};
    }
    float a = qmDot(points[0], axis);
    if (hull.m_eKind == Kind::Box) {
        float reach = 0;
        for (size_t i = 0; i < 3; ++i) reach += std::fabs(qmDot(hull.m_axAxes[i], axis)) * hull.m_afHalfSize[i];
        return {a - reach, a + reach};
    }
    float b = qmDot(points[1], axis);
    if (hull.m_eKind == Kind::Round) return {std::min(a, b) - hull.m_fRadius, std::max(a, b) + hull.m_fRadius};
    if (hull.m_eKind == Kind::Triangle) {
        float c = qmDot(points[2], axis);
        return {std::min({a, b, c}), std::max({a, b, c})};
    }
    float along = qmDot(hull.m_axAxes[0], axis);
    float disc = hull.m_fRadius * std::sqrt(std::max(0.f, 1 - along * along));
    float top = hull.m_eKind == Kind::Cone ? 0 : disc;
    return {std::min(a - disc, b - top), std::max(a + disc, b + top)};
}

qcAABoxData qcHullBounds(const qcHull& hull) {
    qcInterval x = qcProject(hull, {1, 0, 0}), y = qcProject(hull, {0, 1, 0}), z = qcProject(hull, {0, 0, 1});
    return {{x.m_fLow, y.m_fLow, z.m_fLow}, {x.m_fHigh, y.m_fHigh, z.m_fHigh}};
}

// ---- Nearest points

qcSegmentPoints qcClosestSegmentPoints(const qmVector& startA, const qmVector& endA, const qmVector& startB,
                                       const qmVector& endB) {
    auto part = [](float value, float whole) { return whole > 0 ? std::clamp(value / whole, 0.f, 1.f) : 0; };
    qmVector a = endA - startA, b = endB - startB, between = startA - startB;
    float aa = qmDot(a, a), bb = qmDot(b, b), ab = qmDot(a, b);
    float fromA = -qmDot(a, between), fromB = qmDot(b, between);
    float square = aa * bb - ab * ab;
    bool parallel = square <= 1e-6f * aa * bb;
    float alongA = parallel ? (part(fromA, aa) + part(fromA + ab, aa)) / 2 : part(ab * fromB + bb * fromA, square);
    float alongB = part(ab * alongA + fromB, bb);
    alongA = part(ab * alongB + fromA, aa);
    return {startA + a * alongA, startB + b * alongB, alongB};
}

qcTrianglePoint qcClosestPointOnTriangle(const std::array<qmVector, 3>& corners, const qmVector& point) {
    using enum qcFeature;
    const auto& [a, b, c] = corners;
    qmVector ab = b - a, ac = c - a;
    qmVector fromA = point - a, fromB = point - b, fromC = point - c;
    float alongAB = qmDot(ab, fromA), alongAC = qmDot(ac, fromA);
    if (alongAB <= 0 && alongAC <= 0) return {a, Corner0};
    float bOnAB = qmDot(ab, fromB), bOnAC = qmDot(ac, fromB);
    if (bOnAB >= 0 && bOnAC <= bOnAB) return {b, Corner1};
    float cOnAB = qmDot(ab, fromC), cOnAC = qmDot(ac, fromC);
    if (cOnAC >= 0 && cOnAB <= cOnAC) return {c, Corner2};

    // The areas that the point spans with each edge; a negative one lies beyond it.
    float overAB = alongAB * bOnAC - bOnAB * alongAC;
    if (overAB <= 0 && alongAB >= 0 && bOnAB <= 0) return {a + ab * (alongAB / (alongAB - bOnAB)), Edge01};
    float overAC = cOnAB * alongAC - alongAB * cOnAC;
    if (overAC <= 0 && alongAC >= 0 && cOnAC <= 0) return {a + ac * (alongAC / (alongAC - cOnAC)), Edge20};
    float overBC = bOnAB * cOnAC - cOnAB * bOnAC;
    float fromBToC = bOnAC - bOnAB, fromCToB = cOnAB - cOnAC;
    if (overBC <= 0 && fromBToC >= 0 && fromCToB >= 0) {
        return {b + (c - b) * (fromBToC / (fromBToC + fromCToB)), Edge12};
    }
    float whole = 1 / (overAB + overAC + overBC);
    return {a + ab * (overAC * whole) + ac * (overAB * whole), Face};
}

// Searched in the half-plane through the axis and the point: a cylinder is a rectangle there, a cone a triangle.
static qmVector NearestInColumn(const qcHull& hull, const qmVector& point) {
    const qmVector& axis = hull.m_axAxes[0];
    qmVector fromBase = point - hull.m_axPoints[0];
    float height = qmDot(hull.m_axPoints[1] - hull.m_axPoints[0], axis), up = qmDot(fromBase, axis);
    qmVector sideways = fromBase - axis * up;
    float out = qmVectorLength(sideways);
    float nearestUp = std::clamp(up, 0.f, height), nearestOut = std::min(out, hull.m_fRadius);
    float slope = hull.m_fRadius * height;
    if (hull.m_eKind == Kind::Cone && up > 0 && out * height + up * hull.m_fRadius > slope) {
        float squares = hull.m_fRadius * hull.m_fRadius + height * height;
        float along = std::clamp((hull.m_fRadius * (hull.m_fRadius - out) + height * up) / squares, 0.f, 1.f);
        nearestUp = height * along;
        nearestOut = hull.m_fRadius * (1 - along);
    }
    qmVector outwards = out > s_fNoLength ? sideways * (nearestOut / out) : qmVector{0, 0, 0};
    return hull.m_axPoints[0] + axis * nearestUp + outwards;
}

qmVector qcNearest(const qcHull& hull, const qmVector& point) {
    switch (hull.m_eKind) {
        case Kind::Triangle:
            return qcClosestPointOnTriangle(hull.m_axPoints, point).m_xPoint;
        case Kind::Box: {
            qmVector nearest = hull.m_axPoints[0], offset = point - nearest;
            for (size_t i = 0; i < 3; ++i) {
                float half = hull.m_afHalfSize[i];
                nearest += hull.m_axAxes[i] * std::clamp(qmDot(offset, hull.m_axAxes[i]), -half, half);
            }
            return nearest;
        }
        case Kind::Plane: {
            const qmVector& plane = hull.m_axAxes[0];
            return point - plane * std::max(0.f, qmDot(plane, point) - plane.w);
        }
        case Kind::Round: {
            qmVector along = hull.m_axPoints[1] - hull.m_axPoints[0];
            float square = qmDot(along, along);
            if (square <= 0) return hull.m_axPoints[0];
            return hull.m_axPoints[0] + along * std::clamp(qmDot(point - hull.m_axPoints[0], along) / square, 0.f, 1.f);
        }
        default:
            return NearestInColumn(hull, point);
    }
}

// ---- Corners

qcCorners qcGetCorners(const qcHull& hull, const qmVector& direction) {
    qcCorners corners;
    switch (hull.m_eKind) {
        case Kind::Triangle:
            for (const qmVector& corner : hull.m_axPoints) corners.Add(corner);
            break;
        case Kind::Box:
            for (int corner = 0; corner < 8; ++corner) {
                qmVector point = hull.m_axPoints[0];
                for (size_t i = 0; i < 3; ++i) {
                    point += hull.m_axAxes[i] * (corner >> i & 1 ? hull.m_afHalfSize[i] : -hull.m_afHalfSize[i]);
                }
                corners.Add(point);
            }
            break;
        case Kind::Round:
            corners.Add(hull.m_axPoints[0] + direction * hull.m_fRadius);
            if (hull.m_axPoints[1] != hull.m_axPoints[0]) {
                corners.Add(hull.m_axPoints[1] + direction * hull.m_fRadius);
            }
            break;
        default:
            break;
    }
    return corners;
}
