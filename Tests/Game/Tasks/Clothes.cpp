/*
 * Checks tasks that ask for clothes of a certain line, for the girl and for her pet. Each test
 * builds a city with a table of parts and a task, then buys or puts on parts and looks at whether
 * the task has ended or which conversation was started. Verdicts of other people need a press
 * beside them, while thoughts of the played girl come by themselves after a shop visit. A verdict
 * that ends a task does so only once its conversation is over.
 */
#include "Game/Characters/CharacterPartManager.h"
#include "Game/Characters/Pets/PetPartManager.h"
#include "Game/Tasks/Clothes/ClothesRecords.h"
#include "Tests/Game/Tasks/TaskTest.h"

using Clothes = TaskTest;

// A dress counts as trousers, too. What shops don't list counts for nothing.
TEST_F(Clothes, AreBoughtForAnEvent) {
    const std::string parts = R"(
      - keyword: datatable
        name: Parts
        entityClass: Character Part Manager
        rows:
          - {Character Part DT Header: {part: 1, slot: 7, clothingLines: [3], state: 1, bringsPart: yes, broughtPart: 9}}
          - {Character Part DT Header: {part: 2, slot: 10, clothingLines: [3], state: 1}}
          - {Character Part DT Header: {part: 3, slot: 6, clothingLines: [4], state: 1}}
          - {Character Part DT Header: {part: 4, slot: 3, clothingLines: [3], listed: no}}
          - {Character Part DT Header: {part: 5, slot: 3, clothingLines: [3], state: 1}}
          - {Character Part DT Header: {part: 9, slot: 10, clothingLines: [5], listed: no}}
)";
    const struct {
        const char* m_sWanted;
        std::vector<int> m_aiBought;  // she has enough with the last of them
    } cases[] = {
        {"clothingLine: 3, jacket: no", {}},
        {"clothingLine: 3, jacket: no, clothes: 1", {1}},
        {"clothingLine: 3, jacket: no, clothes: 1, glasses: yes", {1, 5}},
        {"clothingLine: 3, jacket: no, clothes: 1, accessories: 0, glasses: yes", {1}},
        {"clothingLine: 29, clothes: 1", {1, 3}},
        {"clothingLine: 3, jacket: no, clothes: 2", {1, 2, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_sWanted);
        // Without this, parts bought in one case could already count in the next.
        m_xStore.SetRecords({});
        BuildCity(parts + "      - {keyword: refpoint, name: Task, entityClass: {Event Clothes Task: {" + c.m_sWanted +
                  ", task: {task: 18}}}}");
        EXPECT_TRUE(ActivateTask());
        for (int part : c.m_aiBought) {
            // Frames must pass before the check, or a task that was already satisfied might not
            // have noticed it yet.
            Run(2);
            EXPECT_TRUE(IsTaskActive()) << "before " << part;
            CCharacterPartManager::Get().BuyPart(part);
        }
        Run(2);
        // The test for an empty list comes first because back() must not be called on one. Nothing
        // to buy means that the task ends by itself.
        bool isEnough = c.m_aiBought.empty() || c.m_aiBought.back() != 0;
        EXPECT_EQ(IsTaskActive(), !isEnough);
        LeaveCity();
    }
}

// By how much she wears of the line that was asked for.
TEST_F(Clothes, AreJudgedByWhoeverAskedForThem) {
    // A record with its default values, read only for the numbers of the conversations to expect.
    const CECClothingTask says;
    Talks talks;
    BuildCity(R"(
      - {keyword: refpoint, name: Task, entityClass: {Clothing Task: {clothingLine: 3, task: {task: 18, talksAtEnd: no, showsResults: no, person: Ida}}}}
      - keyword: datatable
        name: Parts
        entityClass: Character Part Manager
        rows:
          - {Character Part DT Header: {part: 1, slot: 7, clothingLines: [3]}}
          - {Character Part DT Header: {part: 2, slot: 10, clothingLines: [3], state: 1}}
          - {Character Part DT Header: {part: 3, slot: 7, clothingLines: [4]}}
          - {Character Part DT Header: {part: 4, slot: 0, clothingLines: [3]}}
          - {Character Part DT Header: {part: 5, slot: 3, clothingLines: [3]}}
          - {Character Part DT Header: {part: 6, slot: 4, clothingLines: [3]}}
          - {Character Part DT Header: {part: 7, slot: 11, clothingLines: [3]}}
)");
    EXPECT_TRUE(ActivateTask());
    GoTo("Ida");
    // Starts from a fresh outfit each time, so slots that aren't given don't keep what she wore
    // before. The conversation is left running, and the caller has to stop it before asking again.
    auto ask = [&](const std::map<size_t, int>& worn) {
        CCharacterOutfit outfit{CGirl::Mirel};
        for (auto [slot, part] : worn) outfit.m_aiParts[slot] = part;
        m_pxCity->GetPlayedGirl()->SetOutfit(outfit);
        Press();
        return talks.m_iRunning;
    };
    // Part 2 is bought only further down, yet it counts here: this verdict goes by what she wears.
    EXPECT_EQ(ask({{7, 1}, {10, 2}}), says.m_iPlain);
    // Cancelled before the talk is stopped, so that the end of the talk can't complete the task
    // and the next verdict gets a new one.
    CancelTask();
    talks.Stop();
    EXPECT_TRUE(ActivateTask());
    EXPECT_EQ(ask({{7, 3}, {10, 2}}), says.m_iOwnsNothing) << "she has no trousers of her own";
    talks.Stop();
    EXPECT_TRUE(CCharacterPartManager::Get().BuyPart(2));
    EXPECT_EQ(ask({{7, 3}, {10, 2}}), says.m_iNotWorn);
    talks.Stop();
    // Being told that she owns nothing or doesn't wear it leaves the task open, even after the
    // talk is over.
    Run(3);
    EXPECT_TRUE(IsTaskActive());
    // Slots 0, 3 and 4 make three extras besides the two main parts. A fourth in slot 11 turns
    // "some" into "many" below.
    EXPECT_EQ(ask({{7, 1}, {10, 2}, {0, 4}, {3, 5}, {4, 6}}), says.m_iSomeExtras);
    CancelTask();
    talks.Stop();
    EXPECT_TRUE(ActivateTask());
    EXPECT_EQ(ask({{7, 1}, {10, 2}, {0, 4}, {3, 5}, {4, 6}, {11, 7}}), says.m_iManyExtras);
    Run(10);
    EXPECT_TRUE(IsTaskActive()) << "they still talk";
    talks.Stop();
    Run(3);
    EXPECT_FALSE(IsTaskActive());
}

