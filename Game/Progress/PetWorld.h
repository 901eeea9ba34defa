// What the player's pet is made of and wears. It stays for the whole run, with the world "petparts" whose tables list
// all parts.
#pragma once

#include <array>

#include "Game/Progress/Ids.h"
#include "Game/Save/StateStore.h"
#include "Game/World/GameWorld.h"

// What this asks of the tables. Their node implements it.
class CPetParts : public CVSingleton<CPetParts> {
public:
    virtual ~CPetParts() = default;
    virtual int GetOwnPart(int breed, size_t slot) const = 0;  // the body and the skin of a breed
    virtual void SetBought(int part) = 0;
};

class CGameMode_PetWorld : public CGameMode_World, public CVSingleton<CGameMode_PetWorld> {
public:
    static constexpr size_t SlotCount = 6;  // the body, its skin, then what it wears

    CGameMode_PetWorld();

    int GetPetPart(size_t slot) const { return m_aiParts[slot]; }  // or CNoPetPart
    void SetPetPart(size_t slot, int part) {
        if (slot < SlotCount) m_aiParts[slot] = part;
    }

    bool m_bShopVisited = false;  // since a task last asked

private:
    void OnPackagesLoaded() override;
    void OnCloseEnd(int pass) override;
    void WritePetData(ByteWriter& writer) const;
    void RestorePetData(ByteReader* reader);
    void RestorePetParts();

    std::array<int, SlotCount> m_aiParts;
    CStateStore::Kept m_pxKept;
};
