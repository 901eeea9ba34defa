#include "Game/Tasks/Errands/PetDetective.h"

#include <utility>

#include "Game/Characters/People/AnimalNPC.h"
#include "Game/Common/Hub.h"
#include "Game/Hub/WorldSpawn.h"
#include "Quessa/Kernel/Log.h"

// ---- The animals

std::vector<CSimulationObject*> CGlimzPet::ListAnimals() const {
    std::vector<CSimulationObject*> animals;
    for (const ECNodeRef& member : GetMembers()) {
        auto* animal = member.As<CSimulationObject>();
        if (animal && animals.size() < MostAnimals) animals.push_back(animal);
    }
    return animals;
}

void CGlimzPet::Prepare() {
    CTaskNode::Prepare();
    if (GetMembers().size() > MostAnimals) qkPrintf("\"%s\" has too many animals\n", GetName().c_str());
    std::vector<CSimulationObject*> animals = ListAnimals();
    for (size_t i = 0; i < animals.size(); ++i) {
        const CVTransform& place = *animals[i]->m_pxLocalTransform;
        ECNodeRef parent = animals[i]->GetParent() ? animals[i]->GetParent()->GetRef() : ECNodeRef();
        m_axPlaces[i] = {place.m_xPosition, place.m_xRotation, parent, animals[i]->GetSector()};
        animals[i]->SetDetached(true);
    }
}

void CGlimzPet::SetThere(bool there) const {
    for (CSimulationObject* animal : ListAnimals()) {
        animal->SetVisible(there);
        animal->SetEnabled(there);
        animal->SetDetached(!there);
        auto* led = dynamic_cast<CAnimalNPC*>(animal);
        if (led && !there) led->StopFollowing();
    }
}

void CGlimzPet::BringBack() const {
    std::vector<CSimulationObject*> animals = ListAnimals();
    for (size_t i = 0; i < animals.size(); ++i) {
        const Place& place = m_axPlaces[i];
        animals[i]->Teleport(place.m_xPosition, place.m_xRotation, place.m_xParent.Get(), place.m_pxSector);
    }
}

// ---- Its course

bool CGlimzPet::Start() {
    SetThere(true);
    return CTaskNode::Start();
}

void CGlimzPet::Update() {
    CTaskNode::Update();
    if (!std::exchange(m_bBeginsAnew, false)) return;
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
    constexpr int Most = int(MostAnimals);
    return CTaskEvaluation(GetReward() / Most * Most);
}

void CGlimzPet::ReadState(ByteReader&) {
    m_bBeginsAnew = m_bWantsUpdate;
}
