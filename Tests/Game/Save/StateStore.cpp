#include "Game/Save/StateStore.h"

#include <gtest/gtest.h>

#include "Game/Save/SaveGame.h"

namespace {

// Keeps one number; -1 when it had to begin anew.
struct Keeper {
    Keeper(CStateStore& store, const CStateStore::BlockId& id)
        : m_pxKept(store.RegisterProvider(
              id,
              [this](ByteWriter& block) {
                  if (m_bWrites) block.Write(m_iValue);
              },
              [this](ByteReader* block) {
                  m_iValue = -1;
                  if (block) m_iValue = block->Read<int>();
              })) {}

    int m_iValue = 0;
    bool m_bWrites = true;
    CStateStore::Kept m_pxKept;
};

struct StateStore : testing::Test {
    int ValueOf(const CStateStore::BlockId& id) { return Keeper(m_xStore, id).m_iValue; }

    CStateStore m_xStore;
};

}  // namespace

TEST_F(StateStore, BlocksOutliveThoseWhoWroteThem) {
    {
        Keeper keeper(m_xStore, {"one", 1});
        EXPECT_EQ(keeper.m_iValue, -1);
        keeper.m_iValue = 5;
        m_xStore.Collect();
        keeper.m_iValue = 6;
        keeper.m_bWrites = false;
        m_xStore.Collect();
    }
    m_xStore.Collect();
    EXPECT_EQ(ValueOf({"ONE", 1}), 5);
    EXPECT_EQ(ValueOf({"one", 2}), -1);  // another version
    EXPECT_EQ(ValueOf({"two", 1}), -1);
}

TEST_F(StateStore, ASeasonTakesItsBlocksAlong) {
    {
        Keeper spring(m_xStore, {"spring", 1, 0}), summer(m_xStore, {"summer", 1, 1}), always(m_xStore, {"always", 1});
        spring.m_iValue = summer.m_iValue = always.m_iValue = 3;
        m_xStore.Collect();
    }
    m_xStore.EndSeason(0);
    EXPECT_EQ(ValueOf({"spring", 1, 0}), -1);
    EXPECT_EQ(ValueOf({"summer", 1, 1}), 3);
    EXPECT_EQ(ValueOf({"always", 1}), 3);
}

TEST_F(StateStore, AGameComesBackWholeAndADamagedBlockCostsOnlyItself) {
    Keeper one(m_xStore, {"one", 1}), two(m_xStore, {"two", 1, 2});
    one.m_iValue = 1, two.m_iValue = 2;
    std::vector<uint8_t> image = CSaveGameData();
    EXPECT_EQ(image.size(), CGameImageSize);
    CResetGame();
    EXPECT_EQ(one.m_iValue, -1);
    ASSERT_TRUE(CLoadGameData(image));
    EXPECT_EQ(one.m_iValue, 1);
    EXPECT_EQ(two.m_iValue, 2);

    CStateStore::Blocks blocks = m_xStore.GetBlocks();
    blocks[0].m_axBytes.pop_back();
    m_xStore.SetBlocks(blocks);
    EXPECT_EQ(one.m_iValue, -1);
    EXPECT_EQ(two.m_iValue, 2);
    EXPECT_TRUE(m_xStore.GetBlocks()[1].m_xId.m_xSeason == 2);
}

TEST_F(StateStore, WhatIsNoGameChangesNothing) {
    Keeper keeper(m_xStore, {"one", 1});
    keeper.m_iValue = 4;
    std::vector<uint8_t> image = CSaveGameData();
    image.resize(20);
    EXPECT_FALSE(CLoadGameData(image));
    EXPECT_FALSE(CLoadGameData({}));
    EXPECT_FALSE(CLoadGameData(std::vector<uint8_t>(CGameImageSize)));
    EXPECT_EQ(keeper.m_iValue, 4);
}

TEST_F(StateStore, AFullSaveLeavesOutTheNewestBlocks) {
    auto none = [](ByteReader*) {};
    auto write = [](ByteWriter& block) { block.Fill(CGameImageSize / 2); };
    std::vector<CStateStore::Kept> kept;
    for (const char* name : {"first", "second", "third"})
        kept.push_back(m_xStore.RegisterProvider({name, 1}, write, none));
    Keeper small(m_xStore, {"small", 1});
    small.m_iValue = 9;
    std::vector<uint8_t> image = CSaveGameData();
    ASSERT_TRUE(CLoadGameData(image));
    EXPECT_EQ(small.m_iValue, 9);
    EXPECT_EQ(m_xStore.GetBlocks().size(), 2u);
}
