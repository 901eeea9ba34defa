/*
 * Keeps the pet beside the posing girl for as long as one object lives. The constructor saves the
 * pet's place and teleports it, and the destructor restores it through a node reference that stays
 * empty when nothing was moved.
 */
#include "Game/Tasks/Posing/SeatedPet.h"

#include "Game/Characters/People/AnimalNPC.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Veltra/World/WorldMode.h"

// By a cat that goes with her, too.
static bool IsTaken(CVMode_World& world, const qmVector& place) {
    constexpr float Room = 60;
    bool isTaken = false;
    world.GetNodesOfClass(CECAnimalNPC::Info).ForEach([&](CVWorldNode& node) {
        const auto* animal = dynamic_cast<const CAnimalNPC*>(&node);
        isTaken |= animal && animal->IsFollowing() && qmDistance(node.m_pxWorldTransform->m_xPosition, place) < Room;
    });
    return isTaken;
}

CSeatedPet::CSeatedPet(const CVWorldNode& girlsPlace) {
    constexpr float Aside = 62, Ahead = 20;
    CPetNPC* pet = CFindPet();
    if (!pet || pet->GetState() == CNPC::State::Held) return;
    const CVTransform& place = *girlsPlace.m_pxWorldTransform;
    const qmVector aside = qmQuatAxisX(place.m_xRotation) * Aside;
    const qmVector front = place.m_xPosition + qmQuatNegAxisZ(place.m_xRotation) * Ahead;
    // Her positive X side comes first. If a following animal is within 60 of that spot, the pet
    // goes 62 to the other side, which isn't tested.
    const qmVector seat = front + (IsTaken(pet->GetWorld(), front + aside) ? -aside : aside);
    // Must come before the teleport, which overwrites the place to return to.
    pet->SavePlace();
    pet->Teleport(seat, place.m_xRotation, girlsPlace.GetParent(), girlsPlace.GetSector());
    m_xPet = pet->GetRef();
}

CSeatedPet::~CSeatedPet() {
    if (auto* pet = m_xPet.As<CPetNPC>()) pet->RestorePlace();
}
