#include "Game/World/Queries.h"

// Nothing that stands in a world has a body yet.
std::vector<CHit> CRayCast(CGameMode_World&, const qmVector&, const qmVector&, const CQueryOptions&) {
    return {};
}

std::vector<CHit> CShapeCast(CGameMode_World&, const qcShape&, const qmVector&, const qmVector&, const CQueryOptions&) {
    return {};
}
