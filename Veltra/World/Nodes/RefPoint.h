// A marked place, and the base of whatever the game puts at one.
#pragma once

#include "Veltra/World/NodeAdvanced.h"

class CVWorldNodeRefPoint : public CVWorldNodeAdvanced {
public:
    CVWorldNodeRefPoint() : CVWorldNodeAdvanced(CVNodeType::RefPoint) {}
};
