/*
 * Checks vector lengths, angles, matrix inverses and nearest points against values worked out by
 * hand. Inputs without a clear answer are part of it: vectors of no length, a matrix without an
 * inverse and parallel lines.
 */
#include "Quessa/Maths/Vector.h"

#include <gtest/gtest.h>

#include "Quessa/Maths/Geometry.h"
#include "Quessa/Maths/Matrix.h"

TEST(Vector, GetsAnyLengthUnlessItHasNone) {
    EXPECT_EQ(qmVectorNormalise({3, 4, 0}), (qmVector{0.6f, 0.8f, 0}));
    EXPECT_EQ(qmVectorNormalise({0, 0, 0}), (qmVector{0, 0, 0}));
    EXPECT_EQ(qmVectorSetLength({3, 4, 0}, 10), (qmVector{6, 8, 0}));
    EXPECT_EQ(qmVectorSetLength({0, 0, 0}, 10), (qmVector{0, 0, 0}));
    EXPECT_EQ(qmDistanceSquared4({1, 2, 3, 4}, {0, 0, 0, 0}), 30);
}

TEST(Vector, FastRootsAreRough) {
    EXPECT_EQ(qmFastSqrt(16), 4);
    // The true root is about 1.414. The exact comparison holds the rough value fast, so a more
    // precise root would fail here.
    EXPECT_EQ(qmFastSqrt(2), 1.5f);
}

TEST(Vector, AnglesGoTheShorterWayRound) {
    EXPECT_NEAR(qmWrapAngle(7), 7 - 2 * qmPi, 1e-5f);
    EXPECT_NEAR(qmWrapAngle(-20), 6 * qmPi - 20, 1e-5f);
    EXPECT_EQ(qmWrapAngle(3), 3);
    // The way leads from the first angle to the second: from 3 up across pi to -3 it is about
    // 0.283, not -6.
    EXPECT_NEAR(qmAngleDiff(3, -3), 2 * qmPi - 6, 1e-5f);
    EXPECT_NEAR(qmAngleLerp(3, -3, 0.5f), qmPi, 1e-5f);
    EXPECT_NEAR(qmAngleBetween({2, 0, 0}, {0, 0, -3}), qmPi / 2, 1e-5f);
}

TEST(Matrix, IsUndoneByItsInverse) {
    qmMatrix matrix = {{{0, 2, 0, 0}, {-3, 0, 0, 0}, {0, 1, 4, 0}, {5, 6, 7, 1}}};
    for (const qmMatrix& inverse : {qmMatrixInverse(matrix), *qmMatrixInverseSafe(matrix)}) {
        qmMatrix product = matrix * inverse;
        // Every fifth element, 0, 5, 10 and 15, lies on the diagonal and must be 1.
        for (int i = 0; i < 16; ++i) EXPECT_NEAR(product[i / 4][i % 4], i % 5 == 0, 1e-6f);
    }
    // The second row is twice the first, so the determinant is zero and there is no inverse.
    EXPECT_FALSE(qmMatrixInverseSafe({{{1, 2, 3, 0}, {2, 4, 6, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}}));
}

TEST(Matrix, SolvesWhatIsNearlyDiagonal) {
    qmMatrix matrix = {{{4, 0.1f, 0, 0}, {0.1f, 5, 0.2f, 0}, {0, 0.2f, 6, 0}, {0, 0, 0, 1}}};
    // The right-hand side is made from a known answer, which the solver has to find again within a
    // small error.
    qmVector x = qmMatrixSolveDiagonal(matrix, qmMatrixRotateVector(matrix, {1, 2, 3}));
    EXPECT_LT(qmDistance(x, {1, 2, 3}), 1e-3f);
}

TEST(Geometry, FindsTheNearestPoints) {
    qmVector origin = {0, 0, 0};
    struct {
        qmVector m_xPoint;
        qmClosestPoint m_xSegment, m_xLine;
    } cases[] = {
        {{0, 1, 0}, {{0, 0, 0}, 1}, {{0, 0, 0}, 1}},
        {{3, 2, 0}, {{2, 0, 0}, std::sqrt(5.0f)}, {{3, 0, 0}, 2}},
        {{-1, 0, 0}, {{0, 0, 0}, 1}, {{-1, 0, 0}, 0}},
    };
    // {3, 2, 0} lies past the end of the segment, so the end {2, 0, 0} is nearest, at the root of
    // 1 + 4. The line goes on to {3, 0, 0}, at distance 2.
    for (const auto& c : cases) {
        auto segment = qmPointSegmentDistance(origin, {2, 0, 0}, c.m_xPoint);
        EXPECT_EQ(segment.m_xPoint, c.m_xSegment.m_xPoint);
        EXPECT_FLOAT_EQ(segment.m_fDistance, c.m_xSegment.m_fDistance);
        auto line = qmPointLineDistance(origin, {2, 0, 0}, c.m_xPoint);
        EXPECT_EQ(line.m_xPoint, c.m_xLine.m_xPoint);
        EXPECT_FLOAT_EQ(line.m_fDistance, c.m_xLine.m_fDistance);
    }

    auto crossing = qmLineLineClosest(origin, {4, 0, 0}, {1, 3, 2}, {1, 3, 6});
    EXPECT_FLOAT_EQ(crossing.m_fDistance, 3);
    // The lines come closest at {1, 0, 0} and {1, 3, 0}. That is 1/4 of the first stretch and (0 -
    // 2) / 4 = -0.5 of the second, so the fractions aren't clamped to 0 and 1.
    EXPECT_FLOAT_EQ(crossing.m_fA, 0.25f);
    EXPECT_FLOAT_EQ(crossing.m_fB, -0.5f);
    auto parallel = qmLineLineClosest(origin, {4, 0, 0}, {1, 3, 0}, {2, 3, 0});
    EXPECT_TRUE(parallel.m_bParallel);
    EXPECT_FLOAT_EQ(parallel.m_fDistance, 3);

    EXPECT_EQ(qmPlaneFromTriangle({0, 2, 0}, {0, 2, 1}, {1, 2, 0}), (qmVector{0, 1, 0, 2}));
}
