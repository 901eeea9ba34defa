/*
 * Finds contacts between segments and circles from their points alone, keeping nothing between
 * calls. One convention runs through it: the direction to the right of a segment's way gives
 * signed distances, and serves as a normal where a segment is B. Two segments must first pass a
 * test of sides before their contact is measured, while circles are judged by their centre's
 * distance from the segment.
 */
#include "Quessa/Collision/Flat.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Maths/Geometry.h"

static constexpr float s_fOnLine = 0.002f;  // what is no further away lies on a line

static qmVector FindRightOf(const qc2dSegment& segment) {
    const qmVector along = segment.m_xEnd - segment.m_xStart;
    return qmVectorNormalise({along.y, -along.x, 0});
}

float qc2dLineDistance(const qmVector& point, const qc2dSegment& segment) {
    return qmDot(point - segment.m_xStart, FindRightOf(segment));
}

// On which side of a segment a point lies, or on its line beyond which end: 1 or -1, and 0 for a point of the segment.
static int FindSide(const qc2dSegment& segment, const qmVector& point) {
    const qmVector along = segment.m_xEnd - segment.m_xStart, offset = point - segment.m_xStart;
    const float right = along.y * offset.x - along.x * offset.y;
    if (right != 0) return right > 0 ? 1 : -1;
    // On the line itself the ends decide, so that segments with a gap between them don't meet: for
    // one from 0 to 2, the points 3 and 5 both give 1, and their product is above 0.
    if (qmDot(along, offset) < 0) return -1;
    return qmDot(along, along) < qmDot(offset, offset) ? 1 : 0;
}

bool qc2dSegmentsIntersect(const qc2dSegment& a, const qc2dSegment& b) {
    // Both halves are needed: one alone would accept a segment that crosses only the line of the
    // other, beyond its end.
    return FindSide(a, b.m_xStart) * FindSide(a, b.m_xEnd) <= 0 && FindSide(b, a.m_xStart) * FindSide(b, a.m_xEnd) <= 0;
}

// A leaves on the side of B on which it reaches further.
std::optional<qc2dContact> qcCollide2dSegmentSegment(const qc2dSegment& a, const qc2dSegment& b) {
    if (!qc2dSegmentsIntersect(a, b)) return {};
    const float ofStart = qc2dLineDistance(a.m_xStart, b), ofEnd = qc2dLineDistance(a.m_xEnd, b);
    const float start = std::fabs(ofStart), end = std::fabs(ofEnd);
    const bool liesAlong = start < s_fOnLine && end < s_fOnLine;
    // Distances of 1 and 3 put the crossing at a quarter of A. When both are near 0, that share
    // means nothing and could be 0 / 0.
    const qmVector point = liesAlong ? qmPointSegmentDistance(b.m_xStart, b.m_xEnd, a.m_xStart).m_xPoint
                                     : qmVectorLerp(a.m_xStart, a.m_xEnd, start / (start + end));
    const qmVector right = FindRightOf(b);
    // With -1 at the start and 3 at the end, A leaves to the right, with a depth of 1.
    return qc2dContact{point, (start <= end ? ofEnd : ofStart) < 0 ? -right : right, std::min(start, end)};
}

std::vector<qc2dContact> qcCollide2dSegmentCircle(const qc2dSegment& a, const qc2dCircle& b) {
    const qmVector &centre = b.m_xCentre, along = qmVectorNormalise(a.m_xEnd - a.m_xStart);
    const float radius = b.m_fRadius, length = qmDistance(a.m_xStart, a.m_xEnd);
    // Half the chord: radius 5 and aside 3 give 4. The max keeps the root valid for a line that
    // misses the circle.
    const float aside = qc2dLineDistance(centre, a), half = std::sqrt(std::max(0.f, radius * radius - aside * aside));
    const float depth = std::fabs(radius - qmPointSegmentDistance(a.m_xStart, a.m_xEnd, centre).m_fDistance);
    std::vector<qc2dContact> found;
    if (std::fabs(aside) > radius) return found;
    for (float way : {half, -half}) {
        const float place = qmDot(centre - a.m_xStart, along) + way;
        // A line that just touches has both crossings in one place, so the second is dropped.
        if (place < -s_fOnLine || place > length + s_fOnLine || (half == 0 && !found.empty())) continue;
        const qmVector point = a.m_xStart + along * place;
        found.push_back({point, qmVectorNormalise(point - centre), depth});
    }
    // Without a crossing, a start within the circle means that the whole segment is.
    if (found.empty() && !b.m_bHollow && qmDistance(a.m_xStart, centre) < radius) {
        const qmVector middle = (a.m_xStart + a.m_xEnd) * 0.5f;
        found.push_back({middle, middle == centre ? qmVector{1, 0, 0} : qmVectorNormalise(middle - centre), depth});
    }
    return found;
}

std::optional<qc2dContact> qcCollide2dCircleSegment(const qc2dCircle& a, const qc2dSegment& b) {
    const auto [nearest, distance] = qmPointSegmentDistance(b.m_xStart, b.m_xEnd, a.m_xCentre);
    if (distance > a.m_fRadius) return {};
    // A centre on the segment gives no direction, and dividing by its distance would fail.
    const qmVector normal = distance > 0 ? (a.m_xCentre - nearest) * (1 / distance) : FindRightOf(b);
    return qc2dContact{nearest, normal, a.m_fRadius - distance};
}
