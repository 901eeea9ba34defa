// As long as this is kept whoever strolls about stands still, and beside the way of a race, not on it.
#pragma once

#include <vector>

#include "Veltra/World/WorldMode.h"

class CBystanders {
public:
    CBystanders(CVMode_World& world, const std::vector<qmVector>& way);
    ~CBystanders();
    CBystanders(const CBystanders&) = delete;

private:
    std::vector<ECNodeRef> m_axStopped;
};
