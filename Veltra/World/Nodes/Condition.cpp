#include "Veltra/World/Nodes/Condition.h"

#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

void CVConditionRecord::Fields(CVFieldList& list) {
    CVNodeRecord::Fields(list);
    LIST(m_iPass, m_iReserved, m_iCheckUnit);
    if (m_iCheckUnit == Frames || m_iCheckUnit == Milliseconds) LIST(m_iCheckInterval);
    LIST(m_iCompletion);
    if (m_iCompletion == Repeat) LIST(m_iRepeats, m_xRepeatInterval, m_bCheckAfterRepeats);
    LIST(m_bDeleteWhenDone, m_xConditions, m_xActions, m_axRequiredNodes);
}

// ---- Its life

void CVWorldNodeCondition::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    auto& own = static_cast<CVConditionRecord&>(record);
    m_iPass = own.m_iPass;
    m_xCheckInterval = {own.m_iCheckUnit == CVConditionRecord::Frames, own.m_iCheckInterval};
    m_xRepeatInterval = own.m_xRepeatInterval;
    m_iCompletion = own.m_iCompletion;
    m_iRepeats = own.m_iRepeats;
    m_bCheckAfterRepeats = own.m_bCheckAfterRepeats;
    m_bDeleteWhenDone = own.m_bDeleteWhenDone;
    m_xConditions = std::move(own.m_xConditions);
    m_xActions = std::move(own.m_xActions);
    m_axRequiredNodes = std::move(own.m_axRequiredNodes);
    Reset();
}

void CVWorldNodeCondition::Activate() {
    CVWorldNode::Activate();
    AcquireResources(m_xConditions);
    AcquireResources(m_xActions);
}

void CVWorldNodeCondition::Link() {
    const CVMode_World& world = GetWorld();
    m_xConditions.LinkNodes(&world);
    m_xActions.LinkNodes(&world);
    for (auto& required : m_axRequiredNodes) {
        required.m_pxNode.m_pxHandle = world.FindNodeHandle(required.m_pxNode.m_iName);
    }
}

// What holds from the start does not begin.
void CVWorldNodeCondition::Prepare() {
    Ask();
}

bool CVWorldNodeCondition::Ask() {
    CVScriptCall call(GetWorld(), this);
    return m_xConditions.Test();
}

void CVWorldNodeCondition::Deactivate() {
    CVWorldNode::Deactivate();
    m_xConditions.ReleaseResources(&GetWorld());
    m_xActions.ReleaseResources(&GetWorld());
}

void CVWorldNodeCondition::SetEnabled(bool enabled) {
    CVWorldNode::SetEnabled(enabled);
    if (enabled) Ask();
}

void CVWorldNodeCondition::Reset() {
    m_eState = State::Checking;
    m_xCountdown.Start(m_xCheckInterval);
    m_xActions.Restart();
}

// ---- Each frame

void CVWorldNodeCondition::Check() {
    if (!Has(CVNodeEnabled)) return;
    if (m_eState != State::Running && !m_xCountdown.Step()) return;
    if (m_eState == State::Waiting) return Start();  // it runs from the next frame on
    if (m_eState == State::Checking) {
        m_xCountdown.Start(m_xCheckInterval);
        if (!IsTrue()) return;
        m_iRepeatsLeft = m_iRepeats;
        Start();
    }
    CVScriptCall call(GetWorld(), this);
    if (m_xActions.Run()) Finish();
}

bool CVWorldNodeCondition::IsTrue() {
    for (const auto& [node, enabled] : m_axRequiredNodes) {
        if (!node || node->Has(CVNodeEnabled) != bool(enabled)) return false;
    }
    return Ask();
}

void CVWorldNodeCondition::Start() {
    m_eState = State::Running;
    m_xActions.Restart();
}

void CVWorldNodeCondition::Finish() {
    if (m_iCompletion == CVConditionRecord::CheckAgain) return Reset();
    if (m_iCompletion != CVConditionRecord::Repeat || m_iRepeats == 1) return End();
    if (m_iRepeats <= 0 || --m_iRepeatsLeft != 0) {
        m_eState = State::Waiting;
        m_xCountdown.Start(m_xRepeatInterval);
    } else if (m_bCheckAfterRepeats) {
        Reset();
    } else {
        End();
    }
}

void CVWorldNodeCondition::End() {
    if (m_bDeleteWhenDone) return Destroy();
    SetEnabled(false);
}
