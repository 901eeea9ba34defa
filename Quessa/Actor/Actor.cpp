#include "Quessa/Actor/Actor.h"

bool qaInit() {
    return true;
}
void qaShutdown() {}
