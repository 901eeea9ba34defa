// The physics of the game's worlds: stiffer than the engine's own, so that nobody sinks into the ground.
#pragma once

#include "Veltra/Physics/Simulation.h"

class CGameSimulationNode : public CVWorldNodeSimulation {
protected:
    void Tune(qcSimulation& simulation) const override;
};
