// Watches conditions and runs a script when they come true: how a world reacts to its player.
#pragma once

#include "Veltra/Records/ConditionTree.h"
#include "Veltra/World/Node.h"

struct CVConditionRecord : CVNodeRecord {
    enum CheckUnit { EachFrame, Frames, Milliseconds };
    enum Completion { CheckAgain, Once, Repeat };  // what follows when the script is done

    struct RequiredNode {
        ECNodeRef m_pxNode;
        int32_t m_iEnabled = 1;
        void Fields(CVFieldList& list) { LIST(m_pxNode, m_iEnabled); }
    };

    int32_t m_iPass = 1;  // 0: only while the sector's package is there
    int32_t m_iPriority = 0;
    ECChoice<"each frame, frames, milliseconds"> m_iCheckUnit = EachFrame;
    int32_t m_iCheckInterval = 0;
    ECChoice<"check again, once, repeat"> m_iCompletion = CheckAgain;
    int32_t m_iRepeats = 0;  // 0: for ever
    CVActionTime m_xRepeatInterval;
    bool m_bCheckAfterRepeats = false;
    bool m_bDeleteWhenDone = false;  // else it is disabled
    CVConditionTree m_xConditions;
    CVActionList m_xActions;
    std::vector<RequiredNode> m_axRequiredNodes;  // enabled or not, before it looks at its conditions

    void Fields(CVFieldList& list) override;
};

class CVWorldNodeCondition : public CVWorldNode {
public:
    using Record = CVConditionRecord;

    CVWorldNodeCondition() : CVWorldNode(CVNodeType::Condition) {}

    void Load(CVNodeRecord& record) override;
    void Prepare() override;
    void CopyTo(CVWorldNode& target) const override;
    void SetEnabled(bool enabled) override;
    void Reset() override;

    // Once in each frame, after the nodes' updates.
    void Check();

    int GetPass() const { return GetRecord<Record>().m_iPass; }
    int GetPriority() const { return GetRecord<Record>().m_iPriority; }
    bool IsBetweenRuns() const { return m_eState == State::Waiting; }

private:
    enum class State { Checking, Waiting, Running };

    bool Ask();
    void StartCheckInterval();
    bool IsTrue();
    void Start();
    void Finish();
    void End();

    State m_eState = State::Checking;
    int32_t m_iRepeatsLeft = 0;
    CVCountdown m_xCountdown;  // to the next check, or the next run
};
