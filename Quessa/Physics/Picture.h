// Pictures of what the physics sees and does, for whoever looks for a fault there.
#pragma once

#include "Quessa/Physics/Simulation.h"

void qcDrawShape(const qcShape& shape, const qColour& colour);
void qcDrawMesh(const qcMeshInstance& mesh);  // each surface in its colour

// Those of the last move, when the world keeps them: lines so many units long for each unit of force.
void qcDrawForces(const qcSimulation& world, float scale);

// How many milliseconds the phases of the last frame took, when the world measures them.
void qcDrawTimes(const qcSimulation& world);
