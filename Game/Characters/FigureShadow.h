// The shadow of girls, people and pets: the ground within a simpler figure, in the same pose, is dark.
#pragma once

#include "Game/World/SimulationObject.h"

constexpr float CFarthestShadow = 1000;  // units from the camera

// How dark it is: up to 128.
void CDrawFigureShadow(const CSimulationObject& figure, CVActorResource* shadow, int darkness);
