/*
 * Holds the part number for each slot of the pet and ties it to the save. The provider is
 * registered once the packages are loaded and dropped when the mode closes. Restoring takes the
 * numbers from the save, or without one gives the pet the parts of its breed.
 */
#include "Game/Progress/PetWorld.h"

#include "Game/Progress/Progress.h"

CGameMode_PetWorld::CGameMode_PetWorld() : CGameMode_World("CGameMode_PetWorld") {
    SetRequestedServices(CVServiceUpdate | CVServicePreRender | CVServiceWorld, ~0u);
    SetBlockedServices(0, ~0u);
    m_aiPriorities[1] = -30;
    m_bStays = true;
    SetWorldName("petparts");
    m_aiParts.fill(CNoPetPart);
}

void CGameMode_PetWorld::OnPackagesLoaded() {
    CGameMode_World::OnPackagesLoaded();
    m_pxKept = CRegisterProvider(*this, {"__petdata__", 1}, &CGameMode_PetWorld::WritePetData,
                                 &CGameMode_PetWorld::RestorePetData);
}

void CGameMode_PetWorld::OnCloseEnd(int pass) {
    m_pxKept = nullptr;
    CGameMode_World::OnCloseEnd(pass);
}

void CGameMode_PetWorld::WritePetData(ByteWriter& writer) const {
    for (int part : m_aiParts) writer.Write(uint32_t(part));
}

void CGameMode_PetWorld::RestorePetData(ByteReader* reader) {
    // Slots that get no part below stay empty, such as those for what the pet wears when there is
    // no save.
    m_aiParts.fill(CNoPetPart);
    if (reader) {
        for (int& part : m_aiParts) {
            auto stored = reader->Read<uint32_t>();
            // Compared without sign, so any number from CNoPetPart upwards becomes an empty slot.
            part = stored < uint32_t(CNoPetPart) ? int(stored) : CNoPetPart;
        }
        return;
    }
    RestorePetParts();
}

void CGameMode_PetWorld::RestorePetParts() {
    CPetParts* table = CPetParts::Find();
    const CProgress* progress = CProgress::Find();
    if (!table || !progress || progress->GetCurrentPet() == CNoPet) return;
    // Just the body and the skin. What the breed brings along counts as bought.
    for (size_t slot = 0; slot < 2; ++slot) {
        m_aiParts[slot] = table->GetOwnPart(progress->GetCurrentPet(), slot);
        if (m_aiParts[slot] != CNoPetPart) table->SetBought(m_aiParts[slot]);
    }
}
