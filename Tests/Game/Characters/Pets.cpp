#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Events.h"
#include "Game/Progress/Progress.h"
#include "Tests/Game/Characters/GirlTest.h"

namespace {

// One dog has a body of its own, and one cat has no coat.
constexpr const char* Kennel = R"(      - keyword: datatable
        name: Pet Parts
        entityClass: {Pet Part Manager: {breeds: Breeds, species: Species}}
        rows:
          - {Pet Part DT Header: {part: 0, slot: 0, forOneKind: yes, kind: 1, listed: no}}
          - {Pet Part DT Header: {part: 1, slot: 0, forOneKind: yes, kind: 1, listed: no}}
          - {Pet Part DT Header: {part: 2, slot: 0, forOneKind: yes, kind: 0, listed: no}}
          - {Pet Part DT Header: {part: 10, slot: 1, forOneBreed: yes, breed: 0}}
          - {Pet Part DT Header: {part: 11, slot: 1, forOneBreed: yes, breed: 1}}
          - {Pet Part DT Header: {part: 40, slot: 3, state: 1}}
          - {Pet Part DT Header: {part: 999, slot: 3}}
      - keyword: datatable
        name: Breeds
        rows:
          - {Pet Breed DT Header: {breed: 0, kind: 1, body: 160, coat: 10}}
          - {Pet Breed DT Header: {breed: 1, kind: 1, body: 1, coat: 11, gender: 1}}
          - {Pet Breed DT Header: {breed: 9, kind: 0, body: 2, coat: 19}}
          - {Pet Breed DT Header: {breed: 99, kind: 0}}
      - {keyword: refpoint, name: Pets, entityClass: Pet Manager}
      - {keyword: datatable, name: Species, rows: [{Pet Species DT Header: {poses: pet_tricks}}, {Pet Species DT Header: {kind: 1, poses: pet_tricks}}]}
      - {keyword: simulation_object, name: Pet, entityClass: {Pet NPC: {greet: seg_greet}}, usesLayers: yes, stepped: yes, channelCount: 8, animData: pet_moves, meshes: [{name: pet_frame}]}
)";

struct Pets : GirlTest {
    Pets() : GirlTest({"pets/pet_frame", "pets/pet_moves", "pets/pet_tricks"}) {
        CRegisterPeopleClasses({});
        CRegisterPetsClasses({});
    }
    CPetNPC& GetPet() { return *CPetManager::Get().GetPet(); }

    CStateStore m_xStore;
    CProgress m_xProgress;
};

}  // namespace

TEST_F(Pets, HaveTheBodyAndTheCoatOfTheirBreed) {
    Begin(Kennel);
    const CPetPartManager& table = CPetPartManager::Get();
    struct {
        int m_iBreed, m_iBody, m_iCoat;
    } cases[] = {{0, 0, 10}, {1, 1, 11}, {9, 2, 77}, {CNoPet, 77, 77}, {17, 77, 77}};
    for (const auto& c : cases) {
        CPetOutfit outfit;
        outfit.m_aiParts[CPetBody] = outfit.m_aiParts[CPetCoat] = 77;  // stays where nothing is found
        table.SetBreed(outfit, c.m_iBreed);
        EXPECT_EQ(outfit.m_aiParts[CPetBody], c.m_iBody) << c.m_iBreed;
        EXPECT_EQ(outfit.m_aiParts[CPetCoat], c.m_iCoat) << c.m_iBreed;
    }
    auto any = [](const CPart&) { return true; };
    EXPECT_EQ(table.ListParts(0, any), (std::vector{10, 40}));
    EXPECT_EQ(table.ListParts(CNoPet, any), (std::vector{10, 11, 40}));
}

