#include "Game/Characters/People/NPC.h"
#include "Game/Tasks/Errands/ErrandRecords.h"
#include "Game/Tasks/TaskNode.h"
#include "Game/World/Classes.h"
#include "Tests/Game/Tasks/TaskTest.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/Nodes/RefPoint.h"

namespace {

std::string s_sCalls;

// Tells what it is asked.
struct Errand : CTaskNode<CVWorldNodeRefPoint, CECPairsTask> {
    bool Start() override { return Say("start") && CTaskNode::Start(); }
    bool End() override { return Say("end") && CTaskNode::End(); }
    bool Cancel() override { return Say("cancel") && !m_bStubborn && CTaskNode::Cancel(); }
    Name GetReminderText() const override { return m_xReminder; }
    void OnReminder() override { Say("remind"); }
    void Poll() override { Say("poll"); }

    static bool Say(const char* call) {
        s_sCalls += std::string(call) + " ";
        return true;
    }
    using CTask::CompleteSelf;
    bool m_bStubborn = false;
    Name m_xReminder;
};

// May also be used without its task.
struct Studio : Errand {
    Studio() { m_bAlwaysUpdated = true; }
};

class TaskManager : public TaskTest {
protected:
    TaskManager()
        : TaskTest(R"(
            Task DT Header: {task: 18, reward: 90, repeatable: yes, reminderTime: 1},
            Task DT Header: {task: 18, reward: 1000},
            Task DT Header: {task: 146},
            Task DT Header: {task: 20, exclusive: yes, reward: 5},
            Task DT Header: {task: 21, exclusive: yes},
            Task DT Header: {task: 22, exclusive: yes, besideExclusive: yes},
            Task DT Header: {task: 23, forOneGirl: yes, girl: 2, cancellable: no})") {
        CClassTables().m_xNodes.RegisterClass<Errand>("CPairsTask");
        s_sCalls.clear();
    }

    Errand& GetErrand() { return dynamic_cast<Errand&>(GetTask()); }
    std::string TakeCalls() { return std::exchange(s_sCalls, {}); }

