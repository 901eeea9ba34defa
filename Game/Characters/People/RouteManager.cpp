#include "Game/Characters/People/RouteManager.h"

#include <algorithm>

#include "Veltra/Paths/NavMesh.h"

std::vector<qmVector> CRouteManager::FindRoute(const qmVector& start, const qmVector& goal) const {
    constexpr float Beside = 60;  // the mesh ends a step before each wall, but somebody may stand there
    CVNavPlace from = CVWorldNodeNavMesh::FindCell(GetWorld(), start),
               to = CVWorldNodeNavMesh::FindCell(GetWorld(), goal);
    if (std::max(from.m_fSquaredDistance, to.m_fSquaredDistance) > Beside * Beside) return {};
    std::vector<qmVector> route = CVWorldNodeNavMesh::FindPath(start, from, goal, to);
    if (!route.empty()) route.erase(route.begin());
    return route;
}
