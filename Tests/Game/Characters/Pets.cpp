/*
 * Builds a kennel from text, with tables of parts, breeds and species, a manager and one pet, and
 * checks what the tables answer and how the pet behaves. Nearly everything goes through
 * CPetManager and CPetPartManager, which exist once Begin has made the kennel. For the pet to come
 * along, the progress has to name a current pet before the mode is changed. The mode then decides
 * whether it follows or stays, while treats, saves, teleports and posing act on it from outside.
 */
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Events.h"
#include "Game/Progress/Progress.h"
#include "Tests/Game/Characters/GirlTest.h"

namespace {

// One cat has no coat.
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

// The three resources are those the kennel names: the pet's mesh, its movements and the tricks of
// both species.
struct Pets : GirlTest {
    Pets() : GirlTest({"pets/pet_frame", "pets/pet_moves", "pets/pet_tricks"}) {
        CRegisterPeopleClasses({});
        CRegisterPetsClasses({});
    }
    // Works after Begin with the kennel; before that there is neither a manager nor a pet to refer
    // to.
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
    } cases[] = {{0, 0, 10}, {1, 0, 11}, {9, 2, 77}, {CNoPet, 77, 77}, {17, 77, 77}};
    // Breed 0 asks for body 160, which has no row, and gets body 0. Breed 9 has its body, but its
    // coat 19 has no row either, so the 77 stays. No pet and the unknown breed 17 leave both as
    // they were.
    for (const auto& c : cases) {
        CPetOutfit outfit;
        outfit.m_aiParts[CPetBody] = outfit.m_aiParts[CPetCoat] = 77;  // stays where nothing is found
        table.SetBreedParts(outfit, c.m_iBreed);
        EXPECT_EQ(outfit.m_aiParts[CPetBody], c.m_iBody) << c.m_iBreed;
        EXPECT_EQ(outfit.m_aiParts[CPetCoat], c.m_iCoat) << c.m_iBreed;
    }
    EXPECT_EQ(table.GetBreedGender(1), 1);
    // A breed that isn't in the table has gender 2.
    EXPECT_EQ(table.GetBreedGender(17), 2);
    // It lets every part through, so whatever is missing from the lists was left out by the table
    // itself.
    auto any = [](const CPart&) { return true; };
    // The bodies are marked as not listed, and coat 11 belongs to breed 1. Without a pet the breed
    // no longer matters and both coats appear. Part 999 is in neither list.
    EXPECT_EQ(table.BuildPartList(0, any), (std::vector{10, 40}));
    EXPECT_EQ(table.BuildPartList(CNoPet, any), (std::vector{10, 11, 40}));
}

TEST_F(Pets, PoseWithWhatTheirKindHas) {
    std::string kennel = Kennel;
    const std::string dogs = "{kind: 1, ";
    // The opening brace makes the search find the species row; in the other rows kind comes later
    // within the braces.
    kennel.insert(kennel.find(dogs) + dogs.size(), "modelSector: Tricks, ");
    Begin(kennel + "  - {name: Tricks, streamedIn: no}\n");
    CPetPartManager& table = CPetPartManager::Get();
    const CVSector& tricks = *m_pxWorld->FindSector("Tricks");
    // The cats' row names no sector, so there is nothing to bring in.
    EXPECT_FALSE(table.SelectKind(CPetKind::Cat));
    EXPECT_TRUE(table.SelectKind(CPetKind::Dog) && tricks.m_bStreamedIn);
    table.SetKindModelsHidden(true);
    // While the models are hidden, no kind can be selected. The dogs stay the chosen kind, so
    // their sector returns as soon as the hiding ends.
    EXPECT_FALSE(tricks.m_bStreamedIn || table.SelectKind(CPetKind::Dog));
    table.SetKindModelsHidden(false);
    EXPECT_TRUE(tricks.m_bStreamedIn);
    EXPECT_TRUE(table.HideKind() && !tricks.m_bStreamedIn);
    // The first call put the kind away, so the second finds nothing to hide and says so.
    EXPECT_FALSE(table.HideKind());

    EXPECT_FALSE(table.GetButtonIcon(nullptr, CPoseButton::A) || table.GetButtonIcon(&GetPet(), CPoseButton::A));
    GetPet().SetBreed(1);
    EXPECT_TRUE(table.GetButtonIcon(&GetPet(), CPoseButton::A));
    EXPECT_EQ(table.GetButtonIconLit(&GetPet(), CPoseButton::B), table.GetButtonIconLit(&GetPet(), CPoseButton::A));
}

