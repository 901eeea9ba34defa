/*
 * Answers what a pet of some breed is made of, may wear and moves with. Link adds the part
 * records, and Prepare then fills arrays with pointers to the breed and species rows; until then
 * lookups there find nothing. A breed leads to its kind, and the kind to the species row with its
 * movements and model sector. The chosen kind and the hidden flag together decide which model
 * sector is streamed in, and SelectKind applies both.
 */
#include "Game/Characters/Pets/PetPartManager.h"

#include "Game/Characters/Pets/PetNPC.h"
#include "Game/Progress/Progress.h"
#include "Game/World/Arrival.h"
#include "Veltra/Resources/PackageManager.h"

constexpr int LineCount = 9;

CPetPartManager::CPetPartManager() : CPartTable(CNoPetPart, CPetSlotCount, LineCount) {}

void CPetPartManager::Link() {
    CPartTable::Link();
    AddParts<CECPetPartDTHeader>();
}

void CPetPartManager::Prepare() {
    CPartTable::Prepare();
    const auto* settings = GetEntityClass<CECPetPartManager>();
    if (!settings) return;
    SetTexts(settings->m_iTexts, settings->m_pxTextSector);
    SetLooks(settings->m_pxPartTypes, settings->m_pxClothingLines);
    ForEachRow<CECPetBreedDTHeader>(settings->m_pxBreeds, [this](const auto& row) {
        // The row is kept by address, so the table must stay in memory as long as this is used. Of
        // two rows for one breed the later one stays.
        if (size_t(row.m_iBreed) < m_apxBreeds.size()) m_apxBreeds[size_t(row.m_iBreed)] = &row;
    });
    ForEachRow<CECPetSpeciesDTHeader>(settings->m_pxSpecies, [this](const auto& row) {
        if (size_t(row.m_iKind) < m_apxSpecies.size()) m_apxSpecies[size_t(row.m_iKind)] = &row;
    });
    // Each kind may have its own buttons, in the package with its tricks.
    for (CPetKind kind : {CPetKind::Cat, CPetKind::Dog}) {
        // This looks in the species rows, so it must come after they are filled in. The third set
        // of buttons, for no kind, is not requested and stays empty.
        const CVSector* model = FindKindModel(kind);
        m_axButtons[size_t(kind)].Request(GetWorld(),
                                          model && model->m_pxPackage ? model->m_pxPackage->GetId() : CVAnyPackage);
    }
}

const CECPetPartDTHeader& CPetPartManager::GetRecord(const CPart& part) const {
    // The cast relies on the part having been added by Link with this record type.
    return *static_cast<const CECPetPartDTHeader*>(part.m_pxRecord);
}

// ---- Breeds

const CECPetBreedDTHeader* CPetPartManager::FindBreed(int breed) const {
    // As size_t a negative breed becomes a huge number, so one comparison keeps out both ends.
    // CNoPet is the size of the array and so finds nothing either.
    return size_t(breed) < m_apxBreeds.size() ? m_apxBreeds[size_t(breed)] : nullptr;
}

CPetKind CPetPartManager::GetBreedKind(int breed) const {
    const CECPetBreedDTHeader* record = FindBreed(breed);
    // A kind in the row that is neither 0 nor 1 becomes None, so the result can index the three
    // sets of buttons.
    return record && size_t(record->m_iKind) < m_apxSpecies.size() ? CPetKind(record->m_iKind) : CPetKind::None;
}

int CPetPartManager::GetBreedGender(int breed) const {
    const CECPetBreedDTHeader* record = FindBreed(breed);
    return record ? int(record->m_iGender) : 2;
}

const std::u16string& CPetPartManager::GetBreedText(int breed, ECTextRef CECPetBreedDTHeader::*text) const {
    const CECPetBreedDTHeader* record = FindBreed(breed);
    return GetText(record ? (record->*text).m_iKey : Name());
}

int CPetPartManager::GetPartBreed(int id) const {
    const CPart* part = FindPart(id);
    // An unknown part gives the same answer as one for all breeds.
    return part && GetRecord(*part).m_bForOneBreed ? GetRecord(*part).m_iBreed : CNoPet;
}

bool CPetPartManager::Suits(const CPart& part, int breed) const {
    const CECPetPartDTHeader& record = GetRecord(part);
    CPetKind kind = GetBreedKind(breed);
    // Asking for CNoPet lets each part through, since its kind is None. For a cat breed, a part
    // with m_bForOneKind set and the kind Dog fails here, and one bound to another breed fails in
    // the next line.
    bool suitsKind = kind == CPetKind::None || !record.m_bForOneKind || CPetKind(record.m_iKind) == kind;
    return suitsKind && (breed == CNoPet || !record.m_bForOneBreed || record.m_iBreed == breed);
}

// ---- Outfits

int CPetPartManager::GetOwnPart(int breed, size_t slot) const {
    const CECPetBreedDTHeader* record = FindBreed(breed);
    // Only the body and the coat come with the breed; the other slots give CNoPetPart.
    int part = record && slot == CPetBody ? record->m_iBody : record && slot == CPetCoat ? record->m_iCoat : CNoPetPart;
    return FindPart(part) ? part : CNoPetPart;
}

void CPetPartManager::SetBought(int part) {
    UnlockPart(part);
    BuyPart(part);
}

