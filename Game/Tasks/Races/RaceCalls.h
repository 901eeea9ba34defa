// What is called to the girl in a race: lines of its task's list, by their categories.
#pragma once

#include "Game/Tasks/TaskRecords.h"

class CRaceCalls {
public:
    explicit CRaceCalls(const CTaskSettings& task) : m_xTask(task) {}

    void CountDown(int number) const;  // 3 to 1; 0: she may go
    void AtGate(size_t passed, size_t gates) const;
    void OnLeg(size_t passed, size_t gates, float seconds, float expected) const;  // now and then
    void OnLastLap() const;
    void OnFinish() const;
    void OnTimeUp() const;

private:
    bool Call(int category, size_t line = 0) const;
    bool CallAny(int category) const;

    const CTaskSettings& m_xTask;
};
