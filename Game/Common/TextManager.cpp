/*
 * Turns the rows of a data table into sets of lines and picks the next line from a set. Link
 * builds a CLineSet for each text row, Find returns the first that suits season, character and
 * topic, and NextLine moves that set's own state on, so what was said last is remembered per set.
 * The pointers handed out lead into m_axSets and last only until Link fills it again.
 */
#include "Game/Common/TextManager.h"

#include <algorithm>

#include "Game/Common/Tasks.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Random.h"

enum Order { Any, OneAfterAnother, AlwaysTheFirst, AfterTask, WhileTaskRuns };

void CTextManager::Link() {
    CVWorldNodeDataTable::Link();
    m_axSets.clear();
    for (const Ref<CECEntityClass>& entry : m_apxRows) {
        const auto* row = dynamic_cast<const CECTextDTHeader*>(entry.Get());
        if (!row) continue;
        // The first empty key ends the set: keys a, b, none, c give two lines, and c is never
        // reached.
        auto end = std::ranges::find_if(row->m_axLines, [](const ECTextRef& line) { return !line.m_iKey; });
        m_axSets.push_back({row, size_t(end - std::begin(row->m_axLines)), 0, row->m_iOrder == AfterTask});
    }
}

CLineSet* CTextManager::Find(Name character, std::optional<int> topic) {
    int season = CProgress::Find() ? CProgress::Get().GetSeason() : 0;
    auto fits = [&](const CLineSet& set) {
        const CECTextDTHeader& row = *set.m_pxRow;
        return row.m_xSeasons.Has(season) && row.m_xCharacter.m_iKey == character && row.m_iKind == topic.has_value() &&
               (!topic || row.m_xTopics.Has(*topic));
    };
    auto set = std::ranges::find_if(m_axSets, fits);
    return set == m_axSets.end() ? nullptr : &*set;
}

const CECTextAssetsDTHeader* CTextManager::FindRow(int character) const {
    const auto* settings = GetEntityClass<CECTextManager>();
    const auto* table = settings ? settings->m_pxLineTable.As<CVWorldNodeDataTable>() : nullptr;
    for (size_t i = 0; table && i < table->m_apxRows.size(); ++i) {
        const auto* row = dynamic_cast<const CECTextAssetsDTHeader*>(table->m_apxRows[i].Get());
        if (row && row->m_iCharacter == character) return row;
    }
    return nullptr;
}

// An index from first on, but not the one before. Draws until one fits, unless there is no choice.
static size_t Choose(size_t first, size_t count, size_t before) {
    if (first + 1 >= count) return count - 1;
    size_t line;
    do line = size_t(qkRandom()) % count;
    while (line < first || line == before);
    return line;
}

Name CLineSet::NextLine(bool avoidRepeat) {
    const CTasks* tasks = CTasks::Find();
    int task = m_pxRow->m_iTask;
    if (m_pxRow->m_iOrder == WhileTaskRuns && tasks && tasks->IsTaskActive(task)) return m_pxRow->m_xTaskLine.m_iKey;
    if (!HasMoreLines()) return {};
    // m_iLines is no valid index, so it rules out nothing.
    const size_t before = avoidRepeat ? m_iCurrent : m_iLines;
    auto get = [this](size_t line) { return m_pxRow->m_axLines[line].m_iKey; };
    switch (m_pxRow->m_iOrder) {
        case Any:
        case WhileTaskRuns:
            m_iCurrent = Choose(0, m_iLines, before);
            return get(m_iCurrent);
        case OneAfterAnother:
            return get(m_iCurrent++);
        case AlwaysTheFirst:
            return get(0);
        case AfterTask:
            if (m_bWaitsForTask && tasks && m_iLines > 1) {
                m_bWaitsForTask = !tasks->IsTaskComplete(task);
                return get(m_bWaitsForTask ? 0 : 1);
            }
            m_iCurrent = Choose(avoidRepeat ? 2 : 3, m_iLines, before);
            return get(m_iCurrent);
        default:
            return {};
    }
}
