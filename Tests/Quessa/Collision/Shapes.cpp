/*
 * Checks the contacts between pairs of shapes, first against a table of worked cases, then with
 * random shapes and rules that hold for any of them. Nearly all of it goes through Collide, where
 * the first shape may move and the second stands still. The random tests need no known answers:
 * they shift a shape by what a contact says, or along its motion, and collide again to see whether
 * the result agrees. They share one random generator, which each of them seeds before drawing, so
 * that no test depends on those run before it.
 */
#include "Quessa/Collision/Collide.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "Quessa/Collision/Gap.h"
#include "Tests/Quessa/Maths/Near.h"

using enum qcGeometryType;

// Offers space for as many contacts as there is room, then shrinks the vector to the number that
// was written. A room of 1 asks for a single contact, which tests use to see which one is kept.
// Without a motion a null pointer is passed, and the shapes are compared where they are.
static std::vector<qcContact> Collide(const qcShape& a, const qcShape& b, std::optional<qmVector> motion = {},
                                      size_t room = 8) {
    std::vector<qcContact> contacts(room);
    contacts.resize(size_t(qcCollideGeometries(a, b, motion ? &*motion : nullptr, contacts)));
    return contacts;
}

// The plane holds a normal and a distance along it, so this floor is the height y = 2.
static const qcShape s_xFloor{Plane, qcPlaneData{{0, 1, 0, 2}}};
static const qcShape s_xBlock{AABox, qcAABoxData{{0, 0, 0}, {10, 4, 10}}};
// In the order of its corners this faces up. It covers the points of y = 0 with x and z from 0 and
// x + z up to 10, so (1, 0, 1) is inside and (8, 0, 8) is not.
static const qcShape s_xTriangle{Triangle, qcMakeTriangle({0, 0, 0}, {0, 0, 10}, {10, 0, 0})};

static qcShape Ball(const qmVector& centre, float radius = 1) {
    return {Sphere, qcSphereData{centre, radius}};
}
// The base is the bottom of a cylinder or cone, but for a capsule it is the centre of the lower
// round end. A capsule of radius 1 with its base at 0.9 therefore reaches down to -0.1. Its height
// is the distance between the centres of both ends.
static qcShape Post(qcGeometryType type, const qmVector& base, float radius, float height, const qmQuat& turn = {}) {
    return {type, qcOrientedAxialData{base, radius, height, turn}};
}
static qcShape Dot(const qmVector& place) {
    return {Point, qcPointData{place}};
}
static qcShape Segment(const qmVector& start, const qmVector& end) {
    return {Line, qcLineData{start, end}};
}
static qcShape Bar(const qmVector& centre, const qmVector& halfSize, const qmQuat& turn) {
    return {Box, qcBoxData{centre, halfSize, turn}};
}
// A positive angle about z leans an upright post towards positive x. So s_xLying lays it towards
// negative x: a log of height 10 with its base at x = 18 ends at x = 8.
static const qmQuat s_xHalfAboutX = qmQuatFromAxisAngle({1, 0, 0, qmPi / 4}),
                    s_xHalfAboutZ = qmQuatFromAxisAngle({0, 0, 1, qmPi / 4}),
                    s_xLying = qmQuatFromAxisAngle({0, 0, 1, -qmPi / 2});
static const qcShape s_xShell{SphereShell, qcSphereData{{0, 0, 0}, 5}};
static const qcShape s_xDrum = Post(Cylinder, {0, 0, 0}, 3, 4), s_xCone = Post(Cone, {0, 0, 0}, 3, 4),
                     s_xPole = Post(Cylinder, {0, 0, 0}, 1, 9), s_xMast = Segment({0.3f, 0, 0}, {0.3f, 7, 0}),
                     s_xTip = Dot({0.3f, 1, 0});

