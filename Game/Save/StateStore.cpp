/*
 * Holds the records of the current game and connects them with the objects whose state they carry.
 * A provider is restored as soon as it registers and again whenever SetRecords brings in another
 * game; Collect asks each living one to write its state anew. The store keeps only weak pointers,
 * so a provider ends when its owner lets go of what RegisterProvider returned. CWriteRecords and
 * CReadRecords turn the list into bytes and back.
 */
#include "Game/Save/StateStore.h"

#include <algorithm>

#include "Quessa/Kernel/Log.h"
#include "Veltra/World/WorldMode.h"

// ---- Records on the card: name, size, value, and a word that nobody uses, then the bytes.

void CWriteRecords(ByteWriter& image, const CStateRecords& records) {
    for (const CStateRecord& record : records) {
        image.Write(record.m_xName);
        image.Write(uint32_t(record.m_axBytes.size()));
        image.Write(record.m_iValue);
        image.Write(uint32_t(0));
        image.WriteBytes(record.m_axBytes);
    }
    // An empty header marks the end, and CReadRecords stops there.
    image.Fill(CStateRecord::HeaderSize);
}

CStateRecords CReadRecords(ByteReader image) {
    CStateRecords records;
    while (image.Left() >= CStateRecord::HeaderSize) {
        const auto name = image.Read<uint32_t>(), size = image.Read<uint32_t>(), value = image.Read<uint32_t>();
        image.Skip(4);
        // A size beyond the bytes that are left also ends the reading; the records before it are
        // kept.
        if ((name == 0 && size == 0) || size > image.Left()) break;
        const std::span<const uint8_t> bytes = image.ReadBytes(size);
        records.push_back({Name::FromHash(name), value, {bytes.begin(), bytes.end()}});
    }
    return records;
}

// ---- Who provides them

struct CStateStore::Provider {
    BlockId m_xId;
    Write m_fnWrite;
    Restore m_fnRestore;
};

CStateStore::Kept CStateStore::RegisterProvider(const BlockId& id, Write write, Restore restore) {
    auto provider = std::make_shared<Provider>(Provider{id, std::move(write), std::move(restore)});
    m_apxProviders.push_back(provider);
    // This runs before the caller has its result, so his object must be ready to be restored when
    // he registers.
    RestoreFrom(*provider);
    return provider;
}

CStateStore::Kept CRegisterProvider(const CStateStore::BlockId& id, CStateStore::Write write,
                                    CStateStore::Restore restore) {
    if (CStateStore* store = CStateStore::Find())
        return store->RegisterProvider(id, std::move(write), std::move(restore));
    // Without a store the object still gets the state of a new game, but nothing will save it.
    restore(nullptr);
    return nullptr;
}

// Those that are called may end others, and provide new ones.
template <class Use>
void CStateStore::ForEach(Use use) {
    std::erase_if(m_apxProviders, [](const auto& provider) { return provider.expired(); });
    // The loop runs over a copy, because a call may register another provider and so move the
    // list. A new one isn't visited in this round.
    for (const auto& place : std::vector(m_apxProviders)) {
        // The lock keeps a provider alive during its own call, even if its owner drops it there;
        // one that ended earlier in the round is skipped.
        if (Kept provider = place.lock()) use(*provider);
    }
}

// ---- The records of this game

static const CStateRecord* FindIn(const CStateRecords& records, Name name) {
    auto record = std::ranges::find(records, name, &CStateRecord::m_xName);
    return record == records.end() ? nullptr : &*record;
}

const CStateRecord* CStateStore::FindRecord(Name name) const {
    return FindIn(m_axRecords, name);
}

void CStateStore::RestoreFrom(const Provider& provider) {
    const CStateRecord* record = FindRecord(provider.m_xId.m_xName);
    // A record of another version is treated as if there were none.
    if (!record || record->GetVersion() != provider.m_xId.m_iVersion) return provider.m_fnRestore(nullptr);
    try {
        const std::vector<uint8_t> bytes = record->m_axBytes;  // it may be written anew meanwhile
        ByteReader reader(bytes);
        // The version stands before the provider's own bytes, where Collect put it.
        reader.Skip(sizeof(uint32_t));
        provider.m_fnRestore(&reader);
    } catch (const qkDamagedData& damage) {
        qkPrintf("Saved record %08x is damaged (%s) and begins anew\n", provider.m_xId.m_xName.GetHash(),
                 damage.what());
        // The provider may have stopped halfway, so it is called once more to clear what it had
        // read.
        provider.m_fnRestore(nullptr);
    }
}

// Two nodes may have one name.
static void PutInFront(CStateRecords& records, CStateRecord record) {
    // Of two records with one name, the one put in last stays.
    std::erase_if(records, [&](const CStateRecord& old) { return old.m_xName == record.m_xName; });
    records.insert(records.begin(), std::move(record));
}

void CStateStore::Collect() {
    CStateRecords records;
    ForEach([&](const Provider& provider) {
        const BlockId& id = provider.m_xId;
        ByteWriter writer;
        writer.Write(id.m_iVersion);
        provider.m_fnWrite(writer);
        // A provider that wrote nothing gets no new record, and an older one of its name is
        // carried over below.
        if (writer.Position() == sizeof(id.m_iVersion)) return;
        // Version and content are brought to a multiple of 16: 4 + 9 bytes become 16.
        writer.Align(16);
        // A block that belongs to season 2 gets FirstSeason + 2, which is what DropRecordsOfSeason
        // looks for; the others are marked Always.
        const uint32_t value =
            id.m_xSeason ? CStateRecord::FirstSeason + uint32_t(*id.m_xSeason) : CStateRecord::Always;
        PutInFront(records, {id.m_xName, value, writer.Bytes()});
    });
    for (CStateRecord& old : m_axRecords) {
        // Records without a living provider, such as those of a world that isn't loaded, would be
        // lost without this. They go behind the new ones.
        if (!FindIn(records, old.m_xName)) records.push_back(std::move(old));
    }
    m_axRecords = std::move(records);
}

void CStateStore::Put(CStateRecord record) {
    // No provider is told: a living one of that name doesn't see this record, and its next writing
    // replaces it.
    PutInFront(m_axRecords, std::move(record));
}

void CStateStore::DropRecordsOfSeason(int season) {
    std::erase_if(m_axRecords, [&](const CStateRecord& record) {
        return record.m_iValue == CStateRecord::FirstSeason + uint32_t(season);
    });
}

void CStateStore::SetRecords(CStateRecords records) {
    // The new records must be in place before the providers are called, since RestoreFrom looks
    // them up here.
    m_axRecords = std::move(records);
    m_iSlot.reset();
    ForEach([&](const Provider& provider) { RestoreFrom(provider); });
}

Name CGetBlockName(const CVWorldNode& node) {
    // The world's name goes into the hash, so nodes with the same id in two worlds get different
    // blocks.
    return Name::FromHash(qkStringCRCNoCase(node.GetWorld().GetWorldName(), node.GetId()));
}
