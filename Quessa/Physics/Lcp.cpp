#include "Quessa/Physics/Lcp.h"

#include <algorithm>

namespace {

// Some rows of a matrix as a product of a lower one, its diagonal, and the same turned round. What lies left of a row's
// first value stays zero and is skipped: in a chain of joints only neighbours share a body.
class Factors {
public:
    Factors(const qcSolverMatrix& matrix, std::vector<size_t> rows) : m_aiRows(std::move(rows)) {
        const size_t count = m_aiRows.size();
        m_axLines.resize(count);
        std::vector<float> scaled(count);
        for (size_t i = 0; i < count; ++i) {
            Line& line = m_axLines[i];
            auto value = [&](size_t column) { return matrix.At(m_aiRows[i], m_aiRows[column]); };
            while (line.m_iFirst < i && value(line.m_iFirst) == 0) ++line.m_iFirst;
            float pivot = value(i);
            for (size_t j = line.m_iFirst; j < i; ++j) {
                const Line& above = m_axLines[j];
                scaled[j] = value(j);
                for (size_t k = std::max(line.m_iFirst, above.m_iFirst); k < j; ++k)
                    scaled[j] -= scaled[k] * above.At(k);
                line.m_afValues.push_back(scaled[j] * above.m_fInverse);
                pivot -= scaled[j] * line.m_afValues.back();
            }
            // A row that others hold already needs no force of its own.
            constexpr float Tiny = 1e-4f;
            line.m_fInverse = pivot > Tiny * value(i) ? 1 / pivot : 0;
        }
    }

    // Rows that were left out get no force.
    std::vector<float> Solve(std::span<const float> wanted) const {
        const size_t count = m_aiRows.size();
        std::vector<float> own(count), forces(wanted.size());
        for (size_t i = 0; i < count; ++i) {
            own[i] = wanted[m_aiRows[i]];
            for (size_t j = m_axLines[i].m_iFirst; j < i; ++j) own[i] -= m_axLines[i].At(j) * own[j];
        }
        for (size_t i = 0; i < count; ++i) own[i] *= m_axLines[i].m_fInverse;
        for (size_t i = count; i-- > 0;) {
            for (size_t j = m_axLines[i].m_iFirst; j < i; ++j) own[j] -= m_axLines[i].At(j) * own[i];
            forces[m_aiRows[i]] = own[i];
        }
        return forces;
    }

private:
    struct Line {
        float At(size_t column) const { return m_afValues[column - m_iFirst]; }

        size_t m_iFirst = 0;
        std::vector<float> m_afValues;
        float m_fInverse = 0;  // of its value on the diagonal
    };

    std::vector<size_t> m_aiRows;
    std::vector<Line> m_axLines;
};

}  // namespace

// Rows that pull though they only push are let go, and those that lack something are taken back, all at once. Should
// this go in circles, only one row changes at a time, which always ends.
std::vector<float> qcLcpSolve(const qcSolverMatrix& matrix, std::span<const float> wanted,
                              const std::vector<bool>& onlyPushes, float tolerance) {
    constexpr int Patience = 3;
    const size_t count = matrix.Rows();
    std::vector<bool> acts(count, true);
    std::vector<float> forces;
    size_t fewest = count + 1;
    int patience = Patience;
    for (size_t round = 0; round < 4 * count; ++round) {
        std::vector<size_t> rows, wrong;
        for (size_t i = 0; i < count; ++i) {
            if (acts[i]) rows.push_back(i);
        }
        forces = Factors(matrix, std::move(rows)).Solve(wanted);
        for (size_t i = 0; i < count; ++i) {
            if (!onlyPushes[i]) continue;
            float lacks = acts[i] ? -forces[i] * matrix.At(i, i) : wanted[i];
            for (size_t j = 0; !acts[i] && j < count; ++j) lacks -= matrix.At(i, j) * forces[j];
            if (lacks > tolerance) wrong.push_back(i);
        }
        if (wrong.empty()) break;
        if (wrong.size() < fewest) {
            fewest = wrong.size();
            patience = Patience;
        } else if (--patience < 0) {
            wrong = {wrong.back()};
        }
        for (size_t row : wrong) acts[row] = !acts[row];
    }
    for (size_t i = 0; i < count; ++i) {
        if (onlyPushes[i]) forces[i] = std::max(forces[i], 0.0f);
    }
    return forces;
}
