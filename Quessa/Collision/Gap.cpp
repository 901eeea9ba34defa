#include "Quessa/Collision/Gap.h"

#include <algorithm>
#include <cmath>
#include <span>

using Kind = qcHull::Kind;

static constexpr float s_fNoDirection = 0.0001f;  // two axes whose product is shorter than this are parallel
static constexpr float s_fSameLevel = 0.002f;     // lines and points no further apart than this meet

// The way out of two shapes whose middle lines meet: at right angles to both, and upwards if it can.
static qmVector FindWayOut(const qcHull& a, const qcHull& b) {
    const qmVector &lineA = a.m_axAxes[0], &lineB = b.m_axAxes[0];
    qmVector way = qmCross(lineA, lineB);
    if (qmVectorLength(way) < s_fNoDirection) {
        way = {0, 1, 0};
        for (const qmVector& line : {lineA, lineB}) way -= line * qmDot(way, line);
    }
    if (qmVectorLength(way) < s_fNoDirection) return {1, 0, 0};
    return qmVectorNormalise(way.y < 0 ? -way : way);
}

static qcGap RoundToRound(const qcHull& a, const qcHull& b) {
    auto points = qcClosestSegmentPoints(a.m_axPoints[0], a.m_axPoints[1], b.m_axPoints[0], b.m_axPoints[1]);
    qmVector between = points.m_xA - points.m_xB;
    float length = qmVectorLength(between);
    qmVector normal = length > s_fNoDirection ? between * (1 / length) : FindWayOut(a, b);
    const float apart = length - a.m_fRadius - b.m_fRadius;
    if (b.m_bHollow) {  // what lies within is as near to it as its furthest end
        const qmVector &centre = b.m_axPoints[0], start = a.m_axPoints[0] - centre, end = a.m_axPoints[1] - centre;
        const qmVector& out = qmDot(start, start) > qmDot(end, end) ? start : end;
        const float reach = qmVectorLength(out), within = b.m_fRadius - a.m_fRadius - reach;
        if (within > apart) return {within, reach > s_fNoDirection ? out * (-1 / reach) : -normal};
    }
    if (length < s_fSameLevel && a.m_fRadius == 0 && b.m_fRadius == 0) return {0, normal};
    return {apart, normal};
}

static bool IsCovered(const qcHull& triangle, qcFeature feature) {
    constexpr int Without01 = qcWithoutEdge01, Without12 = qcWithoutEdge12, Without20 = qcWithoutEdge20;
    constexpr int EdgesOfFeature[] = {
        0, Without01 | Without20, Without01 | Without12, Without12 | Without20, Without01, Without12, Without20};
    int edges = EdgesOfFeature[int(feature)];
    return edges != 0 && (triangle.m_iTriangleFlags & edges) == edges;
}

// The point on the middle line of a round hull that is nearest to the solid. From there the way to the solid is at
// right angles to the line.
static qmVector FindNearestOnLine(const qcHull& round, const qcHull& solid) {
    constexpr int MostSteps = 32;
    const qmVector &start = round.m_axPoints[0], &end = round.m_axPoints[1];
    if (start == end) return start;
    qmVector along = end - start, point, between;
    auto slopeAt = [&](float place) {
        point = start + along * place;
        between = point - qcNearest(solid, point);
        return qmDot(between, along);
    };
    float low = 0, high = 1, slopeAtLow = slopeAt(low);
    if (slopeAtLow >= 0) return start;
    float slopeAtHigh = slopeAt(high);
    if (slopeAtHigh <= 0) return end;
    for (int step = 0; step < MostSteps; ++step) {
        // Past an edge the slope rises all at once. Halving every other time finds that place, too.
        float part = step % 2 == 0 ? slopeAtLow / (slopeAtLow - slopeAtHigh) : 0.5f;
        float place = low + (high - low) * part, slope = slopeAt(place);
        if (std::fabs(slope) <= s_fSameLevel * qmVectorLength(between)) break;
        if (slope < 0) {
            low = place, slopeAtLow = slope;
        } else {
            high = place, slopeAtHigh = slope;
        }
    }
    return point;
}

