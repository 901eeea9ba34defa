#include "Quessa/Collision/HullTests.h"

#include <algorithm>
#include <cmath>
#include <limits>

using Kind = qcHull::Kind;

static constexpr qmVector s_xUp{0, 1, 0};         // out of whatever exactly coincides
static constexpr float s_fTouching = 0.001f;      // a moving shape that came so near has arrived
static constexpr float s_fOnSurface = 0.005f;     // a corner this far beside a face still lies over it
static constexpr float s_fNoDirection = 0.0001f;  // the length below which a product of two axes says nothing
static constexpr float s_fFlat = 0.9999f;         // the cosine between a triangle's normal and one that is the same
static constexpr float s_fNearlyFlat = 0.985f;    // a normal so near to a triangle's becomes the triangle's

// ---- The contacts

void qcContactList::Add(const qcContact& contact) {
    auto comesFirst = [](const qcContact& a, const qcContact& b) {
        return a.m_fFraction < b.m_fFraction || (a.m_fFraction == b.m_fFraction && a.m_fDepth > b.m_fDepth);
    };
    auto place = std::ranges::upper_bound(Get(), contact, comesFirst);
    if (place == m_axRoom.end()) return;
    if (!IsFull()) ++m_iCount;
    std::move_backward(place, Get().end() - 1, Get().end());
    *place = contact;
}

void qcContactList::Remove(size_t index) {
    std::ranges::copy(Get().subspan(index + 1), Get().subspan(index).begin());
    --m_iCount;
}

// ---- How far apart two shapes are

namespace {
// Along its normal. While they are apart they may be further away than it says, never nearer.
struct Gap {
    float m_fDistance = -std::numeric_limits<float>::max();  // below 0 they overlap
    qmVector m_xNormal = s_xUp;                              // from B towards A
    std::optional<qmVector> m_xPoint = {};
    bool m_bCovered = false;  // a neighbour of the triangle has what is nearest to it
};
}  // namespace

static Gap RoundToRound(const qcHull& a, const qcHull& b) {
    auto points = qcClosestSegmentPoints(a.m_axPoints[0], a.m_axPoints[1], b.m_axPoints[0], b.m_axPoints[1]);
    qmVector between = points.m_xA - points.m_xB;
    float length = qmVectorLength(between);
    qmVector normal = length > 0 ? between * (1 / length) : s_xUp;
    qmVector point = points.m_xA - normal * a.m_fRadius;
    if (b.m_bHollow && length < b.m_fRadius) {
        return {b.m_fRadius - a.m_fRadius - length, -normal, points.m_xA + normal * a.m_fRadius};
    }
    return {length - a.m_fRadius - b.m_fRadius, normal, point};
}

static bool IsCovered(const qcHull& triangle, qcFeature feature) {
    constexpr int Without01 = qcWithoutEdge01, Without12 = qcWithoutEdge12, Without20 = qcWithoutEdge20;
    constexpr int EdgesOfFeature[] = {
        0, Without01 | Without20, Without01 | Without12, Without12 | Without20, Without01, Without12, Without20};
    int edges = EdgesOfFeature[int(feature)];
    return edges != 0 && (triangle.m_iTriangleFlags & edges) == edges;
}

