/*
 * Runs races through the task manager in a small city, moving the girl from checkpoint to
 * checkpoint by hand. MakeRace writes the course and BuildCity loads it. Begin then activates the
 * task and waits out the fades and the countdown, after which steering is free. The tests look at
 * whether the task still runs, what it pays, which nodes are visible and which locks remain, also
 * after a save, a loss or a cancelled race.
 */
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/OverlaysMode.h"
#include "Tests/Game/Tasks/TaskTest.h"

namespace {

class Races : public TaskTest {
protected:
    Races() { Push<CGameMode_Overlays>(); }  // they fade the picture

    // Three checkpoints of ten seconds each, with further settings of the race.
    static std::string MakeRace(const std::string& settings, const std::string& kind = "Race") {
        // The settings are set right before "task:", so they must be empty or end with a comma and
        // a blank. The kind names the class of the group that holds the three checkpoints.
        return R"(
      - {keyword: refpoint, name: Home, placement: {position: [0, 0, -500]}}
      - {keyword: prop, name: First, entityClass: {Race Checkpoint: {time: 10}}, placement: {position: [500, 0, 0]}}
      - {keyword: prop, name: Second, entityClass: {Race Checkpoint: {time: 10}}, placement: {position: [1000, 0, 0]}}
      - {keyword: prop, name: Third, entityClass: {Race Checkpoint: {time: 10}}, placement: {position: [1500, 0, 0]}}
      - {keyword: group, name: Race, capacity: 9, members: [First, Second, Third], entityClass: {)" +
               kind + ": {" + settings + "task: {task: 18, talksAtEnd: no, showsResults: no}}}}";
    }
    // Starts with a line break, so it can be put straight after the text of MakeRace, which ends
    // without one.
    static constexpr const char* Pet = R"(
      - {keyword: refpoint, name: Pets, entityClass: Pet Manager}
      - {keyword: simulation_object, name: Pet, entityClass: Pet NPC})";
    static bool IsHeld() { return CLock::IsLocked(CLocked::Steering); }
    void Begin() {
        EXPECT_TRUE(ActivateTask());
        Run(65 + 65);  // out of sight, and back into it at the start
        EXPECT_TRUE(IsHeld());
        // The countdown takes three seconds of 60 frames. Steering is locked until it is over.
        Run(3 * 60);
        EXPECT_FALSE(IsHeld());
    }
    bool IsVisible(const char* node) { return m_pxCity->FindNode(node)->Has(CVNodeVisible); }
};

}  // namespace

TEST_F(Races, LeadFromCheckpointToCheckpoint) {
    // By default checkpoints count only in their order: on the way Second, Third, First only First
    // counts, and the race still waits for Second. With "ordered: no" one visit to each is enough,
    // whatever the laps say. Two ordered laps need six stops.
    const struct {
        const char *m_sSettings, *m_sWay;
        bool m_bFinishes;
    } cases[] = {
        {"", "First Second Third", true},
        {"", "Second Third First", false},
        {"ordered: no, laps: 3, ", "Second Third First", true},
        {"laps: 2, ", "First Second Third", false},
        {"laps: 2, ", "First Second Third First Second Third", true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.m_sSettings) + c.m_sWay);
        BuildCity(MakeRace(c.m_sSettings));
        Begin();
        std::istringstream way(c.m_sWay);
        for (std::string node; way >> node;) GoTo(node.c_str());
        // Leaves time for the ending to play before the task is asked.
        Run(140);
        EXPECT_EQ(IsTaskActive(), !c.m_bFinishes);
        // An unfinished race ends with its city, which lets the next case activate the same task
        // again.
        LeaveCity();
    }
}

TEST_F(Races, AreGradedByTheirTime) {
    // The seconds are measured against the race's time: 20 of 100 earn the full 90, 30 earn 72
    // (four fifths) and 40 earn 54 (three fifths). Without a time, 40 seconds still earn
    // everything.
    const struct {
        const char* m_sSettings;
        int m_iSeconds, m_iReward;
        Name m_xText;
    } cases[] = {{"", 40, 90, "EVALUATION_STYLINTIME"},
                 {"time: 100, ", 20, 90, "EVALUATION_STYLINTIME"},
                 {"time: 100, ", 30, 72, "EVALUATION_GREATTIME"},
                 {"time: 100, ", 40, 54, "EVALUATION_GOODTIME"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_iSeconds);
        BuildCity(MakeRace(c.m_sSettings));
        Begin();
        Run(c.m_iSeconds * 60);
        // The results are asked of the running task, so no checkpoint has to be reached. After an
        // end GetTask might find no task.
        EXPECT_EQ(GetResults().m_iPaid, c.m_iReward);
        EXPECT_EQ(GetResults().m_axLines[0].m_xText, c.m_xText);
        LeaveCity();
    }
}

