// Walks over a node and all below it, from the top down. Each bears that there is no node. With siblings, those beside
// it are visited, too, with all below them.
#pragma once

#include "Veltra/World/Sector.h"

// Returns how many nodes were visited.
template <class Visit>
int CNodeForEach(CVWorldNode* node, const Visit& visit, bool siblings = false) {
    if (!node) return 0;
    int count = 0;
    if (siblings) {
        const auto& ring = node->GetParent() ? node->GetParent()->GetChildren() : node->GetSector()->GetNodes();
        for (const auto& sibling : ring) count += CNodeForEach(sibling.get(), visit);
        return count;
    }
    visit(*node);
    for (const auto& child : node->GetChildren()) count += CNodeForEach(child.get(), visit);
    return count + 1;
}

inline void CNodeSetVisibleRecursive(CVWorldNode* node, bool visible, bool siblings = false) {
    CNodeForEach(
        node, [visible](CVWorldNode& each) { each.SetVisible(visible); }, siblings);
}

inline void CNodeSetEnabledRecursive(CVWorldNode* node, bool enabled, bool siblings = false) {
    CNodeForEach(
        node, [enabled](CVWorldNode& each) { each.SetEnabled(enabled); }, siblings);
}

// The first node whose entity class has the type of these settings, or, unless that must be exact, one derived from it.
template <class Settings>
CVWorldNode* CNodeFindByTypeId(CVWorldNode* node, bool exact) {
    if (!node) return nullptr;
    const auto* settings = node->GetEntityClass<Settings>();
    if (settings && (!exact || settings->GetInfo().m_iType == Settings::Info.m_iType)) return node;
    for (const auto& child : node->GetChildren()) {
        if (CVWorldNode* found = CNodeFindByTypeId<Settings>(child.get(), exact)) return found;
    }
    return nullptr;
}
