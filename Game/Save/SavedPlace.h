// Writes the place of a person, pet or thing into a block of the save.
#pragma once

#include "Game/World/SimulationObject.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/ByteWriter.h"

void CWritePlace(ByteWriter& block, const CSimulationObject::Place& place);

// Refuses a place outside of the world, or below a parent that doesn't exist.
CSimulationObject::Place CReadPlace(ByteReader& block, const CVMode_World& world);