    // After the calls: which task, and the change.
    CEventListener m_xChanges{"taskchanged", [](const qkEvent& event) {
                                  s_sCalls += std::string(event.m_sText) + ":" +
                                              std::to_string(int(event.Data<CTaskChanged>()->m_eChange)) + " ";
                              }};
    int CountTasksOfBea() { return dynamic_cast<CNPC&>(*m_pxCity->FindNode("Bea")).m_iTasks; }
    static std::string MakeNodes(const std::string& settings) {
        return R"(
      - {keyword: refpoint, name: Task, entityClass: {Pairs Task: {task: {task: 18, blocksPeople: yes, marksPerson: yes, person: Bea)" +
               settings + R"(}}}}
      - {keyword: simulation_object, name: Bea, entityClass: NPC})";
    }
    const std::string m_sNodes = MakeNodes("");
};

}  // namespace

TEST_F(TaskManager, TakesATaskThroughItsCourse) {
    CTaskManager& tasks = *CTaskManager::Find();
    BuildCity(m_sNodes);
    EXPECT_TRUE(tasks.Start(Task));
    EXPECT_FALSE(tasks.Start(Task)) << "it runs already";
    EXPECT_EQ(TakeCalls(), "start 18:0 ");
    EXPECT_TRUE(CLock::IsLocked(CLocked::People));
    EXPECT_EQ(CountTasksOfBea(), 1);
    EXPECT_EQ(m_xPhone.m_xTasks.m_iCount, 1u);

    GetErrand().m_bStubborn = true;
    tasks.Cancel(Task);
    EXPECT_TRUE(tasks.IsActive(Task));
    EXPECT_EQ(TakeCalls(), "cancel ");
    GetErrand().m_bStubborn = false;
    tasks.Cancel(Task);
    EXPECT_EQ(TakeCalls(), "cancel end 18:2 ");
    EXPECT_FALSE(CLock::IsLocked(CLocked::People));
    EXPECT_EQ(CountTasksOfBea(), 0);
    EXPECT_EQ(m_xPhone.m_xTasks.m_iCount, 0u);

    tasks.Start(Task);
    Run(61 * 60);
    EXPECT_EQ(TakeCalls(), "start 18:0 remind ") << "once a minute, unless the phone still shows it";
    EXPECT_TRUE(m_xPhone.m_xReminder);
    tasks.Complete(Task);
    EXPECT_TRUE(tasks.IsComplete(Task));
    EXPECT_EQ(m_xProgress.GetMoney(), 90);
    EXPECT_EQ(TakeCalls(), "end 18:1 ");
    Run(1);
    EXPECT_EQ(TakeCalls(), "18:3 ") << "it may be taken again";
    EXPECT_FALSE(tasks.IsComplete(Task));

    // Its city goes without a word to it.
    tasks.Start(Task);
    TakeCalls();
    m_xStore.Collect();
    LeaveCity();
    EXPECT_EQ(TakeCalls(), "18:2 ");
    EXPECT_FALSE(CLock::IsLocked(CLocked::People));
    EXPECT_FALSE(tasks.FindTask(Task));
    BuildCity(m_sNodes);
    EXPECT_EQ(CountTasksOfBea(), 0) << "she is free for another one";
}

TEST_F(TaskManager, LeadsWhereTheNewestTaskWants) {
    CTaskManager& tasks = *CTaskManager::Find();
    BuildCity(m_sNodes + "\n      - {keyword: refpoint, name: Way, entityClass: {Task Way: {task: 18, place: Ida}}}");
    const auto getGoal = [&] { return tasks.FindGoal() ? tasks.FindGoal()->GetName() : ""; };
    EXPECT_EQ(getGoal(), "");
    tasks.Start(Task);
    EXPECT_EQ(getGoal(), "Ida");
    GetErrand().m_xReminder = "TELL_BEA";
    EXPECT_EQ(getGoal(), "Bea") << "what was to be done is done";
    tasks.LeadTo(Task, m_pxCity->FindNode("Nils"));
    EXPECT_EQ(getGoal(), "Nils");
    GetErrand().m_xReminder = {};
    tasks.Start(20);
    EXPECT_EQ(getGoal(), "") << "the one that the city names has no way";
    tasks.Prefer(Task);
    EXPECT_EQ(getGoal(), "Nils");
    tasks.Prefer(20);
    EXPECT_EQ(getGoal(), "");
    GetErrand().m_xReminder = "FIND_IDA";
    Run(1);
    GetErrand().m_xReminder = "TELL_BEA";
    Run(1);
    EXPECT_TRUE(tasks.IsNamed(Task)) << "she has just got on with it";
    GetErrand().m_xReminder = {};
    tasks.Complete(20);
    m_xProgress.m_ePlayed = CGirl::Quila;
    ASSERT_TRUE(tasks.Start(23));
    EXPECT_EQ(getGoal(), "Nils") << "what can't be given up isn't urgent";
    tasks.Prefer(23);
    m_xStore.Collect();
    m_xStore.SetRecords(m_xStore.GetRecords());
    EXPECT_TRUE(tasks.IsNamed(23)) << "also after a load";
    tasks.Prefer(Task);
    tasks.Complete(Task);
    Run(2);
    tasks.Start(Task);
    EXPECT_EQ(getGoal(), "Ida") << "begun anew";
}

// What another one counts would seem to be its.
TEST_F(TaskManager, ShowsWhatTheNamedTaskCountsAlsoAfterALoad) {
    CTaskManager& tasks = *CTaskManager::Find();
    const std::string nodes = R"(
      - {keyword: overlayset, name: Task Overlay Set, visible: no}
      - {keyword: datatable, name: Task, entityClass: {Delivery Task: {task: {task: 18}}}, rows: [{Delivery Recipient DT Header: {person: Ida}}]})";
    BuildCity(nodes);
    const auto isCountSeen = [this] { return m_pxCity->FindNode("Task Overlay Set")->Has(CVNodeVisible); };
    tasks.Start(Task);
    EXPECT_TRUE(isCountSeen());
    tasks.Start(20);
    EXPECT_FALSE(isCountSeen());
    tasks.Prefer(Task);
    EXPECT_TRUE(isCountSeen());
    SaveAndLoad(nodes);
    EXPECT_TRUE(tasks.IsNamed(Task));
}

// What was asked for while it ran has nothing to do with the next time.
TEST_F(TaskManager, ForgetsWhatIsOver) {
    CTaskManager& tasks = *CTaskManager::Find();
    BuildCity(m_sNodes);
    tasks.Start(Task);
    tasks.ForceReminder(Task);
    tasks.Complete(Task);
    Run(1);
    TakeCalls();
    tasks.Start(Task);
    Run(2);
    EXPECT_EQ(TakeCalls(), "start 18:0 ");
}

TEST_F(TaskManager, CompletesATaskWhenAllIsSaid) {
    CTaskManager& tasks = *CTaskManager::Find();
    Talks talks;
    BuildCity(MakeNodes(", conversation: 3"));
    tasks.Start(Task);
    GetErrand().CompleteSelf();
    Run(3);
    EXPECT_EQ(talks.m_iRunning, 3);
    EXPECT_TRUE(tasks.IsActive(Task)) << "they still talk";
    EXPECT_TRUE(CIsTaskEnding()) << "what is saved now would have neither the task nor its money";
    talks.Stop();
    Run(1);
    EXPECT_FALSE(tasks.IsActive(Task));
}

