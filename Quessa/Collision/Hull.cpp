/*
 * Turns the many shape records into one plain struct, qcHull, and answers the geometric questions
 * that the collision tests ask of it: how far it spans along an axis, its furthest and nearest
 * points, and what part of it faces a direction. The creating functions set m_eKind and fill the
 * shared fields, whose meaning depends on that kind. The public functions near the end then choose
 * the matching static function by kind. Nothing is kept between calls, and hulls are passed by
 * reference or returned as new values.
 */
#include "Quessa/Collision/Hull.h"

#include <algorithm>
#include <cmath>
#include <limits>

using Kind = qcHull::Kind;

// Closer to a column's axis than this, a point has no usable sideways direction.
static constexpr float s_fNoLength = 1e-5f;
// A sine of 0.01 is an angle of about 0.57 degrees.
static constexpr float s_fLevel = 0.01f;  // an edge whose sine to the other hull's face is smaller lies on it

static qmVector FindFurtherEnd(const qmVector& base, const qmVector& top, const qmVector& direction) {
    // Only the sign counts, so the direction may have any length. On a tie the base wins.
    return qmDot(top - base, direction) > 0 ? top : base;
}

// ---- Points, balls, lines and capsules

static qcHull MakeRound(const qmVector& start, const qmVector& end, float radius) {
    // The kind stays at its default, Round. MakeColumn builds on this and changes the kind for
    // cylinders and cones.
    qcHull hull;
    hull.m_axPoints = {start, end};
    hull.m_fRadius = radius;
    hull.m_axAxes[0] = qmVectorNormalise(end - start);
    return hull;
}

static qcInterval qcProjectCapsule(const qcHull& capsule, const qmVector& axis) {
    // The axis must be a unit vector, because the radius is added unscaled. Ends at 2 and 5 with a
    // radius of 1 give the interval from 1 to 6.
    const float a = qmDot(capsule.m_axPoints[0], axis), b = qmDot(capsule.m_axPoints[1], axis);
    return {std::min(a, b) - capsule.m_fRadius, std::max(a, b) + capsule.m_fRadius};
}

static qmVector qcCapsuleSupportPoint(const qcHull& capsule, const qmVector& direction) {
    // Both ends get the same offset, so the choice between them depends on the middle line alone.
    // The direction is normalised here and needn't be a unit vector.
    const qmVector out = qmVectorNormalise(direction) * capsule.m_fRadius;
    return FindFurtherEnd(capsule.m_axPoints[0] + out, capsule.m_axPoints[1] + out, direction);
}

static qmVector FindNearestOnMiddleLine(const qcHull& capsule, const qmVector& point) {
    const auto& [start, end, _] = capsule.m_axPoints;
    const qmVector along = end - start;
    const float square = qmDot(along, along);
    // A point or ball has a middle line without length; returning here avoids a division by zero.
    if (square <= 0) return start;
    // The clamp keeps the result between the ends. On a line from 0 to 4, a point at 6 gives 24 /
    // 16 = 1.5, which becomes 1: the end.
    return start + along * std::clamp(qmDot(point - start, along) / square, 0.f, 1.f);
}

qcSegmentPoints qcClosestSegmentPoints(const qmVector& startA, const qmVector& endA, const qmVector& startB,
                                       const qmVector& endB) {
    // A segment without length gives 0, so that its start is used and nothing is divided by zero.
    auto part = [](float value, float whole) { return whole > 0 ? std::clamp(value / whole, 0.f, 1.f) : 0; };
    qmVector a = endA - startA, b = endB - startB, between = startA - startB;
    float aa = qmDot(a, a), bb = qmDot(b, b), ab = qmDot(a, b);
    float fromA = -qmDot(a, between), fromB = qmDot(b, between);
    // This is aa * bb times the squared sine of the angle between the segments, so the limit below
    // means a sine of 0.001.
    float square = aa * bb - ab * ab;
    bool parallel = square <= 1e-6f * aa * bb;
    // For parallel segments, both ends of B are projected onto A, clamped and averaged, which
    // gives the middle of the shared stretch. With A from 0 to 10 and B from 4 to 20 the parts are
    // 0.4 and 1, so the place is at 7. Otherwise this is where the endless lines come closest,
    // clamped to A.
    float alongA = parallel ? (part(fromA, aa) + part(fromA + ab, aa)) / 2 : part(ab * fromB + bb * fromA, square);
    float alongB = part(ab * alongA + fromB, bb);
    // B's place may have been clamped to one of its ends, so A's place has to be found again for
    // it. The order matters: each step uses the result of the one before.
    alongA = part(ab * alongB + fromA, aa);
    return {startA + a * alongA, startB + b * alongB};
}

