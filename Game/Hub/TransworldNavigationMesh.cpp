#include "Game/Hub/TransworldNavigationMesh.h"

#include <algorithm>
#include <ranges>

#include "Game/Hub/RoomRecords.h"

bool CTransworldNavigationMesh::LeadsTo(const Edge& edge, const CVWorldNode& mesh) {
    const auto* settings = dynamic_cast<const CECTransworldNavigationMeshEdge*>(edge.m_pxEntityClass.Get());
    return settings && settings->m_pxNeighbour.Get() == &mesh;
}

// Each mesh links only its own side, so the order in which they join doesn't matter.
void CTransworldNavigationMesh::Resolve() {
    CVWorldNodeNavMesh::Resolve();
    for (size_t i = 0; i < GetEdges().size(); ++i) {
        const Edge& here = GetEdges()[i];
        const auto* settings = dynamic_cast<const CECTransworldNavigationMeshEdge*>(here.m_pxEntityClass.Get());
        auto* other = settings ? settings->m_pxNeighbour.As<CVWorldNodeNavMesh>() : nullptr;
        if (!other) continue;
        // Where a passage is as wide as several cells, the door that lies opposite.
        auto doors = other->GetEdges() | std::views::filter([&](const Edge& edge) { return LeadsTo(edge, *this); });
        auto door = std::ranges::min_element(
            doors, {}, [&](const Edge& edge) { return qmDistance(edge.m_xA + edge.m_xB, here.m_xA + here.m_xB); });
        if (door != doors.end()) AddLink(int(i), *other, std::max(door->m_aiCells[0], door->m_aiCells[1]));
    }
}
