// Rotations as matrices, Euler angles and quaternions.
//
// The matrix of a quaternion, as everybody here uses it, turns row vectors by the quaternion's conjugate. So
// qmQuatMultiply(a, b) does a first, like the product of their matrices; the "Transposed" matrices turn by q itself.
#pragma once

#include <optional>

#include "Quessa/Maths/Matrix.h"

struct qmQuat {
    float x = 0, y = 0, z = 0, w = 1;

    constexpr bool operator==(const qmQuat&) const = default;
};

// The axis that is named first turns first.
enum class qmEulerOrder { XYZ, XZY, YXZ, YZX, ZXY, ZYX };

struct qmEuler {
    float x = 0, y = 0, z = 0;
};

// ---- Matrices

qmMatrix qmMatrixRotateX(float angle);
qmMatrix qmMatrixRotateY(float angle);
qmMatrix qmMatrixRotateZ(float angle);

// About both axes. The one that is named last turns first.
qmMatrix qmMatrixRotateXY(float angleX, float angleY);
qmMatrix qmMatrixRotateYX(float angleX, float angleY);

qmMatrix qmMatrixFromEuler(qmEulerOrder order, const qmEuler& angles);

// When the middle axis makes a quarter turn the two others do the same: then z, y and z are 0.
qmEuler qmMatrixToEulerZXY(const qmMatrix& matrix);
qmEuler qmMatrixToEulerXZY(const qmMatrix& matrix);
qmEuler qmMatrixToEulerYXZ(const qmMatrix& matrix);

qmMatrix qmMatrixPreRotateY(const qmMatrix& matrix, float angle);

// Stands at one point with its z axis towards the other.
qmMatrix qmMatrixLookAlong(const qmVector& from, const qmVector& to, float roll);

struct qmDecomposed {
    qmVector m_xTranslation, m_xScale;
    qmQuat m_xRotation;
};
qmDecomposed qmMatrixDecompose(const qmMatrix& matrix);

// ---- Quaternions

constexpr qmQuat qmQuatMultiply(const qmQuat& a, const qmQuat& b) {
    return {a.w * b.x + b.w * a.x + a.y * b.z - a.z * b.y, a.w * b.y + b.w * a.y + a.z * b.x - a.x * b.z,
            a.w * b.z + b.w * a.z + a.x * b.y - a.y * b.x, a.w * b.w - (a.x * b.x + a.y * b.y + a.z * b.z)};
}
constexpr qmQuat qmQuatConjugate(const qmQuat& q) {
    return {-q.x, -q.y, -q.z, q.w};
}
qmQuat qmQuatNormalise(const qmQuat& q);

// Rows of the quaternion's matrix. The negated Z row is where a camera's back faces.
constexpr qmVector qmQuatAxisX(const qmQuat& q) {
    return {1 - 2 * (q.y * q.y + q.z * q.z), 2 * (q.x * q.y - q.w * q.z), 2 * (q.x * q.z + q.w * q.y)};
}
constexpr qmVector qmQuatAxisY(const qmQuat& q) {
    return {2 * (q.x * q.y + q.w * q.z), 1 - 2 * (q.x * q.x + q.z * q.z), 2 * (q.y * q.z - q.w * q.x)};
}
constexpr qmVector qmQuatAxisZ(const qmQuat& q) {
    return {2 * (q.x * q.z - q.w * q.y), 2 * (q.y * q.z + q.w * q.x), 1 - 2 * (q.x * q.x + q.y * q.y)};
}
constexpr qmVector qmQuatNegAxisZ(const qmQuat& q) {
    return -qmQuatAxisZ(q);
}

constexpr qmMatrix qmQuatToMatrix(const qmQuat& q) {
    qmVector x = qmQuatAxisX(q), y = qmQuatAxisY(q), z = qmQuatAxisZ(q);
    return {{{x.x, x.y, x.z, 0}, {y.x, y.y, y.z, 0}, {z.x, z.y, z.z, 0}, {0, 0, 0, 1}}};
}
qmMatrix qmQuatToMatrixTransposed(const qmQuat& q);
qmQuat qmMatrixToQuat(const qmMatrix& matrix);

constexpr qmVector qmQuatRotateVector(const qmQuat& q, const qmVector& v) {
    return qmQuatAxisX(q) * v.x + qmQuatAxisY(q) * v.y + qmQuatAxisZ(q) * v.z;
}

qmQuat qmQuatRotationY(float angle);
qmQuat qmQuatFromAxisAngle(const qmVector& axisAndAngle);  // the angle is w
qmVector qmQuatToAxisAngle(const qmQuat& q);
qmQuat qmQuatFromEuler(qmEulerOrder order, const qmEuler& angles);
qmEuler qmQuatToEulerZXY(const qmQuat& q);
qmEuler qmQuatToEulerXZY(const qmQuat& q);

qmQuat qmQuatLookDirection(const qmVector& direction, float roll = 0);
qmQuat qmQuatFromVectors(const qmVector& direction, const std::optional<qmVector>& up = {});

// The cosine between a and the nearer of b and -b.
float qmQuatSameHemisphere(const qmQuat& a, const qmQuat& b);
qmQuat qmQuatSlerp(const qmQuat& a, const qmQuat& b, float t);
qmQuat qmQuatSlerpFast(const qmQuat& a, const qmQuat& b, float t);

struct qmTurn {
    qmQuat m_xResult;
    float m_fAngle;  // between the two, before the turn
};
qmTurn qmQuatRotateTowards(const qmQuat& from, const qmQuat& to, float maxAngle);

// q, followed by a part of another rotation.
qmQuat qmQuatScaleAngle(const qmQuat& q, float factor, const qmQuat& other);