// ---- Boxes

static qcHull MakeBox(const qmVector& centre, const qmVector& halfSize, const qmQuat& orientation) {
    qcHull hull;
    hull.m_eKind = Kind::Box;
    hull.m_axPoints[0] = centre;
    // Half size i belongs to axis i; the functions for boxes rely on this pairing.
    hull.m_axAxes = {qmQuatAxisX(orientation), qmQuatAxisY(orientation), qmQuatAxisZ(orientation)};
    hull.m_afHalfSize[0] = halfSize.x, hull.m_afHalfSize[1] = halfSize.y, hull.m_afHalfSize[2] = halfSize.z;
    return hull;
}

static qcInterval qcProjectBox(const qcHull& box, const qmVector& axis) {
    const float centre = qmDot(box.m_axPoints[0], axis);
    float reach = 0;
    // Each axis adds its reach whichever way it points, hence the absolute value. Two half sizes
    // of 1, seen at 45 degrees between their axes, reach about 1.41.
    for (size_t i = 0; i < 3; ++i) reach += std::fabs(qmDot(box.m_axAxes[i], axis)) * box.m_afHalfSize[i];
    return {centre - reach, centre + reach};
}

static qmVector qcBoxSupportPoint(const qcHull& box, const qmVector& direction) {
    qmVector corner = box.m_axPoints[0];
    for (size_t i = 0; i < 3; ++i) {
        const float half = box.m_afHalfSize[i];
        // An axis at right angles to the direction takes its positive half, so the result is one
        // corner even where a whole edge or face is equally far. FindFrontOfBox tells those cases
        // apart.
        corner += box.m_axAxes[i] * (qmDot(box.m_axAxes[i], direction) < 0 ? -half : half);
    }
    return corner;
}

static qmVector FindNearestInBox(const qcHull& box, const qmVector& point) {
    qmVector nearest = box.m_axPoints[0];
    const qmVector offset = point - nearest;
    for (size_t i = 0; i < 3; ++i) {
        const float half = box.m_afHalfSize[i];
        // Clamping each axis on its own is enough because the axes are perpendicular. A point
        // inside the box comes back as it was, apart from rounding.
        nearest += box.m_axAxes[i] * std::clamp(qmDot(offset, box.m_axAxes[i]), -half, half);
    }
    return nearest;
}

static qcFront FindFrontOfBox(const qcHull& box, const qmVector& direction) {
    qcFront front{box.m_axPoints[0], box.m_axPoints[0]};
    int edges = 0;
    for (size_t i = 0; i < 3; ++i) {
        const float slope = qmDot(box.m_axAxes[i], direction);
        const qmVector half = box.m_axAxes[i] * (slope < 0 ? -box.m_afHalfSize[i] : box.m_afHalfSize[i]);
        const bool isLevel = std::fabs(slope) < s_fLevel;
        edges += isLevel;
        front.m_xStart += half;
        // Along a level axis both sides are equally far forward, so the two ends part there. One
        // such axis gives an edge, two give a face with opposite corners as its ends. Straight
        // along the first axis, the ends are (+, +, +) and (+, -, -).
        front.m_xEnd += isLevel ? -half : half;
    }
    front.m_bFace = edges > 1;
    return front;
}

// ---- Cylinders and cones

static qcHull MakeColumn(const qcOrientedAxialData& column, qcGeometryType type) {
    // The axis is taken from the orientation and not from the two ends, so it doesn't depend on
    // the height.
    qmVector axis = qmQuatAxisY(column.m_xOrientation);
    qcHull hull = MakeRound(column.m_xBase, column.m_xBase + axis * column.m_fHeight, column.m_fRadius);
    if (qcIsCapsule(type)) return hull;
    hull.m_eKind = qcIsCone(type) ? Kind::Cone : Kind::Cylinder;
    hull.m_axAxes[0] = axis;
    hull.m_bStaysUpright = qcIsAxial(type);
    return hull;
}

