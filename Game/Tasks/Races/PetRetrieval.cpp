/*
 * Turns the race into a chase: the base keeps the course, and the pet manager's target and mode
 * send the pet along it. PointToCheckpoint gives the pet its next goal, Update notices its
 * arrival, and OnCheckpointReached lets the base count only where the girl meets it. ReleasePet
 * has it follow her again, either from PlaceAtEnd or from Cancel.
 */
#include "Game/Tasks/Races/PetRetrieval.h"

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Hub.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Hub/Places/WorldSpawn.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"

// ---- Its course

bool CPetRetrievalTask::CanStart() {
    return CRace::CanStart() && CPetManager::Find() && CPetManager::Get().IsPetFollowing();
}

bool CPetRetrievalTask::Start() {
    if (!CRace::Start()) return false;
    if (CPetNPC* pet = CFindPet()) {
        // It has no goal during the countdown; PointToCheckpoint sets the first one when the race
        // begins.
        CPetManager::Get().SetTarget(nullptr);
        CPetManager::Get().SetPetMode(CPetMode::GoingToPlace);
        pet->m_bTaskHoldsIt = true;
        pet->PlaceBesidePlayer();
    }
    return true;
}

void CPetRetrievalTask::OnPlaced() {
    CRace::OnPlaced();
    // The base has just shown the checkpoints and the clock, so they can only be hidden after it.
    HideCheckpoints();
    m_xHud.Hide();
}

void CPetRetrievalTask::HideCheckpoints() const {
    for (const ECNodeRef& checkpoint : GetMembers()) {
        if (checkpoint) checkpoint->SetVisible(false);
    }
}

void CPetRetrievalTask::PointToCheckpoint() {
    RemoveToken();
    CPetNPC* pet = CFindPet();
    // Without a pet this is an ordinary race with an arrow to the checkpoint.
    if (!pet) return CRace::PointToCheckpoint();
    HideCheckpoints();
    CHub::Get().SetIndicatorTarget(pet);
    CPetManager::Get().SetTarget(GetCheckpoint());
}

void CPetRetrievalTask::Update() {
    CRace::Update();
    CRaceCheckpoint* checkpoint = GetState() == State::Racing ? GetCheckpoint() : nullptr;
    CPetNPC* pet = CFindPet();
    // OnPetArrived changes the mode to Idling, so this test also keeps it from running again while
    // the pet waits.
    if (!checkpoint || !pet || CIsScreenDark() || CPetManager::Get().GetMode() != CPetMode::GoingToPlace) return;
    pet->m_bTaskHoldsIt = true;
    if (checkpoint->Contains(*pet)) return OnPetArrived(*checkpoint);
    checkpoint->SetVisible(false);
    CHub::Get().SetIndicatorTarget(pet);
}

void CPetRetrievalTask::OnPetArrived(CRaceCheckpoint& checkpoint) {
    checkpoint.SetVisible(true);
    auto* world = CGetGameWorld(*this);
    CVWorldNode* token =
        world ? world->CloneNode("token effect", *checkpoint.m_pxWorldTransform, *checkpoint.GetSector()) : nullptr;
    if (token) m_xToken = token->GetRef();
    CFindPet()->ResetMotion();
    CPetManager::Get().SetPetMode(CPetMode::Idling);
}

// Only where the pet is. Treats in her pocket save her one of the places.
void CPetRetrievalTask::OnCheckpointReached(CRaceCheckpoint& checkpoint) {
    CPetNPC* pet = CFindPet();
    // The base tests the state too, but too late: SkipCheckpoint would already have changed the
    // count.
    if (GetState() != State::Racing || (pet && !checkpoint.Contains(*pet))) return;
    const bool hasTreats = CProgress::Find() && CProgress::Get().GetPetTreats() > 0;
    // Skips before the base counts this place. Of 5 places with 1 passed, the count goes to 2 here
    // and to 3 in the base, so the third is left out.
    if (hasTreats && !GetEntityClass<CECPetRetrievalTask>()->m_bTreatsDontHelp) SkipCheckpoint();
    CRace::OnCheckpointReached(checkpoint);
    if (!pet) return;
    pet->ResetMotion();
    pet->m_bTaskHoldsIt = false;
    CPetManager::Get().SetPetMode(CPetMode::Idling);
    // After the base, which may just have pointed the arrow at the pet. Update sets it again once
    // the pet is on its way.
    CHub::Get().SetIndicatorTarget(nullptr);
}

void CPetRetrievalTask::ReleasePet() {
    RemoveToken();
    CPetNPC* pet = CFindPet();
    if (!pet) return;
    pet->ResetMotion();  // after a treat it would go on to the next place
    pet->m_bTaskHoldsIt = false;
    CPetManager::Get().SetTarget(nullptr);
    CPetManager::Get().SetPetMode(CPetMode::Following);
    CHub::Get().SetIndicatorTarget(nullptr);
}

void CPetRetrievalTask::RemoveToken() {
    if (m_xToken) m_xToken->Destroy();
    m_xToken = {};
}

bool CPetRetrievalTask::End() {
    RemoveToken();
    if (CHub::Find()) CHoldPlaces({1, 3}, {});
    return CRace::End();
}

bool CPetRetrievalTask::Cancel() {
    End();
    // End doesn't release the pet, as at the finish PlaceAtEnd does so.
    ReleasePet();
    return true;
}
