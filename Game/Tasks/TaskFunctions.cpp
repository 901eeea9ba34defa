#include "Game/Tasks/TaskFunctions.h"

#include "Game/Tasks/TaskManager.h"

void ActivateTask::Run() {
    if (CTasks* tasks = CTasks::Find()) tasks->ActivateTask(m_iTask);
}

void CancelTask::Run() {
    if (CTasks* tasks = CTasks::Find()) tasks->CancelTask(m_iTask);
}

void CompleteTask::Run() {
    if (CTasks* tasks = CTasks::Find()) tasks->CompleteTask(m_iTask);
}

void ForceTaskReminder::Run() {
    if (CTaskManager* manager = CTaskManager::Find()) manager->ForceTaskReminder(m_iTask);
}

void SetReminderTextCRC::Run() {
    if (CTaskManager* manager = CTaskManager::Find()) manager->SetReminderTextCRC(m_iTask, m_xText.m_iKey);
}

bool IsTaskActive::Test() {
    return CTasks::Find() && CTasks::Get().IsTaskActive(m_iTask);
}

bool IsTaskComplete::Test() {
    return CTasks::Find() && CTasks::Get().IsTaskComplete(m_iTask);
}
