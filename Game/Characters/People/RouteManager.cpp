#include "Game/Characters/People/RouteManager.h"

#include "Veltra/Paths/NavMesh.h"

std::vector<qmVector> CRouteManager::FindRoute(const qmVector& start, const qmVector& goal) const {
    using Mesh = CVWorldNodeNavMesh;
    std::vector<qmVector> route =
        Mesh::FindRoute(start, Mesh::FindCell(GetWorld(), start), goal, Mesh::FindCell(GetWorld(), goal));
    if (!route.empty()) route.erase(route.begin());
    return route;
}
