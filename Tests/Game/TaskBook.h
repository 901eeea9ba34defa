// Tasks without a manager: a test says which of them run or are done, and reads what was asked for.
#pragma once

#include <set>
#include <string>

#include "Game/Common/Tasks.h"
#include "Game/Progress/Ids.h"

struct TaskBook : CTasks {
    bool IsActive(int task) const override { return m_axActive.contains(task); }
    bool IsComplete(int task) const override { return m_axComplete.contains(task); }
    bool CanStart(int) const override { return true; }
    bool CanOffer(int) const override { return true; }
    bool IsMadeAlready(int) const override { return false; }
    bool IsAnyTaken() const override { return !m_axActive.empty(); }
    bool SilencesPeople() const override { return false; }
    bool IsAnyEnding() const override { return false; }
    int FindObstacle(int) const override { return CNoTask; }
    void MakeRoomFor(int) override {}
    bool IsAnyForPlayedGirl() const override { return false; }
    void CancelForPlayedGirl() override {}
    bool Start(int task) override {
        m_sTold += "start " + std::to_string(task) + " ";
        return true;
    }
    void Complete(int task) override { m_sTold += "done " + std::to_string(task) + " "; }
    void Cancel(int) override {}
    bool WantsPhoto() const override { return false; }
    std::optional<CPhotoSight> FindSight() const override { return m_xSight; }
    std::optional<CClothesWish> FindClothesWish(bool) const override { return std::nullopt; }
    std::u16string GetTitle(int) const override { return {}; }
    std::u16string GetName(int) const override { return {}; }
    int GetReward(int) const override { return 0; }
    Name GetReminderKey(int) const override { return {}; }
    void LeadTo(int, CVWorldNode*) override {}
    CVWorldNode* FindGoal() const override { return nullptr; }
    bool Awaits(const CVWorldNode&) const override { return false; }

    std::set<int> m_axActive, m_axComplete;
    std::string m_sTold;
    std::optional<CPhotoSight> m_xSight;
};
