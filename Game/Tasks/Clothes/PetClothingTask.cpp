#include "Game/Tasks/Clothes/PetClothingTask.h"

#include <algorithm>
#include <array>

#include "Game/Cameras/ConversationCamera.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Characters/Pets/PetPartManager.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Progress/Progress.h"
#include "Veltra/Core/FrameTime.h"

constexpr int AnyPetLine = 9;

static bool BelongsTo(const CPart& part, int line) {
    return line == AnyPetLine || part.m_xLines.Has(line);
}

bool CPetClothingTask::CanStart() {
    return CGetPlayedGirl() && GetPerson() && CConversations::Find() && CPetPartManager::Find() && CProgress::Find() &&
           CProgress::Get().m_iPet != CNoPet;
}

bool CPetClothingTask::Start() {
    ResetState();
    return CTaskNode::Start();
}

void CPetClothingTask::Update() {
    CTaskNode::Update();
    if (CIsSceneRunning()) return;
    if (!m_axLocks.empty()) {
        constexpr float Look = 2;
        if ((m_fSeen += g_fFrameTime) < Look) return;
        EndView();
        return Judge();
    }
    if (m_bSatisfied) {
        m_bWantsUpdate = false;
        return CompleteSelf();
    }
    const bool isDressed = Wears(CPetShirt);
    if (!COfferTask(GetPerson(), isDressed ? Name("CONTEXTHELP_SHOWPET") : Name("CONTEXTHELP_TALK_TO"))) return;
    if (!isDressed || !ShowPet()) Judge();
}

// Wherever it waits, it comes to her while the view changes. False: there is none in this world.
bool CPetClothingTask::ShowPet() {
    constexpr float Near = 600, Middle = 40;
    CPetNPC* pet = CFindPet();
    if (!pet) return false;
    if (!pet->Has(CVNodeVisible) || !CIsGirlNear(pet, Near)) {
        pet->PlaceBesideGirl();
        CPetManager::Get().SetMode(CPetMode::Following);
    }
    m_xView = CShowFace(*pet, Middle);
    for (CLocked what : {CLocked::Steering, CLocked::Prompts, CLocked::Help, CLocked::Icons, CLocked::Phone})
        m_axLocks.emplace_back(what);
    m_fSeen = 0;
    return true;
}

void CPetClothingTask::EndView() {
    m_xView.Release();
    m_axLocks.clear();
}

void CPetClothingTask::Judge() {
    const bool isDressed = Wears(CPetShirt);
    const CECPetClothingTask& settings = *GetSettings();
    bool ownsAll = OwnsPart(CPetShirt) && OwnsPart(CPetCollar) && OwnsPart(CPetHat);
    int conversation = ownsAll ? settings.m_iOwnsClothes : settings.m_iOwnsNothing;
    if (isDressed) conversation = settings.m_aiResults[Wears(CPetCollar) + Wears(CPetHat)];
    m_bSatisfied = CConversations::Get().Play(conversation) && isDressed;
}

bool CPetClothingTask::Wears(size_t slot) const {
    const CPetPartManager& parts = CPetPartManager::Get();
    const CPart* part = parts.FindPart(parts.GetOutfit().m_aiParts[slot]);
    return part && BelongsTo(*part, GetSettings()->m_iClothingLine);
}

bool CPetClothingTask::OwnsPart(size_t slot) const {
    return std::ranges::any_of(CPetPartManager::Get().GetParts(), [&](const CPart& part) {
        return size_t(part.m_iSlot) == slot && part.m_eState == CItemState::Bought &&
               BelongsTo(part, GetSettings()->m_iClothingLine);
    });
}