// The shirt decides; collar and hat please more. What was said is kept with a save.
TEST_F(Clothes, OfPetsAreShownToSomebody) {
    const std::string city = R"(
      - keyword: datatable
        name: Parts
        entityClass: Pet Part Manager
        rows:
          - {Pet Part DT Header: {part: 40, slot: 2, clothingLines: [1], state: 1}}
          - {Pet Part DT Header: {part: 50, slot: 3, clothingLines: [1], state: 1}}
          - {Pet Part DT Header: {part: 60, slot: 4, clothingLines: [1], state: 1}}
      - {keyword: refpoint, name: Task, entityClass: {Pet Clothing Task: {clothingLine: 1, ownsNothing: 1, ownsClothes: 2, results: [3, 4, 5], task: {task: 18, talksAtEnd: no, person: Ida}}}}
)";
    const Ref<CGameMode_PetWorld> pets = new CGameMode_PetWorld;
    Talks talks;
    m_xProgress.SetCurrentPet(0);
    BuildCity(city);
    ASSERT_TRUE(ActivateTask());
    GoTo("Ida");
    // Reads the conversation and clears it in one go, so the next press can't be answered with the
    // old number.
    auto ask = [&] {
        Press();
        return std::exchange(talks.m_iRunning, CNoConversation);
    };
    EXPECT_EQ(ask(), 1);
    // Bought but not yet worn, which changes the answer from ownsNothing to ownsClothes.
    for (int part : {40, 50, 60}) CPetPartManager::Get().BuyPart(part);
    EXPECT_EQ(ask(), 2);
    pets->SetPetPart(CPetHat, 60);
    EXPECT_EQ(ask(), 2) << "a hat alone is not enough";
    pets->SetPetPart(CPetShirt, 40);
    // Not through ask, which would clear the number that is still needed for Stop after the load.
    // Shirt and hat together give 4, the second of the results.
    Press();
    EXPECT_EQ(talks.m_iRunning, 4);
    EXPECT_TRUE(IsTaskActive()) << "until they have said so";
    // Saved between the verdict and the end of the talk, so the task must remember after the load
    // that it only waits for that end.
    SaveAndLoad(city);
    talks.Stop();
    Run(3);
    EXPECT_FALSE(IsTaskActive());
}

TEST_F(Clothes, OfPetsAreOnHerOwnMindOnceAfterAShop) {
    const Ref<CGameMode_PetWorld> pets = new CGameMode_PetWorld;
    Talks talks;
    m_xProgress.SetCurrentPet(0);
    BuildCity(R"(
      - {keyword: datatable, name: Parts, entityClass: Pet Part Manager, rows: [{Pet Part DT Header: {part: 40, slot: 2, clothingLines: [1], state: 1}}]}
      - {keyword: refpoint, name: Task, entityClass: {Pet Clothing Task: {clothingLine: 1, ownsNothing: 1, task: {task: 18, talksAtEnd: no, person: Mirel}}}}
)");
    // Set before the task begins, to show that an earlier visit isn't taken for a new one.
    pets->m_bShopVisited = true;
    ASSERT_TRUE(ActivateTask());
    // Nobody presses anything here, as Mirel, who is played, is herself the person of the task.
    auto hear = [&] {
        Run(3);
        return std::exchange(talks.m_iRunning, CNoConversation);
    };
    EXPECT_EQ(hear(), CNoConversation) << "that was before the task";
    pets->m_bShopVisited = true;
    EXPECT_EQ(hear(), 1);
    // No shop was visited since the last thought, so it isn't repeated.
    EXPECT_EQ(hear(), CNoConversation);
}
