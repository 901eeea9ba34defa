/*
 * Finds nodes through a multimap of plain pointers that owns none of them, so a node must be
 * removed before it is deleted or gets another name.
 */
#include "Veltra/World/NodeIndex.h"

#include <algorithm>

#include "Veltra/World/Node.h"

void CVNodeIndex::Add(CVWorldNode& node) {
    if (!node.GetName().empty()) m_apxNodes.emplace(node.GetId(), &node);
}

void CVNodeIndex::Remove(const CVWorldNode& node) {
    auto [begin, end] = m_apxNodes.equal_range(node.GetId());
    // Others may share the name, so the address decides.
    auto place = std::find_if(begin, end, [&](const auto& entry) { return entry.second == &node; });
    if (place != end) m_apxNodes.erase(place);
}

CVWorldNode* CVNodeIndex::Find(Name name) const {
    auto place = m_apxNodes.find(name);
    return place == m_apxNodes.end() ? nullptr : place->second;
}
