/*
 * Registers small providers with a state store and follows their numbers through records, whole
 * save images and back. A provider's writer is called when the store collects; its reader is
 * called on registration, on loading and on a reset, with null when no fitting record exists.
 * Records are found by name and version, may belong to a season, and stay in the store after their
 * provider has gone.
 */
#include "Game/Save/StateStore.h"

#include <gtest/gtest.h>

#include "Game/Save/SaveGame.h"

namespace {

// Keeps one number; -1 when it had to begin anew.
struct Keeper {
    // Both callbacks capture this, so a Keeper has to stay where it was built for as long as it is
    // registered.
    Keeper(CStateStore& store, const CStateStore::BlockId& id)
        : m_pxKept(store.RegisterProvider(
              id,
              [this](ByteWriter& block) {
                  if (m_bWrites) block.Write(m_iValue);
              },
              [this](ByteReader* block) {
                  // Set before reading, so that a record too short for the number leaves -1 behind
                  // rather than the former value.
                  m_iValue = -1;
                  if (block) m_iValue = block->Read<int>();
              })) {}

    // The value and the flag must be declared before the handle. Registration already calls the
    // reader, and a later initializer would overwrite the number just read with 0.
    int m_iValue = 0;
    bool m_bWrites = true;
    CStateStore::Kept m_pxKept;
};

struct StateStore : testing::Test {
    // The temporary Keeper is registered, receives its record at once and is gone again at the end
    // of the statement, so this shows what the store would hand to a newcomer.
    int ValueOf(const CStateStore::BlockId& id) { return Keeper(m_xStore, id).m_iValue; }

    CStateStore m_xStore;
};

}  // namespace

TEST_F(StateStore, RecordsOutliveThoseWhoWroteThem) {
    {
        Keeper keeper(m_xStore, {"one", 1});
        EXPECT_EQ(keeper.m_iValue, -1);
        keeper.m_iValue = 5;
        m_xStore.Collect();
        keeper.m_iValue = 6;
        // A provider that writes nothing leaves its former record in place: 5 stays, and the 6 is
        // never stored.
        keeper.m_bWrites = false;
        m_xStore.Collect();
    }
    m_xStore.Collect();
    // Upper and lower case make no difference in a name, but the version must match exactly.
    EXPECT_EQ(ValueOf({"ONE", 1}), 5);
    EXPECT_EQ(ValueOf({"one", 2}), -1);  // another version
    EXPECT_EQ(ValueOf({"two", 1}), -1);
}

TEST_F(StateStore, ASeasonTakesItsRecordsAlong) {
    {
        // The third number is the season. The last one has none, so dropping a season can't take
        // it along.
        Keeper spring(m_xStore, {"spring", 1, 0}), summer(m_xStore, {"summer", 1, 1}), always(m_xStore, {"always", 1});
        spring.m_iValue = summer.m_iValue = always.m_iValue = 3;
        m_xStore.Collect();
    }
    m_xStore.DropRecordsOfSeason(0);
    EXPECT_EQ(ValueOf({"spring", 1, 0}), -1);
    EXPECT_EQ(ValueOf({"summer", 1, 1}), 3);
    EXPECT_EQ(ValueOf({"always", 1}), 3);
}