TEST(Shapes, TellWhenWhereAndHowDeepTheyTouch) {
    struct Case {
        const char* m_sName;
        // A is the shape that moves, and the normal points from B towards A, the way A has to go
        // to get free. Swapping the two is a different case: a ball in the floor has a contact,
        // the floor against the ball has none.
        qcShape m_xA, m_xB;
        std::optional<qmVector> m_xMotion;
        // With 0 the fields below are left out and not compared. With more than one, just the
        // first contact is.
        size_t m_iContacts;
        // The fraction is the part of the motion done on arrival: a ball of radius 1 at height 5
        // that falls by 4 meets the floor at 2 after 2 units, so 0.5. The depth is 0 then. Shapes
        // that overlap from the start have fraction 0 and a depth instead.
        float m_fFraction, m_fDepth;
        qmVector m_xPoint, m_xNormal;
    };
    // Exact touch isn't the same for all pairs: a ball that just rests on the floor has a contact
    // of depth 0, one that just meets a block has none. Some depths worked out: the ball at height
    // 3 in the block is 1 below its top and has radius 1, so 2; the line from 5 down to -3 must
    // rise by 7 to clear the top at 4. For the hollow ball of radius 5, a ball of radius 1 at x =
    // 2 has 2 units left of its 8, so 0.25.
    const Case cases[] = {
        {"ball rests on the floor", Ball({5, 3, 5}), s_xFloor, {}, 1, 0, 0, {5, 2, 5}, {0, 1, 0}},
        {"ball hovers", Ball({5, 3.01f, 5}), s_xFloor, {}, 0},
        {"ball falls onto the floor", Ball({5, 5, 5}), s_xFloor, qmVector{0, -4, 0}, 1, 0.5f, 0, {5, 2, 5}, {0, 1, 0}},
        {"ball arrives at the very end", Ball({5, 5, 5}), s_xFloor, qmVector{0, -2, 0}, 1, 1, 0, {5, 2, 5}, {0, 1, 0}},
        {"ball rises", Ball({5, 5, 5}), s_xFloor, qmVector{0, 4, 0}, 0},
        {"a plane asks nobody", s_xFloor, Ball({5, 2.5f, 5}), {}, 0},
        {"two balls", Ball({0, 0, 0}), Ball({1.5f, 0, 0}), {}, 1, 0, 0.5f, {1, 0, 0}, {-1, 0, 0}},
        {"the same ball twice", Ball({0, 0, 0}), Ball({0, 0, 0}), {}, 1, 0, 2, {0, -1, 0}, {0, 1, 0}},
        {"ball in a hollow one", Ball({1, 0, 0}), {SphereShell, qcSphereData{{0, 0, 0}, 5}}, {}, 0},
        {"ball leans against a hollow one from inside",
         Ball({4.5f, 0, 0}),
         s_xShell,
         {},
         1,
         0,
         0.5f,
         {5.5f, 0, 0},
         {-1, 0, 0}},
        {"ball hits a hollow one from inside",
         Ball({2, 0, 0}),
         s_xShell,
         qmVector{8, 0, 0},
         1,
         0.25f,
         0,
         {5, 0, 0},
         {-1, 0, 0}},
        {"ball deep in a block leaves by the nearest side",
         Ball({5, 3, 5}),
         s_xBlock,
         {},
         1,
         0,
         2,
         {5, 3, 5},
         {0, 1, 0}},
        {"ball beside a block's edge", Ball({10.8f, 4.8f, 5}), s_xBlock, {}, 0},
        {"ball flies past a block's edge", Ball({10.8f, 4.8f, 5}), s_xBlock, qmVector{0, 0, 20}, 0},
        {"ray into a block",
         {Point, qcPointData{{5, 8, 5}}},
         s_xBlock,
         qmVector{0, -8, 0},
         1,
         0.5f,
         0,
         {5, 4, 5},
         {0, 1, 0}},
        {"ray from within",
         {Point, qcPointData{{5, 3, 5}}},
         s_xBlock,
         qmVector{0, -8, 0},
         1,
         0,
         1,
         {5, 3, 5},
         {0, 1, 0}},
        {"ray through a triangle",
         {Point, qcPointData{{1, 2, 1}}},
         s_xTriangle,
         qmVector{0, -8, 0},
         1,
         0.25f,
         0,
         {1, 0, 1},
         {0, 1, 0}},
        {"ray from behind",
         {Point, qcPointData{{1, -2, 1}}},
         s_xTriangle,
         qmVector{0, 8, 0},
         1,
         0.25f,
         0,
         {1, 0, 1},
         {0, -1, 0}},
        {"ray past a triangle", {Point, qcPointData{{8, 2, 8}}}, s_xTriangle, qmVector{0, -8, 0}, 0},
        {"capsule stands on a triangle",
         Post(AACapsule, {2, 0.9f, 2}, 1, 5),
         s_xTriangle,
         {},
         1,
         0,
         0.1f,
         {2, -0.1f, 2},
         {0, 1, 0}},
        {"capsule with a triangle's edge in its middle",
         Post(AACapsule, {5, -10, -0.002f}, 1, 30),
         s_xTriangle,
         {},
         1,
         0,
         1,
         {5, 0, 1},
         {0, 0, -1}},
        {"capsule against a block's side",
         Post(AACapsule, {-0.5f, 2, 5}, 1, 5),
         s_xBlock,
         {},
         1,
         0,
         0.5f,
         {0.5f, 4, 5},
         {-1, 0, 0}},
        {"capsule stands on a block",
         Post(AACapsule, {5, 4.5f, 5}, 1, 5),
         s_xBlock,
         {},
         1,
         0,
         0.5f,
         {5, 3.5f, 5},
         {0, 1, 0}},
        {"cylinder through the floor", Post(AACylinder, {5, 1, 5}, 1, 5), s_xFloor, {}, 1, 0, 1, {5, 1, 5}, {0, 1, 0}},
        {"cone on its tip",
         Post(Cone, {5, 5, 5}, 1, 4, qmQuatFromAxisAngle({0, 0, 1, qmPi})),
         s_xFloor,
         {},
         1,
         0,
         1,
         {5, 1, 5},
         {0, 1, 0}},
        {"lying capsules cross",
         Post(Capsule, {-2, 0, 0}, 1, 4, qmQuatFromAxisAngle({0, 0, 1, qmPi / 2})),
         Post(Capsule, {0, 1.5f, 2}, 1, 4, qmQuatFromAxisAngle({1, 0, 0, qmPi / 2})),
         {},
         1,
         0,
         0.5f,
         {0, 0.75f, 0},
         {0, -1, 0}},
        {"line dips into the floor", Segment({0, 5, 0}, {4, 1, 0}), s_xFloor, {}, 1, 0, 1, {4, 1, 0}, {0, 1, 0}},
        {"line pierces a triangle", Segment({1, 3, 1}, {1, -1, 1}), s_xTriangle, {}, 1, 0, 1, {1, 0, 1}, {0, 1, 0}},
        {"line grazes a triangle",
         Segment({-19, 1, 1}, {6, -0.25f, 1}),
         s_xTriangle,
         {},
         1,
         0,
         0.05f,
         {1, 0, 1},
         {0, -1, 0}},
        {"line through a block's corner", Segment({-1, 3.5f, 5}, {1.5f, 6, 5}), s_xBlock, {}, 0},
        {"line falls across an edge",
         Segment({-2, 6, 5}, {2, 6, 5}),
         s_xBlock,
         qmVector{0, -4, 0},
         1,
         0.5f,
         0,
         {0, 4, 5},
         {0, 1, 0}},
        {"long line close below a block",
         Segment({15, -3, 1}, {-17, 3, 7}),
         s_xBlock,
         qmVector{4, 8, -2},
         1,
         0.0214f,
         0,
         {0, 0, 3.786f},
         {-0.184f, -0.983f, 0}},
        {"line through a block, in and out",
         Segment({5, 5, 5}, {5, -3, 5}),
         s_xBlock,
         {},
         2,
         0,
         7,
         {5, 4, 5},
         {0, 1, 0}},
        {"line into a cylinder",
         Segment({-4, 2, 0}, {0.5f, 2, 0}),
         Post(Cylinder, {0, 0, 0}, 1, 5),
         {},
         1,
         0,
         1.5f,
         {-1, 2, 0},
         {-1, 0, 0}},
        {"line within a block", Segment({5, 1, 5}, {6, 3, 5}), s_xBlock, {}, 0},
        {"point through a ball, in and out",
         {Point, qcPointData{{-3, 0, 0}}},
         Ball({0, 0, 0}),
         qmVector{8, 0, 0},
         2,
         0.25f,
         0,
         {-1, 0, 0},
         {-1, 0, 0}},
        {"ball only meets a block", Ball({5, 5, 5}), s_xBlock, {}, 0},
        {"ball as far from a block's side as from its top",
         Ball({1, 3, 5}),
         s_xBlock,
         {},
         1,
         0,
         2,
         {1, 3, 5},
         {0, 1, 0}},
        {"ball in a cylinder", Ball({2, 2, 0}), s_xDrum, {}, 1, 0, 2, {3, 2, 0}, {1, 0, 0}},
        {"cylinder only meets the floor", Post(Cylinder, {5, 2, 5}, 1, 5), s_xFloor, {}, 0},
        {"cylinders side by side",
         Post(Cylinder, {3.5f, 1, 0}, 1, 2),
         s_xDrum,
         {},
         1,
         0,
         0.5f,
         {1.75f, 2, 0},
         {1, 0, 0}},
        {"cylinders that never turn",
         Post(AACylinder, {3.5f, 1, 0}, 1, 2),
         Post(AACylinder, {0, 0, 0}, 3, 4),
         {},
         1,
         0,
         0.5f,
         {1.75f, 0.5f, 0},
         {1, 0, 0}},
        {"cylinder leans on a block's edge",
         Post(Cylinder, {-4.88f, 0.4f, 5}, 1, 12, qmQuatFromAxisAngle({0, 0, 1, qmPi / 4})),
         s_xBlock,
         {},
         1,
         0,
         0.1f,
         {0.07f, 3.93f, 5},
         {-0.707f, 0.707f, 0}},
        {"capsule stands on a cylinder",
         Post(Capsule, {2, 4.5f, 0}, 1, 5),
         s_xDrum,
         {},
         1,
         0,
         0.5f,
         {2, 4.25f, 0},
         {0, 1, 0}},
        {"capsule beside a cone's tip",
         Post(Capsule, {3.5f, 3, 0}, 1, 5),
         s_xCone,
         {},
         1,
         0,
         0.5f,
         {1.75f, 3.5f, 0},
         {1, 0, 0}},
        {"ball beside a cone's tip", Ball({3.5f, 3, 0}), s_xCone, {}, 0},
        {"flat cone close to a block", Post(Cone, {-3, -2, -8}, 15, 4), s_xBlock, {}, 0},
        {"line in a triangle's plane", Segment({1, 0, 1}, {2, 0, 2}), s_xTriangle, {}, 0},
        {"line ends on a triangle", Segment({1, 2, 1}, {1, 0, 1}), s_xTriangle, {}, 1, 0, 0, {1, 0, 1}, {0, 1, 0}},
        {"lines that all but meet",
         Segment({-1, 0.001f, 0}, {1, 0.001f, 0}),
         Segment({0, 0, -1}, {0, 0, 1}),
         {},
         1,
         0,
         0,
         {0, 0, 0},
         {0, 1, 0}},
        {"line through a capsule",
         Segment({-5, 2, 0.5f}, {5, 2, 0.5f}),
         Post(Capsule, {0, 0, 0}, 1, 5),
         {},
         1,
         0,
         0.5f,
         {0, 2, 0.25f},
         {0, 0, 1}},
        {"line through a cylinder", Segment({-5, 2, 2}, {5, 2, 2}), s_xDrum, {}, 1, 0, 1, {0, 2, 2}, {0, 0, 1}},
        {"line through its top and side", Segment({0, 6, 0}, {6, 0, 0}), s_xDrum, {}, 1, 0, 1, {2, 4, 0}, {1, 0, 0}},
        {"point on the floor", Dot({5, 2, 5}), s_xFloor, {}, 1, 0, 0, {5, 2, 5}, {0, 1, 0}},
        {"point on a triangle's edge", Dot({1, 0, 0}), s_xTriangle, {}, 1, 0, 0, {1, 0, 0}, {0, 1, 0}},
        {"point all but on a triangle", Dot({1, 0.001f, 1}), s_xTriangle, {}, 1, 0, 0, {1, 0, 1}, {0, 1, 0}},
        {"point as near to a side as to the bottom", Dot({1, 1, 5}), s_xBlock, {}, 1, 0, 1, {1, 1, 5}, {-1, 0, 0}},
        {"point in the middle of a ball", Dot({0, 0, 0}), Ball({0, 0, 0}), {}, 1, 0, 1, {0, 0, 0}, {0, 1, 0}},
        {"point on a post's axis", Dot({0, 4, 0}), s_xPole, {}, 1, 0, 1, {0, 4, 0}, {1, 0, 0}},
        {"ball on a post's axis", Ball({0, 4, 0}), s_xPole, {}, 1, 0, 2, {1, 4, 0}, {1, 0, 0}},
        {"point on a line", Dot({0, 1, 0}), Segment({0, 0, 0}, {0, 5, 0}), {}, 1, 0, 0, {0, 1, 0}, {1, 0, 0}},
        {"ray meets a line", Dot({9.3f, 1, 0}), s_xMast, qmVector{-12, 0, 0}, 1, 0.75f, 0, {0.3f, 1, 0}, {1, 0, 0}},
        {"ray meets a point", Dot({9.3f, 1, 0}), s_xTip, qmVector{-12, 0, 0}, 1, 0.75f, 0, {0.3f, 1, 0}, {1, 0, 0}},
        {"ball crosses a hollow one",
         Ball({3, 0, 0}),
         s_xShell,
         qmVector{0, 8, 0},
         1,
         0.33f,
         0,
         {3.75f, 3.3f, 0},
         {-0.75f, -0.66f, 0}},
        {"line through a hollow ball", Segment({-9, 1, 0}, {9, 1, 0}), s_xShell, {}, 1, 0, 4, {0, 1, 0}, {0, 1, 0}},
        {"block flies against a triangle's corner",
         {AABox, qcAABoxData{{11, -17, 0}, {15, -13, 6}}},
         {Triangle, qcMakeTriangle({7, 3, 1}, {9, -7, -7}, {6, 9, 2})},
         qmVector{-4, 17, -18},
         1,
         0.5f,
         0,
         {9, -7, -7},
         {1, 0, 0}},
        {"cone leans on a block's edge",
         Post(Cone, {-1.2f, -2, 5}, 3, 4),
         s_xBlock,
         {},
         1,
         0,
         0.24f,
         {0.3f, 0, 5},
         {-0.8f, -0.6f, 0}},
        {"bars cross, edge on edge",
         Bar({6, 2.728f, 4}, {9, 1, 1}, s_xHalfAboutX),
         Bar({0, 0, 0}, {1, 1, 9}, s_xHalfAboutZ),
         {},
         1,
         0,
         0.1f,
         {0, 1.364f, 4},
         {0, 1, 0}},
        {"log lies on a block with one end",
         Post(Capsule, {18, 4.9f, 5}, 1, 10, s_xLying),
         s_xBlock,
         {},
         1,
         0,
         0.1f,
         {9, 3.9f, 5},
         {0, 1, 0}},
        {"post through a triangle's edge",
         Post(AACapsule, {0, -3, 5}, 1, 20),
         s_xTriangle,
         {},
         1,
         0,
         1,
         {1, 0, 5},
         {-1, 0, 0}},
        {"block on a triangle that has a corner twice",
         {AABox, qcAABoxData{{-1, -1, -1}, {1, 1, 1}}},
         {Triangle, qcMakeTriangle({0.5f, 0, 0}, {0.5f, 0, 0}, {4, 0, 0})},
         {},
         1,
         0,
         0.5f,
         {0.5f, 0, 0},
         {-1, 0, 0}},
        {"box across a triangle's edge, with two corners less deep",
         Bar({0, -0.2f, 0}, {1, 1, 1.4142f}, qmQuatMultiply(s_xHalfAboutZ, qmQuatRotationY(qmPi / 4))),
         {Triangle, qcMakeTriangle({-9, 0, 0}, {9, 0, 0}, {0, -9, 0})},
         {},
         3,
         0,
         1.614f,
         {0, 0, 0},
         {0, 1, 0}},
        {"cylinder leaves a triangle by its free edge, beside a covered one",
         Post(Cylinder, {0, 0, 0}, 20, 40),
         {Triangle, qcMakeTriangle({-30, 10, -60}, {20, -20, 80}, {-30, -90, 100}, qcWithoutEdge12)},
         {},
         1,
         0,
         0.25f,
         {-13.77f, 0.23f, -14.51f},
         {0.145f, 0.977f, 0.157f}},
        {"nothing touches", {NoCollision}, Ball({0, 0, 0}), {}, 0},
        {"everything touches", {AlwaysCollide}, Ball({0, 0, 0}), {}, 1, 0, 0, {0, 0, 0}, {0, 0, 1}},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.m_sName);
        auto contacts = Collide(test.m_xA, test.m_xB, test.m_xMotion);
        EXPECT_EQ(contacts.size(), test.m_iContacts);
        // A failed EXPECT doesn't end the test, so an unexpected lack of contacts has to be caught
        // before the first one is read.
        if (contacts.empty() || test.m_iContacts == 0) continue;
        EXPECT_NEAR(contacts[0].m_fFraction, test.m_fFraction, 0.001f);
        EXPECT_NEAR(contacts[0].m_fDepth, test.m_fDepth, 0.01f);
        ExpectNear(contacts[0].m_xPoint, test.m_xPoint, 0.01f);
        ExpectNear(contacts[0].m_xNormal, test.m_xNormal, 0.01f);
    }
}

