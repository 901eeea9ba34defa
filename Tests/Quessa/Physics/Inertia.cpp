/*
 * Holds the moments of simple shapes against values worked out by hand, then shifts a tensor onto
 * a running sum.
 */
#include "Quessa/Physics/Inertia.h"

#include <gtest/gtest.h>

TEST(Inertia, GrowsWithTheDistanceFromEachAxis) {
    // Boxes are given by whole edges, not halves: mass 12 with edges 1, 2, 3 has 12 / 12 * (4 + 9)
    // = 13 about x. For them m_bAlongY swaps the moments of y and z.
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
    // Adds to what is there: the first entry is 1 + 10 + 2 * (4 + 9) = 37, and the one for x and y
    // is -2 * 1 * 2 = -4.
    qmShiftInertia(sum, {1, 2, 3}, qmMatrixSetScale({10, 20, 30}), 2);
    EXPECT_EQ(sum, (qmMatrix{{{37, -4, -6, 0}, {-4, 41, -12, 0}, {-6, -12, 41, 0}, {0, 0, 0, 1}}}));
}
