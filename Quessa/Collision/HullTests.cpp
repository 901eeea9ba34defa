#include "Quessa/Collision/HullTests.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Collision/Gap.h"

using Kind = qcHull::Kind;

static constexpr float s_fOnSurface = 0.005f;   // a corner this far outside a face still touches it
static constexpr float s_fOnTriangle = 0.002f;  // and so does a point that lies still beside a triangle

// ---- The contacts

void qcContactList::Add(const qcContact& contact) {
    auto place = std::ranges::upper_bound(Get(), contact, qcComesFirst);
    if (place == m_axRoom.end()) return;
    if (!IsFull()) ++m_iCount;
    std::move_backward(place, Get().end() - 1, Get().end());
    *place = contact;
}

void qcContactList::Remove(size_t index) {
    std::ranges::copy(Get().subspan(index + 1), Get().subspan(index).begin());
    --m_iCount;
}

// ---- Where they touch

// The feature of the triangle that was touched: from there the normal leads away from the whole triangle.
static qcFeature FindFeature(const qcHull& triangle, const qmVector& normal, const qmVector& point) {
    if (triangle.m_eKind != Kind::Triangle) return qcFeature::Face;
    if (std::fabs(qmDot(normal, triangle.m_axAxes[0])) > qcFlat) return qcFeature::Face;
    return qcClosestPointOnTriangle(triangle.m_axPoints, point + normal).m_eFeature;
}

static float DistanceFrom(const qcHull& hull, const qmVector& point) {
    return qmDistance(qcNearest(hull, point), point);
}

// The nearest point to the start that both solids share.
static qmVector FindShared(const qcHull& a, const qcHull& b, const qmVector& start) {
    constexpr int MostPasses = 16;
    qmVector point = qcNearest(b, start), before;
    for (int pass = 0; pass < MostPasses && (pass == 0 || qmDistanceSquared(point, before) > 1e-6f); ++pass) {
        before = point;
        point = qcNearest(b, qcNearest(a, point));
    }
    return point;
}

// The middle of that corner, edge or face which lies on the other solid, or, where it hangs over, of the part that
// does. Edges touch where they cross.
static qmVector FindMiddle(const qcHull& a, const qcHull& b, const qcGap& gap) {
    const qcFront onA = qcFindFront(a, -gap.m_xNormal), onB = qcFindFront(b, gap.m_xNormal);
    const float beyondB = DistanceFrom(b, onA.Middle()), beyondA = DistanceFrom(a, onB.Middle());
    const float ahead = a.m_eKind == Kind::Box ? -s_fOnSurface : s_fOnSurface;  // what stands on a box tells the place
    const bool isCorner = onA.IsCorner() || onB.IsCorner();
    const bool isA = b.m_eKind == Kind::Plane || (isCorner ? onA.IsCorner() : beyondB <= beyondA + ahead);
    const qcFront& front = isA ? onA : onB;
    if ((isA ? beyondB : beyondA) <= std::max(0.f, -gap.m_fDistance) + s_fOnSurface)
        return FindShared(a, b, front.Middle());
    if (!isCorner && !onA.m_bFace && !onB.m_bFace) {
        const auto nearest = qcClosestSegmentPoints(onA.m_xStart, onA.m_xEnd, onB.m_xStart, onB.m_xEnd);
        return (nearest.m_xA + nearest.m_xB) * 0.5f;
    }
    return (FindShared(a, b, front.m_xStart) + FindShared(a, b, front.m_xEnd)) * 0.5f;
}

static bool IsPost(const qcHull& hull) {
    return hull.m_fRadius > 0 && !qcIsBall(hull);
}

