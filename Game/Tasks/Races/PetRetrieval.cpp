#include "Game/Tasks/Races/PetRetrieval.h"

#include <utility>

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Hub.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Hub/Places/WorldSpawn.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Steps.h"
#include "Game/World/GameWorld.h"

// ---- Its course

bool CPetRetrievalTask::CanStart() {
    return CRace::CanStart() && CPetManager::Find() && CPetManager::Get().IsOut();
}

bool CPetRetrievalTask::Start() {
    if (!CRace::Start()) return false;
    m_xTarget = {};
    if (CPetNPC* pet = CFindPet()) {
        CPetManager::Get().SendTo(nullptr);
        pet->m_bTaskHoldsIt = true;
        pet->PlaceBesideGirl();
    }
    return true;
}

void CPetRetrievalTask::OnPlaced() {
    CRace::OnPlaced();
    HideCheckpoints();
    m_xHud.Hide();
}

// Hides the checkpoints, whose marks would show where the pet is.
void CPetRetrievalTask::HideCheckpoints() const {
    for (const ECNodeRef& checkpoint : GetMembers()) {
        if (checkpoint) checkpoint->SetVisible(false);
    }
}

void CPetRetrievalTask::Update() {
    CRace::Update();
    CRaceCheckpoint* checkpoint = GetState() == State::Racing ? GetCheckpoint() : nullptr;
    if (!checkpoint || !CFindPet() || CIsScreenDark()) return;
    if (m_xTarget.Get() != checkpoint) return SendPet(*checkpoint);
    const bool isOnItsWay = CPetManager::Get().GetMode() == CPetMode::GoingToPlace;
    if (isOnItsWay && checkpoint->IsReachedBy(*CFindPet())) OnPetArrived(*checkpoint);
}

void CPetRetrievalTask::SendPet(CRaceCheckpoint& checkpoint) {
    m_xTarget = checkpoint.GetRef();
    RemoveToken();
    CPetManager::Get().SendTo(&checkpoint);
    LeadTo(CFindPet());
}

void CPetRetrievalTask::OnPetArrived(CRaceCheckpoint& checkpoint) {
    checkpoint.SetVisible(true);
    auto* world = CGetGameWorld(*this);
    CVWorldNode* token =
        world ? world->CloneNode("token effect", *checkpoint.m_pxWorldTransform, *checkpoint.GetSector()) : nullptr;
    if (token) m_xToken = token->GetRef();
    CFindPet()->StopMotion();
    CPetManager::Get().SetMode(CPetMode::Idling);
}

// Only where the pet is. With treats in her pocket it lets her come sooner.
void CPetRetrievalTask::OnCheckpointReached(CRaceCheckpoint& checkpoint) {
    if (GetState() != State::Racing || !CFindPet() || !checkpoint.IsReachedBy(*CFindPet())) return;
    const auto* settings = GetEntityClass<CECPetRetrievalTask>();
    const bool hasTreats = CProgress::Find() && CProgress::Get().GetPetTreats() > 0;
    if (hasTreats && settings && !settings->m_bTreatsDontHelp) SkipCheckpoint();
    CRace::OnCheckpointReached(checkpoint);
    HideCheckpoints();
    if (GetState() == State::Finishing) ReleasePet();
}

void CPetRetrievalTask::ReleasePet() {
    RemoveToken();
    CPetNPC* pet = CFindPet();
    if (!pet || !std::exchange(pet->m_bTaskHoldsIt, false)) return;
    CPetManager::Get().SetMode(CPetMode::Following);
    LeadTo(nullptr);
}

void CPetRetrievalTask::RemoveToken() {
    if (m_xToken) m_xToken->Destroy();
    m_xToken = {};
}

bool CPetRetrievalTask::End() {
    if (!CRace::End()) return false;
    ReleasePet();
    if (CHub::Find()) CHoldPlaces({1, 3}, {});
    return true;
}
