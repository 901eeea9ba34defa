// Small games and shows deal anew each time, unless somebody asked for the same cards.
#pragma once

#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/Options.h"

// Before anything is drawn: the option "seed=7" begins the random numbers there.
inline void CBeginDeal() {
    const CVOptions& options = CVOptions::Get();
    if (options.Find("seed")) qkRandomSeed = uint32_t(options.GetInt("seed", "", 0));
}