TEST_F(Pets, ComeAlongOnlyWhenThePlayerOwnsOne) {
    Begin(Kennel);
    CPetManager& pets = CPetManager::Get();
    pets.Toggle();
    EXPECT_FALSE(GetPet().Has(CVNodeVisible));
    m_xProgress.m_iPet = 1;
    GetPet().SetBreed(1);
    EXPECT_EQ(GetPet().m_pxLocalTransform->m_xScale.x, 0.75f);
    pets.Toggle();
    EXPECT_TRUE(GetPet().Has(CVNodeVisible));
    EXPECT_EQ(pets.GetMode(), CPetMode::Following);

    auto getDistance = [&] { return qmDistance(GetPlace("Pet"), GetPlace()); };
    m_pxGirl->Teleport({0, 0, -900}, {}, nullptr, nullptr);
    EXPECT_TRUE(CountFramesUntil([&] { return getDistance() < 150; }));
    Run(200);
    EXPECT_LT(GetPlace("Pet").z, GetPlace().z);  // ahead of her, where the player sees it
    pets.Toggle();
    m_pxGirl->Teleport({0, 0, 900}, {}, nullptr, nullptr);
    Run(300);
    EXPECT_GT(getDistance(), 900);
    EXPECT_EQ(pets.GetMode(), CPetMode::Staying);

    m_xStore.Collect();
    CStateRecords saved = m_xStore.GetRecords();
    m_xStore.SetRecords({});
    EXPECT_FALSE(GetPet().Has(CVNodeVisible));
    m_xStore.SetRecords(saved);
    EXPECT_EQ(pets.GetMode(), CPetMode::Staying);
    EXPECT_TRUE(GetPet().Has(CVNodeVisible));
}

// Also in a game that was saved there.
TEST_F(Pets, ComeBackWhenSheLeavesTheIceOnHerOwnFeet) {
    Begin(Kennel);
    m_xProgress.m_iPet = 1;
    CPetManager::Get().Toggle();
    m_pxHub->m_bIce = true;
    qkGenerateEvent("main_character_teleported", "", CMainCharacterTeleported{m_pxGirl->GetRef()});
    EXPECT_FALSE(GetPet().Has(CVNodeVisible));
    m_xStore.Collect();
    const CStateRecords saved = m_xStore.GetRecords();
    m_xStore.SetRecords({});
    m_xStore.SetRecords(saved);
    m_pxHub->m_bIce = false;
    Run(2);
    EXPECT_TRUE(GetPet().Has(CVNodeVisible));
}

// One that is shut in appears behind the player's back.
TEST_F(Pets, ReachHerWhateverLiesBetween) {
    std::string kennel = Kennel;
    kennel.insert(kennel.rfind('}'),
                  ", body: {SimBodyCapsule: {radius: 14, length: 4, offset: [0, 16, 0], mass: 20, noRotation: yes}}, "
                  "placement: {position: [0, 0, -600]}");
    for (const char* wall :
         {"size: [200, 80, 20], offset: [0, 0, -700]", "size: [200, 80, 20], offset: [0, 0, -500]",
          "size: [20, 80, 200], offset: [-100, 0, -600]", "size: [20, 80, 200], offset: [100, 0, -600]"}) {
        kennel += std::string("      - {keyword: simulation_object, name: Wall, body: {SimBodyBox: {moving: no, ") +
                  wall + "}}}\n";
    }
    Begin(Floor + kennel, true);
    m_xProgress.m_iPet = 1;
    CPetManager::Get().SetMode(CPetMode::Following);
    auto getDistance = [&] { return qmDistance(GetPlace("Pet"), GetPlace()); };
    Run(120);
    EXPECT_GT(getDistance(), 450);
    EXPECT_TRUE(CountFramesUntil([&] { return getDistance() < 150; }));
}

// Wherever it sits near her. Who sat down to get its treat runs on after her, unless she has said otherwise meanwhile.
TEST_F(Pets, TakeTreats) {
    Begin(Kennel);
    m_xProgress.m_iPet = 1;
    CPetManager& pets = CPetManager::Get();
    struct {
        float m_fAhead;
        bool m_bSentAway;
        CPetMode m_eAfter;
    } cases[] = {{100, false, CPetMode::Following}, {-250, true, CPetMode::Staying}};
    for (const auto& c : cases) {
        m_xProgress.AddPetTreats(1);
        pets.SetMode(CPetMode::Following);
        Run(5);
        pets.SetMode(CPetMode::Staying);
        GetPet().Teleport(GetPlace() + qmQuatNegAxisZ(m_pxGirl->m_pxWorldTransform->m_xRotation) * c.m_fAhead, {},
                          nullptr, nullptr);
        Run(200);
        Console::FollowScript("press A");
        Run(5);
        ASSERT_EQ(GetPet().GetState(), CNPC::State::Greeting);
        EXPECT_EQ(m_xProgress.GetPetTreats(), 0);
        if (c.m_bSentAway) {
            pets.Toggle();
            pets.Toggle();
        }
        EXPECT_TRUE(CountFramesUntil([&] { return GetPet().GetState() != CNPC::State::Greeting; }));
        EXPECT_EQ(pets.GetMode(), c.m_eAfter);
    }
}

