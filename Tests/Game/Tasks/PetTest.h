// A cat that follows Mirel and can do tricks.
#pragma once

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Progress/Progress.h"
#include "Tests/Game/Characters/GirlTest.h"

// Loads a world that holds a girl and one pet, and hands tests the pet. The constructor registers
// the classes by which the world's text names its entities, so it has to run before BeginWithPet
// loads that text. GetPet goes through the pet manager, so it may be called once BeginWithPet has
// run.
class PetTest : public GirlTest {
protected:
    PetTest() : GirlTest({"pets/pet_frame", "pets/pet_moves", "pets/pet_tricks"}) {
        CRegisterHubClasses({});
        CRegisterPeopleClasses({});
        CRegisterPetsClasses({});
        CRegisterPosingClasses({});
    }
    // The caller's nodes are appended as they stand, so they must be indented like the list above
    // them.
    void BeginWithPet(const std::string& more) {
        Begin(
            R"(      - {keyword: datatable, name: Pet Parts, entityClass: {Pet Part Manager: {breeds: Breeds, species: Species}}}
      - {keyword: datatable, name: Breeds, rows: [{Pet Breed DT Header: {kind: 1}}]}
      - {keyword: datatable, name: Species, rows: [{Pet Species DT Header: {kind: 1, poses: pet_tricks}}]}
      - {keyword: refpoint, name: Pets, entityClass: Pet Manager}
      - {keyword: simulation_object, name: Pet, entityClass: Pet NPC, usesLayers: yes, stepped: yes, channelCount: 8, animData: pet_moves, meshes: [{name: pet_frame}]}
)" + more);
        m_xProgress.SetCurrentPet(0);
        GetPet().SetBreed(0);
        CPetManager::Get().TogglePetMode();
        Run(5);
    }
    static CPetNPC& GetPet() { return *CPetManager::Get().GetPet(); }

    CStateStore m_xStore;
    CProgress m_xProgress;
};
