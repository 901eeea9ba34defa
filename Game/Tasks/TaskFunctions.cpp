#include "Game/Tasks/TaskFunctions.h"

#include "Game/Tasks/TaskManager.h"

void ActivateTask::Run() {
    if (CTasks* tasks = CTasks::Find()) tasks->Start(m_iTask);
}

void CancelTask::Run() {
    if (CTasks* tasks = CTasks::Find()) tasks->Cancel(m_iTask);
}

void CompleteTask::Run() {
    if (CTasks* tasks = CTasks::Find()) tasks->Complete(m_iTask);
}

void ForceTaskReminder::Run() {
    if (CTaskManager* manager = CTaskManager::Find()) manager->ForceReminder(m_iTask);
}

void SetReminderTextCRC::Run() {
    if (CTaskManager* manager = CTaskManager::Find()) manager->SetReminder(m_iTask, m_xText.m_iKey);
}

bool IsTaskActive::Test() {
    return CTasks::Find() && CTasks::Get().IsActive(m_iTask);
}

bool IsTaskComplete::Test() {
    return CTasks::Find() && CTasks::Get().IsComplete(m_iTask);
}
