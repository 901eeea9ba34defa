// Finds the forces of rows that act on each other.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

// How much each row gains by a force of 1 on each other row: a symmetric matrix.
class qcSolverMatrix {
public:
    explicit qcSolverMatrix(size_t rows) : m_iRows(rows), m_afValues(rows * rows) {}

    size_t Rows() const { return m_iRows; }
    float At(size_t row, size_t column) const { return m_afValues[row * m_iRows + column]; }
    void Set(size_t row, size_t column, float value) {
        m_afValues[row * m_iRows + column] = m_afValues[column * m_iRows + row] = value;
    }

private:
    size_t m_iRows;
    std::vector<float> m_afValues;
};

// Each row gains just what it wants. One that only pushes gains at least that, and pushes only if it gains no more.
// What is off by less than the tolerance is good enough there.
std::vector<float> qcLcpSolve(const qcSolverMatrix& matrix, std::span<const float> wanted,
                              const std::vector<bool>& onlyPushes, float tolerance);
