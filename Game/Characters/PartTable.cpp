/*
 * Stores wearable parts in row order and finds them by id through an index table. A part carries
 * its state, which rises from locked through unlocked to bought, and a count of users that decides
 * whether the sector of its model is streamed in. Menus get lists of ids in the order of the
 * slots. Parts have to be added before states are restored, since a save lists the states by row
 * and is refused when the number of parts differs.
 */
#include "Game/Characters/PartTable.h"

#include "Game/World/Arrival.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/World/WorldMode.h"

// ---- Rows

void CPartTable::AddPart(const CPart& part) {
    // An id can be taken once: the first row that has it wins, and a later one is logged and left
    // out. With 100 ids, 99 fits and 100 doesn't.
    bool fits = part.m_iId >= 0 && size_t(part.m_iId) < m_aiPlaces.size() && part.m_iSlot >= 0 &&
                size_t(part.m_iSlot) < m_axSlots.size() && m_aiPlaces[size_t(part.m_iId)] < 0;
    if (!fits) {
        qkPrintf("%s: no place for part %d\n", GetName().c_str(), part.m_iId);
        return;
    }
    // The size before the push is the new part's place. Places stay right when the vector grows,
    // but pointers that FindPart gave out earlier may not.
    m_aiPlaces[size_t(part.m_iId)] = int(m_axParts.size());
    m_axParts.push_back(part);
}

const CPart* CPartTable::FindPart(int id) const {
    bool isKnown = id >= 0 && size_t(id) < m_aiPlaces.size() && m_aiPlaces[size_t(id)] >= 0;
    return isKnown ? &m_axParts[size_t(m_aiPlaces[size_t(id)])] : nullptr;
}

void CPartTable::SetTexts(Name table, const ECSectorRef& sector) {
    m_xTextSector = sector;
    m_pxTexts =
        CVResourceManager::Get().Request(MakeRef<CVStringTableResource>(CVAnyPackage, table), &GetWorld(), true);
}

void CPartTable::SetLooks(const ECNodeRef& slots, const ECNodeRef& lines) {
    ForEachRow<CPartTypeRow>(slots, [this](const CPartTypeRow& row) {
        // A negative slot becomes a huge size_t, so this one test refuses it too.
        if (size_t(row.m_iSlot) >= m_axSlots.size()) return;
        m_axSlots[size_t(row.m_iSlot)] = {GetLook(row), row.m_xTakeOff.m_iKey, row.m_bRemovable != 0};
    });
    ForEachRow<CClothingLineRow>(lines, [this](const CClothingLineRow& row) {
        if (size_t(row.m_iLine) < m_axLines.size()) m_axLines[size_t(row.m_iLine)] = GetLook(row);
    });
}

const std::u16string& CPartTable::GetText(Name key) const {
    static const std::u16string s_sNone;
    return m_pxTexts ? m_pxTexts->GetString(key) : s_sNone;
}

const std::u16string& CPartTable::GetPartName(int id) const {
    const CPart* part = FindPart(id);
    return GetText(part ? part->m_xLook.m_xName : Name());
}

// ---- What the player owns

CItemState CPartTable::GetPartState(int id) const {
    const CPart* part = FindPart(id);
    return part ? part->m_eState : CItemState::Locked;
}

bool CPartTable::UnlockPart(int id) {
    CPart* part = FindOwnPart(id);
    if (part) part->m_eState = std::max(part->m_eState, CItemState::Unlocked);
    return part;
}

bool CPartTable::BuyPart(int id) {
    // Refuses what is locked and what is bought already. An unknown id counts as locked, so the
    // next line can't meet a null.
    if (GetPartState(id) != CItemState::Unlocked) return false;
    FindOwnPart(id)->m_eState = CItemState::Bought;
    return true;
}

void CPartTable::RaiseLine(int line, CItemState state) {
    for (CPart& part : m_axParts) {
        // A state can only rise here: unlocking a line leaves its bought parts bought.
        if (part.m_xLines.Has(line)) part.m_eState = std::max(part.m_eState, state);
    }
}

bool CPartTable::IsPartInClothingLine(int id, int line) const {
    const CPart* part = FindPart(id);
    return part && part->m_xLines.Has(line);
}

void CPartTable::ResetPartStates() {
    for (CPart& part : m_axParts) part.m_eState = part.m_eFirstState;
}

