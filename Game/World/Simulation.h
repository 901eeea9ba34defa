// The physics of the game's worlds: stiffer than the engine's own, so that nobody sinks into the ground.
#pragma once

#include "Veltra/Physics/Simulation.h"

class CGameSimulationNode : public CVWorldNodeSimulation {
public:
    void DrawBodies() const;  // with the option "bodies", for whoever looks for a fault there

protected:
    void Tune(qcSimulation& simulation) const override;
};
