/*
 * Runs a list of actions once the required nodes and the conditions agree, as a state machine that
 * Check() steps. Checking asks at the chosen interval, Running calls the actions until they report
 * that they are done, and Waiting is the pause before a repeat. Finish() picks what follows from
 * the record. One countdown serves both the checks and the pauses, so it is started anew for each.
 */
#include "Veltra/World/Nodes/Condition.h"

#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

void CVConditionRecord::Fields(CVFieldList& list) {
    CVNodeRecord::Fields(list);
    LIST(m_iPass, m_iPriority, m_iCheckUnit);
    if (m_iCheckUnit == Frames || m_iCheckUnit == Milliseconds) LIST(m_iCheckInterval);
    LIST(m_iCompletion);
    if (m_iCompletion == Repeat) LIST(m_iRepeats, m_xRepeatInterval, m_bCheckAfterRepeats);
    LIST(m_bDeleteWhenDone, m_xConditions, m_xActions, m_axRequiredNodes);
}

// ---- Its life

void CVWorldNodeCondition::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    Reset();
}

void CVWorldNodeCondition::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    static_cast<CVWorldNodeCondition&>(target).GetRecord<Record>() = {};  // a copy asks nothing and does nothing
}

// Conditions that hold from the start don't count as beginning.
void CVWorldNodeCondition::Prepare() {
    Ask();
}

bool CVWorldNodeCondition::Ask() {
    CVScriptCall call(GetWorld(), this);
    return GetRecord<Record>().m_xConditions.Evaluate();
}

void CVWorldNodeCondition::SetEnabled(bool enabled) {
    CVWorldNode::SetEnabled(enabled);
    // As in Prepare(), the answer is dropped.
    if (enabled) Ask();
}

void CVWorldNodeCondition::Reset() {
    m_eState = State::Checking;
    StartCheckInterval();
    GetRecord<Record>().m_xActions.ResetTimers();
}

void CVWorldNodeCondition::StartCheckInterval() {
    const CVConditionRecord& own = GetRecord<Record>();
    m_xCountdown.Start({own.m_iCheckUnit == CVConditionRecord::Frames, own.m_iCheckInterval});
}

// ---- Each frame

void CVWorldNodeCondition::Check() {
    if (!Has(CVNodeEnabled)) return;
    // A running script goes on without the countdown. The other two states stop here until it has
    // run out.
    if (m_eState != State::Running && !m_xCountdown.Step()) return;
    if (m_eState == State::Waiting) return Start();  // it runs from the next frame on
    if (m_eState == State::Checking) {
        // Started before the question, so that a "no" also waits a full interval before the next
        // one.
        StartCheckInterval();
        if (!IsTrue()) return;
        m_iRepeatsLeft = GetRecord<Record>().m_iRepeats;
        Start();
    }
    CVScriptCall call(GetWorld(), this);
    if (GetRecord<Record>().m_xActions.Run()) Finish();
}

bool CVWorldNodeCondition::IsTrue() {
    for (const auto& [node, enabled] : GetRecord<Record>().m_axRequiredNodes) {
        // A reference that is empty counts as not fulfilled, whatever was wanted of it, and the
        // conditions are then not evaluated.
        if (!node || node->Has(CVNodeEnabled) != bool(enabled)) return false;
    }
    return Ask();
}

void CVWorldNodeCondition::Start() {
    m_eState = State::Running;
    GetRecord<Record>().m_xActions.ResetTimers();
}

void CVWorldNodeCondition::Finish() {
    const CVConditionRecord& own = GetRecord<Record>();
    if (own.m_iCompletion > CVConditionRecord::Repeat) return;
    if (own.m_iCompletion == CVConditionRecord::CheckAgain) return Reset();
    if (own.m_iCompletion == CVConditionRecord::Once || own.m_iRepeats == 1) return End();
    m_eState = State::Waiting;
    m_xCountdown.Start(own.m_xRepeatInterval);
    // The run just done is counted here: 3 repeats leave 2, 1 and then 0, so the script runs three
    // times in all. With 0 or less nothing is counted and it goes on waiting and running.
    if (own.m_iRepeats <= 0 || --m_iRepeatsLeft != 0) return;
    if (own.m_bCheckAfterRepeats) return Reset();
    End();
}

void CVWorldNodeCondition::End() {
    if (GetRecord<Record>().m_bDeleteWhenDone) return Destroy();
    SetEnabled(false);
}
