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
qmMatrix qmMatrixFromEuler(qmEulerOrder order, const qmEuler& angles);

// For ZXY, XZY and YXZ. Where the middle angle is a quarter turn the last one is 0.
qmEuler qmMatrixToEuler(qmEulerOrder order, const qmMatrix& matrix);

qmMatrix qmMatrixPreRotateY(const qmMatrix& matrix, float angle);

// Stands at one point and faces away from the other.
qmMatrix qmMatrixLookAlong(const qmVector& from, const qmVector& to, float roll);

struct qmDecomposed {
    qmVector m_xTranslation, m_xScale;
    qmQuat m_xRotation;
};
qmDecomposed qmMatrixDecompose(const qmMatrix& matrix);

// ---- Quaternions

qmQuat qmQuatMultiply(const qmQuat& a, const qmQuat& b);
qmQuat qmQuatNormalise(const qmQuat& q);

qmMatrix qmQuatToMatrix(const qmQuat& q);
qmMatrix qmQuatToMatrixTransposed(const qmQuat& q);
qmQuat qmMatrixToQuat(const qmMatrix& matrix);

// Rows of the quaternion's matrix. The negated Z row is where a camera's back faces.
qmVector qmQuatAxisX(const qmQuat& q);
qmVector qmQuatAxisY(const qmQuat& q);
qmVector qmQuatAxisZ(const qmQuat& q);
inline qmVector qmQuatNegAxisZ(const qmQuat& q) {
    return -qmQuatAxisZ(q);
}

qmVector qmQuatRotateVector(const qmQuat& q, const qmVector& v);

qmQuat qmQuatRotationY(float angle);
qmQuat qmQuatFromAxisAngle(const qmVector& axisAndAngle);  // the angle is w
qmVector qmQuatToAxisAngle(const qmQuat& q);
qmQuat qmQuatFromEuler(qmEulerOrder order, const qmEuler& angles);  // XYZ, ZXY, ZYX
qmEuler qmQuatToEuler(qmEulerOrder order, const qmQuat& q);         // ZXY, XZY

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
