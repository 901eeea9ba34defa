/*
 * Runs a search for up to three animals, the first fitting members of its group. They are detached
 * until Start, and End hides, disables and detaches them again. Cancel is an End after which they
 * are sent home, and a search that was active in a save starts again from there too.
 */
#include "Game/Tasks/Errands/PetDetective.h"

#include "Game/Characters/People/AnimalNPC.h"
#include "Game/Common/Hub.h"
#include "Game/Hub/Places/WorldSpawn.h"
#include "Game/Save/SavedPlace.h"

constexpr int MostAnimals = 3;

std::vector<CSimulationObject*> CGlimzPet::ListAnimals() const {
    std::vector<CSimulationObject*> animals;
    for (const ECNodeRef& member : GetMembers()) {
        auto* animal = member.As<CSimulationObject>();
        if (animal && animals.size() < MostAnimals) animals.push_back(animal);
    }
    return animals;
}

// They rest until they are needed.
void CGlimzPet::Prepare() {
    CTaskNode::Prepare();
    for (CSimulationObject* animal : ListAnimals()) animal->SetDetached(true);
}

// Whoever follows her by then is left behind: she can lead only one.
bool CGlimzPet::Start() {
    const std::vector<CSimulationObject*> animals = ListAnimals();
    GetWorld().GetNodesOfClass(CECAnimalNPC::Info).ForEach([&](CVWorldNode& node) {
        // This stops the search's own animals as well as strangers, but a search without animals
        // leaves all followers alone.
        if (auto* other = dynamic_cast<CAnimalNPC*>(&node); other && !animals.empty()) other->StopFollowing();
    });
    for (CSimulationObject* animal : animals) animal->SetDetached(false);
    return CTaskNode::Start();
}

bool CGlimzPet::End() {
    for (CSimulationObject* animal : ListAnimals()) {
        animal->SetVisible(false);
        animal->SetEnabled(false);
        animal->SetDetached(true);
    }
    if (CHub::Find()) CHoldPlaces({1, 3}, {});
    return CTaskNode::End();
}

bool CGlimzPet::Cancel() {
    // End has already hidden them when BringBack moves them.
    End();
    BringBack();
    return true;
}

void CGlimzPet::BringBack() const {
    for (CSimulationObject* animal : ListAnimals()) {
        animal->GoTo(animal->GetHome());
        auto* led = dynamic_cast<CAnimalNPC*>(animal);
        // Other objects have nobody to follow, so moving them is enough.
        if (!led) continue;
        led->StopFollowing();
        led->SetHome(false);
    }
}

// Each animal counts for a third.
void CGlimzPet::GetEvaluation(CTaskEvaluation& results) const {
    // Three entries are added however many animals the group holds: a reward of 90 gives three
    // times 30.
    for (int i = 0; i < MostAnimals; ++i) results.Add("EVALUATION_RABBIT", GetReward() / MostAnimals);
}

void CGlimzPet::WriteState(ByteWriter& block) const {
    block.Write(int32_t(IsActive()));
    if (!IsActive()) return;
    for (const CSimulationObject* animal : ListAnimals()) CWritePlace(block, animal->GetHome());
}

// The search begins anew, once all animals have read where they were.
void CGlimzPet::ReadState(ByteReader&) {
    if (!IsActive()) return;
    Start();
    // The task may be gone by the time this runs, so it holds a reference and looks again instead
    // of keeping the bare pointer.
    GetWorld().RunAfterUpdates([self = GetRef()] {
        if (const auto* search = self.As<CGlimzPet>()) search->BringBack();
    });
}