// Where two shapes touch that each lie around a line. Posts overlap others halfway between the two lines; but what
// stands on a column does so above its footing.
static qmVector FindPlaceBetweenLines(const qcHull& a, const qcHull& b, const qcGap& gap, bool overlap) {
    const auto &pointsA = a.m_axPoints, &pointsB = b.m_axPoints;
    if (a.m_bStaysUpright && b.m_bStaysUpright) return (pointsA[0] + pointsB[0]) * 0.5f;
    const qmVector& normal = gap.m_xNormal;
    const auto nearest = qcClosestSegmentPoints(pointsA[0], pointsA[1], pointsB[0], pointsB[1]);
    auto isPoint = [](const qcHull& hull) { return hull.m_fRadius == 0 && !qcIsLine(hull); };
    const bool isHalfway = (IsPost(a) && !isPoint(b)) || (IsPost(b) && !isPoint(a));
    if (!isHalfway || !(overlap || qcIsColumn(b)))
        return b.m_fRadius == 0 ? nearest.m_xB : nearest.m_xA - normal * a.m_fRadius;
    const qmVector halfway = (nearest.m_xA + nearest.m_xB) * 0.5f;
    if (!qcIsColumn(b)) return halfway;
    const qmVector place = FindMiddle(a, b, gap);
    return overlap || qcIsColumn(a) ? place + normal * qmDot(normal, halfway - place) : place;
}

static float GetHeight(const qcHull& triangle, const qmVector& point) {
    return qmDot(triangle.m_axAxes[0], point - triangle.m_axPoints[0]);
}

// Where a line passes through a triangle.
static qmVector FindCrossing(const qcHull& line, const qcHull& triangle) {
    const qmVector &start = line.m_axPoints[0], &end = line.m_axPoints[1];
    const float ofStart = std::fabs(GetHeight(triangle, start)), ofEnd = std::fabs(GetHeight(triangle, end));
    return start + (end - start) * (ofStart / (ofStart + ofEnd));
}

// The one point for which two shapes touch that don't rest on their corners.
static qmVector FindPlace(const qcHull& a, const qcHull& b, const qcGap& gap, bool overlap) {
    const qmVector &normal = gap.m_xNormal, &centre = a.m_axPoints[0];
    const bool isRoundA = a.m_eKind == Kind::Round, isRoundB = b.m_eKind == Kind::Round;
    if (qcIsBall(a) && qcIsColumn(b)) return centre - normal * (a.m_fRadius + gap.m_fDistance);
    if (qcIsPointOrBall(a) && !isRoundB) return qcNearest(b, centre);
    if (overlap && qcIsLine(a) && b.m_eKind == Kind::Triangle) return qcNearest(b, FindCrossing(a, b));
    if ((isRoundA || qcIsColumn(a)) && (isRoundB || qcIsColumn(b))) return FindPlaceBetweenLines(a, b, gap, overlap);
    if (!isRoundA) return FindMiddle(a, b, gap);
    const qcFront front = qcFindFront(a, -normal);
    if (a.m_fRadius > 0 && front.IsCorner()) return front.m_xStart;
    return qcNearest(a, FindMiddle(a, b, gap)) - normal * a.m_fRadius;
}

namespace {
struct Arrival {
    float m_fFraction;
    qcHull m_xHull;
    qcGap m_xGap;
};
}  // namespace

static bool IsWithinShell(const qcHull& a, const qcHull& b) {
    auto isNear = [&](const qmVector& end) { return qmDistance(end, b.m_axPoints[0]) < b.m_fRadius; };
    return b.m_bHollow && isNear(a.m_axPoints[0]) && isNear(a.m_axPoints[1]);
}

