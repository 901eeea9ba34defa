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
    CHideHelp("ICE_TRICKS");  // here the same buttons pose
    m_bDue = false;
    m_bInstructs = true;
    m_iRound = m_iDone = 0;
    m_iEarned = -CProgress::Get().GetMoney();
    CProgress::Get().m_iPoseSet = GetPoseSet();  // from now on she is asked for these elsewhere, too
    m_bAnyPose = false;
}

void CAcroglimz::OnTurnEnded(int points) {
    EndMusic();
    m_iEarned += CProgress::Get().GetMoney();
    CPosingTask::OnTurnEnded(points);
}

CAcroglimz::Next CAcroglimz::GoOn(Name news) {
    if (++m_iRound >= Rounds) return Next::End;
    CShowHeadline(qkSprintfWide(CFindText(news), m_iRound + 1, Rounds));
    return Next::NewRows;
}

CAcroglimz::Next CAcroglimz::OnRowsDone() {
    ++m_iDone;
    CLaunchFireworks(GetWorld().FindNode(GetName() + " Fireworks"));
    return GoOn("ACROGLIMZ_NEXT");
}

CAcroglimz::Next CAcroglimz::OnTimeOut() {
    return GoOn("ACROGLIMZ_LATE");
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

// Each list has its share of the reward, if there is one. Nobody praises her for standing there.
CTaskEvaluation CAcroglimz::GetEvaluation() const {
    CTaskEvaluation evaluation(GetReward() * m_iDone / Rounds);
    evaluation.m_iShown += m_iEarned;
    if (m_iDone < Rounds / 2) evaluation.m_xVerdict = m_bAnyPose ? "WORKOUT_WARM" : "RESULTS_TIME_UP";
    evaluation.m_sNote = qkSprintfWide(CFindText("WORKOUT_LISTS"), m_iDone, Rounds);
    return evaluation;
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