// How far a disc of the column reaches along a unit vector.
static float FindReachOfDisc(const qcHull& column, const qmVector& axis) {
    const float along = qmDot(column.m_axAxes[0], axis);
    // The root is the sine of the angle between the two axes: 0.6 along gives 0.8 of the radius.
    // Rounding can lift the square slightly above 1, and the root of a negative number would not
    // be a number.
    return column.m_fRadius * std::sqrt(std::max(0.f, 1 - along * along));
}

static qcInterval qcProjectCylinder(const qcHull& cylinder, const qmVector& axis) {
    const float a = qmDot(cylinder.m_axPoints[0], axis), b = qmDot(cylinder.m_axPoints[1], axis);
    const float disc = FindReachOfDisc(cylinder, axis);
    return {std::min(a, b) - disc, std::max(a, b) + disc};
}

static qcInterval qcProjectCone(const qcHull& cone, const qmVector& axis) {
    const float base = qmDot(cone.m_axPoints[0], axis), tip = qmDot(cone.m_axPoints[1], axis);
    const float disc = FindReachOfDisc(cone, axis);
    // The tip has no disc and may lie within the reach of the base: a base at 0 reaching 2 and a
    // tip at 1 give the interval from -2 to 2.
    return {std::min(base - disc, tip), std::max(base + disc, tip)};
}

// From the axis to that point of a disc's rim which lies furthest. Where the disc faces that way, nothing but rounding
// is left across the axis.
static qmVector FindRim(const qcHull& column, const qmVector& direction) {
    constexpr float OnlyRounding = 0.0001f;
    const qmVector& axis = column.m_axAxes[0];
    const qmVector out = direction - axis * qmDot(direction, axis);
    // The limit grows with the direction, which thus needn't be a unit vector. Normalising the
    // leftover would turn rounding into a full radius in an arbitrary direction; the middle of the
    // disc is used instead.
    if (qmVectorLength(out) < OnlyRounding * qmVectorLength(direction)) return {0, 0, 0};
    return qmVectorNormalise(out) * column.m_fRadius;
}

static qmVector qcCylinderSupportPoint(const qcHull& cylinder, const qmVector& direction) {
    const qmVector rim = FindRim(cylinder, direction);
    return FindFurtherEnd(cylinder.m_axPoints[0] + rim, cylinder.m_axPoints[1] + rim, direction);
}

static qmVector qcConeSupportPoint(const qcHull& cone, const qmVector& direction) {
    // The only candidates are one point of the base's rim and the tip. If both are equally far,
    // the rim wins.
    return FindFurtherEnd(cone.m_axPoints[0] + FindRim(cone, direction), cone.m_axPoints[1], direction);
}

// Searched in the half-plane through the axis and the point: a cylinder is a rectangle there, a cone a triangle.
static qmVector FindNearestInColumn(const qcHull& hull, const qmVector& point) {
    const qmVector& axis = hull.m_axAxes[0];
    qmVector fromBase = point - hull.m_axPoints[0];
    // The point becomes a pair of coordinates: up along the axis from the base and out from the
    // axis.
    float height = qmDot(hull.m_axPoints[1] - hull.m_axPoints[0], axis), up = qmDot(fromBase, axis);
    qmVector sideways = fromBase - axis * up;
    float out = qmVectorLength(sideways);
    // This already settles cylinders, and also cones where the point lies inside or not above the
    // base.
    float nearestUp = std::clamp(up, 0.f, height), nearestOut = std::min(out, hull.m_fRadius);
    float slope = hull.m_fRadius * height;
    // The side of a cone is the line out * height + up * radius = radius * height, and a greater
    // sum lies outside it. The sum can't be greater if radius and height are both 0, so squares
    // isn't 0 below.
    if (hull.m_eKind == Kind::Cone && up > 0 && out * height + up * hull.m_fRadius > slope) {
        float squares = hull.m_fRadius * hull.m_fRadius + height * height;
        // The share of the way from the rim (0) to the tip (1). With radius 3, height 4 and a
        // point 3 out and 4 up it is 16 / 25 = 0.64, which leads to 2.56 up and 1.08 out.
        float along = std::clamp((hull.m_fRadius * (hull.m_fRadius - out) + height * up) / squares, 0.f, 1.f);
        nearestUp = height * along;
        nearestOut = hull.m_fRadius * (1 - along);
    }
    qmVector outwards = out > s_fNoLength ? sideways * (nearestOut / out) : qmVector{0, 0, 0};
    return hull.m_axPoints[0] + axis * nearestUp + outwards;
}

