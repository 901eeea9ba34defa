#include "Game/Progress/Unlockables.h"

#include <algorithm>

#include "Quessa/Kernel/Log.h"

static const CUnlockableRow* GetRow(const Ref<CECEntityClass>& row) {
    return dynamic_cast<const CUnlockableRow*>(row.Get());
}

void CUnlockables::Prepare() {
    CVWorldNodeDataTable::Prepare();
    if (m_axItems.empty()) m_axItems.resize(m_apxRows.size());
    for (const Ref<CECEntityClass>& record : m_apxRows) {
        const CUnlockableRow* row = GetRow(record);
        if (!row) continue;
        bool fits = size_t(row->m_iItem) < m_axItems.size() && !m_axItems[size_t(row->m_iItem)].m_pxRow;
        if (fits) {
            m_axItems[size_t(row->m_iItem)] = {int(row->m_iPrice), CItemState::Locked, row};
        } else {
            qkPrintf("\"%s\": no place for a row of item %d\n", GetName().c_str(), row->m_iItem);
        }
    }
}

void CUnlockables::Resolve() {
    CVWorldNodeDataTable::Resolve();
    m_pxKept = CRegisterProvider(*this, {GetId(), 1}, &CUnlockables::Write, &CUnlockables::Restore);
}

void CUnlockables::Unresolve() {
    m_pxKept = nullptr;
    CVWorldNodeDataTable::Unresolve();
}

CItemState CUnlockables::GetState(size_t item) const {
    return item < m_axItems.size() ? m_axItems[item].m_eState : CItemState::Locked;
}

void CUnlockables::SetState(size_t item, CItemState state) {
    if (item < m_axItems.size()) m_axItems[item].m_eState = state;
}

// ---- In the save: a byte for each row, in their order

void CUnlockables::Write(ByteWriter& writer) const {
    writer.Write(uint32_t(m_apxRows.size()));
    for (const Ref<CECEntityClass>& record : m_apxRows) {
        const CUnlockableRow* row = GetRow(record);
        writer.Write(row ? CUnlockables::GetState(size_t(row->m_iItem)) : CItemState::Locked);
    }
}

void CUnlockables::Restore(ByteReader* reader) {
    // The table has other rows now: a new game's states.
    if (reader && reader->Read<uint32_t>() != m_apxRows.size()) reader = nullptr;
    for (const Ref<CECEntityClass>& record : m_apxRows) {
        const CUnlockableRow* row = GetRow(record);
        auto state = reader ? reader->Read<uint8_t>() : uint8_t(row ? int(row->m_iState) : 0);
        ByteReader::Check(!reader || state <= uint8_t(CItemState::Bought), "an item's state");
        if (row) SetState(size_t(row->m_iItem), CItemState(std::min<uint8_t>(state, uint8_t(CItemState::Bought))));
    }
}
