/*
 * Completes its task after a pets' show: OnMiniGameResult notes that one is over, and Update then
 * offers the talk with the person who gave the task. If that person is the girl being played, the
 * reminder and the talk are left out.
 */
#include "Game/Tasks/Posing/PetCompetitionTask.h"

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"

bool CPetCompetitionTask::CanStart() {
    return GetPerson() && CPetManager::Find() && CPetManager::Get().IsPetFollowing();
}

bool CPetCompetitionTask::Start() {
    m_bSeen = false;
    return CTaskNode::Start();
}

static bool IsPlayed(const CVWorldNode* person) {
    return person && person == CGetPlayedGirl();
}

void CPetCompetitionTask::OnMiniGameResult(CMiniGame game, int) {
    if (game != CMiniGame::PetCompetition) return;
    m_bSeen = true;
    if (!IsPlayed(GetPerson())) RequestReminder();
}

void CPetCompetitionTask::Update() {
    CTaskNode::Update();
    constexpr float Near = 150;
    if (!m_bSeen || CIsSceneRunning()) return;
    if (!IsPlayed(GetPerson()) && !COfferTask(GetPerson(), "CONTEXTHELP_PETSHOW", Near)) return;
    m_bWantsUpdate = false;
    CompleteSelf();
}

Name CPetCompetitionTask::GetReminderText() const {
    // Empty until a show is over, and afterwards too for tasks other than the two below.
    if (!m_bSeen) return {};
    if (GetTaskId() == CTaskFloridaPetShow) return "TASKINFO_FLORIDA_PET_SHOW_2";
    return GetTaskId() == CTaskModavillePetShow ? Name("TASKINFO_MODAVILLE_PET_SHOW_2") : Name();
}