TEST_F(Pets, ComeAlongOnlyWhenThePlayerOwnsOne) {
    Begin(Kennel);
    CPetManager& pets = CPetManager::Get();
    // There is no current pet yet, so the change of mode must not bring one into view.
    pets.TogglePetMode();
    EXPECT_FALSE(GetPet().Has(CVNodeVisible));
    m_xProgress.SetCurrentPet(1);
    GetPet().SetBreed(1);
    EXPECT_EQ(GetPet().m_pxLocalTransform->m_xScale.x, 0.75f);
    pets.TogglePetMode();
    EXPECT_TRUE(GetPet().Has(CVNodeVisible));
    EXPECT_EQ(pets.GetMode(), CPetMode::Following);

    auto getDistance = [&] { return qmDistance(GetPlace("Pet"), GetPlace()); };
    m_pxGirl->Teleport({0, 0, -900}, {}, nullptr, nullptr);
    EXPECT_TRUE(CountFramesUntil([&] { return getDistance() < 150; }));
    pets.TogglePetMode();
    m_pxGirl->Teleport({0, 0, 900}, {}, nullptr, nullptr);
    // It was within 150 of her at z -900 and she is now at z 900, so it starts at least 1650 away.
    // Five seconds later it would be nearer than 900 if it had followed.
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

// It waits wherever pets can't come, until she is put elsewhere.
TEST_F(Pets, ComeBackWhenSheIsPutElsewhere) {
    Begin(Kennel);
    m_xProgress.SetCurrentPet(1);
    CPetManager::Get().TogglePetMode();
    // Tells of a teleport without moving her, so the pet's answer depends on the event and the
    // kind of place alone.
    auto tell = [&] { qkGenerateEvent("main_character_teleported", "", CMainCharacterTeleported{m_pxGirl->GetRef()}); };
    m_pxHub->m_bIce = true;
    tell();
    EXPECT_FALSE(GetPet().Has(CVNodeVisible));
    m_pxHub->m_bIce = false;
    // The ice is gone, but the pet looks at that when a teleport is told, not in each frame.
    Run(2);
    EXPECT_FALSE(GetPet().Has(CVNodeVisible));
    tell();
    EXPECT_TRUE(GetPet().Has(CVNodeVisible));
    EXPECT_EQ(CPetManager::Get().GetMode(), CPetMode::Following);
    EXPECT_NEAR(qmDistance(GetPlace("Pet"), GetPlace()), 100, 1);
}

// A pet that was told to stay follows again after its treat, unless a game was loaded meanwhile.
TEST_F(Pets, TakeTreats) {
    Begin(Kennel);
    m_xProgress.SetCurrentPet(1);
    CPetManager& pets = CPetManager::Get();
    // In both rounds it is told to stay after following. In the second a load comes between that
    // order and the treat; it keeps the mode, and the treat no longer changes it.
    for (bool isLoaded : {false, true}) {
        m_xProgress.AddPetTreats(1);
        pets.SetPetMode(CPetMode::Following);
        GetPet().Teleport(GetPlace() + qmVector{0, 0, -100}, {}, nullptr, nullptr);
        Run(5);
        pets.SetPetMode(CPetMode::Staying);
        if (isLoaded) {
            m_xStore.Collect();
            const CStateRecords saved = m_xStore.GetRecords();
            m_xStore.SetRecords({});
            m_xStore.SetRecords(saved);
        }
        EXPECT_TRUE(CountFramesUntil([&] { return GetPet().IsPlayingSegment("seg_rest1_idle"); }));
        Run(5);
        Console::FollowScript("press A");
        Run(5);
        ASSERT_EQ(GetPet().GetState(), CNPC::State::Greeting);
        // The treat is used up when the greeting begins; the mode is checked after its end.
        EXPECT_EQ(m_xProgress.GetPetTreats(), 0);
        EXPECT_TRUE(CountFramesUntil([&] { return GetPet().GetState() != CNPC::State::Greeting; }));
        EXPECT_EQ(pets.GetMode(), isLoaded ? CPetMode::Staying : CPetMode::Following);
    }
}

TEST_F(Pets, DoTheTrickThatTheButtonsAskFor) {
    Begin(Kennel);
    m_xProgress.SetCurrentPet(1);
    CPetManager::Get().TogglePetMode();
    CPetNPC& pet = GetPet();
    // The pet poses for as long as this is held; letting go of it further down ends the posing.
    CPetNPC::Posing posing = pet.BeginPosing();
    struct {
        int m_iBreed;
        const char* m_sButtons;
        int m_iPose;
    } cases[] = {{1, "X", 0}, {9, "BB", 3}, {1, "XBX", 7}, {1, "XXX", 2}, {1, "AAA", -1}};
    for (const auto& c : cases) {
        pet.SetBreed(c.m_iBreed);
        // Clears what the case before left in the row, or its buttons would count with the new
        // ones.
        pet.m_xPoseInput.EndPose();
        int struck = -1;
        // A letter's place in AXYB is the button's number, so B becomes 3; the order has to match
        // CPoseButton.
        for (const char* button = c.m_sButtons; *button; ++button)
            pet.m_xPoseInput.Press(CPoseButton(std::string("AXYB").find(*button)));
        // The buttons are pressed without any time between them, and this one pause completes the
        // row. For AAA, which is no trick, struck stays -1.
        pet.m_xPoseInput.Update(0.3f, [&](int pose) { struck = pose; });
        EXPECT_EQ(struck, c.m_iPose) << c.m_sButtons;
    }
    Run(1);
    // The first round sets the breed it already has, the second changes from a dog to a cat.
    // Either way the trick has to come to an end and not leave the pet posing for good.
    for (int breed : {1, 9}) {
        EXPECT_TRUE(pet.PlayPose(0));
        Run(20);
        EXPECT_EQ(pet.GetCurrentPose(), 0);
        pet.SetBreed(breed);  // in the middle of it
        EXPECT_TRUE(CountFramesUntil([&] { return pet.GetCurrentPose() < 0; }));
    }
    EXPECT_TRUE(pet.PlayPose(0));
    Run(20);
    EXPECT_TRUE(CPetManager::Get().IsBusy());
    EXPECT_TRUE(CLock::IsLocked(CLocked::Phone));
    // In the middle of a trick, so hiding the pet and freeing the phone must not wait for its end.
    posing = nullptr;
    Run(1);
    EXPECT_FALSE(pet.Has(CVNodeVisible));
    EXPECT_FALSE(CLock::IsLocked(CLocked::Phone));
}