// ---- Models

class CPartTable::Models {
public:
    Models(CPartTable& table, std::vector<int> ids) : m_xTable(table.GetRef()), m_aiIds(std::move(ids)) {
        for (int id : m_aiIds) table.CountUser(id, 1);
    }
    ~Models() {
        // Callers share this object and may keep it longer than the table lives. When the
        // reference leads to no table, there is nothing to count down.
        if (auto* table = m_xTable.As<CPartTable>()) {
            for (int id : m_aiIds) table->CountUser(id, -1);
        }
    }
    // A copy would count the users down a second time.
    Models(const Models&) = delete;
    Models& operator=(const Models&) = delete;

private:
    ECNodeRef m_xTable;
    std::vector<int> m_aiIds;
};

std::shared_ptr<CPartTable::Models> CPartTable::KeepModels(std::vector<int> ids) {
    return std::make_shared<Models>(*this, std::move(ids));
}

void CPartTable::CountUser(int id, int change) {
    CPart* part = FindOwnPart(id);
    if (!part || !part->m_xTemplate) return;
    bool wasUsed = part->m_iUsers > 0;
    part->m_iUsers += change;
    // Only the steps between none and one matter: 0 to 1 streams the sector in, 1 to 2 changes
    // nothing, 1 to 0 streams it out.
    if (wasUsed != (part->m_iUsers > 0)) part->m_xTemplate->GetSector()->SetStreamedIn(!wasUsed);
}

bool CPartTable::HasModel(int id) const {
    const CPart* part = FindPart(id);
    return !part || !part->m_xTemplate || CHasArrived(*part->m_xTemplate->GetSector());
}

bool CPartTable::CanBeWorn(int id) const {
    const CPart* part = FindPart(id);
    if (!part || !part->m_xTemplate) return false;
    const CVPackage* package = part->m_xTemplate->GetSector()->m_pxPackage;
    return !package || !package->CannotLoad();
}

// ---- For menus

std::vector<int> CPartTable::BuildPartList(int wearer, const std::function<bool(const CPart&)>& wanted) const {
    std::vector<const CPart*> parts;
    for (const CPart& part : m_axParts) {
        if (part.m_bListed && Suits(part, wearer) && wanted(part)) parts.push_back(&part);
    }
    // Stable, so that parts of one slot keep the order of their rows.
    std::ranges::stable_sort(parts, {}, &CPart::m_iSlot);
    std::vector<int> ids;
    for (const CPart* part : parts) ids.push_back(part->m_iId);
    return ids;
}

void CPartTable::AddOutfitToList(std::vector<int>& list, std::span<const int> worn) const {
    auto getSlot = [this](int id) { return FindPart(id)->m_iSlot; };
    for (int id : worn) {
        const CPart* part = FindPart(id);
        if (!part || std::ranges::find(list, id) != list.end()) continue;
        // The list must already be sorted by slot and hold known ids, as getSlot doesn't check for
        // null. Into slots 1, 3, 3, 7 a part of slot 3 goes before the 7.
        list.insert(std::ranges::upper_bound(list, part->m_iSlot, {}, getSlot), id);
    }
}

// ---- In the save

void CPartTable::Resolve() {
    CVWorldNodeDataTable::Resolve();
    m_xKept = CRegisterProvider(*this, {GetId(), GetSaveVersion()}, &CPartTable::WriteState, &CPartTable::RestoreState);
}

void CPartTable::Unresolve() {
    CVWorldNodeDataTable::Unresolve();
    m_xKept = nullptr;
}

void CPartTable::WriteState(ByteWriter& record) const {
    record.Write(uint32_t(m_axParts.size()));
    WriteOwn(record);
    for (const CPart& part : m_axParts) record.Write(part.m_eState);
}

// The rows of another disc are other parts: then everything begins anew.
void CPartTable::RestoreState(ByteReader* record) {
    if (!record || record->Read<uint32_t>() != m_axParts.size()) return ResetPartStates();
    // Named with its class, so that an override isn't called: what a derived table keeps comes
    // from ReadOwn next.
    CPartTable::ResetPartStates();
    ReadOwn(*record);
    for (CPart& part : m_axParts) {
        auto state = record->Read<CItemState>();
        // A number beyond the known states leaves the part in its first state.
        if (state <= CItemState::Bought) part.m_eState = state;
    }
}
