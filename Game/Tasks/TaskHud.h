// What the city shows of a running task, on overlays that all tasks share: the clock, how many of how many are done,
// and whom or what she looks for. A city without them shows nothing.
#pragma once

#include <initializer_list>
#include <string>

#include "Quessa/Kernel/Name.h"

std::u16string CWriteTime(int seconds);  // "1:05"

class CTaskHud {
public:
    explicit CTaskHud(Name counted = "icon_paper") : m_xCounted(counted) {}
    ~CTaskHud();
    CTaskHud(const CTaskHud&) = delete;

    // Of the counts one, each with a picture of its own. In place of the clock: how to stop.
    enum class Part { Clock, Stop, RaceCount, TaskCount, Target };

    // It comes within a second. Set what it is to show first. Only the task that was the last to show it hides it.
    void Show(std::initializer_list<Part> parts);
    void ShowPart(Part part, bool on);
    void Hide(float seconds = 0);

    void SetTime(int seconds);
    void SetCount(int count);
    void SetTotal(int count);
    void SetTarget(Name text, Name picture = "icon_target");  // a text of the common table

private:
    Name m_xCounted;  // the picture of what a task count counts
};
