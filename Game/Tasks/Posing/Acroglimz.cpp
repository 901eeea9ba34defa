#include "Game/Tasks/Posing/Acroglimz.h"

#include "Game/Common/Scenes.h"
#include "Game/Menus/PauseMenu.h"

// ---- The node

void CAcroglimz::Leave() {
    m_pxMove = nullptr;
    End();
    CTaskNode::Leave();
}

void CAcroglimz::Update() {
    CTaskNode::Update();
    if (m_pxMove && !m_pxMove->IsUnderWay()) m_pxMove = nullptr;
    const CHubPlayer* girl = CGetPlayedGirl();
    bool isFree = girl && !CLock::IsLocked(CLocked::Prompts) && !CIsSceneRunning();
    if (m_bDue && isFree && girl->GetSector() == GetSector()) TakeGirlThere();
    auto* menu = CGameMode_PauseMenu::Find();
    if (m_bInstructs && menu && menu->ShowMessage("INSTRUCTIONS_ACROGLIMZ")) m_bInstructs = false;
}

void CAcroglimz::TakeGirlThere() {
    m_bDue = false;
    auto begin = [this] {
        auto* manager = CPosingPointManager::Find(GetWorld());
        if (manager && CanStartPosing()) manager->Begin(*this, this);
    };
    m_pxMove = std::make_unique<CMoveGirl>(
        *this, CMoveGirl::Options{.m_fFade = 0.25f, .m_fBlack = 0.75f, .m_bSkatesOff = true, .m_fnArrived = begin});
}

// ---- Her turn

bool CAcroglimz::CanStartPosing() {
    m_bDue = false;
    m_bPoses = m_bInstructs = true;
    m_iRound = 0;
    if (IsActive()) return true;
    m_xStop.emplace(CGetCancelLine(GetTaskId()), Name("CANCEL_ACTIVITY"), [this] {
        if (CPosingRound* round = CPosingPointManager::Find(GetWorld())->GetRound()) round->Stop();
    });
    return true;
}

bool CAcroglimz::IsLastRound() {
    constexpr int Rounds = 4;
    return ++m_iRound >= Rounds;
}

CAcroglimz::Next CAcroglimz::OnRowsDone() {
    return IsLastRound() ? Next::GoOn : Next::NewRows;
}

CAcroglimz::Next CAcroglimz::OnTimeOut() {
    return IsLastRound() ? Next::End : Next::NewRows;
}

void CAcroglimz::OnTurnEnded(int) {
    m_xStop.reset();
    m_bInstructs = false;
    if (std::exchange(m_bPoses, false) && IsActive()) CTaskManager::Find()->Complete(GetTaskId());
}

// ---- Its task

bool CAcroglimz::Start() {
    SetEnabled(true);
    m_bDue = true;
    return CTaskNode::Start();
}

bool CAcroglimz::End() {
    m_bDue = false;
    m_pxMove = nullptr;
    auto* manager = CPosingPointManager::Find(GetWorld());
    if (std::exchange(m_bPoses, false) && manager) manager->End();
    return CTaskNode::End();
}

bool CAcroglimz::Complete() {
    m_bDone = true;
    return End();
}

void CAcroglimz::WriteState(ByteWriter& block) const {
    for (bool value : {m_bDone, m_bDue || (m_bPoses && IsActive())}) block.Write(value);
}

void CAcroglimz::ReadState(ByteReader& block) {
    for (bool* value : {&m_bDone, &m_bDue}) *value = block.Read<uint8_t>();
}
