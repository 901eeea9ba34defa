// The shadow that girls, people and pets throw on the ground: that of a simpler figure in the same pose.
#pragma once

#include "Game/World/SimulationObject.h"

// It fades with the distance, and with the lights of these groups that reach the figure.
void CDrawFigureShadow(const CSimulationObject& figure, CVActorResource* shadow, uint32_t lightGroups);
