/*
 * Runs a posing class of four steps on top of CPosingMiniGame. BeginPosing resets the state and
 * sets up the first girl and the camera. Finished rows and a time-out both go through TakeStep,
 * which makes it harder and brings in another girl until the steps are used up. OnTurnEnded then
 * sets a flag that Play watches, and once the girls are idle OnFinish clears up in the dark.
 */
#include "Game/Tasks/Posing/WorkoutQueen.h"

#include <algorithm>

#include "Game/Cameras/FollowCamera.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Progress/Progress.h"

constexpr int ClassSteps = 4;

// ---- The node

// When the class could not begin she asks the trainer again.
void CWorkoutQueen::Update() {
    constexpr int Again = 52;
    CPosingMiniGame::Update();
    if (IsRunning() || !IsActive() || CIsSceneRunning()) return;
    if (!COfferTask(GetPerson(), GetClass().m_xPrompt.m_iKey)) return;
    m_bDue = true;
    if (CConversations::Find()) CConversations::Get().Play(Again);
}

// ---- Its course

void CWorkoutQueen::BeginPosing() {
    CPosingMiniGame::BeginPosing();
    // The base may not have started. Nothing is set up then, and Update can offer the class again.
    if (!IsRunning()) return;
    if (GetClass().m_pxCamera) m_xCamera = CShowGirl(*GetGirl(0), GetClass().m_pxCamera->GetId());
    CProgress::Get().SetPoseSet(0);
    m_xOthers = {};
    m_iStep = 0;
    m_bEnds = false;
    Place(GetGirl(0), GetSettings()->m_apxGirlPlaces[0]);
    ArrangeCamera();
    BeginTurn();
}

void CWorkoutQueen::OnActivityEntered() {
    constexpr int Instructions = 15;
    CPlayVoiceLine(CPickVoiceLine(GetSettings()->m_xTask.m_pxVoiceList.Get(), Instructions, 0),
                   {.m_iPriority = CSpeechOptions::Remark, .m_xSpeaker = GetGirl(0)->GetRef()});
}

void CWorkoutQueen::Play() {
    m_xOthers.Update();
    const std::vector<CHubPlayer*> joined = ListJoined();
    auto isIdle = [](const CHubPlayer* girl) { return girl->GetCurrentPose() < 0; };
    // The end of the turn isn't enough: a girl may still be in a pose. An index below 0 means that
    // she strikes none.
    if (!m_bEnds || !isIdle(GetGirl(0)) || !std::ranges::all_of(joined, isIdle)) return;
    // Cleared first, so that the next Play doesn't finish a second time.
    m_bEnds = false;
    FinishPosing();
}

void CWorkoutQueen::OnFinish() {
    InTheDark(
        [this] {
            StopActivity();
            CVWorldNode* end = GetClass().m_pxEndPlace.Get();
            // Both steps ask IsActive, so once the task is no longer active she isn't moved, and
            // it isn't completed.
            if (end && IsActive()) GetGirl(0)->PlaceAtNode(*end, true, false);
        },
        [this] {
            EndPosing();
            if (IsActive()) CompleteSelf();
        });
}

void CWorkoutQueen::StopActivity() {
    m_xCamera.Release();
    CPosingMiniGame::StopActivity();
}

// ---- The class

std::vector<CHubPlayer*> CWorkoutQueen::ListJoined() const {
    std::vector<CHubPlayer*> girls;
    // Girl 0 is the played one, so it counts from 1. m_iStep reaches 4 at the end of the class,
    // hence the cap at 3.
    for (int i = 1; i <= std::min(m_iStep, ClassSteps - 1); ++i) {
        if (CHubPlayer* girl = GetGirl(size_t(i))) girls.push_back(girl);
    }
    return girls;
}

// The camera looks at the middle of the girls, the further away the more there are.
void CWorkoutQueen::ArrangeCamera() {
    auto* camera = dynamic_cast<CFollowCamera*>(CCameraManager::FindCamera(GetWorld()));
    if (!m_xCamera || !camera) return;
    std::vector<CHubPlayer*> girls = ListJoined();
    girls.push_back(GetGirl(0));
    qmVector middle;
    for (const CHubPlayer* girl : girls) middle += girl->m_pxWorldTransform->m_xPosition * (1 / float(girls.size()));
    camera->SetTarget({.m_xNode = {}, .m_xOffset = middle});
    // Alone, at step 0, she gets the plain distance; step 1 gives 1.5 times as much, step 3 gives
    // 2.5 times.
    camera->SetDistance(GetClass().m_fDistance * float(m_iStep + 2) / 2);
}

// Whoever isn't there is passed over.
CWorkoutQueen::Next CWorkoutQueen::TakeStep(Next afterLast) {
    constexpr int Hardest = CPoseCount / CPosesInSet - 1;
    // The first three calls make it 1, 2 and 3, and each has a place to fill. The fourth makes it
    // 4 and returns the caller's answer.
    if (++m_iStep >= ClassSteps) return afterLast;
    CProgress::Get().SetPoseSet(std::min(m_iStep, Hardest));
    InTheDark([this] {
        Place(GetGirl(size_t(m_iStep)), GetSettings()->m_apxGirlPlaces[m_iStep]);
        ArrangeCamera();
    });
    return Next::NewRows;
}

void CWorkoutQueen::OnPose(int pose, Asked) {
    m_xOthers.Copy(pose, ListJoined());
}

void CWorkoutQueen::OnTurnEnded(int) {
    Hold(true);
    m_bEnds = true;
}

// The poses were paid at once.
void CWorkoutQueen::GetEvaluation(CTaskEvaluation& results) const {
    results.Add({}, GetReward(), false);
}
