// Finds ways round walls for everybody who walks by himself.
#pragma once

#include "Veltra/Core/Singleton.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CRouteManager : public CVWorldNodeRefPoint, public CVSingleton<CRouteManager> {
public:
    // The points of the way, from the first one behind the start to the goal. None: there is no way.
    std::vector<qmVector> FindRoute(const qmVector& start, const qmVector& goal);

    size_t m_iLongestRoute = 0;  // points of it, the start among them; for who looks into the program
};