TEST_F(Races, EndWhenTheTimeIsOver) {
    // The second round also names a place to end at, which must release the pause menu just the
    // same.
    for (const char* settings : {"time: 2, ", "time: 2, endPlace: Home, "}) {
        SCOPED_TRACE(settings);
        BuildCity(MakeRace(settings));
        Begin();
        // Two seconds use up the time, and 140 frames let the ending play.
        Run(2 * 60 + 140);
        EXPECT_FALSE(IsTaskActive());
        EXPECT_GT(m_xProgress.GetMoney(), 0) << "she has taken part";
        EXPECT_FALSE(CLock::IsLocked(CLocked::PauseMenu));
        LeaveCity();
    }
}

TEST_F(Races, GiveAllBackWhereverTheyEnd) {
    BuildCity(MakeRace(""));
    // Each number stops the race in another stage: 5 and 50 in the first fade of 65 frames, 100 in
    // the second, 200 in the countdown that lasts until 310, and 400 in the race itself. The same
    // stages come again one frame later, as 6 or 51 are no multiples of 5 and so are completed.
    for (int frames : {5, 50, 100, 200, 400, 6, 51, 101, 201, 401}) {
        SCOPED_TRACE(frames);
        ASSERT_TRUE(ActivateTask());
        Run(frames);
        bool isCancelled = frames % 5 == 0;  // else a script completes it
        isCancelled ? CancelTask() : CompleteTask();
        Run(60);
        EXPECT_EQ(CScreenFade::Get().GetLevel(), 0);
        EXPECT_FALSE(IsHeld());
        EXPECT_FALSE(m_pxCity->GetPlayedGirl()->IsSkating());
        EXPECT_FALSE(IsVisible("First") || IsVisible("Second"));
        EXPECT_FALSE(CLock::IsLocked(CLocked::PauseMenu) || CLock::IsLocked(CLocked::Phone));
    }
    LeaveCity();
}

TEST_F(Races, GoOnWhereTheyWereSaved) {
    for (const char* kind : {"Race", "Cityside Tour Race Task"}) {
        SCOPED_TRACE(kind);
        // With these settings the last checkpoint doesn't complete the task. She has to return to
        // Ida and press a button there.
        const std::string nodes = MakeRace("inLocation: no, endsAtFinish: no, returnPerson: Ida, ", kind);
        BuildCity(nodes);
        Begin();
        GoTo("First");
        SaveAndLoad(nodes);
        EXPECT_TRUE(IsTaskActive()) << "from the start";
        // The waits of Begin again. Begin itself can't be used, as it activates the task, which
        // the load has already set running.
        Run(65 + 65 + 3 * 60);
        for (const char* node : {"First", "Second", "Third"}) GoTo(node);
        Run(140);
        EXPECT_TRUE(IsTaskActive());

        SaveAndLoad(nodes);
        // BuildCity has put her at Nowhere, far from Ida, so this press must do nothing. It also
        // shows that the finished course was saved, as no checkpoint is visited again.
        Press();
        EXPECT_TRUE(IsTaskActive()) << "she must go back to Ida";
        GoTo("Ida");
        Press();
        EXPECT_FALSE(IsTaskActive());
        LeaveCity();
    }
    // Each of the two kinds pays its 90 once, however often it was saved.
    EXPECT_EQ(m_xProgress.GetMoney(), 2 * 90);
}

TEST_F(Races, NeedACourse) {
    // The group has no members, hence no checkpoints, and the task refuses to start.
    BuildCity("      - {keyword: group, name: Race, entityClass: {Race: {task: {task: 18}}}}");
    EXPECT_FALSE(ActivateTask());
}

