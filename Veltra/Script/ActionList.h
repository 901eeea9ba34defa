// The steps that a node, a room or an entity class takes one after another, or all at once.
#pragma once

#include "Veltra/Script/ScriptTables.h"

class CVActionList {
public:
    CVActionList() = default;
    CVActionList(CVActionList&&) = default;
    CVActionList(const CVActionList& other);  // with steps of its own
    CVActionList& operator=(CVActionList other) {
        m_apxEntries.swap(other.m_apxEntries);
        return *this;
    }

    std::vector<Ref<CVActionListEntry>> m_apxEntries;
};
