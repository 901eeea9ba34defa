/*
 * Lets the pet in the shop wear what is tried on, or become another animal while the player has
 * none. The figure itself holds the current look: trying on and undressing change it, and the
 * unpaid parts are read back from it. Which of the two ways applies is settled once, in the
 * constructor, and holds even after CopyOutfitToPlayer has set the current pet. IsOwned decides
 * what may leave the shop.
 */
#include "Game/Shops/PetStock.h"

#include <algorithm>

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Progress/Progress.h"
#include "Veltra/Core/FrameTime.h"

// An animal to choose costs nothing.
static CShopSettings GetChoice(const CShopSettings& settings) {
    if (CProgress::Get().GetCurrentPet() != CNoPet) return settings;
    // Only coats are listed, and each stands for its animal: GetPartBreed leads from the coat to
    // the breed.
    return {.m_fPriceFactor = 0, .m_iWearSlots = ECBitSet{CPetCoat}.m_iBits, .m_bChoosesPet = true};
}

CPetStock::CPetStock(const CShopSettings& settings, CPetPartManager& table, CPetShopCharacter& pet)
    : CShopStock(table, GetChoice(settings)),
      m_xPet(pet.GetRef()),
      m_xFirst(table.GetPetOutfit()),
      m_bExplains(CTasks::Find() && CTasks::Get().IsTaskActive(CTaskPetShopTutorial)) {
    BuildPartList(m_xFirst.m_iBreed, m_xFirst.m_aiParts);
    // Needs the list built just before. The first animal listed is shown at once, so figure and
    // list agree from the start.
    if (IsChoice() && !m_aiParts.empty()) pet.SetBreed(table.GetPartBreed(m_aiParts[0]));
}

bool CPetStock::HasArrived() const {
    const auto* pet = m_xPet.As<CPetShopCharacter>();
    return !pet || pet->IsDressed();
}

std::array<std::u16string, 3> CPetStock::Describe() const {
    const auto* pet = m_xPet.As<CPetShopCharacter>();
    const int breed = pet ? pet->GetBreed() : CNoPet;
    return {GetPets().GetBreedName(breed), GetPets().GetBreedText2(breed), GetPets().GetBreedText3(breed)};
}

// ---- Trying on

void CPetStock::TryOn(int part) {
    auto* pet = m_xPet.As<CPetShopCharacter>();
    if (!pet) return;
    // One step back is kept. The outfit holds the breed too, so this serves for animals as well as
    // for clothes.
    m_xBefore = pet->GetOutfit();
    if (IsChoice()) {
        pet->SetBreed(GetPets().GetPartBreed(part));
    } else {
        pet->SetPart(size_t(m_xTable.FindPart(part)->m_iSlot), part);
    }
}

void CPetStock::GiveBack() {
    if (auto* pet = m_xPet.As<CPetShopCharacter>()) pet->SetOutfit(m_xBefore);
}

void CPetStock::Undress(int slot) {
    if (auto* pet = m_xPet.As<CPetShopCharacter>()) pet->SetPart(size_t(slot), CNoPetPart);
}

// ---- Leaving

bool CPetStock::IsOwned(size_t slot) const {
    const auto* pet = m_xPet.As<CPetShopCharacter>();
    int part = pet ? pet->GetPartInSlot(slot) : CNoPetPart;
    // An empty slot counts as owned, and so does each slot when the pet is gone. ListUnpaid relies
    // on this when it uses the pet without a check.
    return part == CNoPetPart || part == m_xFirst.m_aiParts[slot] || IsBought(part);
}

std::vector<int> CPetStock::ListUnpaid() const {
    std::vector<int> parts;
    // Starts at shirts, as IsCounted does: body and coat belong to the animal and are not charged.
    for (size_t slot = CPetShirt; slot < CPetSlotCount; ++slot) {
        if (!IsOwned(slot)) parts.push_back(m_xPet.As<CPetShopCharacter>()->GetPartInSlot(slot));
    }
    return parts;
}

void CPetStock::CopyOutfitToPlayer() {
    const auto* pet = m_xPet.As<CPetShopCharacter>();
    auto* world = CGameMode_PetWorld::Find();
    if (!pet || !world) return;
    CPetOutfit outfit = pet->GetOutfit();
    for (size_t slot = 0; slot < CPetSlotCount; ++slot) {
        // An unpaid part is swapped for what the slot held at first. If it came with collar 7 and
        // tries on 9 without buying it, 7 is stored.
        if (!IsChoice() && !IsOwned(slot)) outfit.m_aiParts[slot] = m_xFirst.m_aiParts[slot];
        world->SetPetPart(slot, outfit.m_aiParts[slot]);
    }
    auto* manager = CPetManager::Find();
    if (IsChoice()) CProgress::Get().SetCurrentPet(outfit.m_iBreed);
    // By now progress and pet world have what they need; without a manager or its pet, only the
    // dressing of that pet is left out.
    if (!manager || !manager->GetPet()) return;
    manager->GetPet()->SetOutfit(outfit);
}

// ---- What somebody says about it

void CPetStock::Say(int line) const {
    // Queued, so that the two lines of the welcome follow each other.
    CPlayVoiceLine(line, {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = m_xPet, .m_bQueued = true});
}

enum PetShopLine { PetsWelcome = 775, PetsMoreWelcome, PetsReminder };

void CPetStock::Update() {
    constexpr float Pause = 30;
    if (auto* pets = CGameMode_PetWorld::Find()) pets->m_bShopVisited = true;
    if (!m_bExplains) return;
    // An empty value means the welcome is still due. After it the time counts from 0, and each
    // reminder sets it back, so one comes about every 30 seconds.
    if (!m_xSilence) {
        Say(PetsWelcome);
        Say(PetsMoreWelcome);
        m_xSilence = 0;
    } else if ((*m_xSilence += g_fFrameTime) >= Pause) {
        Say(PetsReminder);
        m_xSilence = 0;
    }
}

// A pet that is dressed has won a star for its certificate.
void CPetStock::OnWorn() {
    CProgress::Get().m_xPetShows.m_bBoughtForPet = true;
}
