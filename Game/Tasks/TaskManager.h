// Knows every task of the game: which runs and which is done, what it pays, when the phone reminds of it. Each row of
// its table is a task; the task itself is there while its city is, and the rest goes on without it.
#pragma once

#include "Game/Common/EventListener.h"
#include "Game/Common/Events.h"
#include "Game/Common/Tasks.h"
#include "Game/Save/StateStore.h"
#include "Game/Tasks/Gladness.h"
#include "Game/Tasks/Task.h"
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
    bool IsActive(int task) const override;
    bool IsComplete(int task) const override;  // and paid
    bool CanStart(int task) const override;
    bool CanOffer(int task) const override;
    int FindObstacle(int task) const override;
    void MakeRoomFor(int task) override;
    bool IsAnyTaken() const override;
    bool SilencesPeople() const override;
    bool IsAnyEnding() const override;
    bool IsAnyForPlayedGirl() const override;
    void CancelForPlayedGirl() override;
    bool Start(int task) override;
    void Complete(int task) override;
    void Cancel(int task) override;  // cancels the task if the player could do so, too
    bool WantsPhoto() const override;
    std::optional<CPhotoSight> FindSight() const override;
    std::optional<CClothesWish> FindClothesWish(bool forPet) const override;
    void LeadTo(int task, CVWorldNode* place) override;
    CVWorldNode* FindGoal() const override;
    bool Awaits(const CVWorldNode& person) const override;
    std::u16string GetTitle(int task) const override;
    std::u16string GetName(int task) const override;
    int GetReward(int task) const override;
    Name GetReminderKey(int task) const override;
    bool IsMadeAlready(int task) const override;

    // ---- For the phone and scripts

    std::u16string GetReminder(int task) const;
    void SetReminder(int task, Name text);  // of the common table, until it ends
    void ForceReminder(int task);           // reminds the player at once
    void Prefer(int task);                  // the city names it and leads there, as if it had been taken last
    bool IsNamed(int task) const { return !m_apxActive.empty() && m_apxActive[0]->m_pxRow->m_iTask == task; }
    CTask* FindTask(int task) const;  // null while its city isn't there

    // The tasks that run, the newest first.
    std::vector<CTask*> GetActiveTasks() const;

    // Who wants the photo that was just taken: it hears that it got it. Photos of a task that "taskchanged" calls
    // cancelled are free again.
    std::optional<CWantedPhoto> FindTaskWantingPhoto();

    // ---- For the tasks

    bool Bind(int id, CTask* task);          // false: there is no such row
    void Unbind(int id, const CTask& task);  // and cancels it without asking it
    void CompleteAfterTalk(int id);          // completes a running task when the present conversation is over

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
        // What was asked for while the task could not do it: done in the next update.
        enum class Wish { None, Cancel, CompleteAfterTalk, Reset };

        const CECTaskDTHeader* m_pxRow;
        CTask* m_pxTask = nullptr;
        State m_eState = State::Open;
        Wish m_eWish = Wish::None;

        float m_fReminderTime = 0;  // seconds
        bool m_bReminds = false;    // now
        bool m_bOnPhone = false;    // which still shows the last reminder
        Name m_xReminder;           // in place of the row's
        Name m_xStep;               // of which it reminded last
        float m_fWaits = 0;         // seconds: for how long its results have waited
        ECNodeRef m_xGoal;          // in place of the city's own (CECTaskWay)

        bool IsActive() const { return m_eState == State::Active; }
        bool IsExclusive() const { return m_pxRow->m_bExclusive; }
    };
    using State = CTaskRecord::State;
    using Wish = CTaskRecord::Wish;

    CTaskRecord* FindRecord(int task);
    const CTaskRecord* FindRecord(int task) const;
    bool IsStartable(const CTaskRecord& record) const;
    void Deactivate(CTaskRecord& record, State state);
    static bool IsEnding(const CTaskRecord& record);
    static bool ShowsResults(const CTaskRecord& record);
    void CompleteRecord(CTaskRecord& record);
    void Pay(CTaskRecord& record, int money);
    void CancelRecord(CTaskRecord& record);
    void ResetRecord(CTaskRecord& record);  // that is complete
    void Raise(const CTaskRecord& record, CTaskChange change) const;
    Name GetReminderKey(const CTaskRecord& record) const;
    static bool IsAtFirstStep(const CTaskRecord& record);
    static CVWorldNode* FindOwnGoal(const CTaskRecord& record);
    std::u16string GetStep(const CTaskRecord& record) const;
    std::u16string GetStep() const;
    void NoticeSteps();
    void ShowStep();
    void TellWhatWaits(int newest) const;
    void TellCityWhatIsDone() const;

    static bool TakeWish(CTaskRecord& record, Wish wish);
    void UpdateReminder(CTaskRecord& record) const;
    static bool RememberEnd(CTaskRecord& record, bool isLastMoment);
    void ShowResults(CTaskRecord& record);
    void OnResultsRead(int task, int money);
    void OnPauseMenu(const CPauseMenuEvent& event);

    void Write(ByteWriter& block) const;
    void Restore(ByteReader* block);

    std::vector<CTaskRecord> m_axRecords;   // in the order of the rows
    std::vector<CTaskRecord*> m_apxActive;  // the one that the city names first
    bool m_bPolls = false;                  // in the next update
    Ref<CVStringTableResource> m_pxTexts, m_pxSteps;
    std::u16string m_sStep;  // that the city shows
    CGladness m_xGladness;
    CStateStore::Kept m_pxKept;
    CEventListener m_xPauseMenu, m_xHubLoaded;
};