TEST_F(TaskManager, LetsTasksJudgePhotosByTheCitysCamera) {
    BuildCity(m_sNodes);
    CTaskManager::Find()->Start(Task);
    auto camera = MakeRef<CVCamera>(), other = MakeRef<CVCamera>();
    m_pxCity->m_pxCameraContext->SetCamera(camera);
    other->MakeCurrent();
    CTaskManager::Find()->FindTaskWantingPhoto();
    EXPECT_EQ(CVCamera::GetCurrent(), camera.Get());
}

TEST_F(TaskManager, LetsATaskEndAsItBegins) {
    BuildCity(MakeNodes(", startActions: [CompleteTask: {task: 18}]"));
    CTaskManager::Find()->Start(Task);
    EXPECT_FALSE(CTaskManager::Find()->IsActive(Task));
    EXPECT_FALSE(CLock::IsLocked(CLocked::People));
    EXPECT_EQ(CountTasksOfBea(), 0);
}

TEST_F(TaskManager, RefusesWhatCannotRunNow) {
    CTaskManager& tasks = *CTaskManager::Find();
    EXPECT_FALSE(tasks.Start(CNoTask));
    EXPECT_FALSE(tasks.Start(17)) << "no row has it";
    EXPECT_TRUE(tasks.Start(20));
    EXPECT_FALSE(tasks.CanStart(21)) << "another one runs that wants to be alone";
    EXPECT_TRUE(tasks.CanOffer(21)) << "the player may put that off";
    EXPECT_TRUE(tasks.CanStart(22));
    EXPECT_TRUE(tasks.CanStart(18));
    tasks.Complete(20);
    EXPECT_TRUE(tasks.CanStart(21));
    EXPECT_FALSE(tasks.CanStart(20)) << "it is done";

    EXPECT_FALSE(tasks.CanStart(23));
    m_xProgress.m_ePlayed = CGirl::Quila;
    EXPECT_TRUE(tasks.Start(23));
    tasks.Cancel(23);
    EXPECT_TRUE(tasks.IsAnyForPlayedGirl()) << "the player can't cancel it";
    tasks.Start(18);
    tasks.CancelForPlayedGirl();
    EXPECT_FALSE(tasks.IsActive(23));
    EXPECT_TRUE(tasks.IsActive(18));
}

// Whoever of them is right, the game goes on.
TEST_F(TaskManager, DecidesWhatRunsAfterALoad) {
    CTaskManager& tasks = *CTaskManager::Find();
    BuildCity(m_sNodes);
    tasks.Start(Task);
    SaveAndLoad(m_sNodes);
    EXPECT_TRUE(tasks.IsActive(Task));
    EXPECT_TRUE(CLock::IsLocked(CLocked::People)) << "it takes them again";
    EXPECT_TRUE(GetErrand().m_bWantsUpdate);

    // The node has no state.
    m_xStore.Collect();
    CStateRecords saved = m_xStore.GetRecords(), withoutNode = saved, withoutRecord = saved;
    Name manager = "Tasks", node = CGetBlockName(GetErrand());
    std::erase_if(withoutNode, [&](const auto& block) { return block.m_xName == node; });
    std::erase_if(withoutRecord, [&](const auto& block) { return block.m_xName == manager; });
    TakeCalls();
    m_xStore.SetRecords(withoutNode);
    EXPECT_EQ(TakeCalls(), "start ") << "it begins anew";
    EXPECT_TRUE(tasks.IsActive(Task));

    m_xStore.SetRecords(withoutRecord);
    EXPECT_FALSE(tasks.IsActive(Task));
    EXPECT_FALSE(GetErrand().m_bWantsUpdate);
    EXPECT_FALSE(CLock::IsLocked(CLocked::People));
    EXPECT_TRUE(tasks.CanStart(Task));
}

TEST_F(TaskManager, LetsANodeGoOnWithoutItsTask) {
    CClassTables().m_xNodes.RegisterClass<Studio>("CPairsTask");
    BuildCity(m_sNodes);
    EXPECT_TRUE(GetErrand().m_bWantsUpdate);
    CTaskManager::Find()->Start(Task);
    CTaskManager::Find()->Cancel(Task);
    EXPECT_TRUE(GetErrand().m_bWantsUpdate);
    SaveAndLoad(m_sNodes);
    EXPECT_TRUE(GetErrand().m_bWantsUpdate);
}
