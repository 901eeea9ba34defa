/*
 * Pins down the conventions of the rotation code: which way an angle turns, which factor of a
 * product acts first, and how quaternions, matrices and Euler angles agree. Results are mostly
 * compared as matrices, because different angles, or a quaternion and its negative, can stand for
 * the same rotation. The later tests cover interpolation, facing a direction and splitting a
 * matrix into its parts.
 */
#include "Quessa/Maths/Rotation.h"

#include <gtest/gtest.h>

#include "Tests/Quessa/Maths/Near.h"

static constexpr float s_fQuarter = qmPi / 2;

constexpr float Rounding = 1e-5f;

// Hands the caller's location on to ExpectNear. Without it a failure would be reported at the loop
// in here, and nobody could tell which comparison went wrong.
static void ExpectSame(const qmMatrix& m, const qmMatrix& expected,
                       const std::source_location& where = std::source_location::current()) {
    for (int row = 0; row < 4; ++row) ExpectNear(m.Row(row), expected.Row(row), Rounding, where);
}

TEST(Rotation, TurnsRowVectors) {
    struct {
        const char* m_sWhat;
        qmMatrix m_xMatrix;
        qmVector m_xFrom, m_xTo;
    } cases[] = {
        {"x", qmMatrixRotateX(s_fQuarter), {0, 1, 0}, {0, 0, 1}},
        {"y", qmMatrixRotateY(s_fQuarter), {0, 0, 1}, {1, 0, 0}},
        {"z", qmMatrixRotateZ(s_fQuarter), {1, 0, 0}, {0, 1, 0}},
        {"first factor first", qmMatrixRotateZ(s_fQuarter) * qmMatrixSetTranslation({1, 0, 0}), {1, 0, 0}, {1, 1, 0}},
        {"second matrix in front",
         qmMatrixMultiply(qmMatrixSetTranslation({1, 0, 0}), qmMatrixRotateZ(s_fQuarter)),
         {1, 0, 0},
         {1, 1, 0}},
        {"y, then x", qmMatrixRotateXY(s_fQuarter, s_fQuarter), {0, 1, 0}, {0, 0, 1}},
        {"x, then y", qmMatrixRotateYX(s_fQuarter, s_fQuarter), {0, 1, 0}, {1, 0, 0}},
        {"x, then z", qmMatrixFromEuler(qmEulerOrder::XYZ, {s_fQuarter, 0, s_fQuarter}), {0, 1, 0}, {0, 0, 1}},
        {"z, then x", qmMatrixFromEuler(qmEulerOrder::ZXY, {s_fQuarter, 0, s_fQuarter}), {0, 1, 0}, {-1, 0, 0}},
    };
    // The rows with a translation fix the order of products. With the operator the left factor
    // acts first: {1, 0, 0} turns to {0, 1, 0} and then moves to {1, 1, 0}, while the other order
    // would give {0, 2, 0}. qmMatrixMultiply takes the same two matrices the other way round.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_sWhat);
        ExpectNear(qmMatrixTransformPoint(c.m_xMatrix, c.m_xFrom), c.m_xTo, Rounding);
    }
}

TEST(Rotation, QuaternionsActByTheirConjugate) {
    qmQuat aboutZ = qmQuatFromAxisAngle({0, 0, 1, s_fQuarter});
    // The same angle about z takes {1, 0, 0} to {0, 1, 0} with qmMatrixRotateZ, but to {0, -1, 0}
    // here. Code that mixes both kinds needs the transposed conversion to turn the same way.
    ExpectNear(qmQuatRotateVector(aboutZ, {1, 0, 0}), {0, -1, 0}, Rounding);
    ExpectNear(qmMatrixRotateVector(qmQuatToMatrix(aboutZ), {1, 0, 0}), {0, -1, 0}, Rounding);
    ExpectNear(qmMatrixRotateVector(qmQuatToMatrixTransposed(aboutZ), {1, 0, 0}), {0, 1, 0}, Rounding);

    qmQuat a = qmQuatFromEuler(qmEulerOrder::XYZ, {0.3f, 0.7f, 1.1f});
    // Quaternions multiply in the order of their matrices, so the left factor acts first in both.
    ExpectSame(qmQuatToMatrix(qmQuatMultiply(a, aboutZ)), qmQuatToMatrix(a) * qmQuatToMatrix(aboutZ));
}

TEST(Rotation, FindsAnglesAgain) {
    struct {
        qmEulerOrder m_eOrder;
        qmEuler (*m_pfnToEuler)(const qmMatrix&);
    } cases[] = {{qmEulerOrder::ZXY, qmMatrixToEulerZXY},
                 {qmEulerOrder::XZY, qmMatrixToEulerXZY},
                 {qmEulerOrder::YXZ, qmMatrixToEulerYXZ}};
    for (auto [order, toEuler] : cases) {
        SCOPED_TRACE(int(order));
        // These angles lie well inside the quarter turn, so there is one answer and the numbers
        // themselves can be compared.
        qmEuler angles = toEuler(qmMatrixFromEuler(order, {0.3f, 0.7f, 1.1f}));
        ExpectNear({angles.x, angles.y, angles.z}, {0.3f, 0.7f, 1.1f}, Rounding);

        // A quarter turn of any axis leaves several answers; the one that is given must be the same rotation.
        for (float x : {-s_fQuarter, 0.4f, s_fQuarter}) {
            // The middle angle is the critical one, x for ZXY and YXZ but z for XZY, so both run
            // through the quarter turns.
            for (float z : {-s_fQuarter, 0.4f, s_fQuarter}) {
                qmMatrix matrix = qmMatrixFromEuler(order, {x, 0.7f, z});
                ExpectSame(qmMatrixFromEuler(order, toEuler(matrix)), matrix);
            }
        }
    }
    qmEuler turned = qmQuatToEulerZXY(qmQuatFromEuler(qmEulerOrder::ZXY, {0.3f, 0.7f, 1.1f}));
    ExpectNear({turned.x, turned.y, turned.z}, {0.3f, 0.7f, 1.1f}, Rounding);
}

