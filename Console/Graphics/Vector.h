// Four floats that are computed with at once.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstring>

#include "Console/Graphics.h"

namespace Console {

using Vector4 [[gnu::vector_size(16)]] = float;

inline float Dot3(Vector4 a, Vector4 b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

inline Vector4 Normalise3(Vector4 v) {
    float length = std::sqrt(Dot3(v, v));
    return length > 0 ? v / length : v;
}

inline Vector4 ToVector(const Colour& colour) {
    return Vector4{float(colour.r), float(colour.g), float(colour.b), float(colour.a)};
}

inline Vector4 ToVector(const std::array<float, 3>& values) {
    return Vector4{values[0], values[1], values[2], 0};
}

inline Vector4 Clamp(Vector4 v, float low, float high) {
    v = v < low ? Vector4{} + low : v;
    return v > high ? Vector4{} + high : v;
}

// The first pixel whose middle does not lie before the place.
inline int RoundHalfDown(float place) {
    constexpr float Farthest = 1 << 20;  // also keeps NaN away from the conversion
    return int(std::ceil(std::min(std::max(-Farthest, place - 0.5f), Farthest)));
}

// A matrix as its columns, so that a product is four multiplications of whole vectors.
struct Columns {
    Vector4 x{}, y{}, z{}, w{};

    Columns() = default;
    template <class Matrix>
    explicit Columns(const Matrix& rows) {
        Vector4* columns[] = {&x, &y, &z, &w};
        for (size_t row = 0; row < rows.size(); ++row) {
            for (size_t column = 0; column < rows[row].size(); ++column) (*columns[column])[row] = rows[row][column];
        }
    }

    Vector4 TransformPoint(Vector4 v) const { return x * v[0] + y * v[1] + z * v[2] + w; }
    Vector4 TransformDirection(Vector4 v) const { return x * v[0] + y * v[1] + z * v[2]; }
    Vector4 Transform(Vector4 v) const { return x * v[0] + y * v[1] + z * v[2] + w * v[3]; }
};

}  // namespace Console
