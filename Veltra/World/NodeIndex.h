// The nodes of a world by their names. Letter case does not count, and of several with one name the first is found.
#pragma once

#include <map>

#include "Quessa/Kernel/Name.h"

class CVWorldNode;

class CVNodeIndex {
public:
    void Add(CVWorldNode& node);  // those without a name are left out
    void Remove(const CVWorldNode& node);
    void Clear() { m_apxNodes.clear(); }

    CVWorldNode* Find(Name name) const;

private:
    std::multimap<Name, CVWorldNode*> m_apxNodes;
};
