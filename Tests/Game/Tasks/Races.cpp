#include "Game/Common/OverlaysMode.h"
#include "Tests/Game/Tasks/TaskTest.h"

namespace {

class Races : public TaskTest {
protected:
    Races() { Push<CGameMode_Overlays>(); }  // they fade the picture

    // Three checkpoints of ten seconds each, with further settings of the race.
    static std::string MakeRace(const std::string& settings, const std::string& task = "") {
        return R"(
      - {keyword: refpoint, name: Home, placement: {position: [0, 0, -500]}}
      - {keyword: prop, name: First, entityClass: {Race Checkpoint: {time: 10}}, placement: {position: [500, 0, 0]}}
      - {keyword: prop, name: Second, entityClass: {Race Checkpoint: {time: 10}}, placement: {position: [1000, 0, 0]}}
      - {keyword: prop, name: Third, entityClass: {Race Checkpoint: {time: 10}}, placement: {position: [1500, 0, 0]}}
      - {keyword: group, name: Race, members: [First, Second, Third], entityClass: {Race: {)" +
               settings + "task: {task: 18, talksAtEnd: no, showsResults: no" + task + "}}}}";
    }
    bool IsHeld() { return !m_pxCity->GetPlayedGirl()->m_bHearsPad; }
    void Begin() {
        EXPECT_TRUE(CTaskManager::Find()->Start(Task));
        Run(65 + 65);  // out of sight, and back into it at the start
        EXPECT_TRUE(IsHeld());
        Run(3 * 60);
        EXPECT_FALSE(IsHeld());
    }
    bool IsVisible(const char* node) { return m_pxCity->FindNode(node)->Has(CVNodeVisible); }
};

}  // namespace

TEST_F(Races, LeadFromCheckpointToCheckpoint) {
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
        Run(140);
        EXPECT_EQ(CTaskManager::Find()->IsActive(Task), !c.m_bFinishes);
        LeaveCity();
    }
}

TEST_F(Races, AreGradedByTheirTime) {
    const struct {
        const char* m_sSettings;
        int m_iSeconds, m_iReward;
    } cases[] = {{"", 40, 90}, {"time: 100, ", 20, 90}, {"time: 100, ", 30, 72}, {"time: 100, ", 40, 54}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_iSeconds);
        BuildCity(MakeRace(c.m_sSettings));
        Begin();
        Run(c.m_iSeconds * 60);
        EXPECT_EQ(GetTask().GetEvaluation().m_iPaid, c.m_iReward);
        LeaveCity();
    }
}

TEST_F(Races, EndWhenTheTimeIsOver) {
    for (const char* settings : {"time: 2, ", "time: 2, endPlace: Home, "}) {
        SCOPED_TRACE(settings);
        BuildCity(MakeRace(settings));
        Begin();
        Run(2 * 60 + 140);
        EXPECT_FALSE(CTaskManager::Find()->IsActive(Task));
        EXPECT_FALSE(CLock::IsLocked(CLocked::PauseMenu));
        LeaveCity();
    }
}

TEST_F(Races, GiveAllBackWhereverTheyAreCancelled) {
    BuildCity(MakeRace(""));
    for (int frames : {5, 50, 100, 200, 400}) {
        SCOPED_TRACE(frames);
        ASSERT_TRUE(CTaskManager::Find()->Start(Task));
        Run(frames);
        CTaskManager::Find()->Cancel(Task);
        Run(60);
        EXPECT_EQ(CScreenFade::Get().GetLevel(), 0);
        EXPECT_FALSE(IsHeld());
        EXPECT_FALSE(IsVisible("First") || IsVisible("Second"));
        EXPECT_FALSE(CLock::IsLocked(CLocked::PauseMenu) || CLock::IsLocked(CLocked::Phone));
    }
    LeaveCity();
}

TEST_F(Races, GoOnWhereTheyWereSaved) {
    const std::string nodes = MakeRace("endsAtFinish: no, returnPerson: Ida, ");
    BuildCity(nodes);
    Begin();
    GoTo("First");
    SaveAndLoad(nodes);
    EXPECT_TRUE(CTaskManager::Find()->IsActive(Task)) << "from the start";
    Run(65 + 65 + 3 * 60);
    for (const char* node : {"First", "Second", "Third"}) GoTo(node);
    Run(140);
    EXPECT_TRUE(CTaskManager::Find()->IsActive(Task));

    SaveAndLoad(nodes);
    Press();
    EXPECT_TRUE(CTaskManager::Find()->IsActive(Task)) << "she must go back to Ida";
    GoTo("Ida");
    Press();
    EXPECT_FALSE(CTaskManager::Find()->IsActive(Task));
    EXPECT_EQ(m_xProgress.GetMoney(), 90);
}

TEST_F(Races, NeedACourse) {
    BuildCity("      - {keyword: group, name: Race, entityClass: {Race: {task: {task: 18}}}}");
    EXPECT_FALSE(CTaskManager::Find()->Start(Task));
}
