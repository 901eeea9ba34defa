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
    node.m_bInView = true;
    float distance = node.m_fCameraDistance = GetCameraDistance(node, m_xEye);
    if (node.m_fFarDistance > 0 && distance > node.m_fFarDistance) return;
    if (node.m_eVisibility == qdVisibility::Outside)
        node.m_eVisibility = qdVisibility::Crossing;  // the node wasn't tested against the view
    for (int pass = 0; pass < 4; ++pass) {
        if (!(node.m_iPasses >> pass & 1)) continue;
        // Pass 1 draws near ones first, for they hide the others; the rest is drawn over what lies behind it.
        float key = pass == 1 ? distance : -distance;
        m_axEntries.push_back({node.m_aiPriorities[size_t(pass)], key, &node, pass, view});
    }
}

void CVRenderList::Sort() {
    std::ranges::stable_sort(m_axEntries, {},
                             [](const CVRenderEntry& entry) { return std::tuple(entry.m_iPriority, entry.m_fKey); });
}
