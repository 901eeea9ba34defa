/*
 * Counts a task's pause down by frame time and reports when a reminder is due. A pause of 0 never
 * falls due by time.
 */
#include "Game/Tasks/TaskReminder.h"

#include <utility>

#include "Game/Progress/PhoneStore.h"
#include "Game/Tasks/TaskRecords.h"
#include "Veltra/Core/FrameTime.h"

static float GetPause(const CECTaskDTHeader& row) {
    return float(row.m_iReminderTime) * 60;
}

void CTaskReminder::Begin(const CECTaskDTHeader& row) {
    m_bDue |= bool(row.m_bRemindsAtOnce);
    m_fTime = GetPause(row);
}

void CTaskReminder::BeginAfterLoad(const CECTaskDTHeader& row) {
    m_bDue = row.m_bRemindsAtOnce || GetPause(row) > 0;
}

bool CTaskReminder::Update(const CECTaskDTHeader& row) {
    const CPhoneStore* phone = CPhoneStore::Find();
    if (!phone || !phone->m_xReminder) m_bOnPhone = false;
    bool isDue = std::exchange(m_bDue, false);
    // The clock stands still while the phone shows the last reminder, though a request still gets
    // through.
    if (GetPause(row) > 0 && !m_bOnPhone) {
        m_fTime -= g_fFrameTime;
        isDue |= m_fTime <= 0;
    }
    if (!isDue) return false;
    m_bOnPhone = true;
    m_fTime = GetPause(row);
    return true;
}
