/*
 * Reads the bounds of a grid, then as many cells as they span, both ends counted.
 */
#include "Veltra/World/Nodes/CellArray.h"

#include <algorithm>

void CVCellArrayRecord::Fields(CVFieldList& list) {
    CVNodeRecord::Fields(list);
    LIST(m_afReserved, m_iFirstColumn, m_iLastColumn, m_iFirstRow, m_iLastRow, m_xCellClass);
    constexpr int64_t Most = 30000;
    // Columns 3 to 5 make 3, and the default 0 to -1 makes none.
    auto size = [](int64_t first, int64_t last) { return std::clamp<int64_t>(last - first + 1, 0, Most + 1); };
    int64_t columns = size(m_iFirstColumn, m_iLastColumn), rows = size(m_iFirstRow, m_iLastRow);
    if (columns > Most || rows > Most) return list.Reject("too many cells");
    // At most 900,000,000, so the cast loses nothing.
    auto count = int32_t(columns * rows);
    list.RowsOf(m_xCellClass);
    list.Items("m_axCells", m_axCells, count);
}