// Boxes on their corners, round ones on the middle of what is below.
TEST(Shapes, RestWithoutRocking) {
    // Two triangles form a square at height 4, split along x = z. The things stand at x from 6 to
    // 8 and z from 2 to 4, so they are clear of that seam and a single triangle bears them.
    auto tiles = std::make_shared<qcTriangleListData>(std::vector{qcMakeTriangle({0, 4, 0}, {0, 4, 10}, {10, 4, 10}),
                                                                  qcMakeTriangle({0, 4, 0}, {10, 4, 10}, {10, 4, 0})});
    const qcShape grounds[] = {{Plane, qcPlaneData{{0, 1, 0, 4}}}, s_xBlock, {TriangleList, tiles}};
    // Each one reaches down to 3.9, which is 0.1 into any of the grounds: the box by its centre at
    // 4.9 less 1, the capsule by its axis at 4.9 less its radius. The capsule lies from x = 8 to x
    // = 6.
    const qcShape things[] = {{Box, qcBoxData{{7, 4.9f, 3}, {1, 1, 1}, {}}},
                              {AABox, qcAABoxData{{6, 3.9f, 2}, {8, 6, 4}}},
                              Post(Cylinder, {7, 3.9f, 3}, 1, 2),
                              Post(Capsule, {8, 4.9f, 3}, 1, 2, qmQuatFromAxisAngle({0, 0, 1, -qmPi / 2}))};
    for (const qcShape& ground : grounds) {
        for (const qcShape& thing : things) {
            SCOPED_TRACE("type " + std::to_string(int(thing.m_eType)) + " on " + std::to_string(int(ground.m_eType)));
            auto contacts = Collide(thing, ground);
            const bool isRound = thing.m_eType == Cylinder || thing.m_eType == Capsule;
            // A lying capsule gets one contact for each end on a plane, but a single one in the
            // middle on the block and the tiles.
            const size_t ends = thing.m_eType == Capsule && ground.m_eType == Plane ? 2 : 1;
            EXPECT_EQ(contacts.size(), isRound ? ends : 4);
            for (const qcContact& contact : contacts) {
                ExpectNear(contact.m_xNormal, {0, 1, 0}, 0.01f);
                EXPECT_NEAR(contact.m_fDepth, 0.1f, 0.001f);
            }
        }
    }
}

