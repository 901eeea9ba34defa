// Writes the place of a person, pet or thing into a block of the save.
#pragma once

#include "Game/World/SimulationObject.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/ByteWriter.h"

void CWritePlace(ByteWriter& block, const CSimulationObject::Place& place);

// Refuses a place outside of the world, or below a parent that doesn't exist.
CSimulationObject::Place CReadPlace(ByteReader& block, const CVMode_World& world);

// ---- Somebody who lives in the city: 44 bytes

struct CSavedNode {
    CSimulationObject::Place m_xPlace;
    bool m_bDetached, m_bWantsUpdate;
    uint32_t m_iWord;  // of his own
};
void CWriteNode(ByteWriter& block, const CSimulationObject& node, uint32_t word);
CSavedNode CReadNode(ByteReader& block, const CVMode_World& world);  // refuses a place outside of the world
void CRestoreNode(CSimulationObject& node, const CSavedNode& saved);
