/*
 * Scales and turns vectors and handles angles that wrap around. The rotations nest: ZXY turns
 * about Z and hands on to XY, which turns about X and hands on to Y. Angle interpolation builds on
 * the difference, and that on the wrapping.
 */
#include "Quessa/Maths/Vector.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <limits>

// Squares of components under 1e-23 vanish, so a vector that small has length 0 as well.
static constexpr float s_fNoLength = std::numeric_limits<float>::min();

qmVector qmVectorNormalise(const qmVector& v) {
    float length = qmVectorLength(v);
    if (length < s_fNoLength) return {0, 0, 0};
    return {v.x / length, v.y / length, v.z / length};
}

qmVector qmVectorSetLength(const qmVector& v, float length) {
    float present = qmVectorLength(v);
    return present < s_fNoLength ? v : v * (length / present);
}

qmVector qmVectorRotateY(const qmVector& v, float angleY) {
    float sine = qmSin(angleY), cosine = qmCos(angleY);
    return {v.x * cosine + v.z * sine, v.y, v.z * cosine - v.x * sine};
}

qmVector qmVectorRotateXY(const qmVector& v, float angleX, float angleY) {
    float sine = qmSin(angleX), cosine = qmCos(angleX);
    return qmVectorRotateY({v.x, v.y * cosine - v.z * sine, v.z * cosine + v.y * sine}, angleY);
}

qmVector qmVectorRotateZXY(const qmVector& v, float angleZ, float angleX, float angleY) {
    float sine = qmSin(angleZ), cosine = qmCos(angleZ);
    return qmVectorRotateXY({v.x * cosine + v.y * sine, v.y * cosine - v.x * sine, v.z}, angleX, angleY);
}

float qmFastSqrt(float x) {
    constexpr int32_t One = std::bit_cast<int32_t>(1.0f);
    return std::bit_cast<float>(((std::bit_cast<int32_t>(x) - One) >> 1) + One);
}

float qmWrapAngle(float angle) {
    if (angle >= -qmPi && angle <= qmPi) return angle;
    // Half a turn is added before whole turns are counted: 7 gives 10.14 / 6.28, one turn, and so
    // 0.72.
    float beyond = angle > 0 ? angle + qmPi : angle - qmPi;
    return angle - std::trunc(beyond / (2 * qmPi)) * (2 * qmPi);
}

float qmAngleDiff(float from, float to) {
    float difference = qmWrapAngle(to - from);
    return difference > -qmPi ? difference : qmPi;
}

float qmAngleLerp(float from, float to, float t) {
    // Within a whole turn of 0, not within pi: from 3 to -3 it ends at 3.28.
    return std::fmod(from + qmAngleDiff(from, to) * t, 2 * qmPi);
}

float qmAngleBetween(const qmVector& u, const qmVector& v) {
    // Rounding can lift the cosine above 1, where acos gives NaN. A zero vector yields a quarter
    // turn.
    return qmAcos(std::clamp(qmDot(qmVectorNormalise(u), qmVectorNormalise(v)), -1.0f, 1.0f));
}
