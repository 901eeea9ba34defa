/*
 * Builds, scales, moves and inverts affine matrices. Each function answers a new matrix and leaves
 * its argument alone. The setters for place and scale all end in qmMatrixSetPositionScaled, with
 * an identity matrix or a scale of 1 for what isn't given, and both inverses share one calculation
 * once they have the determinant.
 */
#include "Quessa/Maths/Matrix.h"

#include <cmath>

qmMatrix qmMatrixTranspose(const qmMatrix& matrix) {
    qmMatrix transposed;
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) transposed[row][column] = matrix[column][row];
    }
    return transposed;
}

// ---- Inverses. The rows of a rotation part a, b, c have the inverse whose columns are b x c, c x a and a x b, each
// divided by the determinant.

static qmMatrix InverseOverDeterminant(const qmMatrix& matrix, float determinant) {
    qmVector rows[3] = {matrix.Row(0), matrix.Row(1), matrix.Row(2)};
    qmMatrix inverse;
    for (int column = 0; column < 3; ++column) {
        // The rows are taken in a circle (1 and 2, 2 and 0, 0 and 1), which gives each cofactor
        // its right sign without further care.
        qmVector cofactors = qmCross(rows[(column + 1) % 3], rows[(column + 2) % 3]);
        inverse[0][column] = cofactors.x / determinant;
        inverse[1][column] = cofactors.y / determinant;
        inverse[2][column] = cofactors.z / determinant;
    }
    // From v = p x R + t follows p = v x R' - t x R', with R' for the inverse of R: the old
    // translation, turned by the inverse and negated.
    qmVector origin = -qmMatrixRotateVector(inverse, matrix.Row(3));
    inverse.SetRow(3, origin);
    return inverse;
}

qmMatrix qmMatrixInverse(const qmMatrix& matrix) {
    return InverseOverDeterminant(matrix, qmDot(matrix.Row(0), qmCross(matrix.Row(1), matrix.Row(2))));
}

std::optional<qmMatrix> qmMatrixInverseSafe(const qmMatrix& matrix) {
    // A determinant that is next to nothing beside the products it is made of is only their rounding.
    constexpr float SmallestPart = 1e-15f;
    float determinant = 0, magnitude = 0;
    for (int i = 0; i < 3; ++i) {
        int next = (i + 1) % 3, last = (i + 2) % 3;
        for (float product :
             {matrix[0][i] * matrix[1][next] * matrix[2][last], -matrix[0][i] * matrix[1][last] * matrix[2][next]}) {
            determinant += product;
            magnitude += std::fabs(product);
        }
    }
    // The quotient doesn't depend on scale: an identity shrunk to 0.001 still gives 1. The test
    // for 0 has to come first, because a matrix of zeros makes 0 / 0, and a comparison with that
    // is false.
    if (determinant == 0 || std::fabs(determinant / magnitude) < SmallestPart) return {};
    return InverseOverDeterminant(matrix, determinant);
}

// ---- Translation and scale

qmMatrix qmMatrixSetTranslation(const qmVector& translation) {
    return qmMatrixSetPosition({}, translation);
}

qmMatrix qmMatrixSetScale(const qmVector& scale) {
    return qmMatrixSetPositionScaled({}, {0, 0, 0}, scale);
}

qmMatrix qmMatrixSetScaleTranslation(const qmVector& translation, const qmVector& scale) {
    return qmMatrixSetPositionScaled({}, translation, scale);
}

qmMatrix qmMatrixSetPosition(const qmMatrix& matrix, const qmVector& position) {
    return qmMatrixSetPositionScaled(matrix, position, {1, 1, 1});
}

qmMatrix qmMatrixSetPositionScaled(const qmMatrix& matrix, const qmVector& position, const qmVector& scale) {
    // Only the three axis rows are scaled, so the position goes in as given. The matrix's own row
    // 3 is replaced and its fourth column reset, whatever they held.
    qmMatrix placed = qmMatrixPreScale(matrix, scale);
    for (int row = 0; row < 3; ++row) placed[row][3] = 0;
    placed.SetRow(3, {position.x, position.y, position.z, 1});
    return placed;
}

qmMatrix qmMatrixPreScale(const qmMatrix& matrix, const qmVector& scale) {
    qmMatrix scaled = matrix;
    for (int column = 0; column < 4; ++column) {
        scaled[0][column] *= scale.x;
        scaled[1][column] *= scale.y;
        scaled[2][column] *= scale.z;
    }
    return scaled;
}

qmMatrix qmMatrixPostScale(const qmMatrix& matrix, const qmVector& scale) {
    qmMatrix scaled = matrix;
    // Columns are scaled here, in row 3 too: an origin at x = 5 goes to 10 with a scale of 2.
    for (auto& row : scaled.m) {
        row[0] *= scale.x;
        row[1] *= scale.y;
        row[2] *= scale.z;
    }
    return scaled;
}

qmMatrix qmMatrixPostTranslate(const qmMatrix& matrix, const qmVector& translation) {
    qmMatrix moved = matrix;
    for (auto& row : moved.m) {
        // In an affine matrix the fourth column is 0 for the axes and 1 for the origin, so only
        // the origin moves.
        row[0] += row[3] * translation.x;
        row[1] += row[3] * translation.y;
        row[2] += row[3] * translation.z;
    }
    return moved;
}

qmVector qmMatrixSolveDiagonal(const qmMatrix& m, const qmVector& c) {
    constexpr int Sweeps = 2;
    qmVector x = {c.x / m[0][0], c.y / m[1][1], c.z / m[2][2]};
    for (int sweep = 0; sweep < Sweeps; ++sweep) {
        x.x = (c.x - m[1][0] * x.y - m[2][0] * x.z) / m[0][0];
        x.y = (c.y - m[0][1] * x.x - m[2][1] * x.z) / m[1][1];
        x.z = (c.z - m[0][2] * x.x - m[1][2] * x.y) / m[2][2];
    }
    return x;
}
