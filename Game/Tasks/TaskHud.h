// What the city shows of a running task, on overlays that all tasks share: the clock, how many of how many are done,
// and whom she looks for. A city without them shows nothing.
#pragma once

#include <initializer_list>

#include "Quessa/Kernel/Name.h"

class CTask;

struct CTaskHud {
    enum class Part { Clock, RaceCount, TaskCount, Target };  // of the counts one, each with a picture of its own

    // It comes within a second, and whoever had it before loses it.
    static void Show(const CTask& task, std::initializer_list<Part> parts);
    static void ShowPart(Part part, bool on);
    static void Hide(const CTask& task, float seconds = 0);  // unless it is another's by now
    static bool IsFor(const CTask& task);

    // In each frame, for a task that goes on while she is at another one, which has the display meanwhile.
    static void ShowWhenFree(const CTask& task, std::initializer_list<Part> parts, int count, int total);

    static void SetTime(int seconds);
    static void SetCount(int count);
    static void SetTotal(int count);
    static void SetTarget(Name text);  // of the common table
};
