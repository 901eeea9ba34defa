#include "Game/Progress/Progress.h"

#include <gtest/gtest.h>

#include "Game/Progress/Pictures.h"
#include "Game/Progress/Unlockables.h"
#include "Game/Save/SaveGame.h"
#include "Quessa/Display/Textures/Texels.h"

namespace {

struct Progress : testing::Test {
    CStateStore m_xStore;
    CProgress m_xProgress;
    CPictures m_xPictures;
};

std::unique_ptr<qdTexture> Paint(int width, int height, qdTextureFormat format, const qColour& colour) {
    auto texture = qdCreateTexture(width, height, format);
    qdTexels texels(*texture);
    for (int i = 0; i < width * height; ++i) texels.Store(i % width, i / width, colour);
    return texture;
}

}  // namespace

TEST_F(Progress, AmountsEndAtNothing) {
    EXPECT_EQ(m_xProgress.AddMoney(4), 4);
    EXPECT_EQ(m_xProgress.AddMoney(-10), 0);
    EXPECT_EQ(m_xProgress.GetMoneySpent(), 4);
    EXPECT_EQ(m_xProgress.AddMoney(2147483647), 2147483647);
    EXPECT_EQ(m_xProgress.AddMoney(1), 2147483647);

    EXPECT_EQ(m_xProgress.AddPetTreats(3), 3);
    EXPECT_EQ(m_xProgress.AddPetTreats(-10), 0);
    EXPECT_EQ(m_xProgress.GetTreatsGiven(), 3);
    m_xProgress.AddPetTreats(998);
    EXPECT_EQ(m_xProgress.AddPetTreats(5), 1003);
    EXPECT_EQ(m_xProgress.AddPetTreats(5), 1003);

    EXPECT_EQ(m_xProgress.AddTokens(CGirl::Tavi, 3), 3);
    EXPECT_EQ(m_xProgress.AddTokens(CGirl::None, -5), 0);
    EXPECT_EQ(m_xProgress.GetTokens(CGirl::Tavi), 3);
}

// Whatever becomes of the blocks of its city.
TEST_F(Progress, EachSeasonPaysItsStartingMoneyOnce) {
    EXPECT_EQ(m_xProgress.AddStartingMoney(100), 100);
    EXPECT_EQ(m_xProgress.AddStartingMoney(100), 100);
    m_xProgress.m_iSeason = 2;
    EXPECT_EQ(m_xProgress.AddStartingMoney(100), 200);
    std::vector<uint8_t> image = CSaveGameData();
    CResetGame();
    EXPECT_EQ(m_xProgress.AddStartingMoney(30), 30);
    ASSERT_TRUE(CLoadGameData(image));
    EXPECT_EQ(m_xProgress.AddStartingMoney(100), 200);
    m_xProgress.m_iSeason = 1;
    EXPECT_EQ(m_xProgress.AddStartingMoney(100), 300);
}

TEST_F(Progress, ComesBackFromASaveAndSettingsOutliveIt) {
    m_xProgress.AddMoney(70);
    m_xProgress.SetOutfitPart(CGirl::Quila, 12, 5);
    m_xProgress.SetOutfitPart(CGirl::None, 12, 5);
    m_xProgress.m_iSeason = 2;
    m_xProgress.m_iPet = 17;
    m_xProgress.m_abCheats[20] = true;
    m_xProgress.m_xPetShows.m_aiBestPlaces = {-1, 0, 2};
    m_xProgress.m_xSettings.m_iEffects = 100;
    std::vector<uint8_t> image = CSaveGameData();

    m_xProgress.m_xSettings.m_iEffects = 50;
    CResetGame();
    EXPECT_EQ(m_xProgress.GetMoney(), 0);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Quila, 12), CNoPart);
    EXPECT_EQ(m_xProgress.m_xSettings.m_iEffects, 50);

    ASSERT_TRUE(CLoadGameData(image));
    EXPECT_EQ(m_xProgress.GetMoney(), 70);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Quila, 12), 5);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::None, 12), CNoPart);
    EXPECT_EQ(m_xProgress.m_iSeason, 2);
    EXPECT_EQ(m_xProgress.m_iPet, 17);
    EXPECT_TRUE(m_xProgress.m_abCheats[20]);
    EXPECT_EQ(m_xProgress.m_xPetShows.m_aiBestPlaces, (std::array{-1, 0, 2}));
    EXPECT_EQ(m_xProgress.m_xSettings.m_iEffects, 100);
}

