// What the city shows of a running task, on overlays that all tasks share: the clock, how many of how many are done,
// and whom or what she looks for. A city without them shows nothing.
#pragma once

#include <initializer_list>
#include <string>

#include "Quessa/Kernel/Name.h"

std::u16string CWriteTime(int seconds);  // "1:05"

class CTask;

class CTaskHud {
public:
    explicit CTaskHud(const CTask& task, Name counted = "icon_paper") : m_xTask(task), m_xCounted(counted) {}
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
    void KeepCount(int done, int total);  // in each frame: it is shown whenever the city shows this task's name
    void SetTarget(Name text, Name picture = "icon_target");  // a text of the common table

    // Large, in the middle, for a moment.
    static void Call(Name text);

    // The city names another task, or null: what the others count would seem to be its.
    static void OnTaskNamed(const CTask* task);

private:
    const CTask& m_xTask;
    Name m_xCounted;  // the picture of what a task count counts
    int m_iCount = 0;
};
