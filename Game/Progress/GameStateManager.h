// Keeps in the save which of the nodes below this one are enabled, with their counters and timers.
#pragma once

#include "Game/Save/StateStore.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/World/Nodes/RefPoint.h"

struct CECGameStateManager : CECEntityClass {
    static constexpr ECInfo Info{186, "GameState Manager", "CGameStateManager", 0};
};

class CGameStateManager : public CVWorldNodeRefPoint {
public:
    void Resolve() override;
    void Unresolve() override;

private:
    std::vector<CVWorldNode*> ListNodes() const;
    void WriteNodeStates(ByteWriter& block) const;
    void RestoreNodeStates(ByteReader* block);

    CStateStore::Kept m_pxKept;
};
