// Sets: scenery that never moves, cut into cells, so that only those in view are drawn.
#pragma once

#include "Quessa/Actor/ActorData.h"

struct qaSetCell : qaMeshBlock {
    qmVector m_xMinimum, m_xMaximum;
};

struct qaSetGrid : qkResource, qkHeapObject<qkModule::qActor> {
    std::vector<qaSetCell> m_axCells;
};

// Draws the set where the object matrix places it.
void qaDrawSetGrid(const qaSetGrid& set, qaPass pass);

std::unique_ptr<qkResource> qaLoadSetGrid(ByteReader data, const qkResourceOrigin& origin);
