// A grid of marked squares, each with values of its own if the template says so. Whoever looks the node up reads them.
#pragma once

#include "Veltra/World/Node.h"

struct CVCellArrayRecord : CVNodeRecord {
    struct Cell {
        bool m_abMarks[9] = {};
        ECRowValues m_xValues;
        void Fields(CVFieldList& list) { LIST(m_abMarks, m_xValues); }
    };
    float m_afReserved[2] = {};
    int32_t m_iFirstColumn = 0, m_iLastColumn = -1, m_iFirstRow = 0, m_iLastRow = -1;
    ECRowClass m_xCellClass;
    std::vector<Cell> m_axCells;  // row by row

    void Fields(CVFieldList& list) override;
};

class CVWorldNodeCellArray : public CVWorldNode {
public:
    using Record = CVCellArrayRecord;

    CVWorldNodeCellArray() : CVWorldNode(CVNodeType::CellArray) {}

    CVCellArrayRecord& GetSettings() const { return GetRecord<Record>(); }
};
