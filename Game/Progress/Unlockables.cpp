/*
 * Keeps price, state and row of each item in a table, found by the item's number. Prepare fills
 * the list from the rows, then Resolve registers with the save, which at once sets the states,
 * either saved ones or those of a new game. That order matters, because a state can only be set on
 * an item already in the list. Unresolve ends the registration.
 */
#include "Game/Progress/Unlockables.h"

#include <algorithm>

#include "Quessa/Kernel/Log.h"

// Null for a record of another type; the loops below pass over it.
static const CUnlockableRow* GetRow(const Ref<CECEntityClass>& row) {
    return dynamic_cast<const CUnlockableRow*>(row.Get());
}

void CUnlockables::Prepare() {
    CVWorldNodeDataTable::Prepare();
    if (m_axItems.empty()) m_axItems.resize(m_apxRows.size());
    for (const Ref<CECEntityClass>& record : m_apxRows) {
        const CUnlockableRow* row = GetRow(record);
        if (!row) continue;
        // The first row for an item wins. A second one with the same number, or a number outside
        // the list, is only reported.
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
    m_pxKept = CRegisterProvider(*this, {GetId(), 1}, &CUnlockables::WriteState, &CUnlockables::RestoreState);
}

void CUnlockables::Unresolve() {
    // The registration ends before the base class takes the table down, so the save can't call
    // into it afterwards.
    m_pxKept = nullptr;
    CVWorldNodeDataTable::Unresolve();
}

CItemState CUnlockables::GetState(size_t item) const {
    return item < m_axItems.size() ? m_axItems[item].m_eState : CItemState::Locked;
}

void CUnlockables::SetState(size_t item, CItemState state) {
    if (item < m_axItems.size()) m_axItems[item].m_eState = state;
}

const CECRingtoneDTHeader* CFindRingtone(int number) {
    const auto* ringtones = CRingtoneManager::Find();
    if (!ringtones || size_t(number) >= ringtones->GetItems().size()) return nullptr;
    // An item without a row also gives null, as the cast passes a null pointer through.
    return dynamic_cast<const CECRingtoneDTHeader*>(ringtones->GetItems()[size_t(number)].m_pxRow);
}

// ---- In the save: a byte for each row, in their order

void CUnlockables::WriteState(ByteWriter& writer) const {
    writer.Write(uint32_t(m_apxRows.size()));
    for (const Ref<CECEntityClass>& record : m_apxRows) {
        const CUnlockableRow* row = GetRow(record);
        // The class is named so that no override is called: with two players,
        // CColourPaletteManager would report each palette as bought, and that would be saved.
        writer.Write(row ? CUnlockables::GetState(size_t(row->m_iItem)) : CItemState::Locked);
    }
}

void CUnlockables::ApplyDefaultStates() {
    for (const Ref<CECEntityClass>& record : m_apxRows) {
        const CUnlockableRow* row = GetRow(record);
        // A state outside the range goes to the nearest end, so 7 becomes 2.
        if (row) SetState(size_t(row->m_iItem), CItemState(std::clamp(int(row->m_iState), 0, 2)));
    }
}

void CUnlockables::RestoreState(ByteReader* reader) {
    // The defaults come first and stay wherever the saved states can't be used.
    ApplyDefaultStates();
    if (!reader || reader->Read<uint32_t>() != m_apxRows.size()) return;  // then the table has other rows now
    for (const Ref<CECEntityClass>& record : m_apxRows) {
        // A byte was written for each record, so one is read even where the record isn't an item's
        // row.
        const auto state = reader->Read<uint8_t>();
        ByteReader::Check(state <= uint8_t(CItemState::Bought), "an item's state");
        if (const CUnlockableRow* row = GetRow(record)) SetState(size_t(row->m_iItem), CItemState(state));
    }
}
