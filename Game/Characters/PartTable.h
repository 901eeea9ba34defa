// Everything that girls or pets can wear: what of it the player owns, which models must be in memory, and how menus
// name and show it. The tables of girls' and of pets' parts derive from this one.
#pragma once

#include <algorithm>
#include <functional>
#include <span>

#include "Game/Characters/PartRecords.h"
#include "Game/Save/StateStore.h"
#include "Veltra/Resources/StringTableResource.h"
#include "Veltra/Resources/TextureResource.h"
#include "Veltra/World/Nodes/DataTable.h"

// How menus show something: the key of its name in the table's texts, and a picture from a sector's package.
struct CPartLook {
    Name m_xName, m_xIcon;
    CVSector* m_pxIconSector = nullptr;
};

struct CPart {
    int m_iId = 0, m_iSlot = 0;
    CPartLook m_xLook;
    ECNodeRef m_xTemplate;  // is copied for whoever wears it
    ECBitSet m_xLines;      // of clothes, that it belongs to
    uint32_t m_iPrice = 0;
    bool m_bListed = true;  // in shops and wardrobes
    CItemState m_eFirstState = CItemState::Bought, m_eState = m_eFirstState;
    const CECEntityClass* m_pxRecord = nullptr;
    int m_iUsers = 0;  // how many need its model in memory
};

class CPartTable : public CVWorldNodeDataTable {
public:
    void Resolve() override;
    void Unresolve() override;

    const CPart* FindPart(int id) const;  // null when there is none
    const std::vector<CPart>& GetParts() const { return m_axParts; }

    // ---- What the player owns

    CItemState GetPartState(int id) const;  // locked when there is no such part
    bool UnlockPart(int id);                // false when there is none
    virtual bool BuyPart(int id);           // false when it is not for sale
    void UnlockClothingLine(int line) { RaiseLine(line, CItemState::Unlocked); }
    void BuyClothingLine(int line) { RaiseLine(line, CItemState::Bought); }  // what is locked too
    bool IsPartInClothingLine(int id, int line) const;
    virtual void ResetPartStates();  // as a new game has them

    // ---- Models

    // The models of these parts are in memory as long as the caller keeps the answer.
    class Models;
    [[nodiscard]] std::shared_ptr<Models> KeepModels(std::vector<int> ids);
    bool HasModel(int id) const;   // true also when there is none, or none that could be loaded
    bool CanBeWorn(int id) const;  // its model is in memory, or may still come

    // ---- For menus

    // What may be offered to that girl or breed, slot by slot.
    std::vector<int> BuildPartList(int wearer, const std::function<bool(const CPart&)>& wanted) const;
    // What somebody wears, too: each part behind the others of its slot.
    void AddOutfitToList(std::vector<int>& list, std::span<const int> worn) const;

    struct Slot {
        CPartLook m_xLook;
        Name m_xTakeOff;  // the key of the text that offers to take it off
        bool m_bRemovable = false;
    };
    std::vector<Slot> m_axSlots;
    std::vector<CPartLook> m_axLines;  // of clothes
    const std::u16string& GetText(Name key) const;
    const std::u16string& GetPartName(int id) const;                 // empty when there is no such part
    CVSector* GetTextSector() const { return m_xTextSector.Get(); }  // whose package has them; null: any

protected:
    CPartTable(size_t ids, size_t slots, size_t lines) : m_axSlots(slots), m_axLines(lines), m_aiPlaces(ids, -1) {}

    // For Link: a part for each row that has such a record. What doesn't fit into the table is left out.
    template <class Row>
    void AddParts() {
        for (const Ref<CECEntityClass>& row : m_apxRows) {
            const auto* record = dynamic_cast<const Row*>(row.Get());
            if (!record) continue;
            AddPart({.m_iId = record->m_iPart,
                     .m_iSlot = record->m_iSlot,
                     .m_xLook = GetLook(*record),
                     .m_xTemplate = record->m_pxNode,
                     .m_xLines = record->m_xClothingLines,
                     .m_iPrice = record->m_iPrice,
                     .m_bListed = record->m_bListed != 0,
                     .m_eFirstState = CItemState(std::clamp(int(record->m_iState), 0, 2)),
                     .m_pxRecord = record});
        }
    }

    // For Prepare.
    void SetTexts(Name table, const ECSectorRef& sector);
    void SetLooks(const ECNodeRef& slots, const ECNodeRef& lines);
    template <class Row, class Use>
    static void ForEachRow(const ECNodeRef& table, Use use) {
        const auto* node = table.As<CVWorldNodeDataTable>();
        for (size_t i = 0; node && i < node->m_apxRows.size(); ++i) {
            if (const auto* row = dynamic_cast<const Row*>(node->m_apxRows[i].Get())) use(*row);
        }
    }

    virtual uint32_t GetSaveVersion() const = 0;
    virtual void WriteOwn(ByteWriter&) const {}
    virtual void ReadOwn(ByteReader&) {}
    virtual bool Suits(const CPart& /*part*/, int /*wearer*/) const { return true; }

private:
    template <class Row>
    static CPartLook GetLook(const Row& row) {
        return {row.m_xName.m_iKey, row.m_iIcon, row.m_pxIconSector.Get()};
    }
    void AddPart(const CPart& part);
    CPart* FindOwnPart(int id) { return const_cast<CPart*>(FindPart(id)); }
    void RaiseLine(int line, CItemState state);
    void CountUser(int id, int change);
    void WriteState(ByteWriter& record) const;
    void RestoreState(ByteReader* record);

    std::vector<CPart> m_axParts;  // in the order of the rows
    std::vector<int> m_aiPlaces;   // of each id; -1: none
    Ref<CVStringTableResource> m_pxTexts;
    ECSectorRef m_xTextSector;
    CStateStore::Kept m_xKept;
};
