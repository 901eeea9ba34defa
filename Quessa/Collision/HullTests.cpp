#include "Quessa/Collision/HullTests.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Collision/Gap.h"

using Kind = qcHull::Kind;

static constexpr float s_fOnSurface = 0.005f;  // a corner this far outside a face still touches it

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

static bool LiesOn(const qcHull& hull, const qmVector& point) {
    float reach = (hull.m_eKind == Kind::Round ? hull.m_fRadius : 0) + s_fOnSurface;
    return qmDistanceSquared(qcNearest(hull, point), point) <= reach * reach;
}

// A point that both solids share, or the middle of the gap between two edges that cross.
static qmVector FindMiddle(const qcHull& a, const qcHull& b) {
    qmVector point = qcNearest(b, a.m_axPoints[0]);
    for (int pass = 0; pass < 4; ++pass) point = qcNearest(b, qcNearest(a, point));
    return point;
}

// The feature of the triangle that was touched: from there the normal leads away from the whole triangle.
static qcFeature FindFeature(const qcHull& triangle, const qmVector& normal, const qmVector& point) {
    if (triangle.m_eKind != Kind::Triangle) return qcFeature::Face;
    if (std::fabs(qmDot(normal, triangle.m_axAxes[0])) > qcFlat) return qcFeature::Face;
    return qcClosestOnTriangle(triangle.m_axPoints, point + normal).m_eFeature;
}

namespace {
struct Arrival {
    float m_fFraction;
    qcHull m_xHull;
    qcGap m_xGap;
};
}  // namespace

// Finds when A, on its way, first touches B. A can't touch B before it has travelled the width of the gap along the
// gap's normal, so each step moves it just that far and measures again.
static std::optional<Arrival> FindArrival(const qcHull& a, const qcHull& b, const qmVector& motion, qcGap gap) {
    constexpr int MostSteps = 32;
    float fraction = 0;
    for (int step = 0; step < MostSteps; ++step) {
        float speed = -qmDot(motion, gap.m_xNormal);
        if (!(speed * (1 - fraction) >= gap.m_fDistance)) return {};
        fraction += gap.m_fDistance / speed;
        qcHull moved = qcMoveHull(a, motion * fraction);
        qcGap next = qcMeasureGap(moved, b);
        if (next.m_fDistance <= 0) next.m_xNormal = gap.m_xNormal;
        if (next.m_fDistance <= qcTouching) return Arrival{fraction, moved, next};
        gap = next;
    }
    return {};
}

namespace {
// Adds the points where two shapes touch: all corners that lie on the other shape, or else a single point.
class Touch {
public:
    Touch(const qcContact& contact, const qcHull& a, const qcHull& b, const qcGap& gap, qcContactList& found)
        : m_xContact(contact), m_xA(a), m_xB(b), m_xGap(gap), m_xFound(found) {
        m_xContact.m_xNormal = gap.m_xNormal;
    }

    void Add() {
        bool insideShell = m_xB.m_bHollow && qmDot(m_xGap.m_xNormal, m_xA.m_axPoints[0] - m_xB.m_axPoints[0]) < 0;
        const int enoughToRestOn = m_xA.m_eKind == Kind::Round ? 1 : 3;
        int corners = insideShell ? 0 : AddCorners(m_xA, m_xB, m_xGap.m_xNormal);
        if (!insideShell && corners < enoughToRestOn) corners += AddCorners(m_xB, m_xA, -m_xGap.m_xNormal);
        if (corners == 0) AddPoint(m_xGap.m_xPoint ? *m_xGap.m_xPoint : FindMiddle(m_xA, m_xB), -m_xGap.m_fDistance);
    }

private:
    int AddCorners(const qcHull& hull, const qcHull& face, const qmVector& normal) {
        float surface = qcProject(face, normal).m_fHigh, least = m_xContact.m_bOverlapped ? 0 : -s_fOnSurface;
        int count = 0;
        for (const qmVector& corner : qcGetCorners(hull, -normal)) {
            float depth = surface - qmDot(corner, normal);
            if (depth < least || !LiesOn(face, corner + normal * depth)) continue;
            AddPoint(corner, depth);
            ++count;
        }
        return count;
    }

    void AddPoint(const qmVector& point, float depth) {
        m_xContact.m_xPoint = point;
        m_xContact.m_fDepth = m_xContact.m_bOverlapped ? depth : 0;
        m_xContact.m_xB.m_eFeature = FindFeature(m_xB, m_xGap.m_xNormal, point + m_xGap.m_xNormal * depth);
        m_xFound.Add(m_xContact);
    }

    qcContact m_xContact;
    const qcHull &m_xA, &m_xB;
    const qcGap& m_xGap;
    qcContactList& m_xFound;
};
}  // namespace

void qcCollideHulls(const qcHull& a, const qcHull& b, const qmVector* motion, const qcMeshSpot& onA,
                    const qcMeshSpot& onB, qcContactList& found) {
    qcGap gap = qcMeasureGap(a, b);
    if (gap.m_fDistance == qcGap::Unknown) return;  // a coordinate is not a number
    qcContact contact{.m_xA = onA, .m_xB = onB};
    contact.m_bOverlapped = gap.m_fDistance <= 0;
    if (contact.m_bOverlapped) {
        if (!gap.m_bCovered) Touch(contact, a, b, gap, found).Add();
    } else if (motion) {
        auto arrival = FindArrival(a, b, *motion, gap);
        if (!arrival || arrival->m_xGap.m_bCovered) return;
        contact.m_fFraction = arrival->m_fFraction;
        Touch(contact, arrival->m_xHull, b, arrival->m_xGap, found).Add();
    }
}
