/*
 * Follows tasks through activation, reminder, cancelling, completion, saving and loading, as their
 * manager leads them. A test task and an event listener write into one shared string, so a test
 * can compare the order of calls to the task with the order of the events about it. TakeCalls
 * empties that string after each step. What a task holds meanwhile, such as locks, Bea's count and
 * the phone's list, is checked beside it.
 */
#include "Game/Characters/People/NPC.h"
#include "Game/Tasks/Errands/ErrandRecords.h"
#include "Game/Tasks/TaskNode.h"
#include "Game/World/Classes.h"
#include "Tests/Game/Tasks/TaskTest.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/Nodes/RefPoint.h"

namespace {

// Global, because the nodes are made by the class table and can't be handed a string of their
// test.
std::string s_sCalls;

// Tells what it is asked.
struct Errand : CTaskNode<CVWorldNodeRefPoint, CECPairsTask> {
    bool Start() override { return Say("start") && CTaskNode::Start(); }
    bool End() override { return Say("end") && CTaskNode::End(); }
    // Say returns true, so the call is noted first. A stubborn task then refuses, and the base
    // class never gets to cancel it.
    bool Cancel() override { return Say("cancel") && !m_bStubborn && CTaskNode::Cancel(); }
    void OnReminder() override { Say("remind"); }
    void Poll() override { Say("poll"); }

    static bool Say(const char* call) {
        s_sCalls += std::string(call) + " ";
        return true;
    }
    using CTask::CompleteSelf;
    bool m_bStubborn = false;
};

// May also be used without its task.
struct Studio : Errand {
    // Keeps the node updating also while its task is not active.
    Studio() { m_bAlwaysUpdated = true; }
};

class TaskManager : public TaskTest {
protected:
    // Task 18 has two rows, with 90 and with 1000. The tests expect 90, so the first row found is
    // the one that counts.
    TaskManager()
        : TaskTest(R"(
            Task DT Header: {task: 18, reward: 90, repeatable: yes, reminderTime: 1},
            Task DT Header: {task: 18, reward: 1000},
            Task DT Header: {task: 146},
            Task DT Header: {task: 20, exclusive: yes, reward: 5},
            Task DT Header: {task: 21, exclusive: yes},
            Task DT Header: {task: 22, exclusive: yes, besideExclusive: yes},
            Task DT Header: {task: 23, forOneGirl: yes, girl: 2, cancellable: no})") {
        // Comes after the base constructor has registered the game's classes, and takes the place
        // of the real class, so "Pairs Task" in a city makes an Errand.
        CClassTables().m_xNodes.RegisterClass<Errand>("CPairsTask");
        // The string outlives a test, and calls of an earlier one would spoil the first
        // comparison.
        s_sCalls.clear();
    }

    Errand& GetErrand() { return dynamic_cast<Errand&>(GetTask()); }
    // Hands the calls over and empties the string, so each check sees only what came since the
    // last.
    std::string TakeCalls() { return std::exchange(s_sCalls, {}); }

