// Small games, shows and deliveries are different each time, unless the option "seed" asks for the same one.
#pragma once

#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/Options.h"

// Call this before a game takes its first random number. With "seed=7" they begin at 7.
inline void CBeginDeal() {
    const CVOptions& options = CVOptions::Get();
    if (options.Find("seed")) qkRandomSeed = uint32_t(options.GetInt("seed", "", 0));
}