// ---- Any two shapes, anywhere

static std::mt19937 s_xRandom;
static float Random(float least, float most) {
    return std::uniform_real_distribution<float>(least, most)(s_xRandom);
}
static qmVector RandomPoint(float reach) {
    // Values in braces are drawn from left to right, so x, y and z always take their numbers in
    // the same order.
    return {Random(-reach, reach), Random(-reach, reach), Random(-reach, reach)};
}

// Whatever isn't a sphere, box or triangle is built as a post, so only types that hold a base,
// radius, height and turn may be added to the callers' list without a branch of their own.
static qcShape RandomShape(qcGeometryType type) {
    qmVector place = RandomPoint(4);
    // Four numbers scaled to length 1 make a valid turn. It is drawn even for a sphere or
    // triangle, which don't use it.
    qmQuat turn = qmQuatNormalise({Random(-1, 1), Random(-1, 1), Random(-1, 1), Random(-1, 1)});
    if (type == Sphere) return Ball(place, Random(0.2f, 2));
    if (type == Box) return {Box, qcBoxData{place, {Random(0.2f, 3), Random(0.2f, 3), Random(0.2f, 3)}, turn}};
    if (type == Triangle) {
        // The other corners are chosen relative to the first, at most 5 away on each axis, so thin
        // slivers can occur but no huge faces.
        return {Triangle, qcMakeTriangle(place, place + RandomPoint(5), place + RandomPoint(5))};
    }
    return Post(type, place, Random(0.2f, 2), Random(0.2f, 5), turn);
}