    // After the calls: which task, and the change.
    CEventListener m_xChanges{"taskchanged", [](const qkEvent& event) {
                                  // The number after the colon is the change: 0 for activated, 1
                                  // for completed, 2 for cancelled and 3 for free to be taken
                                  // again.
                                  s_sCalls += std::string(event.m_sText) + ":" +
                                              std::to_string(int(event.Data<CTaskChanged>()->m_eChange)) + " ";
                              }};
    int CountTasksOfBea() { return dynamic_cast<CNPC&>(*m_pxCity->FindNode("Bea")).m_iTasks; }
    static std::string MakeNodes(const std::string& settings) {
        // Settings follow right after the person, so they must be empty or begin with a comma.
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
    EXPECT_TRUE(tasks.ActivateTask(Task));
    EXPECT_FALSE(tasks.ActivateTask(Task)) << "it runs already";
    EXPECT_EQ(TakeCalls(), "start 18:0 ");
    EXPECT_TRUE(CLock::IsLocked(CLocked::People));
    EXPECT_EQ(CountTasksOfBea(), 1);
    EXPECT_EQ(m_xPhone.m_xTasks.m_iCount, 1u);

    GetErrand().m_bStubborn = true;
    tasks.CancelTask(Task);
    EXPECT_TRUE(tasks.IsTaskActive(Task));
    // Neither "end" nor an event: a refused cancel leaves everything as it was.
    EXPECT_EQ(TakeCalls(), "cancel ");
    GetErrand().m_bStubborn = false;
    tasks.CancelTask(Task);
    // The task is asked, then ended, and only then do the others hear of it.
    EXPECT_EQ(TakeCalls(), "cancel end 18:2 ");
    EXPECT_FALSE(CLock::IsLocked(CLocked::People));
    EXPECT_EQ(CountTasksOfBea(), 0);
    EXPECT_EQ(m_xPhone.m_xTasks.m_iCount, 0u);

    tasks.ActivateTask(Task);
    // 61 seconds, just over the reminder time of one minute, so a single reminder is due.
    Run(61 * 60);
    EXPECT_EQ(TakeCalls(), "start 18:0 remind ") << "once a minute, unless the phone still shows it";
    EXPECT_TRUE(m_xPhone.m_xReminder);
    tasks.CompleteTask(Task);
    EXPECT_TRUE(tasks.IsTaskComplete(Task));
    EXPECT_EQ(m_xProgress.GetMoney(), 90);
    EXPECT_EQ(TakeCalls(), "end 18:1 ");
    // The completed state lasts until the next update, and then a repeatable task becomes free
    // again.
    Run(1);
    EXPECT_EQ(TakeCalls(), "18:3 ") << "it may be taken again";
    EXPECT_FALSE(tasks.IsTaskComplete(Task));

    // Its city goes without a word to it.
    tasks.ActivateTask(Task);
    TakeCalls();
    m_xStore.Collect();
    LeaveCity();
    // Only the event comes. A task that goes with its city gets no call to cancel or end.
    EXPECT_EQ(TakeCalls(), "18:2 ");
    EXPECT_FALSE(CLock::IsLocked(CLocked::People));
    EXPECT_FALSE(tasks.FindTask(Task));
}

TEST_F(TaskManager, RemindsAsSoonAsTheTaskRuns) {
    CTaskManager& tasks = *CTaskManager::Find();
    BuildCity(m_sNodes);
    // Asked for before the task runs. The request must wait without a call, and then take effect
    // within two frames of the start instead of after a minute.
    tasks.ForceTaskReminder(Task);
    Run(2);
    EXPECT_EQ(TakeCalls(), "");
    tasks.ActivateTask(Task);
    Run(2);
    EXPECT_EQ(TakeCalls(), "start 18:0 remind ");
}

TEST_F(TaskManager, LeavesItToAConversationToCompleteATask) {
    CTaskManager& tasks = *CTaskManager::Find();
    BuildCity(MakeNodes(", conversation: 3"));
    tasks.ActivateTask(Task);
    {
        // While this lives, conversations can play, and completing only starts number 3. After the
        // block there are none, and the task completes at once.
        Talks talks;
        GetErrand().CompleteSelf();
        Run(3);
        EXPECT_EQ(talks.m_iRunning, 3);
        EXPECT_TRUE(tasks.IsTaskActive(Task)) << "its own row does that";
    }
    GetErrand().CompleteSelf();
    EXPECT_FALSE(tasks.IsTaskActive(Task)) << "nobody can talk";
}

TEST_F(TaskManager, TellsWhatATaskWasWorthUntilItIsPaid) {
    BuildCity(MakeNodes(", showsResults: yes"));
    auto getWorth = [] {
        CTaskEvaluation results;
        CTasks::Get().GetEvaluation(results, Task);
        return results.m_iPaid;
    };
    ActivateTask();
    EXPECT_EQ(getWorth(), 0);
    CompleteTask();
    EXPECT_EQ(getWorth(), 90);
    // Completing holds the reward back because results are to be shown. The next frame pays it,
    // and then the evaluation is 0 again.
    EXPECT_EQ(m_xProgress.GetMoney(), 0);
    Run(1);
    EXPECT_EQ(m_xProgress.GetMoney(), 90) << "there is no menu that could show it";
    EXPECT_EQ(getWorth(), 0);
}

TEST_F(TaskManager, LetsTasksJudgePhotosByTheCitysCamera) {
    BuildCity(m_sNodes);
    CTaskManager::Find()->ActivateTask(Task);
    auto camera = MakeRef<CVCamera>(), other = MakeRef<CVCamera>();
    m_pxCity->m_pxCameraContext->SetCamera(camera);
    // Another camera is made current on purpose. The search for a task must switch to the city's
    // camera, and its result doesn't matter here.
    other->MakeCurrent();
    CTaskManager::Find()->FindTaskWantingPhoto();
    EXPECT_EQ(CVCamera::GetCurrent(), camera.Get());
}

TEST_F(TaskManager, LetsATaskEndAsItBegins) {
    // The task completes while it is still being activated. The lock and Bea's count must not be
    // taken after that end, or nothing would give them back.
    BuildCity(MakeNodes(", startActions: [CompleteTask: {task: 18}]"));
    CTaskManager::Find()->ActivateTask(Task);
    EXPECT_FALSE(CTaskManager::Find()->IsTaskActive(Task));
    EXPECT_FALSE(CLock::IsLocked(CLocked::People));
    EXPECT_EQ(CountTasksOfBea(), 0);
}

TEST_F(TaskManager, RefusesWhatCannotRunNow) {
    CTaskManager& tasks = *CTaskManager::Find();
    EXPECT_FALSE(tasks.ActivateTask(CNoTask));
    EXPECT_FALSE(tasks.ActivateTask(17)) << "no row has it";
    // No city is built in this test: a row is enough for a task to run.
    EXPECT_TRUE(tasks.ActivateTask(20));
    EXPECT_FALSE(tasks.CanActivate(21)) << "another one runs that wants to be alone";
    EXPECT_TRUE(tasks.CanActivate(22));
    // 18 is not exclusive itself, so it may run beside 20.
    EXPECT_TRUE(tasks.CanActivate(18));
    tasks.CompleteTask(20);
    EXPECT_TRUE(tasks.CanActivate(21));
    // Its row isn't repeatable, unlike that of 18.
    EXPECT_FALSE(tasks.CanActivate(20)) << "it is done";

    EXPECT_FALSE(tasks.CanActivate(23));
    m_xProgress.m_ePlayed = CGirl::Quila;
    EXPECT_TRUE(tasks.ActivateTask(23));
    tasks.CancelTask(23);
    EXPECT_TRUE(tasks.IsAnyForPlayedGirl()) << "the player can't cancel it";
    tasks.ActivateTask(18);
    // Ends also what the player can't cancel, but only tasks meant for one girl, so 18 goes on.
    tasks.CancelForPlayedGirl();
    EXPECT_FALSE(tasks.IsTaskActive(23));
    EXPECT_TRUE(tasks.IsTaskActive(18));
}

TEST_F(TaskManager, DecidesWhatRunsAfterALoad) {
    CTaskManager& tasks = *CTaskManager::Find();
    BuildCity(m_sNodes);
    tasks.ActivateTask(Task);
    TakeCalls();
    SaveAndLoad(m_sNodes);
    EXPECT_TRUE(tasks.IsTaskActive(Task));
    EXPECT_TRUE(CLock::IsLocked(CLocked::People)) << "it takes them again";
    // The 2 comes from leaving the city. After the load the task is started without an event of
    // activation.
    EXPECT_EQ(TakeCalls(), "18:2 start ") << "it has no state of its own, and begins anew";

    m_xStore.Collect();
    CStateRecords withoutRecord = m_xStore.GetRecords();
    // Drops only the manager's record and keeps those of the nodes. The node must then stay idle,
    // since the manager decides what runs.
    std::erase_if(withoutRecord, [](const auto& block) { return block.m_xName == Name("Tasks"); });
    LeaveCity();
    m_xStore.SetRecords(withoutRecord);
    BuildCity(m_sNodes);
    EXPECT_FALSE(GetErrand().m_bWantsUpdate);
    EXPECT_FALSE(CLock::IsLocked(CLocked::People));
    EXPECT_TRUE(tasks.CanActivate(Task));
}

TEST_F(TaskManager, LetsANodeGoOnWithoutItsTask) {
    // Must come before BuildCity, as the class is looked up when the node is made.
    CClassTables().m_xNodes.RegisterClass<Studio>("CPairsTask");
    BuildCity(m_sNodes);
    EXPECT_TRUE(GetErrand().m_bWantsUpdate);
    CTaskManager::Find()->ActivateTask(Task);
    CTaskManager::Find()->CancelTask(Task);
    EXPECT_TRUE(GetErrand().m_bWantsUpdate);
    SaveAndLoad(m_sNodes);
    EXPECT_TRUE(GetErrand().m_bWantsUpdate);
}
