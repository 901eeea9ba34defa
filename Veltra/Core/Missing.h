// Tells of what is looked for and not there.
#pragma once

#include <set>

#include "Quessa/Kernel/Log.h"

// Once for each name: some are looked for in every frame.
inline void CVTellMissing(const char* kind, uint32_t name) {
    static std::set<uint32_t> s_aiTold;
    if (s_aiTold.insert(name).second) qkPrintf("There is no %s 0x%08x\n", kind, name);
}
