#include "Game/Hub/TransworldNavigationMesh.h"

#include <algorithm>

#include "Game/Hub/RoomRecords.h"

bool CTransworldNavigationMesh::LeadsTo(const Edge& edge, const CVWorldNode& mesh) {
    const auto* settings = dynamic_cast<const CECTransworldNavigationMeshEdge*>(edge.m_pxEntityClass.Get());
    return settings && settings->m_pxNeighbour.Get() == &mesh;
}

// Each mesh links only its own side, so the order in which they join doesn't matter.
void CTransworldNavigationMesh::Join() {
    CVWorldNodeNavMesh::Join();
    for (size_t i = 0; i < GetEdges().size(); ++i) {
        const auto* settings =
            dynamic_cast<const CECTransworldNavigationMeshEdge*>(GetEdges()[i].m_pxEntityClass.Get());
        auto* other = settings ? settings->m_pxNeighbour.As<CVWorldNodeNavMesh>() : nullptr;
        if (!other) continue;
        auto door = std::ranges::find_if(other->GetEdges(), [&](const Edge& edge) { return LeadsTo(edge, *this); });
        if (door != other->GetEdges().end()) AddLink(int(i), *other, std::max(door->m_aiCells[0], door->m_aiCells[1]));
    }
}
