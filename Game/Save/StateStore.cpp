#include "Game/Save/StateStore.h"

#include <algorithm>

#include "Quessa/Kernel/Log.h"
#include "Veltra/World/WorldMode.h"

struct CStateStore::Entry {
    BlockId m_xId;
    Write m_fnWrite;
    Restore m_fnRestore;
};

CStateStore::Kept CStateStore::RegisterProvider(const BlockId& id, Write write, Restore restore) {
    auto entry = std::make_shared<Entry>(Entry{id, std::move(write), std::move(restore)});
    m_apxEntries.push_back(entry);
    RestoreFrom(*entry);
    return entry;
}

CStateStore::Kept CRegisterProvider(const CStateStore::BlockId& id, CStateStore::Write write,
                                    CStateStore::Restore restore) {
    if (CStateStore* store = CStateStore::Find())
        return store->RegisterProvider(id, std::move(write), std::move(restore));
    restore(nullptr);
    return nullptr;
}

// Those that are used may end others, and ask for new ones.
template <class Use>
void CStateStore::ForEach(Use use) {
    std::erase_if(m_apxEntries, [](const auto& entry) { return entry.expired(); });
    for (const auto& place : std::vector(m_apxEntries)) {
        if (Kept entry = place.lock()) use(*entry);
    }
}

CStateStore::Block* CStateStore::FindBlock(Name name) {
    auto place = std::ranges::find(m_axBlocks, name, [](const Block& block) { return block.m_xId.m_xName; });
    return place == m_axBlocks.end() ? nullptr : &*place;
}

void CStateStore::RestoreFrom(const Entry& entry) {
    const Block* block = FindBlock(entry.m_xId.m_xName);
    if (!block || block->m_xId.m_iVersion != entry.m_xId.m_iVersion) return entry.m_fnRestore(nullptr);
    try {
        std::vector<uint8_t> bytes = block->m_axBytes;  // it may be written anew meanwhile
        ByteReader reader(bytes);
        entry.m_fnRestore(&reader);
    } catch (const qkDamagedData& damage) {
        qkPrintf("Saved block %08x is damaged (%s) and begins anew\n", entry.m_xId.m_xName.GetHash(), damage.what());
        entry.m_fnRestore(nullptr);
    }
}

void CStateStore::Collect() {
    ForEach([&](const Entry& entry) {
        ByteWriter writer;
        entry.m_fnWrite(writer);
        if (writer.Bytes().empty()) return;
        Block* block = FindBlock(entry.m_xId.m_xName);
        if (!block) block = &m_axBlocks.emplace_back();
        *block = {entry.m_xId, writer.Bytes()};
    });
}

void CStateStore::EndSeason(int season) {
    std::erase_if(m_axBlocks, [&](const Block& block) { return block.m_xId.m_xSeason == season; });
}

void CStateStore::SetBlocks(Blocks blocks) {
    m_axBlocks = std::move(blocks);
    ForEach([&](const Entry& entry) { RestoreFrom(entry); });
}

Name CGetBlockName(const CVWorldNode& node) {
    return Name::FromHash(qkStringCRCNoCase(node.GetWorld().GetWorldName(), node.GetId()));
}