// Runs the test on both orders of each two types and on each type with itself, since the first
// shape is the one that moves or is pushed. With six types that makes 36 combinations, so 2000
// times means 72000 calls. After a failure no more shapes are drawn, and the trace tells the types
// that failed.
static void ForAllPairs(int times, const std::function<void(const qcShape&, const qcShape&)>& test) {
    constexpr qcGeometryType Types[] = {Sphere, Capsule, Box, Cylinder, Cone, Triangle};
    // The fixed seed makes a failure come back on the next run of the same build.
    s_xRandom.seed(5);
    for (qcGeometryType a : Types) {
        for (qcGeometryType b : Types) {
            SCOPED_TRACE("types " + std::to_string(int(a)) + " and " + std::to_string(int(b)));
            for (int i = 0; i < times && !testing::Test::HasFailure(); ++i) test(RandomShape(a), RandomShape(b));
        }
    }
}

TEST(Shapes, WhatLiesNowhereTouchesNothing) {
    // Comparisons with NaN are false, so a check that looks for a gap finds none and could take a
    // lost shape for one that touches.
    const float nowhere = std::numeric_limits<float>::quiet_NaN();
    ForAllPairs(1, [&](const qcShape& a, const qcShape& b) {
        qcShape lost = qcPlaceShape(a, {0, nowhere, 0}, {});
        qmVector motion{0, -10, 0}, wrongMotion{nowhere, 0, 0};
        // The lost shape is tried on either side, once standing and once with a motion.
        EXPECT_TRUE(Collide(lost, b).empty() && Collide(b, lost, motion).empty());
        // Here both shapes are in proper places and may overlap already, so contacts are allowed.
        // Their fraction still has to be a number.
        for (const qcContact& contact : Collide(a, b, wrongMotion)) EXPECT_TRUE(std::isfinite(contact.m_fFraction));
    });
}

