// Where somebody stands, as blocks hold it.
#pragma once

#include "Game/World/SimulationObject.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/ByteWriter.h"

void CWritePlace(ByteWriter& block, const CSimulationObject::Place& place);

// Refused when it is outside of the world, or on something that isn't there.
CSimulationObject::Place CReadPlace(ByteReader& block, const CVMode_World& world);
