// All that is dealt comes from the random generator that everybody shares.
#pragma once

#include <utility>

#include "Quessa/Kernel/Random.h"

template <class Row>
void CShuffle(Row& row) {
    for (size_t left = row.size(); left > 1; --left) std::swap(row[left - 1], row[size_t(qkRandom()) % left]);
}