// Nothing when the middle line passes through the triangle: then only the search for an axis helps.
static std::optional<qcGap> RoundToTriangle(const qcHull& round, const qcHull& triangle) {
    const qmVector &start = round.m_axPoints[0], &end = round.m_axPoints[1];
    const auto& corners = triangle.m_axPoints;
    qmVector normal = triangle.m_axAxes[0];
    float ofStart = qmDot(normal, start - corners[0]), ofEnd = qmDot(normal, end - corners[0]);
    // What is wholly behind it comes to it as to any other.
    bool oneSided = triangle.m_iTriangleFlags & qcOneSided && std::max(ofStart, ofEnd) >= -round.m_fRadius;
    bool behind = ofStart + ofEnd < 0 && !oneSided;  // the line's middle is
    if (behind) {
        ofStart = -ofStart, ofEnd = -ofEnd;
        normal = -normal;
    }
    float height = std::min(ofStart, ofEnd);
    qcGap overFace{height - round.m_fRadius, normal};
    if (height > round.m_fRadius + qcTouching) return overFace;

    auto isOverFace = [&](const qmVector& point) {
        return qcClosestPointOnTriangle(corners, point).m_eFeature == qcFeature::Face;
    };
    bool stands = isOverFace(ofStart <= ofEnd ? start : end);
    bool passes = ofStart * ofEnd < 0 && isOverFace(start + (end - start) * (ofStart / (ofStart - ofEnd)));
    if (oneSided ? stands || passes : stands && height >= 0) return overFace;
    if (passes) return {};
    qmVector nearest = FindNearestOnLine(round, triangle);
    qcTrianglePoint foot = qcClosestPointOnTriangle(corners, nearest);
    qmVector between = nearest - foot.m_xPoint;
    float length = qmVectorLength(between);
    if (length < qcTouching) {  // the line lies in the triangle, or passes through its edge
        if (ofStart * ofEnd < 0) return {};
        return overFace;
    }
    between *= 1 / length;
    // An edge that its neighbours cover from the front stands out at the back.
    const bool covered = !behind && IsCovered(triangle, foot.m_eFeature) && !qcIsFlat(round, triangle, between);
    return qcGap{length - round.m_fRadius, between, covered};
}

static std::pair<qmVector, qmVector> FindNearestPoints(const qcHull& a, const qcHull& b) {
    constexpr int MostPasses = 40;
    qmVector onA = a.m_axPoints[0], onB, before;
    for (int pass = 0; pass < MostPasses && (pass == 0 || qmDistanceSquared(onA, before) > 1e-8f); ++pass) {
        before = onA;
        onB = qcNearest(b, onA);
        onA = qcNearest(a, onB);
    }
    return {onA, onB};
}

// The point nearest to the origin on the solid that one to four corners span, or zero when the origin is inside.
// Corners that this point doesn't need are removed.
static qmVector KeepNearest(qcCorners& corners) {
    constexpr int None = -1;
    static constexpr int Kept[][3] = {{0, 1, 2},    {0, None, None}, {1, None, None}, {2, None, None},
                                      {0, 1, None}, {1, 2, None},    {2, 0, None}};  // by feature
    const qcCorners all = corners;
    const bool isSolid = all.m_iCount == 4;
    bool isInside = isSolid;
    qmVector nearest;
    for (size_t without = isSolid ? 0 : 3; without < 4; ++without) {
        std::array<qmVector, 3> face;
        for (size_t i = 0; i < 3; ++i) face[i] = all.m_axPoints[std::min(i + (i >= without), size_t(all.m_iCount) - 1)];
        if (isSolid) {
            const qmVector normal = qmCross(face[1] - face[0], face[2] - face[0]);
            const float own = qmDot(normal, all.m_axPoints[without] - face[0]), origin = -qmDot(normal, face[0]);
            isInside = isInside && own * origin > 0;
        }
        const qcTrianglePoint point = qcClosestPointOnTriangle(face, {});
        const bool isFirst = without == (isSolid ? 0 : 3);
        if (!isFirst && qmDot(point.m_xPoint, point.m_xPoint) >= qmDot(nearest, nearest)) continue;
        nearest = point.m_xPoint;
        corners.m_iCount = 0;
        for (int corner : Kept[size_t(point.m_eFeature)]) {
            if (corner != None) corners.Add(face[size_t(corner)]);
        }
    }
    return isInside ? qmVector() : nearest;
}