// Finds when A, on its way, first touches B. A can't touch B before it has travelled the width of the gap along the
// gap's normal, so each step moves it just that far and measures again. A shell is reached from within on any way.
static std::optional<Arrival> FindArrival(const qcHull& a, const qcHull& b, const qmVector& motion, qcGap gap) {
    constexpr int MostSteps = 32;
    const bool isWithin = IsWithinShell(a, b);
    float fraction = 0;
    for (int step = 0; step < MostSteps; ++step) {
        const float speed = isWithin ? qmVectorLength(motion) : -qmDot(motion, gap.m_xNormal);
        if (!(speed > 0 && speed * (1 - fraction) >= gap.m_fDistance)) return {};
        fraction += gap.m_fDistance / speed;
        qcHull moved = qcMoveHull(a, motion * fraction);
        qcGap next = qcMeasureGap(moved, b);
        if (next.m_fDistance <= qcTouching) {
            // Rounding may have carried it into the solid, or a point through the triangle.
            if (next.m_fDistance <= 0 || qmDot(next.m_xNormal, motion) > 0) next.m_xNormal = gap.m_xNormal;
            return Arrival{fraction, moved, next};
        }
        gap = next;
    }
    return {};
}

namespace {
// Adds the points where two shapes touch.
class Touch {
public:
    Touch(const qcContact& contact, const qcHull& a, const qcHull& b, const qcGap& gap, qcContactList& found)
        : m_xContact(contact), m_xA(a), m_xB(b), m_xGap(gap), m_xFound(found) {}

    // Boxes rest on all their corners: with a single one they would tip over it. So does whatever lies on a plane,
    // except columns.
    void Add() {
        constexpr int EnoughToRestOn = 3;
        const bool isBox = m_xA.m_eKind == Kind::Box, isOnBox = m_xB.m_eKind == Kind::Box;
        int corners = 0;
        if (isBox ? !qcIsColumn(m_xB) : m_xB.m_eKind == Kind::Plane && !qcIsColumn(m_xA))
            corners = AddCorners(m_xA, m_xB, m_xContact.m_xNormal);
        if (isBox && isOnBox && corners < EnoughToRestOn) corners += AddCorners(m_xB, m_xA, -m_xContact.m_xNormal);
        // Boxes that cross an edge with one of theirs may also have a corner that lies less deep.
        const bool mayCross = isBox && (isOnBox || m_xContact.m_xB.m_eFeature != qcFeature::Face);
        const bool isDeeper = mayCross && m_fDeepest < -m_xGap.m_fDistance - s_fOnSurface;
        if (corners == 0 || isDeeper)
            AddPoint(FindPlace(m_xA, m_xB, m_xGap, m_xContact.m_bOverlapped), -m_xGap.m_fDistance);
    }

private:
    int AddCorners(const qcHull& hull, const qcHull& face, const qmVector& normal) {
        const float surface = qcProject(face, normal).m_fHigh, least = m_xContact.m_bOverlapped ? 0 : -s_fOnSurface;
        const bool isCapsule = hull.m_eKind == Kind::Round && !qcIsPointOrBall(hull);
        int count = 0;
        for (const qmVector& corner : qcGetCorners(hull, -normal)) {
            const float depth = surface - qmDot(corner, normal);
            const qmVector above = corner + normal * depth;
            if (depth < least || qmDistanceSquared(qcNearest(face, above), above) > s_fOnSurface * s_fOnSurface)
                continue;
            AddPoint(isCapsule ? corner + normal * std::min(depth, hull.m_fRadius) : corner, depth);
            ++count;
        }
        return count;
    }

    void AddPoint(const qmVector& point, float depth) {
        m_fDeepest = std::max(m_fDeepest, depth);
        m_xContact.m_xPoint = point;
        m_xContact.m_fDepth = m_xContact.m_bOverlapped ? depth : 0;
        m_xContact.m_xB.m_eFeature = FindFeature(m_xB, m_xContact.m_xNormal, point + m_xContact.m_xNormal * depth);
        m_xFound.Add(m_xContact);
    }

    qcContact m_xContact;
    const qcHull &m_xA, &m_xB;
    const qcGap& m_xGap;
    qcContactList& m_xFound;
    float m_fDeepest = qcGap::Unknown;
};
}  // namespace

// ---- Shapes without an inside