// Also on their way together. She kneels beside it until it has had enough, or the player walks on.
TEST_F(Pets, AreStroked) {
    Begin(Kennel);
    m_xProgress.m_iPet = 1;
    m_xProgress.AddPetTreats(3);
    CPetManager::Get().SetMode(CPetMode::Following);
    GetPet().Teleport(GetPlace() + qmVector{0, 0, -100}, {}, nullptr, nullptr);
    Console::FollowScript("frames 5\npress A");
    Run(70);
    EXPECT_NE(GetPet().GetState(), CNPC::State::Greeting) << "who has just stopped means something else";
    for (bool walksOn : {false, true}) {
        GetPet().Teleport(GetPlace() + qmVector{0, 0, -100}, {}, nullptr, nullptr);
        Run(60);
        Console::FollowScript("press A");
        Run(5);
        ASSERT_EQ(GetPet().GetState(), CNPC::State::Greeting);
        EXPECT_LT(qmDistance(GetPlace(), GetPlace("Pet")), 60);
        if (walksOn) Console::FollowScript("frames 30\nstick 1 0 1 10");
        const int frames = CountFramesUntil([&] { return GetPet().GetState() != CNPC::State::Greeting; });
        EXPECT_EQ(frames > 60, !walksOn) << frames;
        EXPECT_EQ(m_xProgress.GetPetTreats(), 3) << "a stroke costs none";
        EXPECT_FALSE(CLock::IsLocked(CLocked::Steering));
        EXPECT_EQ(CPetManager::Get().GetMode(), CPetMode::Following);
        Run(60);
    }
}

TEST_F(Pets, DoTheTrickThatTheButtonsAskFor) {
    Begin(Kennel);
    m_xProgress.m_iPet = 1;
    CPetManager::Get().Toggle();
    CPetNPC& pet = GetPet();
    CPetNPC::Posing posing = pet.BeginPosing();
    struct {
        int m_iBreed;
        const char* m_sButtons;
        int m_iPose;
    } cases[] = {{1, "X", 0}, {9, "BB", 3}, {1, "XBX", 7}, {1, "XXX", 2}, {1, "AAA", -1}};
    for (const auto& c : cases) {
        pet.SetBreed(c.m_iBreed);
        pet.m_xPoseInput.Clear();
        int struck = -1;
        for (const char* button = c.m_sButtons; *button; ++button)
            pet.m_xPoseInput.Press(CPoseButton(std::string("AXYB").find(*button)));
        pet.m_xPoseInput.Update(0.3f, [&](int pose) { struck = pose; });
        EXPECT_EQ(struck, c.m_iPose) << c.m_sButtons;
    }
    Run(1);
    for (int breed : {1, 9}) {
        EXPECT_TRUE(pet.PlayPose(0));
        Run(20);
        EXPECT_EQ(pet.GetPose(), 0);
        pet.SetBreed(breed);  // in the middle of it
        EXPECT_TRUE(CountFramesUntil([&] { return pet.GetPose() < 0; }));
    }
    EXPECT_TRUE(pet.PlayPose(0));
    Run(20);
    EXPECT_TRUE(CPetManager::Get().IsBusy());
    EXPECT_TRUE(CLock::IsLocked(CLocked::Phone));
    posing = nullptr;
    Run(1);
    EXPECT_FALSE(pet.Has(CVNodeVisible));
    EXPECT_FALSE(CLock::IsLocked(CLocked::Phone));
}