// The shortest of all differences between a point of A and one of B is looked for; these form a convex solid too.
// Rounding may lead the search astray, so the best way that was seen counts, not the last one.
qmVector qcFindWayBetween(const qmVector& start, const std::function<qmVector(const qmVector& way)>& nearest) {
    constexpr int MostSteps = 32;
    qcCorners corners;
    qmVector way = start, best{0, 0, 0};
    float furthest = qcGap::Unknown;
    for (int step = 0; step < MostSteps && qmDot(way, way) > 0; ++step) {
        const qmVector corner = nearest(way);
        const float length = qmVectorLength(way), apart = qmDot(way, corner) / length;
        if (apart > furthest) furthest = apart, best = way;
        if (step > 0 && length - apart <= s_fSameLevel) break;
        corners.Add(corner);
        way = KeepNearest(corners);
    }
    return best;
}

static qmVector FindWayBetween(const qcHull& a, const qcHull& b) {
    return qcFindWayBetween(a.m_axPoints[0] - b.m_axPoints[0],
                            [&](const qmVector& way) { return qcFindFurthest(a, -way) - qcFindFurthest(b, way); });
}

namespace {
// Convex shapes that are apart are so along a normal of a face, the product of two edges, or, when one is round, the
// line between their nearest points. Where they overlap, the shortest way out is along one of these too.
class SeparatingAxis {
public:
    SeparatingAxis(const qcHull& a, const qcHull& b) : m_xA(a), m_xB(b) {}

    qcGap Find() {
        if (TryAll() && (qcIsColumn(m_xA) || qcIsColumn(m_xB))) LiftOut();
        return m_xGap;
    }

private:
    // False when the shapes are further apart than qcTouching along this direction: that ends the search.
    bool Try(const qmVector& direction, bool mayWin = true) {
        float length = qmVectorLength(direction);
        if (length < s_fNoDirection) return true;
        qmVector axis = direction * (1 / length);
        qcInterval a = qcProject(m_xA, axis), b = qcProject(m_xB, axis);
        float above = a.m_fLow - b.m_fHigh, below = b.m_fLow - a.m_fHigh;
        float distance = std::max(above, below);
        if (distance > m_xGap.m_fDistance && (mayWin || distance > 0)) {
            m_xGap = {distance, above >= below ? axis : -axis};
        }
        return !(distance > qcTouching);
    }

    static std::span<const qmVector> Faces(const qcHull& hull) {
        return std::span(hull.m_axAxes).first(hull.m_eKind == Kind::Box ? 3 : 1);
    }

    // The edges of a triangle are its sides; those of all other hulls run along their axes.
    static qmVector Edge(const qcHull& hull, size_t i) {
        return hull.m_eKind == Kind::Triangle ? hull.m_axPoints[(i + 1) % 3] - hull.m_axPoints[i] : hull.m_axAxes[i];
    }
    static size_t CountEdges(const qcHull& hull) {
        return hull.m_eKind == Kind::Box || hull.m_eKind == Kind::Triangle ? 3 : 1;
    }
    static bool HasEdge(const qcHull& hull, size_t i) { return !(hull.m_iTriangleFlags & qcWithoutEdge01 << i); }

