// Chooses what characters write: each row of its table is a set of lines of one of them.
#pragma once

#include "Game/Common/TextRecords.h"
#include "Veltra/World/Nodes/DataTable.h"

struct CLineSet {
    const CECTextDTHeader* m_pxRow;
    size_t m_iLines;
    size_t m_iCurrent = 0;
    bool m_bWaitsForTask = false;  // whose end has not been told yet

    bool HasMoreLines() const { return m_iCurrent < m_iLines; }

    // None: there is nothing to say. Not the same one twice running, as far as there are others.
    Name NextLine(bool avoidRepeat = true);
};

class CTextManager : public CVWorldNodeDataTable {
public:
    void Link() override;

    // What she writes by herself, and what she answers to a topic. In the present season; null: nothing.
    CLineSet* FindLineSet(Name character) { return Find(character, {}); }
    CLineSet* FindAnswers(Name character, int topic) { return Find(character, topic); }

    const CECTextAssetsDTHeader* FindRow(int character) const;  // or null

private:
    CLineSet* Find(Name character, std::optional<int> topic);

    std::vector<CLineSet> m_axSets;
};
