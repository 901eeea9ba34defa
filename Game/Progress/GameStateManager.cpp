#include "Game/Progress/GameStateManager.h"

#include "Game/Progress/Progress.h"
#include "Veltra/World/WorldMode.h"

void CGameStateManager::Join() {
    CVWorldNodeRefPoint::Join();
    SetFlag(CVNodeTimerRuns, true);
    m_bWantsUpdate = true;
    m_pxKept =
        CRegisterProvider(*this, {CGetBlockName(*this), 5}, &CGameStateManager::Write, &CGameStateManager::Restore);
}

void CGameStateManager::Leave() {
    m_pxKept = nullptr;
    CVWorldNodeRefPoint::Leave();
}

static void List(const CVWorldNode& parent, std::vector<CVWorldNode*>& list) {
    for (const auto& child : parent.GetChildren()) {
        list.push_back(child.get());
        List(*child, list);
    }
}

std::vector<CVWorldNode*> CGameStateManager::ListNodes() const {
    std::vector<CVWorldNode*> list;
    List(*this, list);
    return list;
}

void CGameStateManager::Write(ByteWriter& block) const {
    std::vector<CVWorldNode*> nodes = ListNodes();
    block.Write(m_iCounter);
    block.Write(m_fTimer);
    block.Write(uint32_t(nodes.size()));
    for (const CVWorldNode* node : nodes) {
        block.Write(node->GetId());
        block.Write(uint8_t(node->Has(CVNodeEnabled)));
        block.Write(node->m_iCounter);
        block.Write(node->m_fTimer);
    }
}

void CGameStateManager::Restore(ByteReader* block) {
    if (!block) {
        const CProgress* progress = CProgress::Find();
        m_iCounter = progress && progress->m_iSeason == 0 ? 100 : 0;
        for (CVWorldNode* node : ListNodes()) node->SetEnabled(true);
        return;
    }
    m_iCounter = block->Read<int>();
    m_fTimer = block->Read<float>();
    constexpr size_t BytesEach = 13;
    for (uint32_t count = block->ReadCount(BytesEach); count > 0; --count) {
        CVWorldNode* node = GetWorld().FindNode(Name::FromHash(block->Read<uint32_t>()));
        bool isEnabled = block->Read<uint8_t>();
        int counter = block->Read<int>();
        auto timer = block->Read<float>();
        if (!node) continue;  // the world is another one now
        node->SetEnabled(isEnabled);
        node->m_iCounter = counter;
        node->m_fTimer = timer;
    }
}