    // A way on which A leaves a triangle by a corner or edge that its neighbours cover can't win.
    bool TryWay(const qmVector& way) {
        if (m_xB.m_iTriangleFlags == 0) return Try(way);
        const qmVector towardsA = qmVectorNormalise(way), foremost = qcFindFront(m_xB, towardsA).Middle();
        return Try(way, !IsCovered(m_xB, qcClosestPointOnTriangle(m_xB.m_axPoints, foremost + towardsA).m_eFeature));
    }

    bool TryNearestPoints(const qcHull& a, const qcHull& b) {
        auto [onA, onB] = FindNearestPoints(a, b);
        return TryWay(onA - onB);
    }

    static qcHull Core(const qcHull& hull) {
        qcHull core = hull;
        if (qcIsColumn(hull)) core.m_eKind = Kind::Round;
        return core;
    }

    bool TryAll() {
        for (const qmVector& face : Faces(m_xA)) {
            if (!Try(face)) return false;
        }
        // What is round leaves a box upwards or downwards where that is no further than sideways.
        if (m_xA.m_fRadius > 0 && m_xB.m_eKind == Kind::Box && !Try(m_xB.m_axAxes[1])) return false;
        for (const qmVector& face : Faces(m_xB)) {
            if (!Try(face)) return false;
        }
        for (size_t a = 0; a < CountEdges(m_xA); ++a) {
            for (size_t b = 0; b < CountEdges(m_xB); ++b) {
                bool mayWin = HasEdge(m_xA, a) && HasEdge(m_xB, b);
                if (!Try(qmCross(Edge(m_xA, a), Edge(m_xB, b)), mayWin)) return false;
            }
        }
        if (m_xA.m_eKind == Kind::Box && (m_xB.m_eKind == Kind::Box || m_xB.m_eKind == Kind::Triangle)) return true;
        if (!qcIsColumn(m_xA) && !qcIsColumn(m_xB)) return TryNearestPoints(m_xA, m_xB);
        return TryWay(FindWayBetween(m_xA, m_xB)) && TryNearestPoints(Core(m_xA), Core(m_xB)) &&
               Try(FindWayOut(m_xA, m_xB));
    }

    // Over its face, or an edge that its neighbours cover, A leaves a triangle by no better way: this saves the search.
    bool IsOverGround(const qcHull& lifted, const qmVector& up) const {
        if (m_xB.m_iTriangleFlags == 0) return false;
        const qmVector lowest = qcFindFront(lifted, -up).Middle();
        const qcFeature below = qcClosestPointOnTriangle(m_xB.m_axPoints, lowest).m_eFeature;
        return below == qcFeature::Face || IsCovered(m_xB, below);
    }

    // The rim of a disc has edges in all directions. So lift A out of B: from there the nearest way tells a better one.
    void LiftOut() {
        constexpr int MostTimes = 8;
        constexpr float Above = 0.5f, Shorter = 0.001f;
        qcGap best = m_xGap;
        for (int time = 0; time < MostTimes; ++time, best = m_xGap) {
            const qcHull lifted = qcMoveHull(m_xA, best.m_xNormal * (Above - best.m_fDistance));
            if (IsOverGround(lifted, best.m_xNormal)) break;
            TryWay(FindWayBetween(lifted, m_xB));
            if (m_xGap.m_fDistance < best.m_fDistance + Shorter) break;
        }
        m_xGap = best;
    }

    const qcHull &m_xA, &m_xB;
    qcGap m_xGap;
};
}  // namespace

// Measures by the nearest points. Nothing when the middle line of the round hull passes through the solid: then only
// the search for an axis helps.
static std::optional<qcGap> RoundToSolid(const qcHull& round, const qcHull& solid) {
    qmVector onRound = FindNearestOnLine(round, solid), onSolid = qcNearest(solid, onRound);
    qmVector between = onRound - onSolid;
    float length = qmVectorLength(between);
    if (length < qcTouching) return {};
    qmVector normal = between * (1 / length);
    return qcGap{qcProject(round, normal).m_fLow - qcProject(solid, normal).m_fHigh, normal};
}

