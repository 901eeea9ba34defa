// What is dealt comes from the random generator that everybody shares.
#pragma once

#include <algorithm>
#include <vector>

#include "Quessa/Kernel/Random.h"

// So many different numbers below "offered". One that is taken gives way to the next free one.
inline std::vector<int> CDrawNumbers(int count, int offered) {
    std::vector<int> drawn;
    for (int i = 0; i < count; ++i) {
        int number = qkRandom() % offered;
        while (std::ranges::find(drawn, number) != drawn.end()) number = (number + 1) % offered;
        drawn.push_back(number);
    }
    return drawn;
}