// Two triangles cross in a line: its ends are where they touch. A leaves on the side of B on which it reaches furthest.
static void qcCollideTriangleTriangle(qcContact contact, const qcHull& a, const qcHull& b, qcContactList& found) {
    const qmVector& plane = b.m_axAxes[0];
    float heights[3];
    for (size_t i = 0; i < 3; ++i) heights[i] = qmDot(plane, a.m_axPoints[i] - b.m_axPoints[0]);
    const auto [lowest, highest] = std::ranges::minmax(heights);
    qcCorners ends;
    for (auto [i, j] : {std::pair(0, 1), {0, 2}, {2, 1}}) {
        if ((heights[i] < 0) == (heights[j] < 0)) continue;
        const qmVector &one = a.m_axPoints[size_t(i)], &other = a.m_axPoints[size_t(j)];
        ends.Add(one + (other - one) * (heights[i] / (heights[i] - heights[j])));
    }
    if (ends.m_iCount < 2) return;
    const qmVector start = ends.m_axPoints[0], way = ends.m_axPoints[1] - start;
    float from = 0, to = 1;
    for (size_t i = 0; i < 3; ++i) {
        const qmVector &corner = b.m_axPoints[i], inwards = qmCross(plane, b.m_axPoints[(i + 1) % 3] - corner);
        const float inside = qmDot(inwards, start - corner), gain = qmDot(inwards, way);
        if (gain > 0) from = std::max(from, -inside / gain);
        if (gain < 0) to = std::min(to, -inside / gain);
        if (gain == 0 && inside < 0) return;
    }
    if (from > to) return;
    const bool isAbove = highest >= -lowest;
    contact.m_xNormal = isAbove ? plane : -plane;
    contact.m_fDepth = isAbove ? -lowest : highest;
    for (float place : {from, to}) {
        contact.m_xPoint = start + way * place;
        found.Add(contact);
    }
}

// Where a point that goes from here to there enters a solid; nothing if it begins inside.
static std::optional<Arrival> FindEntry(qcHull point, const qcHull& solid, const qmVector& from, const qmVector& to) {
    point.m_axPoints.fill(from);
    const qcGap gap = qcMeasureGap(point, solid);
    return gap.m_fDistance > 0 ? FindArrival(point, solid, to - from, gap) : std::nullopt;
}

// A line touches a solid where it enters and where it leaves: where each end would arrive on its way to the other one.
// One that goes right through a column does so once: it gets out sideways.
static void AddPassage(qcContact contact, const qcHull& line, const qcHull& solid, qcContactList& found) {
    const auto& ends = line.m_axPoints;
    const std::optional<Arrival> entries[] = {FindEntry(line, solid, ends[0], ends[1]),
                                              FindEntry(line, solid, ends[1], ends[0])};
    if (entries[0] && entries[1] && qcIsColumn(solid)) {
        qcHull core = solid, within = line;
        core.m_eKind = Kind::Round;
        for (size_t i = 0; i < 2; ++i) within.m_axPoints[i] = entries[i]->m_xHull.m_axPoints[0];
        const qcGap gap = qcMeasureGap(within, core);
        contact.m_xNormal = gap.m_xNormal;
        contact.m_xPoint = FindPlace(within, core, gap, false);
        contact.m_fDepth = -gap.m_fDistance;
        found.Add(contact);
        return;
    }
    for (size_t i = 0; i < 2; ++i) {
        if (!entries[i]) continue;
        contact.m_xNormal = entries[i]->m_xGap.m_xNormal;
        contact.m_xPoint = ends[i] + (ends[1 - i] - ends[i]) * entries[i]->m_fFraction;
        contact.m_fDepth = qmDot(contact.m_xPoint - ends[1 - i], contact.m_xNormal);
        found.Add(contact);
    }
}

// ---- All pairs

