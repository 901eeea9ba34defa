// Vectors. Angles are radians everywhere in this module.
#pragma once

#include <cmath>
#include <numbers>

constexpr float qmPi = std::numbers::pi_v<float>;

constexpr float qmRadians(float degrees) {
    return degrees * qmPi / 180;
}
constexpr float qmDegrees(float radians) {
    return radians * 180 / qmPi;
}

// Rounded once from far more digits than a float holds, so that every machine's library gives the same float.
inline float qmSin(float angle) {
    return float(std::sin(double(angle)));
}
inline float qmCos(float angle) {
    return float(std::cos(double(angle)));
}
inline float qmAcos(float cosine) {
    return float(std::acos(double(cosine)));
}
inline float qmAsin(float sine) {
    return float(std::asin(double(sine)));
}
inline float qmAtan2(float y, float x) {
    return float(std::atan2(double(y), double(x)));
}

// A point or a direction. Only functions with a 4 in their name, and matrices, look at w.
struct qmVector {
    float x = 0, y = 0, z = 0, w = 1;

    constexpr bool operator==(const qmVector& other) const { return x == other.x && y == other.y && z == other.z; }
};

constexpr qmVector operator+(const qmVector& a, const qmVector& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
constexpr qmVector operator-(const qmVector& a, const qmVector& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
constexpr qmVector operator-(const qmVector& v) {
    return {-v.x, -v.y, -v.z};
}
constexpr qmVector operator*(const qmVector& v, float factor) {
    return {v.x * factor, v.y * factor, v.z * factor};
}
constexpr qmVector& operator+=(qmVector& a, const qmVector& b) {
    return a = {a.x + b.x, a.y + b.y, a.z + b.z, a.w};
}
constexpr qmVector& operator-=(qmVector& a, const qmVector& b) {
    return a = {a.x - b.x, a.y - b.y, a.z - b.z, a.w};
}
constexpr qmVector& operator*=(qmVector& v, float f) {
    return v = {v.x * f, v.y * f, v.z * f, v.w};
}

constexpr qmVector qmRadians(const qmVector& degrees) {
    return {qmRadians(degrees.x), qmRadians(degrees.y), qmRadians(degrees.z)};
}

constexpr float qmDot(const qmVector& a, const qmVector& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr qmVector qmCross(const qmVector& a, const qmVector& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

inline float qmVectorLength(const qmVector& v) {
    return std::sqrt(qmDot(v, v));
}
constexpr float qmDistanceSquared(const qmVector& a, const qmVector& b) {
    return qmDot(a - b, a - b);
}
constexpr float qmDistanceSquared4(const qmVector& a, const qmVector& b) {
    return qmDistanceSquared(a, b) + (a.w - b.w) * (a.w - b.w);
}
inline float qmDistance(const qmVector& a, const qmVector& b) {
    return qmVectorLength(a - b);
}

// A vector without a length that can be told gives the zero vector; SetLength leaves it as it is.
qmVector qmVectorNormalise(const qmVector& v);
qmVector qmVectorSetLength(const qmVector& v, float length);

constexpr qmVector qmVectorLerp(const qmVector& a, const qmVector& b, float t) {
    return a * (1 - t) + b * t;
}
constexpr qmVector qmVectorScaleAdd(const qmVector& a, const qmVector& b, float scaleA, float scaleB) {
    return a * scaleA + b * scaleB;
}
constexpr qmVector qmVector4ScaleAdd(const qmVector& a, const qmVector& b, float scaleA, float scaleB) {
    return {a.x * scaleA + b.x * scaleB, a.y * scaleA + b.y * scaleB, a.z * scaleA + b.z * scaleB,
            a.w * scaleA + b.w * scaleB};
}

// Counter-clockwise about X and Y, seen from their positive ends, but clockwise about Z. The axes turn in the order of
// the name.
qmVector qmVectorRotateY(const qmVector& v, float angleY);
qmVector qmVectorRotateXY(const qmVector& v, float angleX, float angleY);
qmVector qmVectorRotateZXY(const qmVector& v, float angleZ, float angleX, float angleY);

// An estimate, exact at even powers of two and up to 6.1 % too large between them: 1.5 for 2.
float qmFastSqrt(float x);

// ---- Angles

float qmWrapAngle(float angle);           // into -pi to pi
float qmAngleDiff(float from, float to);  // the shorter way round, after however many turns
float qmAngleLerp(float from, float to, float t);
float qmAngleBetween(const qmVector& u, const qmVector& v);
