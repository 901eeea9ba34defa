// The image holds "__GAMEDATA__", in which lie all records but those of pictures, and these behind it.
#include "Game/Save/SaveGame.h"

#include <algorithm>

#include "Game/Save/StateStore.h"
#include "Quessa/Kernel/Log.h"

constexpr Name GameName = "__GAMEDATA__";

static bool IsOfPictures(const CStateRecord& record) {
    return std::ranges::find(CPictureRecords::All, record.m_xName) != std::end(CPictureRecords::All);
}

std::vector<uint8_t> CSaveGameData() {
    // Without this the records would still be those of the last collecting or loading.
    CStateStore::Get().Collect();
    CStateRecords game, all;
    for (const CStateRecord& record : CStateStore::Get().GetRecords()) {
        (IsOfPictures(record) ? all : game).push_back(record);
    }
    // It goes in empty, so that the sum below counts just its header; its content follows once it
    // is clear what fits.
    all.insert(all.begin(), {GameName});

    constexpr size_t Marks = 2 * CStateRecord::HeaderSize;  // at the end of both images
    size_t used = Marks;
    // Pictures take their room first, so only records of the game can be left out.
    for (const CStateRecord& record : all) used += record.GetSize();
    std::erase_if(game, [&](const CStateRecord& record) {
        // A record that is too large doesn't end the search: with 500 bytes left, one of 600 is
        // dropped and a later one of 300 still gets in.
        const bool fits = used + record.GetSize() <= CGameImageSize;
        if (fits) used += record.GetSize();
        if (!fits) qkPrintf("Saved record %08x is left out: the save is full\n", record.m_xName.GetHash());
        return !fits;
    });

    ByteWriter inner, image;
    CWriteRecords(inner, game);
    all.front().m_axBytes = inner.Bytes();
    CWriteRecords(image, all);
    image.Fill(CGameImageSize - image.Position());
    return image.Bytes();
}

bool CLoadGameData(std::span<const uint8_t> image) {
    CStateRecords records = CReadRecords(ByteReader(image));
    const auto game = std::ranges::find(records, GameName, &CStateRecord::m_xName);
    // Returning before SetRecords leaves the running game as it is.
    if (game == records.end()) {
        qkPrintf("The save holds no game\n");
        return false;
    }
    // The inner records are copies, so they outlive the outer one that is erased next.
    const CStateRecords inner = CReadRecords(ByteReader(game->m_axBytes));
    records.erase(game);
    records.insert(records.begin(), inner.begin(), inner.end());
    CStateStore::Get().SetRecords(std::move(records));
    return true;
}

void CResetGame() {
    // With no records, each provider is restored with null and begins anew.
    CStateStore::Get().SetRecords({});
}
