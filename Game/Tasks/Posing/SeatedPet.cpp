#include "Game/Tasks/Posing/SeatedPet.h"

#include "Game/Characters/Pets/PetManager.h"

CSeatedPet::CSeatedPet(const CVWorldNode& girlsPlace) {
    constexpr float Aside = 62, Ahead = 20;
    CPetNPC* pet = CFindPet();
    if (!pet || pet->GetState() == CNPC::State::Held) return;
    const CVTransform& place = *girlsPlace.m_pxWorldTransform;
    const qmVector way = qmQuatAxisX(place.m_xRotation) * Aside + qmQuatNegAxisZ(place.m_xRotation) * Ahead;
    pet->SavePlace();
    pet->Teleport(place.m_xPosition + way, place.m_xRotation, girlsPlace.GetParent(), girlsPlace.GetSector());
    m_xPet = pet->GetRef();
}

CSeatedPet::~CSeatedPet() {
    if (auto* pet = m_xPet.As<CPetNPC>()) pet->RestorePlace();
}