// As a hex viewer shows it: the game's record holds an image of its own, and pictures lie behind it.
TEST_F(StateStore, TheImageHasItsRecordsOneBehindTheOther) {
    Keeper one(m_xStore, {"one", 7, 2}), two(m_xStore, {"two", 1}), poster(m_xStore, {"__gamedata_poster__", 9});
    one.m_iValue = 0x01020304, two.m_iValue = 5, poster.m_iValue = 6;
    const std::vector<uint8_t> image = CSaveGameData();
    ASSERT_EQ(image.size(), CGameImageSize);
    ByteReader words(image);
    // Every record has a head of four words: hash, size, season mark and a zero. Version and value
    // take 8 bytes and are padded to 16, so a record needs 32 bytes with its head. The game's
    // record therefore holds 32 + 32 + 16 for the empty head at the end = 80. Season 2 appears as
    // 0xf0000002, no season as 0. The one registered last stands first.
    const uint32_t expected[] = {Name("__GAMEDATA__").GetHash(),
                                 80,
                                 0,
                                 0,  // its size is that of both records and their end
                                 Name("two").GetHash(),
                                 16,
                                 0,
                                 0,
                                 1,
                                 5,
                                 0,
                                 0,  //
                                 Name("one").GetHash(),
                                 16,
                                 0xf0000002,
                                 0,
                                 7,
                                 0x01020304,
                                 0,
                                 0,  //
                                 0,
                                 0,
                                 0,
                                 0,  //
                                 Name("__gamedata_poster__").GetHash(),
                                 16,
                                 0,
                                 0,
                                 9,
                                 6,
                                 0,
                                 0,  //
                                 0,
                                 0,
                                 0,
                                 0};
    for (size_t i = 0; i < std::size(expected); ++i) EXPECT_EQ(words.Read<uint32_t>(), expected[i]) << "word " << i;
}

TEST_F(StateStore, AGameComesBackWholeAndADamagedRecordCostsOnlyItself) {
    Keeper one(m_xStore, {"one", 1}), two(m_xStore, {"two", 1, 2});
    one.m_iValue = 1, two.m_iValue = 2;
    const std::vector<uint8_t> image = CSaveGameData();
    CResetGame();
    EXPECT_EQ(one.m_iValue, -1);
    ASSERT_TRUE(CLoadGameData(image));
    EXPECT_EQ(one.m_iValue, 1);
    EXPECT_EQ(two.m_iValue, 2);
    EXPECT_EQ(m_xStore.FindRecord("two")->m_iValue, 0xf0000002);

    CStateRecords records = m_xStore.GetRecords();
    // "one" is last in the list. Seven bytes hold its version and only three of the four bytes of
    // its number, so its reader fails while "two" still gets its 2.
    records.back().m_axBytes.resize(7);
    m_xStore.SetRecords(records);
    EXPECT_EQ(one.m_iValue, -1);
    EXPECT_EQ(two.m_iValue, 2);
}

TEST_F(StateStore, WhatIsNoGameChangesNothing) {
    Keeper keeper(m_xStore, {"one", 1});
    keeper.m_iValue = 4;
    std::vector<uint8_t> image = CSaveGameData();
    image.resize(20);
    EXPECT_FALSE(CLoadGameData(image));
    EXPECT_FALSE(CLoadGameData({}));
    // The right size alone doesn't make an image a game: all zeros are refused as well. After each
    // refusal the keeper still has its 4, so nothing may be reset before the image is accepted.
    EXPECT_FALSE(CLoadGameData(std::vector<uint8_t>(CGameImageSize)));
    EXPECT_EQ(keeper.m_iValue, 4);
}

TEST_F(StateStore, AFullSaveLeavesOutWhatDoesNotFit) {
    auto none = [](ByteReader*) {};
    // Each block fills half an image, and the heads come on top, so no two of them fit together.
    auto write = [](ByteWriter& block) { block.Fill(CGameImageSize / 2); };
    Keeper small(m_xStore, {"small", 1});
    small.m_iValue = 9;
    // The handles are kept in the vector so that the three registrations last until the save.
    std::vector<CStateStore::Kept> kept;
    for (const char* name : {"first", "second", "third"}) {
        kept.push_back(m_xStore.RegisterProvider({name, 1}, write, none));
    }
    const std::vector<uint8_t> image = CSaveGameData();
    ASSERT_TRUE(CLoadGameData(image));
    EXPECT_EQ(small.m_iValue, 9);
    // The small record and one of the three big ones.
    EXPECT_EQ(m_xStore.GetRecords().size(), 2u);
}
