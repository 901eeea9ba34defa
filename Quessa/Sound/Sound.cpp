#include "Quessa/Sound/Sound.h"

bool qsInit() {
    return true;
}
void qsShutdown() {}