TEST_F(Progress, DamagedNumbersAreNoIndexes) {
    m_xStore.Collect();
    CStateStore::Blocks blocks = m_xStore.GetBlocks();
    std::ranges::fill(blocks[0].m_axBytes, 0xff);
    m_xStore.SetBlocks(blocks);
    EXPECT_EQ(m_xProgress.GetMoney(), 0);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Mirel, 0), CNoPart);
    EXPECT_EQ(m_xProgress.m_iSeason, 0);
    EXPECT_EQ(m_xProgress.m_iPet, CNoPet);
    EXPECT_EQ(m_xProgress.m_xLineUp.m_aeGirls[0], CGirl::Tavi);
}

TEST_F(Progress, PicturesComeBackAsTheyWerePainted) {
    constexpr qColour Pink{248, 64, 128, 255};
    EXPECT_TRUE(m_xPictures.SetDesignedFace(CGirl::Elowa, *Paint(128, 128, qdTextureFormat::RGBA8, Pink)));
    EXPECT_TRUE(m_xPictures.StorePhoto(7, *Paint(256, 256, qdTextureFormat::RGB5A3, Pink)));
    EXPECT_TRUE(m_xPictures.SetTShirtTransfer(2, *Paint(64, 64, qdTextureFormat::RGB5A3, Pink), {1, 2, 3, 127}, 1));
    EXPECT_FALSE(m_xPictures.SetPoster(*Paint(100, 100, qdTextureFormat::RGB5A3, Pink)));
    m_xPictures.SetPhotoScore(7, 0.5f);
    m_xPictures.SetPhotoLocked(7, true);
    EXPECT_FALSE(m_xPictures.StorePhoto(7, *Paint(128, 128, qdTextureFormat::RGB5A3, Pink)));
    std::vector<uint8_t> image = CSaveGameData();
    CResetGame();
    EXPECT_FALSE(m_xPictures.GetDesignedFace(CGirl::Elowa) || m_xPictures.GetPhoto(7).m_pxPicture);

    ASSERT_TRUE(CLoadGameData(image));
    ASSERT_TRUE(m_xPictures.GetDesignedFace(CGirl::Elowa) && m_xPictures.GetPhoto(7).m_pxPicture);
    EXPECT_EQ(qdTexels(*m_xPictures.GetDesignedFace(CGirl::Elowa)).Load(127, 1), Pink);
    EXPECT_NEAR(qdTexels(*m_xPictures.GetPhoto(7).m_pxPicture).Load(5, 127).r, 248, 8);  // it is compressed
    EXPECT_EQ(m_xPictures.GetPhoto(7).m_fScore, 0.5f);
    EXPECT_EQ(m_xPictures.GetTShirtTransfer(2).m_xColour.b, 3);
    EXPECT_FALSE(m_xPictures.GetPoster());

    // However a block is damaged, it gives a picture or none.
    const CStateStore::Blocks blocks = m_xStore.GetBlocks();
    for (size_t i = 0; i < blocks.size(); ++i) {
        for (size_t byte = 0; byte < std::min<size_t>(blocks[i].m_axBytes.size(), 40); ++byte) {
            CStateStore::Blocks damaged = blocks;
            damaged[i].m_axBytes[byte] ^= 0xff;
            m_xStore.SetBlocks(damaged);
            damaged[i].m_axBytes.resize(byte);
            m_xStore.SetBlocks(damaged);
        }
    }
}

TEST_F(Progress, TwoPlayersOwnAllPalettes) {
    CColourPaletteManager palettes;
    palettes.SetState(3, CItemState::Unlocked);
    {
        CPlayers::Two two;
        CPlayers::SetCurrent(1);
        EXPECT_EQ(palettes.GetState(3), CItemState::Bought);
        EXPECT_EQ(palettes.GetState(4), CItemState::Bought);
    }
    EXPECT_EQ(palettes.GetState(3), CItemState::Unlocked);
    EXPECT_EQ(CPlayers::GetCurrent(), 0);
}
