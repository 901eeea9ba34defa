// Matrices that act on row vectors from the right: v x M. Rows 0 to 2 are the images of the axes, row 3 is where the
// origin goes. A x B does A first, then B.
#pragma once

#include <optional>

#include "Quessa/Maths/Vector.h"

struct qmMatrix {
    float m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    float* operator[](int row) { return m[row]; }
    const float* operator[](int row) const { return m[row]; }
    bool operator==(const qmMatrix&) const = default;

    qmVector Row(int row) const { return {m[row][0], m[row][1], m[row][2], m[row][3]}; }
    void SetRow(int row, const qmVector& v) { m[row][0] = v.x, m[row][1] = v.y, m[row][2] = v.z, m[row][3] = v.w; }
};

inline qmMatrix operator*(const qmMatrix& first, const qmMatrix& second) {
    qmMatrix product;
    for (int row = 0; row < 4; ++row) {
        const float* factors = first.m[row];
        for (int column = 0; column < 4; ++column) {
            product.m[row][column] = factors[0] * second.m[0][column] + factors[1] * second.m[1][column] +
                                     factors[2] * second.m[2][column] + factors[3] * second.m[3][column];
        }
    }
    return product;
}

// The same product with the later factor in front: second x first, written as what is done to a matrix.
inline qmMatrix qmMatrixMultiply(const qmMatrix& second, const qmMatrix& first) {
    return first * second;
}

qmMatrix qmMatrixTranspose(const qmMatrix& matrix);

// Of an affine matrix. The first does not ask whether there is one.
qmMatrix qmMatrixInverse(const qmMatrix& matrix);
std::optional<qmMatrix> qmMatrixInverseSafe(const qmMatrix& matrix);

// With the vector's own w.
inline qmVector qmMatrixTransformVector4(const qmMatrix& matrix, const qmVector& v) {
    auto column = [&](int i) {
        return v.x * matrix[0][i] + v.y * matrix[1][i] + v.z * matrix[2][i] + v.w * matrix[3][i];
    };
    return {column(0), column(1), column(2), column(3)};
}
// With 1 for w.
inline qmVector qmMatrixTransformPoint(const qmMatrix& matrix, const qmVector& point) {
    return qmMatrixTransformVector4(matrix, {point.x, point.y, point.z, 1});
}
// Without the translation.
inline qmVector qmMatrixRotateVector(const qmMatrix& matrix, const qmVector& v) {
    auto column = [&](int i) { return v.x * matrix[0][i] + v.y * matrix[1][i] + v.z * matrix[2][i]; };
    return {column(0), column(1), column(2)};
}

qmMatrix qmMatrixSetTranslation(const qmVector& translation);
qmMatrix qmMatrixSetScale(const qmVector& scale);
qmMatrix qmMatrixSetScaleTranslation(const qmVector& translation, const qmVector& scale);

// The same rotation in another place; with a scale, each axis made longer by it.
qmMatrix qmMatrixSetPosition(const qmMatrix& matrix, const qmVector& position);
qmMatrix qmMatrixSetPositionScaled(const qmMatrix& matrix, const qmVector& position, const qmVector& scale);

qmMatrix qmMatrixPreScale(const qmMatrix& matrix, const qmVector& scale);   // scaled before the matrix acts
qmMatrix qmMatrixPostScale(const qmMatrix& matrix, const qmVector& scale);  // and after it
qmMatrix qmMatrixPostTranslate(const qmMatrix& matrix, const qmVector& translation);

// x with x * M = c for the rotation part, roughly: for matrices that are nearly diagonal, such as those of inertia.
qmVector qmMatrixSolveDiagonal(const qmMatrix& matrix, const qmVector& c);
