#include "Quessa/Maths/Vector.h"

#include <gtest/gtest.h>

#include "Quessa/Maths/Geometry.h"
#include "Quessa/Physics/Inertia.h"

TEST(Vector, Lengths) {
    EXPECT_EQ(qmVectorNormalise({3, 4, 0}), (qmVector{0.6f, 0.8f, 0}));
    EXPECT_EQ(qmVectorNormalise({0, 0, 0}), (qmVector{0, 0, 0}));
    EXPECT_EQ(qmVectorSetLength({3, 4, 0}, 10), (qmVector{6, 8, 0}));
    EXPECT_EQ(qmVectorSetLength({0, 0, 0}, 10), (qmVector{0, 0, 0}));
    EXPECT_EQ(qmFastSqrt(16), 4);
    EXPECT_EQ(qmFastSqrt(2), 1.5f);
}

TEST(Vector, Angles) {
    EXPECT_NEAR(qmWrapAngle(7), 7 - 2 * qmPi, 1e-5f);
    EXPECT_NEAR(qmWrapAngle(-20), 6 * qmPi - 20, 1e-5f);
    EXPECT_EQ(qmWrapAngle(3), 3);
    EXPECT_NEAR(qmAngleDiff(3, -3), 2 * qmPi - 6, 1e-5f);
    EXPECT_NEAR(qmAngleLerp(3, -3, 0.5f), qmPi, 1e-5f);
    EXPECT_NEAR(qmAngleBetween({2, 0, 0}, {0, 0, -3}), qmPi / 2, 1e-5f);
}

TEST(Matrix, Inverses) {
    qmMatrix matrix = {{{0, 2, 0, 0}, {-3, 0, 0, 0}, {0, 1, 4, 0}, {5, 6, 7, 1}}};
    for (const qmMatrix& inverse : {qmMatrixInverse(matrix), *qmMatrixInverseSafe(matrix)}) {
        qmMatrix product = matrix * inverse;
        for (int i = 0; i < 16; ++i) EXPECT_NEAR(product[i / 4][i % 4], i % 5 == 0, 1e-6f);
    }
    EXPECT_FALSE(qmMatrixInverseSafe({{{1, 2, 3, 0}, {2, 4, 6, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}}));
}

TEST(Matrix, SolvesWhatIsNearlyDiagonal) {
    qmMatrix matrix = {{{4, 0.1f, 0, 0}, {0.1f, 5, 0.2f, 0}, {0, 0.2f, 6, 0}, {0, 0, 0, 1}}};
    qmVector x = qmMatrixSolveDiagonal(matrix, qmMatrixRotateVector(matrix, {1, 2, 3}));
    EXPECT_LT(qmDistance(x, {1, 2, 3}), 1e-3f);
}

TEST(Geometry, Distances) {
    qmVector origin = {0, 0, 0};
    struct {
        qmVector m_xPoint;
        qmClosestPoint m_xSegment, m_xLine;
    } cases[] = {
        {{0, 1, 0}, {{0, 0, 0}, 1}, {{0, 0, 0}, 1}},
        {{3, 2, 0}, {{2, 0, 0}, std::sqrt(5.0f)}, {{3, 0, 0}, 2}},
        {{-1, 0, 0}, {{0, 0, 0}, 1}, {{-1, 0, 0}, 0}},
    };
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
    EXPECT_FLOAT_EQ(crossing.m_fA, 0.25f);
    EXPECT_FLOAT_EQ(crossing.m_fB, -0.5f);
    auto parallel = qmLineLineClosest(origin, {4, 0, 0}, {1, 3, 0}, {2, 3, 0});
    EXPECT_TRUE(parallel.m_bParallel);
    EXPECT_FLOAT_EQ(parallel.m_fDistance, 3);

    EXPECT_EQ(qmPlaneFromTriangle({0, 2, 0}, {0, 2, 1}, {1, 2, 0}), (qmVector{0, 1, 0, 2}));
}

TEST(Inertia, OfBodies) {
    struct {
        qcGeometryType m_eType;
        float m_fMass;
        qmVector m_xSize;
        bool m_bAlongY;
        qmVector m_xDiagonal;
    } cases[] = {
        {qcGeometryType::Sphere, 2, {1, 0, 0}, false, {0.8f, 0.8f, 0.8f}},
        {qcGeometryType::Box, 12, {1, 2, 3}, false, {13, 10, 5}},
        {qcGeometryType::Box, 12, {1, 2, 3}, true, {13, 5, 10}},
        {qcGeometryType::Cylinder, 12, {2, 3, 0}, true, {21, 24, 21}},
        {qcGeometryType::Capsule, 1, {1, 0, 0}, false, {0.140625f, 0.140625f, 0.4f}},
        {qcGeometryType::Line, 12, {2, 0, 0}, false, {0.0001f, 4, 4}},
    };
    for (const auto& c : cases) {
        qmMatrix inertia = qmInertiaTensor(c.m_eType, c.m_fMass, c.m_xSize, c.m_bAlongY);
        EXPECT_FLOAT_EQ(inertia[0][0], c.m_xDiagonal.x) << int(c.m_eType);
        EXPECT_FLOAT_EQ(inertia[1][1], c.m_xDiagonal.y) << int(c.m_eType);
        EXPECT_FLOAT_EQ(inertia[2][2], c.m_xDiagonal.z) << int(c.m_eType);
    }

    qmMatrix sum = qmMatrixSetScale({1, 1, 1});
    qmShiftInertia(sum, {1, 2, 3}, qmMatrixSetScale({10, 20, 30}), 2);
    EXPECT_EQ(sum, (qmMatrix{{{37, -4, -6, 0}, {-4, 41, -12, 0}, {-6, -12, 41, 0}, {0, 0, 0, 1}}}));
}