TEST_F(Races, BeginAnewWhenTheContractIsLost) {
    BuildCity(MakeRace("contractHolder: Thief, holderPlace: Home, ", "Catch The Contract Task") + R"(
      - {keyword: simulation_object, name: Thief, entityClass: NPC, visible: no})");
    CVWorldNode& thief = *m_pxCity->FindNode("Thief");
    ASSERT_TRUE(ActivateTask());
    Run(65 + 3 * 60 + 10);
    EXPECT_FALSE(IsHeld());
    EXPECT_TRUE(IsVisible("Thief"));
    GoTo("First");
    // The thief gets to Second while she is only at First, which loses her the contract.
    thief.PlaceAtNode(*m_pxCity->FindNode("Second"), false, false);
    Run(35 + 65);
    // Held again means a new countdown: the race restarts by itself, and the task stays active.
    EXPECT_TRUE(IsHeld());
    Run(3 * 60);
    EXPECT_TRUE(IsVisible("First")) << "from the start";
    for (const char* node : {"First", "Second", "Third"}) GoTo(node);
    Run(140);
    EXPECT_FALSE(IsTaskActive());
    EXPECT_FALSE(IsVisible("Thief"));
    // BuildCity left her at Nowhere, x -9000, and the end of the task returns her there from the
    // last checkpoint.
    float x = m_pxCity->GetPlayedGirl()->m_pxWorldTransform->m_xPosition.x;
    EXPECT_NEAR(x, -9000, 1) << "where she stood before";
}

TEST_F(Races, BringTheCompanionBackAlsoAfterALoad) {
    const std::string nodes = MakeRace("companionPlace: Home, ", "Cityside Tour Race Task") + R"(
      - {keyword: simulation_object, name: Harun, entityClass: NPC, placement: {position: [70, 0, 0]}})";
    // Looks the node up on each call, because SaveAndLoad replaces the city and a kept node would
    // belong to the old one.
    auto where = [this] { return m_pxCity->FindNode("Harun")->m_pxWorldTransform->m_xPosition.z; };
    BuildCity(nodes);
    ActivateTask();
    Run(5);
    EXPECT_EQ(where(), -500);
    SaveAndLoad(nodes);
    CancelTask();
    // He is asked to stand at his own z 0 again, not at Home's -500, though the move there
    // happened before the load.
    EXPECT_EQ(where(), 0);
}

// A pet that ran off: a checkpoint counts only while it waits there, and treats save her one of them. It stays until
// she has stroked it.
TEST_F(Races, CountOnlyWhereThePetIs) {
    for (int treats : {0, 1}) {
        m_xProgress.SetCurrentPet(0);
        m_xProgress.AddPetTreats(treats);
        BuildCity(MakeRace("", "Pet Retrieval Task") + Pet);
        Run(5);
        Begin();
        CVWorldNode& runaway = *m_pxCity->FindNode("Pet");
        auto walk = [&](CVWorldNode& who, const char* node) {  // a pet comes along with a girl who is put elsewhere
            // Moves by the difference between the two positions, so it works for the girl and the
            // pet from wherever they are.
            who.Move(m_pxCity->FindNode(node)->m_pxWorldTransform->m_xPosition - who.m_pxWorldTransform->m_xPosition);
            Run(5);
        };
        CHubPlayer& girl = *m_pxCity->GetPlayedGirl();
        for (const char* node : {"First", "Second", "Third"}) {
            // One treat spares her one checkpoint, here Second. Without treats all three are
            // needed.
            if (treats > 0 && std::string(node) == "Second") continue;
            walk(girl, node);
            EXPECT_FALSE(IsVisible(node)) << "the pet is still on its way";
            // She steps away first, so that the pet reaches the checkpoint alone and makes it
            // visible before she comes.
            walk(girl, "Nowhere");
            walk(runaway, node);
            EXPECT_TRUE(IsVisible(node));
            walk(girl, node);
            EXPECT_EQ(CPetManager::Get().GetMode(), CPetMode::Idling);
            // Stands in for the stroking, and sends the pet on to the next checkpoint.
            CPetManager::Get().SetPetMode(CPetMode::GoingToPlace);
        }
        Run(140);
        EXPECT_FALSE(IsTaskActive());
        LeaveCity();
    }
}

TEST_F(Races, GivenUpWhileThePetTakesItsTreatItComesAlong) {
    m_xProgress.SetCurrentPet(0);
    BuildCity(MakeRace("", "Pet Retrieval Task") + Pet);
    Run(5);
    Begin();
    CPetManager::Get().SetPetMode(CPetMode::Idling);
    // Puts the pet into the middle of its greeting, so that the cancel has to break it off.
    CFindPet()->SetState(CNPC::State::Greeting);
    CancelTask();
    EXPECT_EQ(CFindPet()->GetState(), CNPC::State::Idle) << "it would go on to the next place after it";
    EXPECT_EQ(CPetManager::Get().GetMode(), CPetMode::Following);
}
