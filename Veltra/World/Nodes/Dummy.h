// Holds a place in the tree of nodes, and has nothing more in a template than its name.
#pragma once

#include "Veltra/World/Node.h"

class CVWorldNodeDummy : public CVWorldNode {
public:
    using Record = void;

    CVWorldNodeDummy() : CVWorldNode(CVNodeType::Dummy) {}
};
