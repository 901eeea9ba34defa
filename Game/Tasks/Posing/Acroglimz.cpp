#include "Game/Tasks/Posing/Acroglimz.h"

#include "Game/Common/Help.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Posing/Crowd.h"
#include "Quessa/Kernel/WideText.h"

// ---- The node

void CAcroglimz::Leave() {
    m_pxMove = nullptr;
    CPosingTask::Leave();
}

// A girl who has just taken the task is brought here.
void CAcroglimz::Update() {
    CPosingTask::Update();
    if (m_pxMove && !m_pxMove->IsUnderWay()) m_pxMove = nullptr;
    auto* menu = CGameMode_PauseMenu::Find();
    if (IsPosing() && m_bInstructs && menu) m_bInstructs = !menu->ShowMessage("INSTRUCTIONS_ACROGLIMZ");

    const CHubPlayer* girl = CGetPlayedGirl();
    bool isFree = girl && !CLock::IsLocked(CLocked::Prompts) && !CIsSceneRunning();
    if (!m_bDue || !isFree || girl->GetSector() != GetSector() || !GetManager()) return;
    m_bDue = false;
    CMoveGirl::Options options{.m_fFade = 0.25f};
    options.m_fnArrived = [this] { GetManager()->Begin(*this, this); };
    m_pxMove = std::make_unique<CMoveGirl>(*this, std::move(options));
}

// ---- Its rounds

void CAcroglimz::OnTurnBegun() {
    CPosingTask::OnTurnBegun();
    BeginMusic();
    m_bDue = false;
    m_bInstructs = true;
    m_iRound = 0;
    CProgress::Get().m_iPoseSet = GetPoseSet();  // from now on she is asked for these elsewhere, too
}

void CAcroglimz::OnTurnEnded(int points) {
    EndMusic();
    CPosingTask::OnTurnEnded(points);
}

CAcroglimz::Next CAcroglimz::GoOn(Name news, Next afterLast) {
    if (++m_iRound >= Rounds) return afterLast;
    CShowLocationLabel(qkSprintfWide(CFindText(news), m_iRound + 1, Rounds));
    return Next::NewRows;
}

CAcroglimz::Next CAcroglimz::OnRowsDone() {
    CLaunchFireworks(GetWorld().FindNode(GetName() + " Fireworks"));
    return GoOn("ACROGLIMZ_NEXT", Next::GoOn);
}

CAcroglimz::Next CAcroglimz::OnTimeOut() {
    return GoOn("ACROGLIMZ_LATE", Next::End);
}

// ---- Its task

bool CAcroglimz::Start() {
    SetEnabled(true);
    m_bDue = true;
    return CPosingTask::Start();
}

bool CAcroglimz::End() {
    m_bDue = false;
    m_pxMove = nullptr;
    return CPosingTask::End();
}

void CAcroglimz::WriteState(ByteWriter& block) const {
    CPosingTask::WriteState(block);
    block.Write(m_bDue || IsPosing());  // she begins anew
}

void CAcroglimz::ReadState(ByteReader& block) {
    CPosingTask::ReadState(block);
    m_bDue = block.Read<uint8_t>() && IsActive();
}

void CAcroglimz::ResetState() {
    CPosingTask::ResetState();
    m_bDue = false;
}