// Of a capsule, cylinder or cone.
static qcFront FindFrontOfPost(const qcHull& post, const qmVector& direction) {
    const qmVector& axis = post.m_axAxes[0];
    const bool isCone = post.m_eKind == Kind::Cone;
    // On a round hull the radius counts in the full direction; on a column only across its axis.
    qmVector out = direction;
    bool isDisc = false;
    if (post.m_eKind != Kind::Round) {
        const qmVector aside = direction - axis * qmDot(direction, axis);
        const float across = qmVectorLength(aside);
        // The length across is the sine of the angle to the axis, provided that the direction is a
        // unit vector. For a disc the offset becomes zero, so both ends are disc middles and
        // nothing is divided by a tiny length.
        isDisc = across < s_fLevel;
        out = isDisc ? qmVector{0, 0, 0} : aside * (1 / across);
    }
    const qmVector base = post.m_axPoints[0] + out * post.m_fRadius;
    const qmVector top = isCone ? post.m_axPoints[1] : post.m_axPoints[1] + out * post.m_fRadius;
    // Measured along the side and not along the axis, since a cone's side leans inwards.
    const float slope = qmDot(direction, qmVectorNormalise(top - base));
    // The whole side lies foremost, so it is an edge. For a ball both ends coincide, and either
    // return yields a corner.
    if (std::fabs(slope) < s_fLevel) return {base, top};
    const qmVector& end = slope > 0 ? top : base;
    // Looking along the axis, the front is a flat disc, except at the tip of a cone, which is a
    // corner.
    return {end, end, isDisc && !(isCone && slope > 0)};
}

// ---- Triangles

qcHull qcMakeTriangleHull(const qcTriangleData& triangle) {
    qcHull hull;
    hull.m_eKind = Kind::Triangle;
    // The order of the corners has to stay, because qcClosestPointOnTriangle names corners and
    // edges by their index.
    std::ranges::copy(triangle.m_axCorners, hull.m_axPoints.begin());
    hull.m_axAxes[0] = triangle.m_xNormal;
    hull.m_iTriangleFlags = triangle.m_iFlags;
    return hull;
}

static qcInterval qcProjectTriangle(const qcHull& triangle, const qmVector& axis) {
    const auto& [a, b, c] = triangle.m_axPoints;
    // Given a list in braces, minmax returns values, not references to the temporary products.
    const auto [low, high] = std::minmax({qmDot(a, axis), qmDot(b, axis), qmDot(c, axis)});
    return {low, high};
}

static const qmVector& qcTriangleSupportVertex(const qcHull& triangle, const qmVector& direction) {
    auto reach = [&](const qmVector& corner) { return qmDot(corner, direction); };
    // The result refers into the hull and lives only as long as it does. FindFrontOfTriangle
    // compares its address. Of equally far corners the first one wins.
    return *std::ranges::max_element(triangle.m_axPoints, {}, reach);
}