// Some plane goes between them.
TEST(Shapes, DontTouchWhereTheyAreApart) {
    ForAllPairs(2000, [](const qcShape& a, const qcShape& b) {
        constexpr float Apart = 0.01f;
        const qmVector way = qmVectorNormalise(RandomPoint(1));
        // Takes a copy, because the type may be changed. The result is the stretch that the shape
        // covers along the direction.
        auto extent = [&](qcShape shape) {
            // Both types keep the same data, so changing the type is enough. The cylinder encloses
            // the cone, so a plane that clears it clears the cone too.
            if (shape.m_eType == Cone) shape.m_eType = Cylinder;  // many shapes meet it as one
            return qcProject(*qcMakeHull(shape), way);
        };
        // Moves the low end of a just past the high end of b. If b ends at 3 and a begins at -1,
        // the distance is 4.01 and a then begins at 3.01. This needs a direction of length 1.
        const float distance = extent(b).m_fHigh - extent(a).m_fLow + Apart;
        EXPECT_TRUE(Collide(qcPlaceShape(a, way * distance, {}), b).empty());
    });
}

TEST(Shapes, NoRodGoesThroughATriangleUnnoticed) {
    s_xRandom.seed(5);
    for (int i = 0; i < 20000 && !HasFailure(); ++i) {
        const qmVector corner = RandomPoint(4), side = RandomPoint(5), other = RandomPoint(5), above = RandomPoint(5);
        const qcTriangleData triangle = qcMakeTriangle(corner, corner + side, corner + other);
        // Both shares are at most 0.4, so their sum stays below 1 and the point lies well inside
        // the triangle.
        const qmVector through = corner + side * Random(0.1f, 0.4f) + other * Random(0.1f, 0.4f);
        // The rod starts on one side of the face and ends on the other, with between a tenth and
        // nine tenths of the first part's length beyond it. So it surely crosses, whatever its
        // radius.
        qcHull rod = *qcMakeHull({Line, qcLineData{through + above, through - above * Random(0.1f, 0.9f)}});
        rod.m_fRadius = Random(0, 0.1f);
        const qcHull face = qcMakeTriangleHull(triangle);
        const qcGap gap = qcMeasureGap(rod, face);
        EXPECT_LT(gap.m_fDistance, 0);
        // A negative distance is the depth. At -0.3 the rod moves 0.31 along the normal, which
        // should leave a gap of 0.01. A wrong normal or too small a depth would leave it in the
        // face.
        const qmVector wayOut = gap.m_xNormal * (0.01f - gap.m_fDistance);
        EXPECT_GT(qcMeasureGap(qcMoveHull(rod, wayOut), face).m_fDistance, 0);
    }
}

