// The managers of content that the player unlocks and buys. Each is a table in the common world, whose rows give the
// price of each item and its state in a new game.
#pragma once

#include <vector>

#include "Game/Progress/Players.h"
#include "Game/Progress/UnlockableRecords.h"
#include "Game/Save/StateStore.h"
#include "Veltra/World/Nodes/DataTable.h"

class CUnlockables : public CVWorldNodeDataTable {
public:
    struct Item {
        int m_iPrice = 100;
        CItemState m_eState = CItemState::Locked;
        const CUnlockableRow* m_pxRow = nullptr;  // null: no row describes it
    };

    void Prepare() override;
    void Resolve() override;
    void Unresolve() override;

    const std::vector<Item>& GetItems() const { return m_axItems; }
    virtual CItemState GetState(size_t item) const;  // Locked when there is no such item
    void SetState(size_t item, CItemState state);

protected:
    explicit CUnlockables(size_t items) : m_axItems(items) {}  // 0: as many as the table has rows

private:
    void ApplyDefaultStates();  // those of a new game
    void WriteState(ByteWriter& writer) const;
    void RestoreState(ByteReader* reader);

    std::vector<Item> m_axItems;  // by their number
    CStateStore::Kept m_pxKept;
};

template <class RecordOfManager, size_t Items>
class CUnlockablesOf : public CUnlockables, public CVSingleton<CUnlockablesOf<RecordOfManager, Items>> {
public:
    CUnlockablesOf() : CUnlockables(Items) {}
};

// Two players have all of them, whatever was bought.
class CColourPaletteManager : public CUnlockablesOf<CECColourPaletteManager, 32> {
public:
    CItemState GetState(size_t item) const override {
        return CPlayers::AreTwo() ? CItemState::Bought : CUnlockables::GetState(item);
    }
};
using CFacepaintDecalsManager = CUnlockablesOf<CECFacepaintDecalsManager, 46>;
using CMobileFaciaManager = CUnlockablesOf<CECMobileFaciaManager, 24>;
using CMusicTrackManager = CUnlockablesOf<CECMusicTrackManager, 25>;
using CRingtoneManager = CUnlockablesOf<CECRingtoneManager, 16>;
const CECRingtoneDTHeader* CFindRingtone(int number);              // null: there is none
using CVideoClipManager = CUnlockablesOf<CECVideoClipManager, 0>;  // as many as there are rows
using CArtInventoryManager = CUnlockablesOf<CECArtInventoryManager, 0>;
