// A city with tasks, which may be built anew while their manager stays.
#pragma once

#include "Console/Script.h"
#include "Game/App/Classes.h"
#include "Game/Common/Scenes.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/TaskManager.h"
#include "Tests/Veltra/World/WorldTest.h"

// Everybody talks about everything, until they are stopped.
struct Talks : CConversations {
    bool CanPlay(int) const override { return true; }
    bool Play(int conversation) override {
        // Only the number is kept. The conversation goes on until Stop, so a test can look at it
        // any number of frames later.
        m_iRunning = conversation;
        return true;
    }
    void Stop() override { m_iRunning = CNoConversation; }
    int GetPlayingConversation() const override { return m_iRunning; }
    // No conversation belongs to a task here.
    int GetTask(int) const override { return CNoTask; }

    int m_iRunning = CNoConversation;
};

class TaskTest : public WorldTest {
protected:
    // The same number as in the default row. Rows given by a derived test need it too, for the
    // helpers below to work.
    static constexpr int Task = 18;

    explicit TaskTest(const std::string& rows = "{Task DT Header: {task: 18, reward: 90, repeatable: yes}}") {
        // Has to come before the load, which makes nodes of these classes.
        CRegisterGameClasses();
        // The manager lives in a world of its own, so closing a city doesn't take it or its rows
        // away.
        m_pxManager = Load(R"(
sectors:
  - name: World
    nodes:
      - {keyword: datatable, name: Tasks, entityClass: Task Manager, rows: [)" +
                               rows + "]}",
                           "tasks");
    }

    virtual void BuildCity(const std::string& nodes) {
        // The given nodes are added to the end of this list and must keep its indentation. Ida,
        // Nils and Nowhere are bare places, thousands of units apart.
        m_pxCity = Load<CGameMode_HubWorld>(R"(
sectors:
  - name: World
    entityClass: {Hub World Sector: {firstGirl: Mirel, money: 0}}
    nodes:
      - {keyword: prop, name: Mirel, entityClass: {Hub Player: {girl: 0}}}
      - {keyword: refpoint, name: Ida, placement: {position: [3000, 0, 0]}}
      - {keyword: refpoint, name: Nils, placement: {position: [6000, 0, 0]}}
      - {keyword: refpoint, name: Nowhere, placement: {position: [-9000, 0, 0]}}
)" + nodes);
        ASSERT_TRUE(m_pxCity->IsRunning());
        // Takes her away from the origin, so that she doesn't start beside anything a test has put
        // there.
        GoTo("Nowhere");
    }
    void LeaveCity() { Close(m_pxCity); }

    // As a card has it: the city goes, a game begins and is given back, and the city comes again.
    void SaveAndLoad(const std::string& nodes) {
        m_xStore.Collect();
        // A copy taken while the task still runs. Leaving the city cancels the task, and a later
        // copy could miss it.
        CStateRecords saved = m_xStore.GetRecords();
        LeaveCity();
        EXPECT_FALSE(IsTaskActive()) << "without its city there is none";
        // Put back before the city is built, so that its nodes find their state as they load.
        m_xStore.SetRecords(saved);
        BuildCity(nodes);
    }

    void GoTo(const char* node) {
        m_pxCity->GetPlayedGirl()->PlaceAtNode(*m_pxCity->FindNode(node), false, false);
        // Gives the nodes a few frames to notice her before the caller checks anything.
        Run(3);
    }
    void Press(const char* key = "A") {
        Console::FollowScript(std::string("press ") + key);
        Run(6);
    }
    // What nearly all tests are about.
    static bool ActivateTask() { return CTaskManager::Find()->ActivateTask(Task); }
    static bool IsTaskActive() { return CTaskManager::Find()->IsTaskActive(Task); }
    static void CompleteTask() { CTaskManager::Find()->CompleteTask(Task); }
    static void CancelTask() { CTaskManager::Find()->CancelTask(Task); }
    // There must be such a task: after LeaveCity the manager finds none, and this would
    // dereference null.
    CTask& GetTask() { return *CTaskManager::Find()->FindTask(Task); }
    CTaskEvaluation GetResults() {
        CTaskEvaluation results;
        GetTask().GetEvaluation(results);
        return results;
    }

    CStateStore m_xStore;
    CProgress m_xProgress;
    CPhoneStore m_xPhone;
    Ref<CVMode_World> m_pxManager;
    // Declared after the manager's world, so it is released first and its tasks still have their
    // manager.
    Ref<CGameMode_HubWorld> m_pxCity;
};