static Gap RoundToTriangle(const qcHull& round, const qcHull& triangle) {
    using enum qcFeature;
    const qmVector &start = round.m_axPoints[0], &end = round.m_axPoints[1];
    const auto& corners = triangle.m_axPoints;
    qmVector normal = triangle.m_axAxes[0];
    float ofStart = qmDot(normal, start - corners[0]), ofEnd = qmDot(normal, end - corners[0]);
    bool oneSided = triangle.m_iTriangleFlags & qcOneSided;
    if (oneSided && std::max(ofStart, ofEnd) < -round.m_fRadius) {
        return {-std::max(ofStart, ofEnd) - round.m_fRadius, -normal};
    }
    if (ofStart + ofEnd < 0 && !oneSided) {  // the middle tells on which side it is
        ofStart = -ofStart, ofEnd = -ofEnd;
        normal = -normal;
    }
    float height = std::min(ofStart, ofEnd);
    Gap overFace{height - round.m_fRadius, normal};
    if (height > round.m_fRadius) return overFace;

    const qmVector& lower = ofStart <= ofEnd ? start : end;
    qcTrianglePoint foot = qcClosestOnTriangle(corners, lower);
    if (foot.m_eFeature == Face && (height >= 0 || oneSided)) return overFace;
    qmVector from = lower;
    if (start != end) {
        const qmVector& upper = ofStart <= ofEnd ? end : start;
        float upperHeight = std::max(ofStart, ofEnd);
        bool crosses = height < 0 && upperHeight > 0;
        qmVector middle = crosses ? lower + (upper - lower) * (height / (height - upperHeight)) : upper;
        qcTrianglePoint other = qcClosestOnTriangle(corners, middle);
        if (crosses && other.m_eFeature == Face) return overFace;
        auto takeNearer = [&](const qmVector& onRound, const qcTrianglePoint& point) {
            if (qmDistanceSquared(onRound, point.m_xPoint) >= qmDistanceSquared(from, foot.m_xPoint)) return;
            from = onRound, foot = point;
        };
        if (!crosses) takeNearer(upper, other);
        constexpr qcFeature Corners[] = {Corner0, Corner1, Corner2}, Edges[] = {Edge01, Edge12, Edge20};
        for (size_t i = 0; i < 3; ++i) {
            size_t next = (i + 1) % 3;
            auto points = qcClosestSegmentPoints(start, end, corners[i], corners[next]);
            bool atStart = points.m_fAlongB <= 0, atEnd = points.m_fAlongB >= 1;
            takeNearer(points.m_xA, {points.m_xB, atStart ? Corners[i] : atEnd ? Corners[next] : Edges[i]});
        }
    }
    qmVector between = from - foot.m_xPoint;
    float length = qmVectorLength(between);
    if (length > 0) between *= 1 / length;
    bool flat = length <= 0 || qmDot(between, normal) > s_fFlat;
    return {length - round.m_fRadius, flat ? normal : between, foot.m_xPoint,
            !flat && IsCovered(triangle, foot.m_eFeature)};
}

namespace {
// Convex shapes that are apart are so along a normal of a face, the product of two edges, or, when one is round, the
// line between their nearest points. Where they overlap, the shortest way out is along one of these too.
class SeparatingAxis {
public:
    SeparatingAxis(const qcHull& a, const qcHull& b) : m_xA(a), m_xB(b) {}

    Gap Find() {
        TryAll();
        return m_xGap;
    }

private:
    // False ends the search.
    bool Try(const qmVector& direction, bool mayWin = true) {
        float length = qmVectorLength(direction);
        if (length < s_fNoDirection) return true;
        qmVector axis = direction * (1 / length);
        qcInterval a = qcProject(m_xA, axis), b = qcProject(m_xB, axis);
        float above = a.m_fLow - b.m_fHigh, below = b.m_fLow - a.m_fHigh;
        float distance = std::max(above, below);
        if (distance > 0 || (mayWin && distance > m_xGap.m_fDistance)) {
            m_xGap = {distance, above >= below ? axis : -axis};
        }
        return !(distance > 0);
    }

    static std::span<const qmVector> Faces(const qcHull& hull) {
        return std::span(hull.m_axAxes).first(hull.m_eKind == Kind::Box ? 3 : 1);
    }

    // A triangle's are its sides; all others have edges along their axes.
    static qmVector Edge(const qcHull& hull, size_t i) {
        return hull.m_eKind == Kind::Triangle ? hull.m_axPoints[(i + 1) % 3] - hull.m_axPoints[i] : hull.m_axAxes[i];
    }
    static size_t CountEdges(const qcHull& hull) {
        return hull.m_eKind == Kind::Box || hull.m_eKind == Kind::Triangle ? 3 : 1;
    }
    static bool HasEdge(const qcHull& hull, size_t i) { return !(hull.m_iTriangleFlags & qcWithoutEdge01 << i); }

    bool TryNearestPoints(const qcHull& a, const qcHull& b) {
        constexpr int MostPasses = 40;
        qmVector onA = a.m_axPoints[0], onB = a.m_axPoints[0], before;
        for (int pass = 0; pass < MostPasses && (pass == 0 || qmDistanceSquared(onA, before) > 1e-8f); ++pass) {
            before = onA;
            onB = qcNearest(b, onA);
            onA = qcNearest(a, onB);
        }
        bool covered = b.m_eKind == Kind::Triangle && IsCovered(b, qcClosestOnTriangle(b.m_axPoints, onA).m_eFeature);
        return Try(onA - onB, !covered);
    }

    static bool IsColumn(const qcHull& hull) { return hull.m_eKind == Kind::Cylinder || hull.m_eKind == Kind::Cone; }
    static qcHull Core(const qcHull& hull) {
        qcHull core = hull;
        if (IsColumn(hull)) core.m_eKind = Kind::Round;
        return core;
    }

    bool TryAll() {
        for (const qmVector& face : Faces(m_xA)) {
            if (!Try(face)) return false;
        }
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
        if (!TryNearestPoints(m_xA, m_xB)) return false;
        return !(IsColumn(m_xA) || IsColumn(m_xB)) || TryNearestPoints(Core(m_xA), Core(m_xB));
    }

