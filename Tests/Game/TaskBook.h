// Tasks without a manager: a test says which of them run or are done, and reads what was asked for.
#pragma once

#include <set>
#include <string>

#include "Game/Common/Tasks.h"

// Stands in for the task manager behind the CTasks interface. Whether a task runs or is done is
// read from two sets the test fills itself, while requests to start or finish one are only written
// down as text and change neither set.
struct TaskBook : CTasks {
    bool IsTaskActive(int task) const override { return m_axActive.contains(task); }
    bool IsTaskComplete(int task) const override { return m_axComplete.contains(task); }
    bool CanActivate(int) const override { return true; }
    bool IsAnyTaskActive() const override { return !m_axActive.empty(); }
    bool SilencesPeople() const override { return false; }
    // Reports success without touching m_axActive, so a test that needs the task running
    // afterwards must insert it.
    bool ActivateTask(int task) override {
        m_sTold += "start " + std::to_string(task) + " ";
        return true;
    }
    void CompleteTask(int task) override { m_sTold += "done " + std::to_string(task) + " "; }
    void CancelTask(int) override {}
    bool IsAnyForPlayedGirl() const override { return false; }
    void CancelForPlayedGirl() override {}
    std::u16string GetTaskTitle(int) const override { return {}; }
    std::u16string GetTaskReminderText(int) const override { return {}; }
    void GetEvaluation(CTaskEvaluation&, int) const override {}

    std::set<int> m_axActive, m_axComplete;
    // Grows in the order of the calls: starting 3 and then finishing it leaves "start 3 done 3 ".
    std::string m_sTold;
};
