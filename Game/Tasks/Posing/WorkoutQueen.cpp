#include "Game/Tasks/Posing/WorkoutQueen.h"

#include <algorithm>

#include "Game/Cameras/FollowCamera.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Progress/Progress.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

// ---- The node

void CWorkoutQueen::Leave() {
    m_xTalk.Withdraw();
    CPosingMiniGame::Leave();
}

// When the class could not begin she asks the trainer again.
void CWorkoutQueen::Update() {
    constexpr float Near = 300;
    constexpr int Again = 52;
    CPosingMiniGame::Update();
    const CVWorldNode *trainer = GetPerson(), *girl = CGetPlayedGirl();
    bool isThere = IsWaiting() && trainer && girl && CIsWithinRange(*girl, *trainer, Near);
    if (!m_xTalk.Update(isThere ? trainer : nullptr, GetEntityClass<CECWorkoutQueen>()->m_xPrompt.m_iKey)) return;
    if (CConversations::Find()) CConversations::Get().Start(Again);
    TryAgain();
}

// ---- The class

// Whoever isn't there is passed over.
static std::vector<CHubPlayer*> ListGirls() {
    std::vector<CHubPlayer*> girls{CGetPlayedGirl()};
    for (int i = 0; i < CGirlCount; ++i) {
        auto* girl = dynamic_cast<CHubPlayer*>(CHub::Get().FindGirl(CGirl(i)));
        if (girl && girl != girls[0]) girls.push_back(girl);
    }
    return girls;
}

void CWorkoutQueen::SetUp() {
    m_axClass.clear();
    m_iStep = 0;
    m_bOver = false;
    m_iEarned = -CProgress::Get().GetMoney();
    const ECNodeRef& camera = GetEntityClass<CECWorkoutQueen>()->m_pxCamera;
    if (camera) m_xCamera = {GetWorld(), camera->GetId()};
    AddGirl();
}

void CWorkoutQueen::AddGirl() {
    CHubPlayer* girl = ListGirls()[m_axClass.size()];
    Place(girl, GetSettings()->m_apxGirlPlaces[m_axClass.size()]);
    m_axClass.push_back({girl->GetRef()});
    ShowClass();
}

// From ahead of them, the further away the more they are.
void CWorkoutQueen::ShowClass() {
    const auto* cameras = CCameraManager::Find(GetWorld());
    auto* camera = cameras ? dynamic_cast<CFollowCamera*>(cameras->GetCamera()) : nullptr;
    if (!m_xCamera || !camera) return;
    constexpr float Waist = 60, Rise = 0.25f;
    float count = float(m_axClass.size()), distance = GetEntityClass<CECWorkoutQueen>()->m_fDistance * (count + 1) / 2;
    qmVector middle{0, Waist, 0};
    for (const Member& member : m_axClass) middle += member.m_xGirl->m_pxWorldTransform->m_xPosition * (1 / count);
    qmVector ahead = qmQuatNegAxisZ(m_axClass[0].m_xGirl->m_pxWorldTransform->m_xRotation);
    camera->SetTarget({.m_xNode = {}, .m_xOffset = middle});
    camera->PlaceAt(middle + qmVectorNormalise(ahead + qmVector{0, Rise, 0}) * distance);
}

CWorkoutQueen::Next CWorkoutQueen::TakeStep() {
    ++m_iStep;
    if (m_iStep == int(ListGirls().size())) return Next::End;
    InTheDark([this] { AddGirl(); });
    return Next::NewRows;
}

int CWorkoutQueen::GetPoseSet() const {
    constexpr int Hardest = CPoseCount / CPosesInSet - 1;
    return std::min(m_iStep, Hardest);
}

// ---- Its course

void CWorkoutQueen::Begin() {
    Say(0, *CGetPlayedGirl());
    Hold(false);
    BeginTurn(true);
}

void CWorkoutQueen::OnPose(int pose, bool) {
    constexpr float LongestDelay = 0.4f;
    for (size_t i = 1; i < m_axClass.size(); ++i) {
        m_axClass[i].m_iPose = pose;
        m_axClass[i].m_fDelay = LongestDelay * float(qkRandom()) / 32767;
    }
}

void CWorkoutQueen::Play() {
    bool isAnyoneBusy = false;
    for (Member& member : m_axClass) {
        auto& girl = *member.m_xGirl.As<CHubPlayer>();
        member.m_fDelay -= g_fFrameTime;
        if (member.m_iPose >= 0 && member.m_fDelay < 0 && girl.PlayPose(member.m_iPose)) member.m_iPose = -1;
        isAnyoneBusy |= girl.GetPose() >= 0;
    }
    if (m_bOver && !isAnyoneBusy) Finish();
}

void CWorkoutQueen::OnTurnEnded(int) {
    m_bOver = true;
    m_iEarned += CProgress::Get().GetMoney();
    Hold(true);
}

// The poses have paid already.
CTaskEvaluation CWorkoutQueen::GetEvaluation() const {
    CTaskEvaluation evaluation;
    evaluation.m_iShown = m_iEarned;
    return evaluation;
}
