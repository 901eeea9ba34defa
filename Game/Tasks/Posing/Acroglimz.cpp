#include "Game/Tasks/Posing/Acroglimz.h"

#include "Game/Common/Scenes.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/Progress.h"

void CAcroglimz::Resolve() {
    CPosingTask::Resolve();
    m_xTeleported.emplace("sectorteleport", [this](const qkEvent&) {
        if (std::exchange(m_bInstructs, false)) ShowInstructions();
    });
}

void CAcroglimz::Unresolve() {
    m_xTeleported.reset();
    CPosingTask::Unresolve();
}

// A girl who has just taken the task begins at once, when she is where the point is.
void CAcroglimz::Update() {
    CPosingTask::Update();
    const CHubPlayer* girl = CGetPlayedGirl();
    const bool isHere = girl && girl->GetSector() == GetSector() && !CIsSceneRunning();
    if (m_bDue && isHere && GetManager() && CanStartPosing()) GetManager()->Begin(*this, this);
}

// ---- Its cycles

// From now on she is asked for the hardest poses elsewhere, too.
bool CAcroglimz::CanStartPosing() {
    if (!IsEnabled()) return false;
    CProgress::Get().SetPoseSet(CPoseCount / CPosesInSet - 1);
    return true;
}

void CAcroglimz::OnTurnBegun() {
    CPosingTask::OnTurnBegun();
    m_bDue = false;
    m_iCycle = 0;
    ShowInstructions();
}

// When a menu is in the way they are shown as soon as she has come through the next door.
void CAcroglimz::ShowInstructions() {
    auto* menu = CGameMode_PauseMenu::Find();
    m_bInstructs = menu && !menu->ShowMessage("INSTRUCTIONS_ACROGLIMZ");
}

CAcroglimz::Next CAcroglimz::BeginCycle(Next afterLast) {
    constexpr int Cycles = 4;
    return ++m_iCycle < Cycles ? Next::NewRows : afterLast;
}

void CAcroglimz::OnTurnEnded(int) {
    if (IsActive()) CTasks::Get().CompleteTask(GetTaskId());
}

// ---- Its task

bool CAcroglimz::Start() {
    SetEnabled(true);
    m_bDue = true;
    return CPosingTask::Start();
}

bool CAcroglimz::End() {
    m_bDue = m_bInstructs = false;
    return CPosingTask::End();
}

void CAcroglimz::ReadState(ByteReader& block) {
    CPosingTask::ReadState(block);
    m_bDue = IsActive();  // she begins anew
}

void CAcroglimz::ResetState() {
    CPosingTask::ResetState();
    m_bDue = false;
}
