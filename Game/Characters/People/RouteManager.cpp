/*
 * Asks the navigation mesh for the cells of both ends and for the points that join them.
 */
#include "Game/Characters/People/RouteManager.h"

#include <algorithm>

#include "Veltra/Paths/NavMesh.h"

std::vector<qmVector> CRouteManager::FindRoute(const qmVector& start, const qmVector& goal) {
    const CVNavPlace from = CVWorldNodeNavMesh::FindCell(GetWorld(), start),
                     to = CVWorldNodeNavMesh::FindCell(GetWorld(), goal);
    // An end off the mesh gives the same empty list as no way.
    if (!from.IsInside() || !to.IsInside()) return {};
    std::vector<qmVector> route = CVWorldNodeNavMesh::FindPath(start, from, goal, to);
    m_iLongestRoute = std::max(m_iLongestRoute, route.size());
    if (!route.empty()) route.erase(route.begin());
    return route;
}
