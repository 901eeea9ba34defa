/*
 * Carries out calls and answers questions about the player's pet, with the arguments in the fields
 * of each object. The work goes to the pet, its manager or the table of parts, which are looked up
 * anew at each call. While one that is needed doesn't exist, a call does nothing and a question is
 * answered with false.
 */
#include "Game/Characters/Pets/PetFunctions.h"

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Sounds.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/World/WorldMode.h"

// Stricter than CFindPet: the world can hold a pet's node while the player has no pet.
static CPetNPC* FindPet() {
    const auto* progress = CProgress::Find();
    return progress && progress->GetCurrentPet() != CNoPet ? CFindPet() : nullptr;
}

void LoadPetPosingAnimationsParms::Run() {
    const auto* progress = CProgress::Find();
    auto* table = CPetPartManager::Find();
    if (!table || !progress || progress->GetCurrentPet() == CNoPet) return;
    if (m_bLoad)
        table->SelectKind(table->GetBreedKind(progress->GetCurrentPet()));
    else
        table->HideKind();
}

void PetUIVisibleParms::Run() {
    if (!CPetManager::Find()) return;
    // Stored before UpdateOverlays, which reads it and may still keep the display hidden for
    // reasons of its own.
    CPetManager::Get().m_bOverlaysWanted = m_bVisible != 0;
    CPetManager::Get().UpdateOverlays();
}

void PlaySound3DParms::Run() {
    CPetNPC* pet = FindPet();
    if (!pet) return;
    const Ref<CVTransform>& place = pet->m_pxWorldTransform;
    // Generic, because the transform and the bare position are different types for the same call.
    auto play = [&](const auto& at) {
        return CPlaySoundEffect(&pet->GetWorld(), m_xSound.m_iKey, at, m_fNear, m_fFar, m_iVolume);
    };
    if (!(m_bFollow ? play(place) : play(place->m_xPosition))) qkPrintf("*** Failed to play pet sample\n");
}

// ---- What it wears

void UnlockPetPartParms::Run() {
    if (auto* table = CPetPartManager::Find()) table->UnlockPart(m_iPart);
}

void BuyPetPartParms::Run() {
    if (auto* table = CPetPartManager::Find()) table->BuyPart(m_iPart);
}

void UnlockPetClothingLineParms::Run() {
    if (auto* table = CPetPartManager::Find()) table->UnlockClothingLine(m_iLine);
}

void BuyPetClothingLineParms::Run() {
    if (auto* table = CPetPartManager::Find()) table->BuyClothingLine(m_iLine);
}

// ---- Questions

bool IsPetOfGenderParms::Test() {
    const CPetNPC* pet = CFindPet();
    const auto* table = CPetPartManager::Find();
    return pet && table && table->GetBreedGender(pet->GetBreed()) == m_iGender;
}

bool IsPetSittingParms::Test() {
    // A pet at a room's spot has the mode AtSpot, so here it doesn't count as sitting.
    return CPetManager::Find() && CPetManager::Get().IsPetStaying();
}

bool HasPetBeenGivenTreatParms::Test() {
    return CPetManager::Find() && CPetManager::Get().m_bHadTreat;
}
