/*
 * Converts turns between Euler angles, matrices, quaternions and an axis with its angle, and
 * blends quaternions. Euler angles become one turn for each axis, multiplied by InOrder for
 * matrices and quaternions alike. The two views along a direction and the decomposition build a
 * matrix first; where a quaternion is wanted, qmMatrixToQuat makes it from that. A matrix and its
 * quaternion have opposite signs of the angle, which whoever mixes the two must keep in mind.
 */
#include "Quessa/Maths/Rotation.h"

#include <algorithm>
#include <array>

// ---- Matrices

qmMatrix qmMatrixRotateX(float angle) {
    float sine = qmSin(angle), cosine = qmCos(angle);
    // Row 1 is the image of Y, so a positive angle turns Y towards Z. In the same way
    // qmMatrixRotateY turns Z towards X, and qmMatrixRotateZ turns X towards Y.
    return {{{1, 0, 0, 0}, {0, cosine, sine, 0}, {0, -sine, cosine, 0}, {0, 0, 0, 1}}};
}

qmMatrix qmMatrixRotateY(float angle) {
    float sine = qmSin(angle), cosine = qmCos(angle);
    return {{{cosine, 0, -sine, 0}, {0, 1, 0, 0}, {sine, 0, cosine, 0}, {0, 0, 0, 1}}};
}

