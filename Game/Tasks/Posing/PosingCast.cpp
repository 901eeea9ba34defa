#include "Game/Tasks/Posing/PosingCast.h"

#include <algorithm>

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Characters/Pets/PetNPC.h"

CPosingCast::CPosingCast() {
    for (CLocked what : {CLocked::Phone, CLocked::Prompts, CLocked::TaskName, CLocked::People, CLocked::Icons,
                         CLocked::Girl, CLocked::Counters})
        m_axLocks.emplace_back(what);
    CPetNPC* pet = CPetManager::Find() ? CPetManager::Get().GetPet() : nullptr;
    if (!pet || !pet->Has(CVNodeVisible)) return;
    pet->SetVisible(false);
    m_xPet = pet->GetRef();
}

CPosingCast::~CPosingCast() {
    if (m_xPet.Get()) m_xPet->SetVisible(true);
    for (Member& member : m_axMembers) {
        if (auto* girl = member.m_xGirl.As<CHubPlayer>()) girl->RestorePlace();
    }
}

void CPosingCast::Place(CHubPlayer* girl, const ECNodeRef& place) {
    if (!girl || !place) return;
    auto isHers = [girl](const Member& member) { return member.m_xGirl.Get() == girl; };
    if (std::ranges::none_of(m_axMembers, isHers)) {
        girl->SavePlace();
        girl->m_bSuspended = false;  // she goes on breathing, and poses
        girl->AttachSkates(false);
        m_axMembers.push_back({girl->GetRef(), girl->FreezeControls()});
    }
    girl->PlaceAtNode(*place.Get(), true, false);
}