// The same search for two boxes, whose fifteen axes all follow from the nine cosines between theirs.
static qcGap BoxToBox(const qcHull& a, const qcHull& b) {
    const float *halfA = a.m_afHalfSize, *halfB = b.m_afHalfSize;
    qmVector between = a.m_axPoints[0] - b.m_axPoints[0];
    float cosines[3][3], sizes[3][3], alongA[3], alongB[3];
    for (size_t i = 0; i < 3; ++i) {
        alongA[i] = qmDot(between, a.m_axAxes[i]);
        alongB[i] = qmDot(between, b.m_axAxes[i]);
        for (size_t j = 0; j < 3; ++j) {
            cosines[i][j] = qmDot(a.m_axAxes[i], b.m_axAxes[j]);
            sizes[i][j] = std::fabs(cosines[i][j]);
        }
    }
    qcGap gap;
    auto tryAxis = [&](float offset, float reach, const auto& getAxis) {
        float distance = std::fabs(offset) - reach;
        if (distance > gap.m_fDistance) gap = {distance, getAxis() * (offset < 0 ? -1.f : 1.f)};
        return !(distance > qcTouching);
    };
    for (size_t i = 0; i < 3; ++i) {
        float reach = halfA[i] + sizes[i][0] * halfB[0] + sizes[i][1] * halfB[1] + sizes[i][2] * halfB[2];
        if (!tryAxis(alongA[i], reach, [&] { return a.m_axAxes[i]; })) return gap;
        reach = halfB[i] + sizes[0][i] * halfA[0] + sizes[1][i] * halfA[1] + sizes[2][i] * halfA[2];
        if (!tryAxis(alongB[i], reach, [&] { return b.m_axAxes[i]; })) return gap;
    }
    for (size_t i = 0; i < 3; ++i) {
        size_t i1 = (i + 1) % 3, i2 = (i + 2) % 3;
        for (size_t j = 0; j < 3; ++j) {
            size_t j1 = (j + 1) % 3, j2 = (j + 2) % 3;
            float square = 1 - cosines[i][j] * cosines[i][j];
            if (square < s_fNoDirection) continue;
            float scale = 1 / std::sqrt(square);
            float offset = alongA[i2] * cosines[i1][j] - alongA[i1] * cosines[i2][j];
            float reach = halfA[i1] * sizes[i2][j] + halfA[i2] * sizes[i1][j] + halfB[j1] * sizes[i][j2] +
                          halfB[j2] * sizes[i][j1];
            auto getAxis = [&] { return qmCross(a.m_axAxes[i], b.m_axAxes[j]) * scale; };
            if (!tryAxis(offset * scale, reach * scale, getAxis)) return gap;
        }
    }
    return gap;
}

qcGap qcMeasureGap(const qcHull& a, const qcHull& b) {
    if (b.m_eKind == Kind::Plane) {
        const qmVector& plane = b.m_axAxes[0];
        return {qcProject(a, plane).m_fLow - plane.w, plane};
    }
    if (a.m_eKind == Kind::Round && b.m_eKind == Kind::Round) return RoundToRound(a, b);
    if (a.m_eKind == Kind::Box && b.m_eKind == Kind::Box) return BoxToBox(a, b);
    if (a.m_eKind == Kind::Round) {
        auto gap = b.m_eKind == Kind::Triangle ? RoundToTriangle(a, b) : RoundToSolid(a, b);
        if (gap) return *gap;
    }
    return SeparatingAxis(a, b).Find();
}

bool qcIsFlat(const qcHull& a, const qcHull& b, const qmVector& normal) {
    constexpr float NearlyFlat = 0.985f;
    return b.m_eKind == Kind::Triangle &&
           std::fabs(qmDot(normal, b.m_axAxes[0])) > (qcIsPointOrBall(a) || qcIsColumn(a) ? qcFlat : NearlyFlat);
}