qcTrianglePoint qcClosestPointOnTriangle(const std::array<qmVector, 3>& corners, const qmVector& point) {
    using enum qcFeature;
    const auto& [a, b, c] = corners;
    qmVector ab = b - a, ac = c - a;
    qmVector fromA = point - a, fromB = point - b, fromC = point - c;
    float alongAB = qmDot(ab, fromA), alongAC = qmDot(ac, fromA);
    // The point lies behind A along both edges that leave it, so no other point is closer. The
    // tests for B and C work alike. Corners must come first: the edge tests further down count on
    // them being ruled out.
    if (alongAB <= 0 && alongAC <= 0) return {a, Corner0};
    float bOnAB = qmDot(ab, fromB), bOnAC = qmDot(ac, fromB);
    if (bOnAB >= 0 && bOnAC <= bOnAB) return {b, Corner1};
    float cOnAB = qmDot(ab, fromC), cOnAC = qmDot(ac, fromC);
    if (cOnAC >= 0 && cOnAB <= cOnAC) return {c, Corner2};

    // The areas that the point spans with each edge; a negative one lies beyond it.
    float overAB = alongAB * bOnAC - bOnAB * alongAC;
    const float lengthOfAB = alongAB - bOnAB;  // squared; 0 where two corners are the same
    // The share along the edge: with an edge of length 4 and a point 1 along it, 4 / (4 + 12) =
    // 0.25.
    if (overAB <= 0 && alongAB >= 0 && bOnAB <= 0 && lengthOfAB > 0) return {a + ab * (alongAB / lengthOfAB), Edge01};
    float overAC = cOnAB * alongAC - alongAB * cOnAC;
    // The divisor is the squared length of AC. It needs no test for 0, because where A and C are
    // the same an earlier return has been taken.
    if (overAC <= 0 && alongAC >= 0 && cOnAC <= 0) return {a + ac * (alongAC / (alongAC - cOnAC)), Edge20};
    float overBC = bOnAB * cOnAC - cOnAB * bOnAC;
    // How far the point lies from B towards C and from C towards B, each times the edge's length.
    // If both are positive it lies beside the edge, and their sum is the squared length.
    float fromBToC = bOnAC - bOnAB, fromCToB = cOnAB - cOnAC;
    if (overBC <= 0 && fromBToC >= 0 && fromCToB >= 0) {
        return {b + (c - b) * (fromBToC / (fromBToC + fromCToB)), Edge12};
    }
    float whole = 1 / (overAB + overAC + overBC);
    // Each corner is weighed by the area over the edge opposite to it, so B takes that of AC and C
    // that of AB.
    return {a + ab * (overAC * whole) + ac * (overAB * whole), Face};
}

static qcFront FindFrontOfTriangle(const qcHull& triangle, const qmVector& direction) {
    const auto& corners = triangle.m_axPoints;
    const qmVector& first = qcTriangleSupportVertex(triangle, direction);
    qcFront front{first, first};
    for (const qmVector& corner : corners) {
        // The drop is compared with the distance between the corners, so this is a limit on the
        // sine and holds for any size of triangle. The address comparison needs first to refer
        // into this same array.
        if (&corner == &first || qmDot(first - corner, direction) > s_fLevel * qmDistance(first, corner)) continue;
        // Must come before the end is changed: the first level corner finds a corner and makes an
        // edge, the second finds that edge and makes a face.
        front.m_bFace = !front.IsCorner();
        front.m_xEnd = corner;
    }
    return front;
}

// ---- Planes

// A plane ends only where the axis leaves it straight.
static qcInterval qcProjectPlane(const qcHull& plane, const qmVector& axis) {
    constexpr float Endless = std::numeric_limits<float>::max(), Straight = 0.999999f;
    const float distance = plane.m_axAxes[0].w, facing = qmDot(plane.m_axAxes[0], axis);
    // The solid lies behind the plane. With the normal up and a distance of 2, the interval ends
    // at 2 along the normal and begins at -2 against it. Even a slight tilt, about 0.08 degrees,
    // leaves both sides endless.
    return {facing < -Straight ? -distance : -Endless, facing > Straight ? distance : Endless};
}

static qmVector FindNearestBehindPlane(const qcHull& hull, const qmVector& point) {
    const qmVector& plane = hull.m_axAxes[0];
    // A point behind the plane stays where it is. One in front drops by its height: at 5 over a
    // plane at 2 it moves back 3.
    return point - plane * std::max(0.f, qmDot(plane, point) - plane.w);
}