// Rooms may lie so far out that a coordinate is a multiple of 0.002.
TEST(Shapes, RaysMeetTheSideThatTheyComeFrom) {
    s_xRandom.seed(5);
    for (int i = 0; i < 20000 && !HasFailure(); ++i) {
        // Floats between 16384 and 32768 are 1/512 apart, so corners and ray are rounded by
        // amounts that matter for a thin face.
        const qmVector corner = RandomPoint(30000), side = RandomPoint(500), other = RandomPoint(500);
        const qmVector through = corner + side * Random(0.1f, 0.4f) + other * Random(0.1f, 0.4f),
                       above = RandomPoint(500);
        const qcShape wall{Triangle, qcMakeTriangle(corner, corner + side, corner + other)};
        // The ray starts above the point and goes twice as far back, so it crosses the face
        // halfway.
        const auto hits = Collide(Dot(through + above), wall, above * -2);
        // Has to end the test on failure, as the next line reads the first hit.
        ASSERT_EQ(hits.size(), 1);
        // Triangles are random and may face either way. The normal must still point to where the
        // ray began, not follow the order of the corners.
        EXPECT_GT(qmDot(hits[0].m_xNormal, above), 0);
    }
}

TEST(Shapes, RaysMeetNothingBesideATriangle) {
    s_xRandom.seed(5);
    for (int i = 0; i < 20000 && !HasFailure(); ++i) {
        const qmVector corner = RandomPoint(30), side = RandomPoint(30), other = RandomPoint(30);
        // The shares add up to at least 1.2, which is beyond the edge opposite the first corner.
        // The ray is at a right angle to the face, so it goes through the plane at just this
        // point, and the random sign lets it come from either side.
        const qmVector beside = corner + side * Random(0.6f, 1) + other * Random(0.6f, 1),
                       above = qmCross(side, other) * Random(-1, 1);
        const qcShape wall{Triangle, qcMakeTriangle(corner, corner + side, corner + other, qcOneSided)};
        EXPECT_TRUE(Collide(Dot(beside + above), wall, above * -2).empty());
    }
}

