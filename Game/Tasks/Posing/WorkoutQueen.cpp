#include "Game/Tasks/Posing/WorkoutQueen.h"

#include <algorithm>

#include "Game/Cameras/FollowCamera.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Texts.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/WideText.h"

// ---- The node

// When the class could not begin she asks the trainer again.
void CWorkoutQueen::Update() {
    constexpr int Again = 52;
    CPosingMiniGame::Update();
    const CVWorldNode* trainer = IsWaiting() ? GetPerson() : nullptr;
    if (!COfferTask(trainer, GetEntityClass<CECWorkoutQueen>()->m_xPrompt.m_iKey)) return;
    if (CConversations::Find()) CConversations::Get().Play(Again);
    TryAgain();
}

// ---- The class

void CWorkoutQueen::SetUp() {
    m_xClass = {};
    m_iStep = m_iDone = 0;
    m_iOwn = 0;
    m_bOver = m_bThanked = false;
    const ECNodeRef& camera = GetEntityClass<CECWorkoutQueen>()->m_pxCamera;
    if (camera) m_xCamera = {GetWorld(), camera->GetId()};
    AddGirl();
}

void CWorkoutQueen::TidyUp() {
    m_xCamera.Release();
    if (auto* trainer = m_xTrainer.As<CNPC>()) trainer->RestorePlace();
    m_xTrainer = {};
}

// Where the next girl will be, and at last beside them all.
void CWorkoutQueen::PlaceTrainer() {
    constexpr float Aside = 290;
    const auto& places = GetSettings()->m_apxGirlPlaces;
    auto* trainer = dynamic_cast<CNPC*>(GetPerson());
    if (!trainer) return;
    if (!m_xTrainer) trainer->SavePlace();
    m_xTrainer = trainer->GetRef();
    const size_t next = size_t(m_iStep) + 1;
    const bool isFree = next < std::size(places) && places[next];
    const CVTransform& place = *places[isFree ? next : 0]->m_pxWorldTransform;
    const qmVector aside = isFree ? qmVector() : qmQuatAxisX(place.m_xRotation) * Aside;
    trainer->Teleport(place.m_xPosition + aside, place.m_xRotation, trainer->GetParent(), trainer->GetSector());
}

void CWorkoutQueen::OnPose(int pose, bool isWanted) {
    if (!isWanted) LetHostSay(HostWonders, m_iOwn++, m_xTrainer);
    m_xClass.Copy(pose);
    if (auto* trainer = m_xTrainer.As<CNPC>()) trainer->PlaySegment("seg_rest1_idle");
}

void CWorkoutQueen::AddGirl() {
    Place(GetGirl(size_t(m_iStep)), GetSettings()->m_apxGirlPlaces[m_iStep]);
    m_xClass.Add(*GetGirl(size_t(m_iStep)));
    PlaceTrainer();
    ShowClass();
}

// The camera looks from in front of the girls, the further away the more there are.
void CWorkoutQueen::ShowClass() {
    auto* camera = dynamic_cast<CFollowCamera*>(CCameraManager::FindCamera(GetWorld()));
    if (!m_xCamera || !camera) return;
    constexpr float Waist = 60, Rise = 0.25f, Mats = 0.09f;  // which lie below her feet
    float count = float(m_iStep + 1), distance = GetEntityClass<CECWorkoutQueen>()->m_fDistance * (count + 1) / 2;
    qmVector middle{0, Waist, 0};
    for (int i = 0; i <= m_iStep; ++i) middle += GetGirl(size_t(i))->m_pxWorldTransform->m_xPosition * (1 / count);
    const qmVector ahead = qmQuatNegAxisZ(GetGirl(0)->m_pxWorldTransform->m_xRotation);
    middle.y -= Mats * distance;
    camera->SetTarget({.m_xNode = {}, .m_xOffset = middle});
    camera->PlaceAt(middle + qmVectorNormalise(ahead + qmVector{0, Rise, 0}) * distance);
}

// Whoever isn't there is passed over.
CWorkoutQueen::Next CWorkoutQueen::TakeStep(Next afterLast) {
    if (!GetGirl(size_t(++m_iStep))) return afterLast;
    InTheDark([this] { AddGirl(); });
    return Next::NewRows;
}

CWorkoutQueen::Next CWorkoutQueen::OnRowsDone() {
    ++m_iDone;
    LetHostSay(HostCounts, size_t(m_iStep), m_xTrainer);
    return TakeStep(Next::GoOn);
}

CWorkoutQueen::Next CWorkoutQueen::OnTimeOut() {
    const Next next = TakeStep(Next::End);
    if (next == Next::NewRows) LetHostSay(HostYawns, 0, m_xTrainer);
    return next;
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

void CWorkoutQueen::Play() {
    m_xClass.Update();
    if (!m_bOver) return;
    if (!std::exchange(m_bThanked, true)) LetHostSay(HostThanks, m_iDone < CGirlCount, m_xTrainer);
    if (HasHeardAll()) Finish();
}

// The poses were paid at once.
CTaskEvaluation CWorkoutQueen::GetEvaluation() const {
    CTaskEvaluation evaluation;
    evaluation.m_iShown = GetReward();
    return evaluation;
}

void CWorkoutQueen::OnTurnEnded(int) {
    m_bOver = true;
    CProgress::Get().m_iPoseSet = GetPoseSet();  // what she has come to she is asked for elsewhere, too
    Hold(true);
}
