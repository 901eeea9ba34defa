#include "Game/Tasks/Errands/PetDetective.h"

#include <utility>

#include "Game/Characters/People/AnimalNPC.h"
#include "Game/Common/Hub.h"
#include "Game/Hub/Places/WorldSpawn.h"
#include "Quessa/Kernel/Log.h"

constexpr int MostAnimals = 3;

// ---- The animals

void CGlimzPet::Prepare() {
    CTaskNode::Prepare();
    for (const ECNodeRef& member : GetMembers()) {
        if (!member.As<CSimulationObject>()) continue;
        if (m_axAnimals.size() == MostAnimals) {
            qkPrintf("\"%s\" has too many animals\n", GetName().c_str());
            break;
        }
        m_axAnimals.push_back(member);
    }
    SetThere(false);
}

void CGlimzPet::SetThere(bool there) const {
    for (const ECNodeRef& animal : m_axAnimals) {
        auto* node = animal.As<CSimulationObject>();
        if (!node) continue;
        node->SetVisible(there);
        node->SetEnabled(there);
        node->SetDetached(!there);
        auto* led = dynamic_cast<CAnimalNPC*>(node);
        if (led && !there) led->StopFollowing();
    }
}

void CGlimzPet::BringBack() const {
    for (const ECNodeRef& animal : m_axAnimals) {
        if (auto* node = animal.As<CSimulationObject>()) node->GoTo(node->GetHome());
        if (auto* led = animal.As<CAnimalNPC>()) led->SetHome(false);
    }
}

// ---- Its course

bool CGlimzPet::Start() {
    if (m_axAnimals.empty()) return false;
    m_bBegins = true;
    return CTaskNode::Start();
}

void CGlimzPet::Update() {
    CTaskNode::Update();
    if (!std::exchange(m_bBegins, false)) return;
    BringBack();
    SetThere(true);
}

bool CGlimzPet::End() {
    SetThere(false);
    if (CHub::Find()) CHoldPlaces({1, 3}, {});
    return CTaskNode::End();
}

bool CGlimzPet::Cancel() {
    if (!End()) return false;
    BringBack();
    return true;
}

// Each animal counts for a third.
CTaskEvaluation CGlimzPet::GetEvaluation() const {
    return CTaskEvaluation(GetReward() / MostAnimals * MostAnimals);
}

void CGlimzPet::ReadState(ByteReader&) {
    if (IsActive()) BeginAnew();
}