// A pet always has a body, and a part that this disc doesn't have is left out.
CPetOutfit CPetPartManager::GetPetOutfit() const {
    CPetOutfit outfit;
    const auto* progress = CProgress::Find();
    const auto* world = CGameMode_PetWorld::Find();
    if (!progress || progress->GetCurrentPet() == CNoPet) return outfit;
    outfit.m_iBreed = progress->GetCurrentPet();
    for (size_t slot = 0; slot < CPetSlotCount; ++slot) {
        int id = world ? world->GetPetPart(slot) : CNoPetPart;
        const CPart* part = FindPart(id);
        // A stored part counts only if the table has it and it belongs in this very slot.
        // Otherwise the breed's own part steps in, so a lost coat turns into the breed's coat, but
        // a lost hat into none.
        outfit.m_aiParts[slot] = part && size_t(part->m_iSlot) == slot ? id : GetOwnPart(outfit.m_iBreed, slot);
    }
    return outfit;
}

int CPetPartManager::FindFirst(size_t slot, const std::function<bool(const CECPetPartDTHeader&)>& wanted) const {
    for (const CPart& part : GetParts()) {
        // Where several parts fit, the order of the table decides.
        if (size_t(part.m_iSlot) == slot && wanted(GetRecord(part))) return part.m_iId;
    }
    return CNoPetPart;
}

// What isn't found stays as it was.
void CPetPartManager::SetBreedParts(CPetOutfit& outfit, int breed) const {
    outfit.m_iBreed = breed;
    auto put = [&](size_t slot, int part) {
        if (part != CNoPetPart) outfit.m_aiParts[slot] = part;
    };
    // A coat for no single breed counts as one of CNoPet, so asking for CNoPet finds the first
    // general coat.
    put(CPetCoat, FindFirst(CPetCoat, [&](const CECPetPartDTHeader& record) {
            return (record.m_bForOneBreed ? record.m_iBreed : CNoPet) == breed;
        }));
    // The body goes by kind, not by breed: two breeds of cats get the same one, the first in the
    // table for cats alone.
    put(CPetBody, FindFirst(CPetBody, [kind = GetBreedKind(breed)](const CECPetPartDTHeader& record) {
            return record.m_bForOneKind && CPetKind(record.m_iKind) == kind;
        }));
}

CSkinPetPart::Coat CPetPartManager::FindLinkedTextures(int breed) const {
    const CPart* coat = FindPart(FindFirst(
        CPetCoat, [&](const CECPetPartDTHeader& record) { return record.m_bForOneBreed && record.m_iBreed == breed; }));
    // The pictures come from the part's template, so no pet has to wear this coat for a body to
    // show it.
    const auto* node = coat ? coat->m_xTemplate.As<CSkinPetPart>() : nullptr;
    return node ? node->GetTextures(m_bShirtWorn) : CSkinPetPart::Coat();
}

// ---- Movements

const CECPetSpeciesDTHeader* CPetPartManager::FindSpecies(CPetKind kind) const {
    // None has the number 2, which is past the end of the array, so it must be caught first.
    return kind == CPetKind::None ? nullptr : m_apxSpecies[size_t(kind)];
}

Name CPetPartManager::GetMovements(CPetKind kind) const {
    const CECPetSpeciesDTHeader* species = FindSpecies(kind);
    return species ? species->m_iMovements : Name();
}

Name CPetPartManager::GetTricks(CPetKind kind) const {
    const CECPetSpeciesDTHeader* species = FindSpecies(kind);
    return species ? species->m_iPoses : Name();
}

CVSector* CPetPartManager::FindKindModel(CPetKind kind) const {
    const CECPetSpeciesDTHeader* species = FindSpecies(kind);
    return species ? species->m_pxModelSector.Get() : nullptr;
}

bool CPetPartManager::SelectKind(CPetKind kind) {
    // Kept even while models are hidden, so that SetKindModelsHidden(false) can bring the same
    // kind back.
    m_eSelectedKind = kind;
    bool isThere = false;
    for (CPetKind each : {CPetKind::Cat, CPetKind::Dog}) {
        CVSector* model = FindKindModel(each);
        // Both kinds are gone through, so the one chosen before is let go in the same call. With
        // Dog chosen but hidden, neither is wanted and the result is false.
        const bool isWanted = each == kind && !m_bKindModelsHidden;
        if (model) model->SetStreamedIn(isWanted);
        isThere = isThere || (model && isWanted);
    }
    return isThere;
}

bool CPetPartManager::HideKind() {
    // Must be read before SelectKind overwrites it.
    const bool wasChosen = m_eSelectedKind != CPetKind::None;
    SelectKind(CPetKind::None);
    return wasChosen;
}

void CPetPartManager::SetKindModelsHidden(bool hidden) {
    m_bKindModelsHidden = hidden;
    SelectKind(m_eSelectedKind);
}

bool CPetPartManager::IsKindModelReady(CPetKind kind) const {
    const CVSector* model = FindKindModel(kind);
    return !model || CHasArrived(*model);
}

const CPoseButtonIcons& CPetPartManager::GetButtons(const CPetNPC* pet) const {
    return m_axButtons[size_t(pet ? pet->GetKind() : CPetKind::None)];
}
