#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Events.h"
#include "Game/Progress/Progress.h"
#include "Tests/Game/Characters/GirlTest.h"
#include "Tests/Game/GirlIsFree.h"

namespace {

constexpr const char* Stage =
    R"(      - {keyword: datatable, name: Pet Parts, entityClass: {Pet Part Manager: {breeds: Breeds, species: Species}}}
      - {keyword: datatable, name: Breeds, rows: [{Pet Breed DT Header: {kind: 1}}]}
      - {keyword: datatable, name: Species, rows: [{Pet Species DT Header: {kind: 1, poses: pet_tricks}}]}
      - {keyword: refpoint, name: Pets, entityClass: Pet Manager}
      - {keyword: simulation_object, name: Pet, entityClass: Pet NPC, usesLayers: yes, stepped: yes, channelCount: 8, animData: pet_moves, meshes: [{name: pet_frame}]}
      - {keyword: group, name: Pet Posing Point Manager, capacity: 2, entityClass: Pet Posing Point Manager}
      - {keyword: refpoint, name: Tricks, entityClass: {Pet Posing Point: {$round}}, placement: {position: [0, 0, -50]}}
)";

struct PetTricks : GirlTest {
    PetTricks() : GirlTest({"pets/pet_frame", "pets/pet_moves", "pets/pet_tricks"}) {
        CRegisterHubClasses({});
        CRegisterPeopleClasses({});
        CRegisterPetsClasses({});
        CRegisterPosingClasses({});
    }
    void BeginRound(const std::string& round) {
        std::string stage = std::string(Floor) + Stage;
        stage.replace(stage.find("$round"), 6, round);
        Begin(stage);
        m_xProgress.m_iPet = 0;
        GetPet().SetBreed(0);
        CPetManager::Get().TogglePetMode();
        Run(5);
        Console::FollowScript("press A");
        Run(5);
        ASSERT_TRUE(GetPet().IsPosing());
        EXPECT_TRUE(CLock::IsLocked(CLocked::Prompts)) << "the pet's buttons open no shop, and no race begins";
    }
    CPetNPC& GetPet() { return *CPetManager::Get().GetPet(); }
    bool IsOver() { return !GetPet().IsPosing(); }

    CStateStore m_xStore;
    CProgress m_xProgress;
};

}  // namespace

TEST_F(PetTricks, PayUntilTheTimeIsUp) {
    BeginRound("time: 4, poses: 0");
    Console::FollowScript("press X");
    EXPECT_TRUE(CountFramesUntil([&] { return m_xProgress.GetMoney() == 10; }));
    EXPECT_TRUE(CountFramesUntil([&] { return IsOver(); }));
    EXPECT_EQ(GetPet().GetCurrentPose(), -1) << "it has finished what it began";
    Run(5);
    qkGenerateEvent("main_character_teleported", "", CMainCharacterTeleported{m_pxGirl->GetRef()});
    EXPECT_EQ(CPetManager::Get().GetMode(), CPetMode::Following);
    EXPECT_TRUE(GetPet().Has(CVNodeVisible));
    EXPECT_TRUE(GirlIsFree(*m_pxEngine));
}

TEST_F(PetTricks, PayMoreForWhatIsAskedFor) {
    BeginRound("time: 60, poses: 1");
    int poses = 0;
    for (; poses < 8 && !IsOver(); ++poses) {
        EXPECT_TRUE(GetPet().PlayPose(poses));
        EXPECT_TRUE(CountFramesUntil([&] { return GetPet().GetCurrentPose() < 0; }));
        Run(2);
    }
    EXPECT_EQ(m_xProgress.GetMoney(), 10 * poses + 50);
}
