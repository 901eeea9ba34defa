// What the city shows of a running task, on overlays that all tasks share: the clock, how many of how many are done,
// and whom she looks for. A city without them shows nothing.
#pragma once

#include <initializer_list>

#include "Quessa/Kernel/Name.h"

struct CTaskHud {
    enum class Part { Clock, RaceCount, TaskCount, Target };  // of the counts one, each with a picture of its own

    static void Show(std::initializer_list<Part> parts);  // it comes within a second
    static void ShowPart(Part part, bool on);
    static void Hide(float seconds = 0);

    static void SetTime(int seconds);
    static void SetCount(int count);
    static void SetTotal(int count);
    static void SetTarget(Name text);  // of the common table
};
