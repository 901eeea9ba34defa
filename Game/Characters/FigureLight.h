// How girls and people stand in the light: coloured by one of their own.
#pragma once

#include "Game/World/SimulationObject.h"

class CFigureLight {
public:
    // Once a frame, for a figure that a light of its own colours. True when it has just got its material.
    bool Update(const CSimulationObject& figure, const ECNodeRef& light, int strength);
    const Ref<CVMaterialStages>& GetMaterial() const { return m_pxRamp; }

private:
    Ref<CVMaterialStages> m_pxRamp;  // from dark to bright
};
