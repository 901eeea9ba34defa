/*
 * Checks transforms by what they do to points and axes, not by their raw matrices. Plain ones come
 * first, then those that work out their own place: one that looks at a target, one that sweeps
 * with time and one that rides on a spline.
 */
#include "Veltra/Core/Transform.h"

#include <gtest/gtest.h>

#include "Tests/Quessa/Maths/Near.h"
#include "Veltra/Core/SplineTransform.h"

TEST(Transform, PlacesPointsAndBack) {
    CVTransform transform;
    transform.m_xPosition = {10, 20, 30};
    transform.m_xRotation = qmQuatFromEuler(qmEulerOrder::ZXY, {0.3f, 1.2f, -0.5f});
    transform.m_xScale = {2, 3, 4};
    // With a flag off, its rotation or scale must be ignored although the field is filled. A turn
    // keeps lengths, so the point lies 2 from the position when x is scaled and 1 when not. Both
    // flags are on after the loops, which the matrix taken below needs.
    for (bool rotated : {false, true}) {
        for (bool scaled : {false, true}) {
            transform.m_bRotated = rotated;
            transform.m_bScaled = scaled;
            qmVector point = qmMatrixTransformPoint(transform.GetMatrix(), {1, 0, 0});
            float length = qmDistance(point, transform.m_xPosition);
            EXPECT_NEAR(length, scaled ? 2 : 1, 0.001f);
            ExpectNear(qmMatrixTransformPoint(transform.GetInverseMatrix(), point), {1, 0, 0});

            point = qmMatrixTransformPoint(transform.GetMatrixNoScale(), {1, 0, 0});
            EXPECT_NEAR(qmDistance(point, transform.m_xPosition), 1, 0.001f);
            ExpectNear(qmMatrixTransformPoint(transform.GetInverseMatrixNoScale(), point), {1, 0, 0});
        }
    }

    CVTransform taken;
    taken.SetFromMatrix(transform.GetMatrix());
    EXPECT_TRUE(taken.m_bScaled);
    ExpectNear(taken.m_xScale, transform.m_xScale);
    ExpectNear(taken.m_xPosition, transform.m_xPosition);
    // A quaternion and its negative are the same turn, so their parts can't simply be compared.
    EXPECT_GT(qmQuatSameHemisphere(taken.m_xRotation, transform.m_xRotation), 0.9999f);
}

TEST(Transform, LooksAlongZ) {
    CVTransform transform;
    transform.PlaceAligned({5, 0, 0}, {5, 0, 100}, {1, 0, 0});
    ExpectNear(qmQuatAxisZ(transform.m_xRotation), {0, 0, 1});
    ExpectNear(qmQuatAxisY(transform.m_xRotation), {1, 0, 0});
    transform.PlaceLookingAt({5, 0, 0}, {5, 100, 100});
    ExpectNear(qmQuatAxisZ(transform.m_xRotation), {0, 0.7071f, 0.7071f});

    CVLookAtTransform follower;
    follower.m_pxEye = transform.Clone();
    follower.m_pxTarget = MakeRef<CVTransform>();
    follower.Evaluate();
    // The eye is at x = 5 and the target at the origin, so z points along -x.
    ExpectNear(follower.m_xPosition, {5, 0, 0});
    ExpectNear(qmQuatAxisZ(follower.m_xRotation), {-1, 0, 0});
}

TEST(Transform, SweepsToAndFroAndRestsAtEachEnd) {
    CVSweepTransform sweep;
    // Two seconds per sweep, one of rest at each end, 90 degrees in all: a round takes six. The
    // times are counted from the start, not from the last call. At 1.5 the rest is over by 0.5, a
    // quarter of the sweep: -45 + 22.5 = -22.5. At 6.5 it rests at the start again.
    sweep.SetSweep(2, 1, 90);
    for (auto [time, degrees] :
         {std::pair(0.5f, -45.0f), {1.5f, -22.5f}, {2.0f, 0.0f}, {3.5f, 45.0f}, {5.0f, 0.0f}, {6.5f, -45.0f}}) {
        sweep.Update(time);
        qmMatrix expected = qmMatrixRotateY(qmRadians(degrees));
        ExpectNear(qmQuatAxisZ(sweep.m_xRotation), expected.Row(2));
    }
}

// A straight line along x.
struct Line : CVSpline {
    Point Evaluate(float distance, CVSplineUnit, CVSplineWrap) const override { return {{distance, 0, 0}, 0}; }
};

TEST(Transform, RidesOnSplines) {
    CVSplineTransform rider;
    rider.SetParameters(3, CVSplineWrap::Loop, CVSplineUnit::Distance, 2);
    // Setting the spline places the rider at once, without an update: 3 times 2 is 6 along the
    // line.
    rider.SetSpline(MakeRef<Line>());
    ExpectNear(rider.m_xPosition, {6, 0, 0});
    ExpectNear(qmQuatAxisZ(rider.m_xRotation), {1, 0, 0});
}