// ---- All hulls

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
        // Spheres and shells share one record, so only the type tells them apart.
        hull.m_bHollow = shape.m_eType == qcGeometryType::SphereShell;
        return hull;
    }
    if (auto* line = std::get_if<qcLineData>(&record)) return MakeRound(line->m_xStart, line->m_xEnd, 0);
    if (auto* column = std::get_if<qcOrientedAxialData>(&record)) return MakeColumn(*column, shape.m_eType);
    if (auto* triangle = std::get_if<qcTriangleData>(&record)) return qcMakeTriangleHull(*triangle);
    if (auto* box = std::get_if<qcBoxData>(&record))
        return MakeBox(box->m_xCentre, box->m_xHalfSize, box->m_xOrientation);
    if (auto* box = std::get_if<qcAABoxData>(&record)) {
        // A minimum of 2 and a maximum of 6 give a centre of 4 and a half size of 2.
        return MakeBox((box->m_xMinimum + box->m_xMaximum) * 0.5f, (box->m_xMaximum - box->m_xMinimum) * 0.5f, {});
    }
    return {};
}

qcHull qcMoveHull(const qcHull& hull, const qmVector& offset) {
    qcHull moved = hull;
    // Axes, radius and half sizes don't depend on the place. All three points are shifted, whether
    // the kind uses them or not.
    for (qmVector& point : moved.m_axPoints) point += offset;
    return moved;
}

qcInterval qcProject(const qcHull& hull, const qmVector& axis) {
    switch (hull.m_eKind) {
        case Kind::Round:
            return qcProjectCapsule(hull, axis);
        case Kind::Box:
            return qcProjectBox(hull, axis);
        case Kind::Cylinder:
            return qcProjectCylinder(hull, axis);
        case Kind::Cone:
            return qcProjectCone(hull, axis);
        case Kind::Triangle:
            return qcProjectTriangle(hull, axis);
        default:
            return qcProjectPlane(hull, axis);
    }
}

qcAABoxData qcHullBounds(const qcHull& hull) {
    // The world's axes are unit vectors, as the projections need. A plane's bounds are endless
    // except on a side where its normal follows an axis.
    qcInterval x = qcProject(hull, {1, 0, 0}), y = qcProject(hull, {0, 1, 0}), z = qcProject(hull, {0, 0, 1});
    return {{x.m_fLow, y.m_fLow, z.m_fLow}, {x.m_fHigh, y.m_fHigh, z.m_fHigh}};
}

qmVector qcFindFurthest(const qcHull& hull, const qmVector& direction) {
    switch (hull.m_eKind) {
        case Kind::Round:
            return qcCapsuleSupportPoint(hull, direction);
        case Kind::Box:
            return qcBoxSupportPoint(hull, direction);
        case Kind::Cylinder:
            return qcCylinderSupportPoint(hull, direction);
        case Kind::Cone:
            return qcConeSupportPoint(hull, direction);
        // Planes would end up here too, though they have no furthest point; callers must keep them
        // out.
        default:
            return qcTriangleSupportVertex(hull, direction);
    }
}

qmVector qcNearest(const qcHull& hull, const qmVector& point) {
    switch (hull.m_eKind) {
        case Kind::Round:
            // The radius is left out, so callers that need the surface must take it into account.
            return FindNearestOnMiddleLine(hull, point);
        case Kind::Box:
            return FindNearestInBox(hull, point);
        case Kind::Triangle:
            return qcClosestPointOnTriangle(hull.m_axPoints, point).m_xPoint;
        case Kind::Plane:
            return FindNearestBehindPlane(hull, point);
        default:
            return FindNearestInColumn(hull, point);
    }
}

qcFront qcFindFront(const qcHull& hull, const qmVector& direction) {
    if (hull.m_eKind == Kind::Box) return FindFrontOfBox(hull, direction);
    if (hull.m_eKind == Kind::Triangle) return FindFrontOfTriangle(hull, direction);
    return FindFrontOfPost(hull, direction);
}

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
                    // Each bit of the number picks the side on one axis: 5 is binary 101, so plus
                    // on the first and third axis and minus on the second.
                    point += hull.m_axAxes[i] * (corner >> i & 1 ? hull.m_afHalfSize[i] : -hull.m_afHalfSize[i]);
                }
                corners.Add(point);
            }
            break;
        case Kind::Round:
            corners.Add(hull.m_axPoints[0] + direction * hull.m_fRadius);
            // A ball has the same point at both ends and would otherwise yield the same contact
            // twice.
            if (hull.m_axPoints[1] != hull.m_axPoints[0]) {
                corners.Add(hull.m_axPoints[1] + direction * hull.m_fRadius);
            }
            break;
        default:
            break;
    }
    return corners;
}
