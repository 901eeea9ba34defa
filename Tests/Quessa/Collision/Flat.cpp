/*
 * Checks, on figures worked out by hand in the plane z = 0, where segments and circles touch,
 * along which normal and how deep.
 */
#include "Quessa/Collision/Flat.h"

#include "Tests/Quessa/Maths/Near.h"

TEST(Flat, SegmentsAndCirclesTouch) {
    const qc2dSegment floor{{0, 0, 0}, {10, 0, 0}}, post{{4, -1, 0}, {4, 3, 0}}, beside{{12, -1, 0}, {12, 3, 0}};
    const auto crossing = qcCollide2dSegmentSegment(post, floor);
    ASSERT_TRUE(crossing);
    ExpectNear(crossing->m_xPoint, {4, 0, 0});
    ExpectNear(crossing->m_xNormal, {0, 1, 0});
    EXPECT_FLOAT_EQ(crossing->m_fDepth, 1);
    EXPECT_FALSE(qcCollide2dSegmentSegment(beside, floor));
    EXPECT_TRUE(qc2dSegmentsIntersect(floor, {{10, 0, 0}, {12, 5, 0}})) << "they share an end";
    EXPECT_FALSE(qc2dSegmentsIntersect(floor, {{11, 0, 0}, {12, 0, 0}})) << "one after the other";

    const qc2dCircle wheel{{5, 1, 0}, 2};
    const auto through = qcCollide2dSegmentCircle(floor, wheel);
    ASSERT_EQ(through.size(), 2);
    // The centre is 1 above the floor and the radius 2, so half the chord is the root of 4 - 1.
    ExpectNear(through[0].m_xPoint, {5 + std::sqrt(3.f), 0, 0});
    EXPECT_FLOAT_EQ(through[0].m_fDepth, 1);
    const qc2dSegment spoke{{5, 1, 0}, {6, 1, 0}};
    EXPECT_EQ(qcCollide2dSegmentCircle(spoke, wheel).size(), 1);
    EXPECT_TRUE(qcCollide2dSegmentCircle(spoke, {{5, 1, 0}, 2, true}).empty());

    const auto rests = qcCollide2dCircleSegment({{-3, 4, 0}, 5.5f}, floor);
    ASSERT_TRUE(rests);
    ExpectNear(rests->m_xPoint, {0, 0, 0});
    // The nearest point is the floor's end, 5 away from the centre: the normal is (-3, 4) / 5 and
    // the depth 5.5 - 5.
    ExpectNear(rests->m_xNormal, {-0.6f, 0.8f, 0});
    EXPECT_FLOAT_EQ(rests->m_fDepth, 0.5f);
}
