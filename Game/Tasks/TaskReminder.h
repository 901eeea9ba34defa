// When the player is to be reminded of a task: every so many minutes, and whenever somebody asks for it.
#pragma once

struct CECTaskDTHeader;

class CTaskReminder {
public:
    void Begin(const CECTaskDTHeader& row);           // the task was taken
    void BeginAfterLoad(const CECTaskDTHeader& row);  // it was under way
    void Request() { m_bDue = true; }                 // also before the task is taken

    bool Update(const CECTaskDTHeader& row);  // once in each frame in which it runs; true: now

private:
    float m_fTime = 0;        // seconds
    bool m_bDue = false;      // whatever the time
    bool m_bOnPhone = false;  // which still shows the last one
};
