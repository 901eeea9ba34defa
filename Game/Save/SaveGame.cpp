// An image begins with its name and the number of its blocks. Each block has its name, the length of its data, its
// season and its version before them.
#include "Game/Save/SaveGame.h"

#include "Game/Save/StateStore.h"
#include "Quessa/Kernel/Log.h"

constexpr Name ImageName = "__GAMEDATA__";
constexpr uint32_t BlockHeaderSize = 16;
constexpr uint32_t NoSeason = 0, FirstSeason = 0xf0000000;

std::vector<uint8_t> CSaveGameData() {
    CStateStore& store = CStateStore::Get();
    store.Collect();
    ByteWriter image;
    image.Write(ImageName);
    image.Write(uint32_t(0));
    uint32_t count = 0;
    for (const auto& [id, bytes] : store.GetBlocks()) {
        if (image.Position() + BlockHeaderSize + bytes.size() > CGameImageSize) {
            qkPrintf("Saved block %08x is left out: the save is full\n", id.m_xName.GetHash());
            continue;
        }
        ++count;
        image.Write(id.m_xName);
        image.Write(uint32_t(bytes.size()));
        image.Write(id.m_xSeason ? FirstSeason + uint32_t(*id.m_xSeason) : NoSeason);
        image.Write(id.m_iVersion);
        image.WriteBytes(bytes);
    }
    image.WriteAt(4, count);
    image.Fill(CGameImageSize - image.Position());
    return image.Bytes();
}

static CStateStore::Blocks ReadBlocks(ByteReader image) {
    ByteReader::Check(image.Read<uint32_t>() == ImageName, "no game in it");
    CStateStore::Blocks blocks;
    for (uint32_t count = image.ReadCount(BlockHeaderSize); count > 0; --count) {
        Name name = Name::FromHash(image.Read<uint32_t>());
        auto size = image.Read<uint32_t>(), season = image.Read<uint32_t>(), version = image.Read<uint32_t>();
        std::span<const uint8_t> bytes = image.ReadBytes(size);
        CStateStore::BlockId id{name, version};
        if (season != NoSeason) id.m_xSeason = int(season - FirstSeason);
        blocks.push_back({id, {bytes.begin(), bytes.end()}});
    }
    return blocks;
}

bool CLoadGameData(std::span<const uint8_t> image) {
    try {
        CStateStore::Get().SetBlocks(ReadBlocks(ByteReader(image)));
        return true;
    } catch (const qkDamagedData& damage) {
        qkPrintf("The save cannot be read: %s\n", damage.what());
        return false;
    }
}

void CResetGame() {
    CStateStore::Get().SetBlocks({});
}
