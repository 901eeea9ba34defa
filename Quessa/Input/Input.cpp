/*
 * Starts and stops input without any work; starting always succeeds.
 */
#include "Quessa/Input/Pads.h"

bool qiInit() {
    return true;
}
void qiShutdown() {}