// A point that passes through a solid, or a ball through another one, also leaves it again.
static void AddExit(qcContact contact, const qcHull& a, const qcHull& b, const qmVector& motion, qcContactList& found) {
    const bool hasInside = b.m_eKind == Kind::Box || (b.m_fRadius > 0 && !b.m_bHollow);
    if (found.IsFull() || !qcIsPointOrBall(a) || !hasInside || !(a.m_fRadius == 0 || qcIsPointOrBall(b))) return;
    const qmVector& centre = a.m_axPoints[0];
    const auto exit = FindEntry(a, b, centre + motion, centre);
    if (!exit) return;
    contact.m_fFraction = 1 - exit->m_fFraction;
    contact.m_xNormal = -exit->m_xGap.m_xNormal;
    contact.m_xPoint = FindPlace(exit->m_xHull, b, exit->m_xGap, false);
    found.Add(contact);
}

// Whether shapes touch that meet without an overlap. Balls and discs have to sink in, except that balls lie on planes
// and triangles.
static bool TouchesWithoutDepth(const qcHull& a, const qcHull& b) {
    if (b.m_eKind == Kind::Plane) return !qcIsColumn(a);
    if (b.m_eKind == Kind::Triangle)
        return !qcIsLine(a) || GetHeight(b, a.m_axPoints[0]) != GetHeight(b, a.m_axPoints[1]);
    return qcIsLine(a) || qcIsLine(b) || !(qcIsBall(a) || qcIsBall(b));
}

void qcCollideHulls(const qcHull& a, const qcHull& b, const qmVector* motion, const qcMeshSpot& onA,
                    const qcMeshSpot& onB, qcContactList& found) {
    // Balls, boxes and other cones meet the slope of a cone, all else the cylinder around it.
    if (b.m_eKind == Kind::Cone && a.m_eKind != Kind::Box && a.m_eKind != Kind::Cone && !qcIsBall(a)) {
        qcHull around = b;
        around.m_eKind = Kind::Cylinder;
        return qcCollideHulls(a, around, motion, onA, onB, found);
    }
    qcGap gap = qcMeasureGap(a, b);
    if (gap.m_fDistance == qcGap::Unknown) return;  // a coordinate is not a number
    const bool isStillPoint = !motion && a.m_fRadius == 0 && qcIsPointOrBall(a);
    if (isStillPoint && b.m_eKind == Kind::Triangle && std::fabs(gap.m_fDistance) <= s_fOnTriangle) gap.m_fDistance = 0;
    qcContact contact{.m_xA = onA, .m_xB = onB};
    contact.m_bOverlapped = gap.m_fDistance < 0 || (gap.m_fDistance == 0 && TouchesWithoutDepth(a, b));
    if (contact.m_bOverlapped && a.m_eKind == Kind::Triangle && b.m_eKind == Kind::Triangle) {
        qcCollideTriangleTriangle(contact, a, b, found);
    } else if (contact.m_bOverlapped && qcIsLine(a) && (b.m_eKind == Kind::Box || qcIsColumn(b))) {
        AddPassage(contact, a, b, found);
    } else if (contact.m_bOverlapped) {
        contact.m_xNormal = gap.m_xNormal;
        if (qcIsFlat(a, b, gap.m_xNormal))
            contact.m_xNormal = b.m_axAxes[0] * (qmDot(b.m_axAxes[0], gap.m_xNormal) < 0 ? -1.f : 1.f);
        if (!gap.m_bCovered) Touch(contact, a, b, gap, found).Add();
    } else if (motion) {
        const auto arrival = FindArrival(a, b, *motion, gap);
        if (!arrival || arrival->m_xGap.m_bCovered) return;
        contact.m_fFraction = arrival->m_fFraction;
        contact.m_xNormal = arrival->m_xGap.m_xNormal;
        Touch(contact, arrival->m_xHull, b, arrival->m_xGap, found).Add();
        AddExit(contact, a, b, *motion, found);
    }
}
