// Ways that go on in the navigation mesh of another sector.
#pragma once

#include "Veltra/Paths/NavMesh.h"

class CTransworldNavigationMesh : public CVWorldNodeNavMesh {
public:
    void Resolve() override;

private:
    static bool LeadsTo(const Edge& edge, const CVWorldNode& mesh);
};
