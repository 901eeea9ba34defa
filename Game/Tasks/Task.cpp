/*
 * Binds a task to the task manager under the number in its settings, and passes the task's
 * requests on to it. Begin has to come first, since it stores the node and the settings that other
 * methods dereference, and both must outlive that use. The lock on people is held by this object,
 * so it is renewed or dropped along with the task's state.
 */
#include "Game/Tasks/Task.h"

#include "Game/Characters/People/NPC.h"
#include "Game/Common/Scenes.h"
#include "Game/Tasks/TaskManager.h"
#include "Veltra/World/Node.h"
#include "Veltra/World/ScriptCall.h"

bool CTask::Begin(CVWorldNode& node, const CTaskSettings& settings) {
    m_pxNode = &node;
    m_pxSettings = &settings;
    CTaskManager* manager = CTaskManager::Find();
    if (!manager || !manager->Bind(settings.m_iTask, this)) return false;
    // The task may already be active when its node is bound, so the lock is taken here as well.
    BlockPeople(IsActive());
    return true;
}

void CTask::CancelSelf() {
    BlockPeople(false);
    if (CTaskManager* manager = CTaskManager::Find()) manager->Unbind(GetTaskId(), *this);
}

void CTask::CompleteSelf(int conversation) {
    CConversations* conversations = CConversations::Find();
    if (conversation == CNoConversation) conversation = m_pxSettings->m_iConversation;
    const bool talks = m_pxSettings->m_bTalksAtEnd && conversations && conversation != CNoConversation;
    // Completion is then left to the conversation. If it can't be played, the task is completed at
    // once.
    if (talks && conversations->Play(conversation)) return;
    if (CTaskManager* manager = CTaskManager::Find()) manager->CompleteTask(GetTaskId());
}

bool CTask::IsActive() const {
    return CTaskManager::Find() && CTaskManager::Find()->IsTaskActive(GetTaskId());
}

std::optional<float> CTask::WantsPhoto() {
    return m_pxSettings && m_pxSettings->m_bWantsPhotos ? std::optional(0.0f) : std::nullopt;
}

void CTask::RequestReminder() const {
    if (CTaskManager* manager = CTaskManager::Find()) manager->ForceTaskReminder(GetTaskId());
}

int CTask::GetReward() const {
    const CTaskManager* manager = CTaskManager::Find();
    return manager ? manager->GetReward(GetTaskId()) : 0;
}

void CTask::RunActions(const CVActionList& list) const {
    CVScriptCall call(m_pxNode->GetWorld(), m_pxNode);
    list.ExecuteAll();
}

void CTask::OccupyPeople(bool on) {
    BlockPeople(on);
    AdjustMarkerCount(on);
}

void CTask::AdjustMarkerCount(bool raise) {
    auto* person = dynamic_cast<CNPC*>(GetPerson());
    // Every raise needs one matching lowering, as the count isn't bounded here.
    if (person && m_pxSettings->m_bMarksPerson) person->m_iTasks += raise ? 1 : -1;
}

void CTask::BlockPeople(bool on) {
    m_xPeopleLock = on && BlocksPeople() ? CLock(CLocked::People) : CLock();
}