TEST(Rotation, MatricesAndQuaternionsAreTheSame) {
    for (float x : {-3.0f, -1.0f, 0.0f, 2.0f}) {
        for (float y : {-1.5f, 0.0f, 3.0f}) {
            for (float z : {0.0f, 1.0f, 3.1f}) {
                qmMatrix matrix = qmMatrixFromEuler(qmEulerOrder::XYZ, {x, y, z});
                // The angles reach close to half turns, where the w of a quaternion gets near zero
                // and can't be divided by without losing precision.
                ExpectSame(qmQuatToMatrix(qmMatrixToQuat(matrix)), matrix);
            }
        }
    }
}

TEST(Rotation, TakesTheShorterWay) {
    // A turn about y has no x and z, so negating y and w negates the whole quaternion. It is the
    // same rotation, but a blend that ignored the sign would go the long way round.
    qmQuat start, end = qmQuatRotationY(1), sameEnd = {0, -end.y, 0, -end.w};
    for (auto slerp : {qmQuatSlerp, qmQuatSlerpFast}) {
        for (float t : {0.0f, 0.3f, 0.5f, 1.0f}) {
            ExpectSame(qmQuatToMatrix(slerp(start, end, t)), qmQuatToMatrix(qmQuatRotationY(t)));
            ExpectSame(qmQuatToMatrix(slerp(start, sameEnd, t)), qmQuatToMatrix(qmQuatRotationY(t)));
        }
    }
    // The angle that is returned is the whole way of 1 between the two, not the 0.25 that was
    // gone.
    EXPECT_NEAR(qmQuatRotateTowards(start, end, 0.25f).m_fAngle, 1, 1e-5f);
    ExpectSame(qmQuatToMatrix(qmQuatRotateTowards(start, end, 0.25f).m_xResult),
               qmQuatToMatrix(qmQuatRotationY(0.25f)));
    // A step of 2 is longer than the way of 1, so it ends exactly on the target and doesn't
    // overshoot.
    EXPECT_EQ(qmQuatRotateTowards(start, end, 2).m_xResult, end);
    // Half of the turn by 1 is put on top of a turn by 1, which makes 1.5.
    ExpectSame(qmQuatToMatrix(qmQuatScaleAngle(end, 0.5f, end)), qmQuatToMatrix(qmQuatRotationY(1.5f)));
}

TEST(Rotation, LooksWhereItIsTold) {
    for (const qmVector& direction : {qmVector{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {0.6f, 0, 0.8f}}) {
        // The target lies 4 away, yet the row that points to it must have length 1. Row 3 holds
        // the position.
        qmMatrix matrix = qmMatrixLookAlong({5, 6, 7}, qmVector{5, 6, 7} + direction * 4, 0);
        ExpectNear(matrix.Row(3), {5, 6, 7}, Rounding);
        ExpectNear(matrix.Row(2), direction, Rounding);
    }
    // A thing faces along its negative z.
    for (const qmVector& direction : {qmVector{1, 0, 0}, {0, 0, 1}, {0.6f, 0.48f, 0.64f}}) {
        ExpectNear(qmQuatNegAxisZ(qmQuatFromVectors(direction)), direction, Rounding);
        ExpectNear(qmQuatNegAxisZ(qmQuatLookDirection(direction)), direction, Rounding);
    }
    // Of any length, also steep or straight up, and whatever is called up.
    for (const qmVector& direction : {qmVector{30, 4, 0}, {0, -50, 10}, {0, 3, 0}, {0, -1, 0}, {0.2f, 0, 0}}) {
        // An up vector may be missing, longer than 1, or parallel to the direction. In the last
        // case it can't fix the roll, and a plain cross product would be zero.
        for (const std::optional<qmVector>& up : {std::optional<qmVector>(), {{0, 1, 0}}, {{2, 0, 0}}, {direction}}) {
            qmQuat q = qmQuatFromVectors(direction, up);
            ExpectNear(qmQuatNegAxisZ(q), qmVectorNormalise(direction), Rounding);
            EXPECT_NEAR(qmQuatSameHemisphere(q, q), 1, 1e-5f);
        }
    }
    EXPECT_EQ(qmQuatFromVectors({0, 0, 0}), qmQuat());
}

TEST(Rotation, TakesMatricesApart) {
    qmMatrix rotation = qmMatrixFromEuler(qmEulerOrder::XYZ, {0.3f, 0.7f, 1.1f});
    // A mirrored matrix can be split in several ways. With a negative scale on every axis the
    // signs must come back in the scale, so that the rotation stays a proper one.
    for (const qmVector& scale : {qmVector{2, 3, 4}, {-2, -3, -4}}) {
        qmDecomposed parts = qmMatrixDecompose(qmMatrixSetPositionScaled(rotation, {5, 6, 7}, scale));
        ExpectNear(parts.m_xTranslation, {5, 6, 7}, Rounding);
        ExpectNear(parts.m_xScale, scale, Rounding);
        ExpectSame(qmQuatToMatrix(parts.m_xRotation), rotation);
    }
}
