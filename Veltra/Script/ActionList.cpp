/*
 * Copies each step with its own type's copy function, since the list knows only the base class.
 */
#include "Veltra/Script/ActionList.h"

CVActionList::CVActionList(const CVActionList& other) {
    for (const Ref<CVActionListEntry>& entry : other.m_apxEntries) {
        CVRecord* copy = entry->m_pxFunction->m_xRecord.m_fnCopy(*entry);
        m_apxEntries.push_back(static_cast<CVActionListEntry*>(copy));
    }
}