    const qcHull &m_xA, &m_xB;
    Gap m_xGap;
};
}  // namespace

static Gap Measure(const qcHull& a, const qcHull& b) {
    if (b.m_eKind == Kind::Plane) {
        const qmVector& plane = b.m_axAxes[0];
        return {qcProject(a, plane).m_fLow - plane.w, plane};
    }
    if (a.m_eKind == Kind::Round && b.m_eKind == Kind::Round) return RoundToRound(a, b);
    if (a.m_eKind == Kind::Round && b.m_eKind == Kind::Triangle) return RoundToTriangle(a, b);
    Gap gap = SeparatingAxis(a, b).Find();
    if (b.m_eKind == Kind::Triangle) {
        float facing = qmDot(gap.m_xNormal, b.m_axAxes[0]);
        if (std::fabs(facing) > s_fNearlyFlat) gap.m_xNormal = b.m_axAxes[0] * (facing > 0 ? 1.f : -1.f);
    }
    return gap;
}

// ---- Where they touch

static bool LiesOn(const qcHull& hull, const qmVector& point) {
    float reach = (hull.m_eKind == Kind::Round ? hull.m_fRadius : 0) + s_fOnSurface;
    return qmDistanceSquared(qcNearest(hull, point), point) <= reach * reach;
}

// For two edges that cross: a point that both solids share, or nearly so.
static qmVector FindMiddle(const qcHull& a, const qcHull& b) {
    qmVector point = qcNearest(b, a.m_axPoints[0]);
    for (int pass = 0; pass < 4; ++pass) point = qcNearest(b, qcNearest(a, point));
    return point;
}

static qcFeature FeatureAt(const qcHull& triangle, const qmVector& normal, const qmVector& point) {
    if (triangle.m_eKind != Kind::Triangle) return qcFeature::Face;
    if (std::fabs(qmDot(normal, triangle.m_axAxes[0])) > s_fFlat) return qcFeature::Face;
    return qcClosestOnTriangle(triangle.m_axPoints, point).m_eFeature;
}

void qcCollideHulls(const qcHull& a, const qcHull& b, const qmVector* motion, const qcMeshSpot& onA,
                    const qcMeshSpot& onB, qcContactList& found) {
    constexpr int MostSteps = 32;
    qcContact contact;
    contact.m_xA = onA, contact.m_xB = onB;
    qcHull moved = a;
    Gap gap = Measure(a, b);
    contact.m_bOverlapped = gap.m_fDistance <= 0;
    if (!contact.m_bOverlapped) {
        // As they are never nearer than the gap, they can't meet before its normal has been travelled.
        if (!motion) return;
        for (int step = 0; !(gap.m_fDistance <= s_fTouching) || step == 0; ++step) {
            float speed = -qmDot(*motion, gap.m_xNormal);
            if (!(speed * (1 - contact.m_fFraction) >= gap.m_fDistance) || step == MostSteps) return;
            contact.m_fFraction += gap.m_fDistance / speed;
            moved = qcMoveHull(a, *motion * contact.m_fFraction);
            Gap next = Measure(moved, b);
            if (next.m_fDistance <= 0) next.m_xNormal = gap.m_xNormal;
            gap = next;
        }
    }
    if (gap.m_bCovered) return;

    contact.m_xNormal = gap.m_xNormal;
    auto add = [&](const qmVector& point, float depth) {
        contact.m_xPoint = point;
        contact.m_fDepth = contact.m_bOverlapped ? depth : 0;
        contact.m_xB.m_eFeature = FeatureAt(b, contact.m_xNormal, point);
        found.Add(contact);
    };
    int corners = 0;
    auto addCorners = [&](const qcHull& hull, const qcHull& face, const qmVector& normal) {
        float surface = qcProject(face, normal).m_fHigh;
        for (const qmVector& corner : qcGetCorners(hull, -normal)) {
            float depth = surface - qmDot(corner, normal);
            if (depth < (contact.m_bOverlapped ? 0 : -s_fOnSurface) || !LiesOn(face, corner + normal * depth)) continue;
            add(corner, depth);
            ++corners;
        }
    };
    addCorners(moved, b, gap.m_xNormal);
    const int enoughToRestOn = a.m_eKind == Kind::Round ? 1 : 3;
    if (corners < enoughToRestOn) addCorners(b, moved, -gap.m_xNormal);
    if (corners == 0) add(gap.m_xPoint ? *gap.m_xPoint : FindMiddle(moved, b), -gap.m_fDistance);
}
