/*
 * Turns a distance into a position and a roll on a chain of segments. Fields checks the point
 * numbers, Load builds a path from the record, and copies of the node share that path. Evaluate
 * first asks FindPlace for a segment and a part of it, then works out the position and blends the
 * roll from values prepared by SmoothRolls.
 */
#include "Veltra/World/Nodes/Spline.h"

void CVSplineRecord::Fields(CVFieldList& list) {
    CVAdvancedNodeRecord::Fields(list);
    LIST(m_fLength, m_xPointClass, m_xSegmentClass);
    list.RowsOf(m_xPointClass);
    LIST(m_axPoints);
    list.RowsOf(m_xSegmentClass);
    LIST(m_axSegments);
    for (CVSplineSegment& segment : m_axSegments) {
        for (int32_t point : {segment.m_iStart, segment.m_iEnd}) {
            // Evaluate indexes the points without a test and relies on this one: with four points,
            // 0 to 3 pass, while -1 and 4 are rejected.
            if (point < 0 || size_t(point) >= m_axPoints.size()) return list.Reject("a spline without that point");
        }
    }
}

void CVWorldNodeSpline::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    auto& own = static_cast<CVSplineRecord&>(record);
    std::vector<qmVector> points;
    for (const CVSplineRecord::Point& point : own.m_axPoints) points.push_back({point.m_fX, point.m_fY, point.m_fZ});
    m_pxPath = new CVSplinePath(std::move(points), own.m_axSegments, own.m_fLength);
}

void CVWorldNodeSpline::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    static_cast<CVWorldNodeSpline&>(target).m_pxPath = m_pxPath;
}

// ---- Riding

CVSplinePath::CVSplinePath(std::vector<qmVector> points, std::vector<CVSplineSegment> segments, float turn)
    : m_axPoints(std::move(points)), m_axSegments(std::move(segments)), m_fTurn(turn) {
    for (CVSplineSegment& segment : m_axSegments) {
        constexpr float Least = 0.001f;  // a ride that never leaves a segment would never end
        segment.m_fLength = std::max(segment.m_fLength, Least);
        segment.m_fSpeed = std::max(segment.m_fSpeed, Least);
        // Because of the least values each duration is above zero, so the divisions in FindPlace
        // have a divisor.
        m_fTotal += segment.GetDuration();
    }
    SmoothRolls();
}

// A ride goes over from one segment's roll to the next one's, with the whole of its own in the middle.
void CVSplinePath::SmoothRolls() {
    const size_t count = m_axSegments.size();
    auto getRoll = [&](size_t segment) { return m_axSegments[segment % count].m_fRoll; };
    for (size_t i = 0; i < count; ++i) {
        const float middle = getRoll(i);
        // The neighbours wrap round, so the first and last segments blend too. Rolls of 0, 30 and
        // 60 give the middle one 15, 30, 45, and the next one starts at 45.
        m_axRolls.push_back({(middle + getRoll(i + count - 1)) / 2, middle, (middle + getRoll(i + 1)) / 2});
    }
}

// Brings a distance into the spline: from 0 to the end.
static float Wrap(float value, float end, float turn, CVSplineWrap wrap) {
    if (wrap == CVSplineWrap::Clamp) return std::clamp(value, 0.0f, end);
    // With end and turn at 10, PingPong takes 13 to 20 - 13 = 7, and -3 first to 17, then to 3.
    // Plain looping takes -3 to 7 and 10 to 0.
    float period = wrap == CVSplineWrap::PingPong ? 2 * end : end;
    value = std::fmod(value, period);
    if (value < 0) value += period;
    return wrap == CVSplineWrap::PingPong && value > turn ? period - value : value;
}

CVSplinePath::Place CVSplinePath::FindPlace(float distance, CVSplineUnit unit, CVSplineWrap wrap) const {
    if (IsEmpty() || !std::isfinite(distance)) return {};
    // Here 2500 means the middle of segment 2, counted from 0, whatever the durations are.
    if (unit == CVSplineUnit::Segment) return FindSegment(distance / 1000, wrap);
    if (unit == CVSplineUnit::Thousandth) distance *= m_fTotal / 1000;
    distance = Wrap(distance, m_fTotal, m_fTurn, wrap);
    for (size_t i = 0; i < m_axSegments.size(); ++i) {
        float duration = m_axSegments[i].GetDuration();
        // With durations of 2 and 3, a distance of 4 leaves 2 for the second segment, a part of 2
        // / 3.
        if (distance < duration) return {i, distance / duration};
        distance -= duration;
    }
    return {m_axSegments.size() - 1, 1};
}

CVSplinePath::Place CVSplinePath::FindSegment(float number, CVSplineWrap wrap) const {
    const float count = float(m_axSegments.size());
    number = Wrap(number, count, count, wrap);
    // Clamping can yield the count itself: 3 of 3 becomes segment 2 with part 1.
    size_t segment = std::min(size_t(number), m_axSegments.size() - 1);
    return {segment, number - float(segment)};
}

float CVSplinePath::GetRoll(const Place& place) const {
    const auto& [start, middle, end] = m_axRolls[place.m_iSegment];
    float t = place.m_fPart, u = 1 - t;
    if (m_axSegments[place.m_iSegment].m_iCurved == 0) {
        return t < 0.5f ? start * (1 - 2 * t) + middle * 2 * t : middle * 2 * u + end * (1 - 2 * u);
    }
    // A curve blends more softly than a straight segment: from 0 over 30 to 0 it reaches 15
    // halfway, where a straight one reaches 30.
    float first = (start + 2 * middle) / 3, second = (end + 2 * middle) / 3;
    return start * u * u * u + first * 3 * t * u * u + second * 3 * t * t * u + end * t * t * t;
}

CVSpline::Point CVSplinePath::Evaluate(float distance, CVSplineUnit unit, CVSplineWrap wrap) const {
    if (IsEmpty()) return {};
    Place place = FindPlace(distance, unit, wrap);
    const CVSplineSegment& segment = m_axSegments[place.m_iSegment];
    const qmVector &start = m_axPoints[size_t(segment.m_iStart)], &end = m_axPoints[size_t(segment.m_iEnd)];
    float t = place.m_fPart, u = 1 - t;
    // On a straight segment the control is an offset from the start; on a curve it is a point of a
    // cubic Bézier.
    qmVector position = start + segment.m_xControl * t;
    if (segment.m_iCurved != 0) {
        position = start * (u * u * u) + segment.m_xControl * (3 * t * u * u) +
                   segment.m_xSecondControl * (3 * t * t * u) + end * (t * t * t);
    }
    return {position, qmRadians(GetRoll(place))};
}
