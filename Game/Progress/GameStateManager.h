// Keeps in the save how the nodes below it stand: who comes back into its world finds it as it was left.
#pragma once

#include "Game/Save/StateStore.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/World/Nodes/RefPoint.h"

struct CECGameStateManager : CECEntityClass {
    static constexpr ECInfo Info{186, "GameState Manager", "CGameStateManager", 0};
};

class CGameStateManager : public CVWorldNodeRefPoint {
public:
    void Join() override;
    void Leave() override;

private:
    std::vector<CVWorldNode*> ListNodes() const;
    void Write(ByteWriter& block) const;
    void Restore(ByteReader* block);

    CStateStore::Kept m_pxKept;
};
