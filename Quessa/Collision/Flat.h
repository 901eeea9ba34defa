// Segments and circles in a plane: whether they touch, where and how deep. Their points have a z of 0.
#pragma once

#include <optional>
#include <vector>

#include "Quessa/Maths/Vector.h"

struct qc2dSegment {
    qmVector m_xStart, m_xEnd;
};

struct qc2dCircle {
    qmVector m_xCentre;
    float m_fRadius = 0;
    bool m_bHollow = false;  // nothing touches it from within
};

struct qc2dContact {
    qmVector m_xPoint, m_xNormal;  // from B towards A, of length 1
    float m_fDepth = 0;
};

// From the line through the segment: positive to the right of its way from start to end, and 0 when it has no length.
float qc2dLineDistance(const qmVector& point, const qc2dSegment& segment);

bool qc2dSegmentsIntersect(const qc2dSegment& a, const qc2dSegment& b);  // also when they only touch

std::optional<qc2dContact> qcCollide2dSegmentSegment(const qc2dSegment& a, const qc2dSegment& b);

// A segment touches a circle where it crosses it, the crossing nearer to its end first, or with its middle when it lies
// within.
std::vector<qc2dContact> qcCollide2dSegmentCircle(const qc2dSegment& a, const qc2dCircle& b);

std::optional<qc2dContact> qcCollide2dCircleSegment(const qc2dCircle& a, const qc2dSegment& b);
