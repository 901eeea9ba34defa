/*
 * Saves and restores the state of the nodes below this one. Resolve registers the two functions
 * for it under a name made from this node, and Unresolve lets go of them. Each node is stored
 * under its id and looked up by it in the world, so the order of the nodes may change between
 * saving and loading.
 */
#include "Game/Progress/GameStateManager.h"

#include "Game/Progress/Progress.h"
#include "Game/World/NodeWalks.h"
#include "Veltra/World/WorldMode.h"

void CGameStateManager::Resolve() {
    CVWorldNodeRefPoint::Resolve();
    SetFlag(CVNodeTimerRuns, true);
    m_bWantsUpdate = true;
    m_pxKept = CRegisterProvider(*this, {CGetBlockName(*this), 6}, &CGameStateManager::WriteNodeStates,
                                 &CGameStateManager::RestoreNodeStates);
}

void CGameStateManager::Unresolve() {
    // Let go in the reverse order of Resolve, before the base class.
    m_pxKept = nullptr;
    CVWorldNodeRefPoint::Unresolve();
}

std::vector<CVWorldNode*> CGameStateManager::ListNodes() const {
    std::vector<CVWorldNode*> list;
    for (const auto& child : GetChildren()) {
        CNodeForEach(child.get(), [&](CVWorldNode& node) { list.push_back(&node); });
    }
    return list;
}

void CGameStateManager::WriteNodeStates(ByteWriter& block) const {
    block.Write(m_iCounter);
    block.Write(m_fTimer);
    const std::vector<CVWorldNode*> nodes = ListNodes();
    block.Write(uint32_t(nodes.size()));
    for (const CVWorldNode* node : nodes) {
        block.Write(node->GetId());
        block.Write(uint16_t(node->Has(CVNodeEnabled)));
        block.Write(node->m_iCounter);
        block.Write(node->m_fTimer);
    }
}

void CGameStateManager::RestoreNodeStates(ByteReader* block) {
    // Without a stored block the defaults apply: all nodes enabled, and a counter of 100 in season
    // 0, else 0, also when there is no progress.
    if (!block) {
        const CProgress* progress = CProgress::Find();
        m_iCounter = progress && progress->GetSeason() == 0 ? 100 : 0;
        for (CVWorldNode* node : ListNodes()) node->SetEnabled(true);
        return;
    }
    m_iCounter = block->Read<int>();
    m_fTimer = block->Read<float>();
    // 4 for the id, 2 for the flag and 4 each for counter and timer, as WriteNodeStates lays them
    // out.
    constexpr size_t BytesEach = 14;
    for (uint32_t left = block->ReadCount(BytesEach); left > 0; --left) {
        const Name name = Name::FromHash(block->Read<uint32_t>());
        const bool enabled = block->Read<uint16_t>();
        const int counter = block->Read<int>();
        const auto timer = block->Read<float>();
        CVWorldNode* node = GetWorld().FindNode(name);
        // Tested after all four fields are read, so that the next record starts at the right byte.
        if (!node) continue;  // the world is another one now
        node->SetEnabled(enabled);
        node->m_iCounter = counter;
        node->m_fTimer = timer;
    }
}
