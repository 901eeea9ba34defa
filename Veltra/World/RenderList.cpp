/*
 * Collects an entry for each node and pass, then sorts them for drawing. Add culls a node, notes
 * its distance and writes the entries; Sort orders them by priority and then by key.
 */
#include "Veltra/World/RenderList.h"

#include <algorithm>
#include <tuple>

#include "Veltra/World/NodeAdvanced.h"

static float GetCameraDistance(const CVWorldNodeAdvanced& node, const qmVector& eye) {
    if (!node.m_pxWorldTransform) return 0;
    bool fromBounds = node.Has(CVNodeDistanceFromBounds);
    return qmDistanceSquared(eye, fromBounds ? node.GetWorldBoundsCentre() : node.m_pxWorldTransform->m_xPosition);
}

void CVRenderList::Add(CVWorldNodeAdvanced& node, const CVPortalView* view) {
    if (node.m_bCulled && !node.CullTest(m_xVolume, view)) return;
    // Set before the far limit is checked, so a node that is only too far away still counts as in
    // view.
    node.m_bInView = true;
    float distance = node.m_fCameraDistance = GetCameraDistance(node, m_xEye);
    if (node.m_fFarDistance > 0 && distance > node.m_fFarDistance) return;
    if (node.m_eVisibility == qdVisibility::Outside)
        node.m_eVisibility = qdVisibility::Crossing;  // the node wasn't tested against the view
    for (size_t i = 0; i < node.m_aiPriorities.size(); ++i) {
        const auto pass = CVPass(1 << i);
        if (!(node.m_iPasses & pass)) continue;
        // Near solid ones come first, for they hide the others; the rest is drawn over what lies behind it.
        float key = pass == CVPassSolid ? distance : -distance;
        // Squared distances of 4 and 9 give solid entries the keys 4 and 9, so the near one is
        // first. In other passes they give -4 and -9, and the far one is first.
        m_axEntries.push_back({node.m_aiPriorities[i], key, &node, pass, view});
    }
}

void CVRenderList::Sort() {
    // Stable, so entries that are alike in both keep the order in which they were added.
    std::ranges::stable_sort(m_axEntries, {},
                             [](const CVRenderEntry& entry) { return std::tuple(entry.m_iPriority, entry.m_fKey); });
}
