// What bodies do in a sector's frame, and what stands in the way of a ray.
#include "Quessa/Physics/Simulation.h"
#include "Veltra/Physics/SimObject.h"
#include "Veltra/Physics/Simulation.h"
#include "Veltra/World/Sector.h"
#include "Veltra/World/WorldMode.h"

// The order matters: the simulations step, the nodes take the places of their bodies, the
// transforms pass that on to what hangs below, and only then can the bodies of attached nodes
// follow.
void CVSector::UpdateSimulation() {
    ForEach(CVNodeType::Simulation, [&](CVWorldNode& node) {
        if (IsUpdated(node)) static_cast<CVWorldNodeSimulation&>(node).Step();
    });
    ForEach(CVNodeType::SimObject, [&](CVWorldNode& node) {
        auto& object = static_cast<CVWorldNodeSimObject&>(node);
        object.Suspend(!IsUpdated(node));
        if (IsUpdated(node)) object.SyncNodeFromBody();
    });
    m_iSimulatedFrame = m_xWorld.GetFrame();
    ForEachAdvanced([](CVWorldNodeAdvanced& node) { node.PropagateTransform(); });
    ForEach(CVNodeType::SimObject,
            [](CVWorldNode& node) { static_cast<CVWorldNodeSimObject&>(node).MoveAttachedBody(); });
}

std::optional<qcRayResult> CVSector::RayCast(const qmVector& start, const qmVector& delta, const CVWorldNode* ignored,
                                             const RayFilter& accepts) {
    CVSector* global = m_xWorld.GetGlobalSector();
    bool hasPhysics = CVWorldNodeSimulation::FindFirst(this);
    // A sector without a simulation of its own asks the global one; the test against this keeps
    // the global sector from calling itself forever.
    if (!hasPhysics && global && global != this) return global->RayCast(start, delta, ignored, accepts);

    // Water and its like belong to the group that no ray meets.
    const qcQuery query{.m_iExcludedGroups = qcGroupNotThisRay, .m_bNearestOnly = !ignored && !accepts};
    std::optional<qcRayResult> nearest;
    ForEach(CVNodeType::Simulation, [&](CVWorldNode& node) {
        qcSimulation* simulation = static_cast<CVWorldNodeSimulation&>(node).GetSimulation();
        if (!simulation) return;
        // The first hit that passes ends the search in this simulation, so the hits must come
        // nearest first. With an ignored node or a filter the query asks for all hits, since the
        // nearest may be one to skip.
        for (const qcRayResult& hit : qcRayCast(*simulation, start, delta, query)) {
            if (ignored && hit.m_pxBody->m_pxUserData == ignored) continue;
            if (accepts && !accepts(hit)) continue;
            if (!nearest || hit.m_axContacts[0].m_fFraction < nearest->m_axContacts[0].m_fFraction) nearest = hit;
            return;
        }
    });
    return nearest;
}
