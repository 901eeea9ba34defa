/*
 * Passes a task number from each parameter block on to the running task system, either to act on
 * that task or to ask for its state. Without a task system an action does nothing, and a test
 * answers false.
 */
#include "Game/Tasks/TaskFunctions.h"

#include "Game/Tasks/TaskManager.h"

void ActivateTaskParms::Run() {
    if (CTasks* tasks = CTasks::Find()) tasks->ActivateTask(m_iTask);
}

void CancelTaskParms::Run() {
    if (CTasks* tasks = CTasks::Find()) tasks->CancelTask(m_iTask);
}

void CompleteTaskParms::Run() {
    if (CTasks* tasks = CTasks::Find()) tasks->CompleteTask(m_iTask);
}

void ForceTaskReminderParms::Run() {
    if (CTaskManager* manager = CTaskManager::Find()) manager->ForceTaskReminder(m_iTask);
}

void SetReminderTextCRCParms::Run() {
    if (CTaskManager* manager = CTaskManager::Find()) manager->SetReminderTextCRC(m_iTask, m_xText.m_iKey);
}

bool IsTaskActiveParms::Test() {
    return CTasks::Find() && CTasks::Get().IsTaskActive(m_iTask);
}

bool IsTaskCompleteParms::Test() {
    return CTasks::Find() && CTasks::Get().IsTaskComplete(m_iTask);
}
