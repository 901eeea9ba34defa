// The parts that a figure shows, one in each slot. Each comes as soon as its model is there; until then the one before
// it stays.
#pragma once

#include "Game/Characters/PartTable.h"
#include "Game/Characters/WornPart.h"

class CShownParts {
public:
    CShownParts(CVWorldNodeAdvanced& wearer, size_t slots, int none)
        : m_xWearer(wearer), m_iNone(none), m_axSlots(slots) {
        for (Slot& slot : m_axSlots) slot.m_iWanted = slot.m_iShown = none;
    }

    void ApplyOutfit(CPartTable& table, std::span<const int> parts);
    void Update();  // once in each frame
    void Clear();   // the wearer leaves its world, and they with it

    bool IsComplete() const;  // all of them are seen, or the rest will never come
    CWornPart* GetNode(size_t slot) const { return m_axSlots[slot].m_xNode.As<CWornPart>(); }  // null: none

    template <class Use>
    void ForEach(Use use) const {
        for (size_t slot = 0; slot < m_axSlots.size(); ++slot) {
            if (CWornPart* node = GetNode(slot)) use(*node);
        }
    }

    std::function<void(CWornPart&)> m_fnPutOn;  // hears of each new one

private:
    struct Slot {
        int m_iWanted, m_iShown;
        ECNodeRef m_xNode;
    };

    bool IsWanted(const CPartTable& table, size_t slot) const;
    void KeepModels(CPartTable& table);
    void PutOn(const CPartTable& table, Slot& slot);

    CVWorldNodeAdvanced& m_xWearer;
    int m_iNone;
    std::vector<Slot> m_axSlots;
    ECNodeRef m_xTable;
    std::shared_ptr<CPartTable::Models> m_pxModels;  // of what is seen, and of what comes
};
