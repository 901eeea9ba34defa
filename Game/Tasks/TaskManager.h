// Knows every task of the game: which runs and which is done, what it pays, when the phone reminds of it. Each row of
// its table is a task; the task itself is there while its city is, and the rest goes on without it.
#pragma once

#include "Game/Common/EventListener.h"
#include "Game/Common/Events.h"
#include "Game/Common/Tasks.h"
#include "Game/Save/StateStore.h"
#include "Game/Tasks/Task.h"
#include "Game/Tasks/TaskReminder.h"
#include "Veltra/Resources/StringTableResource.h"
#include "Veltra/World/Nodes/DataTable.h"

struct CPauseMenuEvent;

struct CWantedPhoto {
    int m_iTask;
    float m_fScore;
};

class CTaskManager : public CVWorldNodeDataTable, public CTasks {
public:
    CTaskManager();
    static CTaskManager* Find() { return static_cast<CTaskManager*>(CTasks::Find()); }

    // ---- CTasks
    bool IsTaskActive(int task) const override;
    bool IsTaskComplete(int task) const override;
    bool CanActivate(int task) const override;
    bool IsAnyTaskActive() const override { return !m_apxActive.empty(); }
    bool SilencesPeople() const override;
    bool ActivateTask(int task) override;
    void CompleteTask(int task) override;
    void CancelTask(int task) override;
    bool IsAnyForPlayedGirl() const override;
    void CancelForPlayedGirl() override;
    std::u16string GetTaskTitle(int task) const override;
    std::u16string GetTaskReminderText(int task) const override;
    void GetEvaluation(CTaskEvaluation& results, int task) const override;

    // ---- For the phone and scripts

    void SetReminderTextCRC(int task, Name text);  // of the common table, until it ends
    void ForceTaskReminder(int task);              // at once, or as soon as it runs
    CTask* FindTask(int task) const;               // null while its city isn't there
    std::vector<CTask*> GetActiveTasks() const;    // the newest first

    void NotifyMakeupDone(int first, int second);  // what the editor tells of the face
    void NotifyMiniGameResult(CMiniGame game, int result);

    // Who wants the photo that was just taken: it hears that it got it.
    std::optional<CWantedPhoto> FindTaskWantingPhoto();

    // ---- For the tasks

    bool Bind(int id, CTask* task);          // false: there is no such row
    void Unbind(int id, const CTask& task);  // and cancels it without asking it
    int GetReward(int task) const;

    // ---- The node
    void Link() override;
    void Update() override;
    void Release() override;

private:
    struct CTaskRecord {
        enum class State {
            Open,
            Active,
            Done,       // its results wait for the pause menu
            InResults,  // the player reads them
            Paid,       // the task has not heard of it yet
            Complete
        };

        const CECTaskDTHeader* m_pxRow;
        CTask* m_pxTask = nullptr;
        State m_eState = State::Open;
        bool m_bToPoll = false, m_bToCancel = false, m_bToReset = false;  // in the next update
        CTaskReminder m_xReminder;
        Name m_xReminderText;  // in place of the row's

        bool IsActive() const { return m_eState == State::Active; }
    };
    using State = CTaskRecord::State;

    CTaskRecord* FindRecord(int task);
    const CTaskRecord* FindRecord(int task) const;
    bool ActivateRecord(CTaskRecord& record, bool isRestored);
    void Deactivate(CTaskRecord& record, State state);
    void CompleteRecord(CTaskRecord& record);
    void FinishCompletion(CTaskRecord& record, int money);
    void CancelRecord(CTaskRecord& record);
    void ResetRecord(CTaskRecord& record);
    void RaiseTaskChanged(const CTaskRecord& record, CTaskChange change) const;

    static void Remind(const CTaskRecord& record);
    void ShowResults(CTaskRecord& record);
    void OnResultsConfirmed(int task, int money);
    void OnPauseMenu(const CPauseMenuEvent& event);
    void OnHubLoaded(bool fromSubMode);

    void WriteState(ByteWriter& block) const;
    void ResetAllTasks();
    void RestoreFromSave(ByteReader* block);
    void BeginWithTasksDone();
    void TellCityWhatIsDone() const;

    std::vector<CTaskRecord> m_axRecords;   // in the order of the rows
    std::vector<CTaskRecord*> m_apxActive;  // the newest first
    Ref<CVStringTableResource> m_pxTexts;
    CStateStore::Kept m_pxKept;
    CEventListener m_xPauseMenu, m_xHubLoaded;
};
