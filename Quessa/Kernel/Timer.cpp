#include "Quessa/Kernel/Timer.h"

#include "Console/Console.h"

void qkSleep(uint32_t milliseconds) {
    qkTicks end = qkGetTicks() + milliseconds * qkTicksPerSecond / 1000;
    do Console::Wait();
    while (qkGetTicks() < end);
}
