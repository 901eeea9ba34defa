/*
 * Averages spans of ticks over whole periods of samples, and waits by giving the console turns
 * until the clock has passed the end.
 */
#include "Quessa/Kernel/Timer.h"

#include "Console/Console.h"

bool qkProfileTimerStop(qkProfileTimer& timer) {
    timer.m_iTotal += qkGetTicks() - timer.m_iStart;
    if (++timer.m_iSamples < timer.m_iPeriod) return false;
    timer.m_iAverage = timer.m_iTotal / qkTicks(timer.m_iSamples);
    timer.m_iTotal = 0;
    timer.m_iSamples = 0;
    return true;
}

void qkSleep(uint32_t milliseconds) {
    qkTicks end = qkGetTicks() + qkMillisecondsToTicks(float(milliseconds));
    do Console::Wait();
    while (qkGetTicks() < end);
}