qmMatrix qmMatrixRotateZ(float angle) {
    float sine = qmSin(angle), cosine = qmCos(angle);
    return {{{cosine, sine, 0, 0}, {-sine, cosine, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};
}

// The left factor acts first on a row vector: here the turn about Y comes before the one about X,
// and in qmMatrixRotateYX after it.
qmMatrix qmMatrixRotateXY(float angleX, float angleY) {
    return qmMatrixRotateY(angleY) * qmMatrixRotateX(angleX);
}
qmMatrix qmMatrixRotateYX(float angleX, float angleY) {
    return qmMatrixRotateX(angleX) * qmMatrixRotateY(angleY);
}

// The product of what turns about each axis, in the order that is asked for.
template <class T, class Product>
static T InOrder(qmEulerOrder order, const T& x, const T& y, const T& z, Product product) {
    switch (order) {
        case qmEulerOrder::XYZ:
            return product(product(x, y), z);
        case qmEulerOrder::XZY:
            return product(product(x, z), y);
        case qmEulerOrder::YXZ:
            return product(product(y, x), z);
        case qmEulerOrder::YZX:
            return product(product(y, z), x);
        case qmEulerOrder::ZXY:
            return product(product(z, x), y);
        default:
            return product(product(z, y), x);
    }
}

qmMatrix qmMatrixFromEuler(qmEulerOrder order, const qmEuler& angles) {
    return InOrder(order, qmMatrixRotateX(angles.x), qmMatrixRotateY(angles.y), qmMatrixRotateZ(angles.z),
                   [](const qmMatrix& a, const qmMatrix& b) { return a * b; });
}

// When the middle axis has made a quarter turn, the two others turn about the same line and cannot be told apart.
static bool IsQuarterTurn(float angle) {
    return std::fabs(angle) >= qmPi / 2 - 0.0005f;
}

// Rounding can push an element of a rotation slightly past 1, where there is no arcsine.
static float SafeAsin(float sine) {
    return qmAsin(std::clamp(sine, -1.0f, 1.0f));
}

// The product Z x X x Y has -sin x in m[2][1], while the pairs below hold the sine and cosine of y
// and z, both times cos x. At a quarter turn that factor vanishes; z is then set to 0 and y takes
// the whole turn: 90, 30 and 10 degrees for x, y and z come back as 90, 20 and 0. The two
// functions after this one do the same for their orders.
qmEuler qmMatrixToEulerZXY(const qmMatrix& m) {
    float x = SafeAsin(-m[2][1]);
    if (IsQuarterTurn(x)) return {x, qmAtan2(-m[0][2], m[0][0]), 0};
    return {x, qmAtan2(m[2][0], m[2][2]), qmAtan2(m[0][1], m[1][1])};
}
qmEuler qmMatrixToEulerXZY(const qmMatrix& m) {
    float z = SafeAsin(m[0][1]);
    if (IsQuarterTurn(z)) return {qmAtan2(m[1][2], m[2][2]), 0, z};
    return {qmAtan2(-m[2][1], m[1][1]), qmAtan2(-m[0][2], m[0][0]), z};
}
qmEuler qmMatrixToEulerYXZ(const qmMatrix& m) {
    float x = SafeAsin(m[1][2]);
    if (IsQuarterTurn(x)) return {x, qmAtan2(m[2][0], m[0][0]), 0};
    return {x, qmAtan2(-m[0][2], m[2][2]), qmAtan2(-m[1][0], m[1][1])};
}

qmMatrix qmMatrixPreRotateY(const qmMatrix& matrix, float angle) {
    // In front of the matrix, so that it turns about the Y axis of the matrix's own space.
    return qmMatrixRotateY(angle) * matrix;
}

qmMatrix qmMatrixLookAlong(const qmVector& from, const qmVector& to, float roll) {
    qmVector away = from - to;
    // Straight up or down has no yaw, so a fixed one stands in.
    float yaw = away.x == 0 && away.z == 0 ? qmPi / 2 : qmAtan2(away.z, away.x);
    float pitch = qmAtan2(away.y, qmFastSqrt(away.x * away.x + away.z * away.z));
    // Row 2, the image of Z, points from the first point to the second: looking from the origin to
    // (0, 0, 5) gives no turn at all.
    return qmMatrixSetPosition(qmMatrixFromEuler(qmEulerOrder::ZXY, {pitch, -yaw - qmPi / 2, roll}), from);
}

qmDecomposed qmMatrixDecompose(const qmMatrix& matrix) {
    std::array<qmVector, 3> rows = {matrix.Row(0), matrix.Row(1), matrix.Row(2)};
    std::array<float, 3> scales;
    for (size_t row = 0; row < 3; ++row) {
        // Takes out of each row what runs along the earlier ones, which have length 1 by then.
        // What is left is at right angles to them, and any shear is lost.
        for (size_t before = 0; before < row; ++before) rows[row] -= rows[before] * qmDot(rows[row], rows[before]);
        scales[row] = qmVectorLength(rows[row]);
        rows[row] = qmVectorSetLength(rows[row], 1);
    }
    // Rows of a mirrored frame are no rotation; their opposites are.
    float side = qmDot(rows[0], qmCross(rows[1], rows[2])) < 0 ? -1 : 1;
    qmMatrix rotation;
    for (int row = 0; row < 3; ++row) rotation.SetRow(row, rows[size_t(row)] * side);
    qmVector translation = matrix.Row(3);
    translation.w = 1;
    // The scales change sign together with the rows, so their products stay: -2, 3, 4 on the
    // diagonal gives the scales -2, -3, -4 and a half turn about X.
    return {translation, qmVector{scales[0], scales[1], scales[2]} * side, qmMatrixToQuat(rotation)};
}

// ---- Quaternions

static constexpr float Dot(const qmQuat& a, const qmQuat& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}

static constexpr qmQuat Blend(const qmQuat& a, const qmQuat& b, float partA, float partB) {
    return {a.x * partA + b.x * partB, a.y * partA + b.y * partB, a.z * partA + b.z * partB, a.w * partA + b.w * partB};
}

// q and -q are the same rotation: the one that is reached on the shorter way.
static constexpr qmQuat Nearer(const qmQuat& from, const qmQuat& to) {
    return Dot(from, to) > 0 ? to : qmQuat{-to.x, -to.y, -to.z, -to.w};
}

qmQuat qmQuatNormalise(const qmQuat& q) {
    float length = std::sqrt(Dot(q, q));
    if (length == 0) return {};
    return {q.x / length, q.y / length, q.z / length, q.w / length};
}

qmMatrix qmQuatToMatrixTransposed(const qmQuat& q) {
    // The conjugate is the opposite turn, and the matrix of that is the transpose.
    return qmQuatToMatrix(qmQuatConjugate(q));
}

// Expects a pure rotation, as scales would distort the diagonal. The angle's sign turns over: a
// quarter turn from qmMatrixRotateX gives -0.707 for x, where qmQuatFromAxisAngle gives +0.707.
qmQuat qmMatrixToQuat(const qmMatrix& m) {
    float trace = m[0][0] + m[1][1] + m[2][2];
    if (trace > 0) {
        float root = std::sqrt(trace + 1), factor = 0.5f / root;
        return {(m[2][1] - m[1][2]) * factor, (m[0][2] - m[2][0]) * factor, (m[1][0] - m[0][1]) * factor, root / 2};
    }
    // The largest part first: the others are divided by it.
    int i = m[0][0] >= m[1][1] && m[0][0] >= m[2][2] ? 0 : m[1][1] >= m[2][2] ? 1 : 2;
    int j = (i + 1) % 3, k = (i + 2) % 3;
    // A half turn about Y has -1, 1, -1 on the diagonal: the root is 2, y becomes 1 and the rest
    // 0. Dividing by w, as above, would fail there.
    float root = std::sqrt(m[i][i] - (m[j][j] + m[k][k]) + 1), factor = 0.5f / root;
    std::array<float, 3> axis;
    axis[size_t(i)] = root / 2;
    axis[size_t(j)] = (m[j][i] + m[i][j]) * factor;
    axis[size_t(k)] = (m[k][i] + m[i][k]) * factor;
    return {axis[0], axis[1], axis[2], (m[k][j] - m[j][k]) * factor};
}

qmQuat qmQuatRotationY(float angle) {
    return qmQuatFromAxisAngle({0, 1, 0, angle});
}

// The axis must have length 1 and the angle stands in w. Half of it goes in: a half turn about Y
// gives (0, 1, 0, 0).
qmQuat qmQuatFromAxisAngle(const qmVector& axisAndAngle) {
    float half = axisAndAngle.w * 0.5f, sine = qmSin(half);
    return {axisAndAngle.x * sine, axisAndAngle.y * sine, axisAndAngle.z * sine, qmCos(half)};
}

qmVector qmQuatToAxisAngle(const qmQuat& q) {
    float angle = 2 * qmAcos(std::clamp(q.w, -1.0f, 1.0f));
    float sine = qmSin(angle / 2);
    // No turn has no axis; Y stands in, so that the answer still has a direction.
    qmVector axis = sine == 0 ? qmVector{0, 1, 0} : qmVectorNormalise({q.x / sine, q.y / sine, q.z / sine});
    axis.w = angle;
    return axis;
}

qmQuat qmQuatFromEuler(qmEulerOrder order, const qmEuler& angles) {
    return InOrder(order, qmQuatFromAxisAngle({1, 0, 0, angles.x}), qmQuatFromAxisAngle({0, 1, 0, angles.y}),
                   qmQuatFromAxisAngle({0, 0, 1, angles.z}), qmQuatMultiply);
}

// The matrix turns by the conjugate, hence the other way.
qmEuler qmQuatToEulerZXY(const qmQuat& q) {
    qmEuler angles = qmMatrixToEulerZXY(qmQuatToMatrix(q));
    return {-angles.x, -angles.y, -angles.z};
}
qmEuler qmQuatToEulerXZY(const qmQuat& q) {
    qmEuler angles = qmMatrixToEulerXZY(qmQuatToMatrix(q));
    return {-angles.x, -angles.y, -angles.z};
}

// Here the image of Z points against the direction, as in qmQuatFromVectors: (0, 0, -1) gives no
// turn.
qmQuat qmQuatLookDirection(const qmVector& direction, float roll) {
    float yaw = -qmAtan2(direction.z, direction.x) - qmPi / 2;
    float pitch = qmAtan2(direction.y, std::sqrt(direction.x * direction.x + direction.z * direction.z));
    return qmMatrixToQuat(qmMatrixFromEuler(qmEulerOrder::ZXY, {pitch, yaw, roll}));
}

qmQuat qmQuatFromVectors(const qmVector& direction, const std::optional<qmVector>& up) {
    qmVector back = -qmVectorNormalise(direction);
    if (qmDot(back, back) == 0) return {};
    // Up must stand out from the direction, or nobody knows where the sides are.
    auto standsOut = [&](const qmVector& v) { return qmVectorLength(qmCross(qmVectorNormalise(v), back)) > 0.001f; };
    qmVector above = up.value_or(qmVector{0, 1, 0});
    if (!standsOut(above)) above = {0, 1, 0};
    // Only for a direction that is itself upright. The sign keeps the side at +X both ways:
    // upwards back.y is -1 and Z serves as up, downwards it is 1 and -Z does.
    if (!standsOut(above)) above = {0, 0, -back.y};
    qmVector side = qmVectorNormalise(qmCross(above, back));
    qmMatrix matrix;
    matrix.SetRow(0, side);
    matrix.SetRow(1, qmCross(back, side));
    matrix.SetRow(2, back);
    return qmMatrixToQuat(matrix);
}

// 1 for the same rotation, whichever sign the two have, and 0 when they are half a turn apart.
float qmQuatSameHemisphere(const qmQuat& a, const qmQuat& b) {
    return std::fabs(Dot(a, b));
}

qmQuat qmQuatSlerp(const qmQuat& a, const qmQuat& b, float t) {
    constexpr float NearlyAlike = 1e-5f;
    qmQuat to = Nearer(a, b);
    float cosine = Dot(a, to);
    // Also keeps the sine below away from 0, and a cosine that rounding has put above 1 out of the
    // arccosine.
    if (1 - cosine <= NearlyAlike) return Blend(a, to, 1 - t, t);
    float angle = qmAcos(cosine), sine = qmSin(angle);
    return Blend(a, to, qmSin((1 - t) * angle) / sine, qmSin(t * angle) / sine);
}

// Three halvings, and a straight line in the eighth that is left.
qmQuat qmQuatSlerpFast(const qmQuat& a, const qmQuat& b, float t) {
    qmQuat lower = a, upper = Nearer(a, b);
    float start = 0;
    for (float half : {0.5f, 0.25f, 0.125f}) {
        // The sum of two quaternions of equal length points to the middle of their arc. With t =
        // 0.6 the steps leave 0.5 to 0.75, then 0.5 to 0.625, and the part of the last eighth is
        // 0.8.
        qmQuat middle = qmQuatNormalise(Blend(lower, upper, 1, 1));
        if (t <= start + half) {
            upper = middle;
        } else {
            lower = middle;
            start += half;
        }
    }
    float part = (t - start) * 8;
    return qmQuatNormalise(Blend(lower, upper, 1 - part, part));
}

qmTurn qmQuatRotateTowards(const qmQuat& from, const qmQuat& to, float maxAngle) {
    float angle = 2 * qmAcos(std::min(qmQuatSameHemisphere(from, to), 1.0f));
    // The angle is the whole one before this step. For 90 degrees and at most 30, a third of the
    // way is made. Equal rotations have the angle 0 and take the first branch, with no division,
    // as long as maxAngle isn't negative.
    return {angle <= maxAngle ? to : qmQuatSlerp(from, to, maxAngle / angle), angle};
}

// The factor applies to the turn of the other quaternion, not to q: with 0.5, a quarter turn there
// joins q as an eighth.
qmQuat qmQuatScaleAngle(const qmQuat& q, float factor, const qmQuat& other) {
    qmVector turn = qmQuatToAxisAngle(other);
    turn.w *= factor;
    return qmQuatMultiply(q, qmQuatFromAxisAngle(turn));
}