// Several pushes are allowed, because leaving along one contact can still leave the shapes
// overlapping elsewhere. Offsets add up and are applied to the untouched shape, so it isn't placed
// again and again.
TEST(Shapes, LeaveEachOtherAlongTheNormal) {
    ForAllPairs(200, [](const qcShape& a, const qcShape& b) {
        qmVector offset{0, 0, 0};
        for (int push = 0; push < 20; ++push) {
            auto contacts = Collide(qcPlaceShape(a, offset, {}), b);
            // This is the success: it ends the work for one pair, not the whole test.
            if (contacts.empty()) return;
            EXPECT_NEAR(qmVectorLength(contacts[0].m_xNormal), 1, 0.001f);
            // The extra 0.01 keeps the shapes from ending in exact touch, which some pairs count
            // as a contact. The depth is only a distance if the normal has length 1, hence the
            // check before.
            offset += contacts[0].m_xNormal * (contacts[0].m_fDepth + 0.01f);
        }
        ADD_FAILURE() << "still overlap";
    });
}

// Also where edges cross and a corner lies less deep.
TEST(Shapes, BoxesPartWithOnePush) {
    s_xRandom.seed(5);
    for (int i = 0; i < 20000 && !HasFailure(); ++i) {
        const qcShape a = RandomShape(Box), b = RandomShape(Box);
        // With room for one contact, the one that is kept must be the deepest, or the push would
        // be too short. Boxes that are apart give no contact and skip the loop.
        for (const qcContact& deepest : Collide(a, b, {}, 1))
            EXPECT_TRUE(Collide(qcPlaceShape(a, deepest.m_xNormal * (deepest.m_fDepth + 0.01f), {}), b).empty());
    }
}

TEST(Shapes, ArriveWhereTheyTouch) {
    ForAllPairs(200, [](const qcShape& a, const qcShape& b) {
        qmVector motion = RandomPoint(12);
        // A pair that overlaps at the start has no arrival to look for.
        if (!Collide(a, b).empty()) return;
        // Places the shape part of the way along and measures how deep it is there without any
        // motion; -1 stands for apart.
        auto depthAt = [&](float fraction) {
            auto contacts = Collide(qcPlaceShape(a, motion * fraction, {}), b);
            return contacts.empty() ? -1 : contacts[0].m_fDepth;
        };
        auto contacts = Collide(a, b, motion);
        // Without a contact the whole way must be free, so it is checked up to the end.
        float arrival = contacts.empty() ? 1 : contacts[0].m_fFraction;
        // Walks the way in steps of a fiftieth and stops a little short of the arrival. Depths
        // below 0.1 pass, so a slight graze isn't held against the sweep.
        for (float fraction = 0; fraction < arrival - 0.01f; fraction += 0.02f) EXPECT_LT(depthAt(fraction), 0.1f);
        // The shape must be moving against the normal, otherwise it would be stopped while already
        // leaving.
        for (const qcContact& contact : contacts) EXPECT_LT(qmDot(contact.m_xNormal, motion), 0);
        // Nor do they stop before they are there.
        constexpr float Nudge = 0.05f;
        if (contacts.empty()) return;
        // Pushed 0.05 towards the other shape at the arrival, it has to overlap. A sweep that
        // stopped 0.2 too early would still leave a gap.
        EXPECT_FALSE(Collide(qcPlaceShape(a, motion * arrival - contacts[0].m_xNormal * Nudge, {}), b).empty());
    });
}

// Not somewhere else along the edge or face that they touch with. Between two columns the place is halfway inside.
TEST(Shapes, TouchWhereBothAre) {
    ForAllPairs(400, [](const qcShape& a, const qcShape& b) {
        const qmVector motion = RandomPoint(12);
        const auto isColumn = [](const qcShape& shape) { return shape.m_eType == Cylinder || shape.m_eType == Cone; };
        // Leaves out two columns for the reason above, and pairs that overlap at the start, whose
        // contact lies at some depth rather than on both surfaces.
        if ((isColumn(a) && isColumn(b)) || !Collide(a, b).empty()) return;
        for (const qcContact& contact : Collide(a, b, motion, 1)) {
            // The first shape is looked at where it is on contact, the second where it stands, and
            // the point has to be close to both.
            for (qcShape shape : {qcPlaceShape(a, motion * contact.m_fFraction, {}), b}) {
                if (shape.m_eType == Cone) shape.m_eType = Cylinder;
                const qcHull hull = *qcMakeHull(shape);
                const float distance = qmDistance(qcNearest(hull, contact.m_xPoint), contact.m_xPoint);
                // For a round hull the radius comes off the distance to its nearest point: with
                // radius 1, a contact at 1.1 counts as 0.1 away. Points inside give 0 or less and
                // pass.
                EXPECT_LT(distance - (hull.m_eKind == qcHull::Kind::Round ? hull.m_fRadius : 0), 0.2f);
            }
        }
    });
}
