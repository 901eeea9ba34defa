#include "Game/Tasks/Task.h"

#include "Game/Tasks/TaskManager.h"
#include "Veltra/World/Node.h"
#include "Veltra/World/ScriptCall.h"

bool CTask::Begin(CVWorldNode& node, const CTaskSettings& settings) {
    m_pxNode = &node;
    m_pxSettings = &settings;
    CTaskManager* manager = CTaskManager::Find();
    if (!manager || !manager->Bind(settings.m_iTask, this)) return false;
    BlockPeople(IsActive());
    return true;
}

void CTask::CancelSelf() {
    BlockPeople(false);
    if (CTaskManager* manager = CTaskManager::Find()) manager->Unbind(GetId(), *this);
}

void CTask::CompleteSelf(int /*conversation*/) {
    if (IsActive()) CTaskManager::Find()->Complete(GetId());
}

bool CTask::IsActive() const {
    return CTaskManager::Find() && CTaskManager::Find()->IsActive(GetId());
}

std::optional<float> CTask::WantsPhoto() {
    return m_pxSettings && m_pxSettings->m_bWantsPhotos ? std::optional(0.0f) : std::nullopt;
}

void CTask::RequestReminder() const {
    if (CTaskManager* manager = CTaskManager::Find()) manager->ForceReminder(GetId());
}

int CTask::GetReward() const {
    const CTaskManager* manager = CTaskManager::Find();
    return manager ? manager->GetReward(GetId()) : 0;
}

void CTask::RunActions(const CVActionList& list) const {
    CVScriptCall call(m_pxNode->GetWorld(), m_pxNode);
    list.ExecuteAll();
}

void CTask::BlockPeople(bool on) {
    m_xPeopleLock = on && m_pxSettings->m_bBlocksPeople ? CLock(CLocked::People) : CLock();
}
