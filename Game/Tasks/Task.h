// What the task manager asks of every task. A task is a node of the city, with this as its second base: see TaskNode.h.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Game/Common/Locks.h"
#include "Game/Common/Tasks.h"
#include "Game/Progress/Ids.h"
#include "Game/Tasks/TaskRecords.h"

class CVWorldNode;

// A line of the list that the phone shows, with a tick or without.
struct CTaskDetail {
    std::u16string m_sText;
    bool m_bDone = false;
};

enum class CMiniGame { Pairs, PetCompetition };

class CTask {
public:
    CTask() = default;
    CTask(const CTask&) = delete;
    virtual ~CTask() = default;

    // ---- Its course. False refuses.

    virtual bool CanStart() { return true; }
    virtual bool Start() { return true; }
    virtual bool End() { return true; }  // however it ends: both of these call it
    virtual bool Cancel() { return End(); }
    virtual bool Complete() { return End(); }
    virtual bool OnReset() { return true; }  // it may be taken again
    virtual void AfterCompletion() {}        // the player has seen the results, and was paid

    // ---- What happens while it runs

    virtual void Poll() {}  // the city is back from another mode
    virtual void OnReminder() {}
    virtual void OnPhotoTaken() {}  // the photo that the task wanted was taken
    virtual void OnMakeupDone(int /*first*/, int /*second*/) {}
    virtual void OnTShirtMade(int /*score*/) {}
    virtual bool OnImageBurned() { return true; }  // false: the picture is not to become the common poster
    virtual void OnMiniGameResult(CMiniGame /*game*/, int /*result*/) {}

    // ---- What others ask

    virtual bool IsPhotoTargetInView() { return false; }
    virtual std::optional<float> WantsPhoto();                   // the score of the one that was just taken
    virtual std::u16string GetCancelName() const { return {}; }  // in the pause menu; none: as for all tasks
    virtual Name GetReminderText() const { return {}; }          // in "taskinfo"; none: that of its row
    virtual std::vector<CTaskDetail> FillTaskDetails() const { return {}; }
    virtual void GetEvaluation(CTaskEvaluation& /*results*/) const {}

    virtual bool BlocksPeople() const { return m_pxSettings->m_bBlocksPeople; }

    // ---- For the task manager

    const CTaskSettings& GetTaskSettings() const { return *m_pxSettings; }
    void RunActions(const CVActionList& list) const;
    void OccupyPeople(bool on);  // as its settings want it: all of them, and who gave it

protected:
    // To be called in Prepare. False: there is no task of that number.
    bool Begin(CVWorldNode& node, const CTaskSettings& settings);

    // To be called in Unresolve: cancels the task without calling Cancel.
    void CancelSelf();

    // Completes the task. If the settings want them to talk about it first, in this conversation, or without one in
    // that of the settings, it is the conversation that completes it.
    void CompleteSelf(int conversation = CNoConversation);

    int GetTaskId() const { return m_pxSettings ? m_pxSettings->m_iTask : CNoTask; }
    bool IsActive() const;
    CVWorldNode* GetPerson() const { return m_pxSettings ? m_pxSettings->m_pxPerson.Get() : nullptr; }
    void RequestReminder() const;
    int GetReward() const;

private:
    void BlockPeople(bool on);
    void AdjustMarkerCount(bool raise);  // of the tasks that keep the person busy

    CVWorldNode* m_pxNode = nullptr;
    const CTaskSettings* m_pxSettings = nullptr;  // of its node's entity class
    CLock m_xPeopleLock;
};
