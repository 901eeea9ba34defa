/*
 * Sets numbers, settings and pictures, lets the state store gather them into named records, and
 * checks what comes back when those records are loaded again. Collect and CSaveGameData carry
 * values into the store; SetRecords and CLoadGameData carry them out to the progress and the
 * pictures. The tests also pin the limits of the amounts, the byte offsets within a record, and
 * the defaults that replace damaged or outdated data.
 */
#include "Game/Progress/Progress.h"

#include <gtest/gtest.h>

#include "Game/Progress/Pictures.h"
#include "Game/Progress/Unlockables.h"
#include "Game/Save/SaveGame.h"
#include "Quessa/Display/Textures/Texels.h"
#include "Tests/Game/PlainPicture.h"

namespace {

// Members are built in this order and destroyed in reverse, so the store exists before the
// progress and the pictures and outlives them.
struct Progress : testing::Test {
    CStateStore m_xStore;
    CProgress m_xProgress;
    CPictures m_xPictures;
};

}  // namespace

TEST_F(Progress, AmountsEndAtNothing) {
    EXPECT_EQ(m_xProgress.AddMoney(4), 4);
    EXPECT_EQ(m_xProgress.AddMoney(-10), 0);
    // Only what was really there counts as spent: 4 of the 10 asked for.
    EXPECT_EQ(m_xProgress.GetMoneySpent(), 4);
    EXPECT_EQ(m_xProgress.AddMoney(2147483647), 2147483647);
    // The sum stops at the largest int instead of overflowing.
    EXPECT_EQ(m_xProgress.AddMoney(1), 2147483647);

    EXPECT_EQ(m_xProgress.AddPetTreats(3), 3);
    EXPECT_EQ(m_xProgress.AddPetTreats(-10), 0);
    EXPECT_EQ(m_xProgress.GetTreatsGiven(), 3);
    m_xProgress.AddPetTreats(998);
    // An addition that starts below the limit is carried out whole, so 998 + 5 gives 1003. From
    // there another 5 changes nothing.
    EXPECT_EQ(m_xProgress.AddPetTreats(5), 1003);
    EXPECT_EQ(m_xProgress.AddPetTreats(5), 1003);

    EXPECT_EQ(m_xProgress.AddGirlTokens(CGirl::Tavi, 3), 3);
    EXPECT_EQ(m_xProgress.AddTokens(-5), 0);
    EXPECT_EQ(m_xProgress.GetGirlTokens(CGirl::Tavi), 3);
}

TEST_F(Progress, ComesBackFromASaveAndSettingsOutliveIt) {
    m_xProgress.AddMoney(70);
    m_xProgress.SetOutfitPart(CGirl::Quila, 12, 5);
    // None stands for the played girl. Nobody is played yet, so this part is kept nowhere, and
    // after loading None gives CNoPart until m_ePlayed is set.
    m_xProgress.SetOutfitPart(CGirl::None, 12, 5);
    m_xProgress.SetSeason(2);
    m_xProgress.SetCurrentPet(17);
    m_xProgress.SetCheatFlag(20, true);
    m_xProgress.m_xPetShows.m_aiBestPlaces = {-1, 0, 2};
    m_xProgress.SetEffectsVolume(100);
    std::vector<uint8_t> image = CSaveGameData();

    // The save holds 100. A reset leaves the 50 set here alone, while loading brings the 100 back.
    m_xProgress.SetEffectsVolume(50);
    CResetGame();
    EXPECT_EQ(m_xProgress.GetMoney(), 0);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Quila, 12), CNoPart);
    EXPECT_EQ(m_xProgress.GetSettings().m_iEffects, 50);

    ASSERT_TRUE(CLoadGameData(image));
    EXPECT_EQ(m_xProgress.GetMoney(), 70);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Quila, 12), 5);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::None, 12), CNoPart);
    m_xProgress.m_ePlayed = CGirl::Quila;
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::None, 12), 5);
    EXPECT_EQ(m_xProgress.GetSeason(), 2);
    EXPECT_EQ(m_xProgress.GetCurrentPet(), 17);
    EXPECT_TRUE(m_xProgress.GetCheatFlag(20));
    EXPECT_EQ(m_xProgress.m_xPetShows.m_aiBestPlaces, (std::array{-1, 0, 2}));
    EXPECT_EQ(m_xProgress.GetSettings().m_iEffects, 100);

    CStateRecord older = *m_xStore.FindRecord("__gamedata_options__");
    // A record begins with its version as four bytes, highest first, so byte 3 turns version 21
    // into 20.
    older.m_axBytes[3] = 20;
    m_xStore.Put(older);
    EXPECT_EQ(m_xStore.GetRecords().front().GetVersion(), 20u);
    // Put replaces the record of the same name instead of adding a second one.
    EXPECT_EQ(std::ranges::count(m_xStore.GetRecords(), older.m_xName, &CStateRecord::m_xName), 1);
    // A record of version 20 isn't taken over: money and effects volume start from their defaults,
    // not from the 70 and 100 in its bytes.
    m_xStore.SetRecords({older});
    EXPECT_EQ(m_xProgress.GetMoney(), 0);
    EXPECT_EQ(m_xProgress.GetSettings().m_iEffects, 127);
}

TEST_F(Progress, EachNumberHasItsPlaceInTheSave) {
    m_xProgress.SetOutfitPart(CGirl::Quila, 12, 5);
    m_xProgress.AddMoney(70);
    m_xProgress.AddGirlTokens(CGirl::Tavi, 3);
    m_xProgress.SetCurrentPet(17);
    m_xProgress.m_xPetShows.m_aiBestPlaces = {-1, 0, 2};
    m_xProgress.SetSettings({.m_bInvertedCamera = true, .m_iSpeech = 100});
    m_xProgress.SetCheatFlag(20, true);
    m_xStore.Collect();
    const std::vector<uint8_t>& bytes = m_xStore.FindRecord("__gamedata_options__")->m_axBytes;
    ASSERT_EQ(bytes.size(), 320u);
    // Offsets count from the start of the record, version included. Each girl has a block of 56
    // bytes with four per part, so Quila's part 12 is at 4 + 2 * 56 + 12 * 4 = 164. The best
    // places -1, 0 and 2 take a byte each, which gives the ff 00 02 at 256; the speech volume of
    // 100 is the 64 in the word at 280.
    const std::pair<size_t, uint32_t> words[] = {
        {0, 21},   {4 + 2 * 56 + 12 * 4, 5}, {56 + 56, 3},      {228, 70},        {244, 3},
        {252, 17}, {256, 0xff000202},        {280, 0x7f7f6400}, {284, 0x01010100}};
    for (auto [offset, value] : words) EXPECT_EQ(ByteReader(bytes).At(offset).Read<uint32_t>(), value) << offset;
    EXPECT_EQ(bytes[316], 1);
}

TEST_F(Progress, MusicAndEffectsTakeAFifthOfTheirSetting) {
    // The division drops the remainder: 127 / 5 gives 25, and a setting of 4 is already silent.
    for (auto [setting, volume] : {std::pair(127, 25), {4, 0}, {5, 1}, {255, 51}}) {
        EXPECT_EQ(CScaleSetting(uint8_t(setting)), volume);
    }
}

TEST_F(Progress, DamagedNumbersAreNoIndexes) {
    m_xStore.Collect();
    CStateRecord record = *m_xStore.FindRecord("__gamedata_options__");
    // The version in the first four bytes stays intact. Otherwise the record would be passed over
    // as outdated, and the checks of the single numbers would not be reached.
    std::ranges::fill(std::span(record.m_axBytes).subspan(4), 0xff);
    m_xStore.SetRecords({record});
    EXPECT_EQ(m_xProgress.GetMoney(), 0);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Mirel, 0), CNoPart);
    EXPECT_EQ(m_xProgress.GetSeason(), 0);
    EXPECT_EQ(m_xProgress.GetCurrentPet(), CNoPet);
    EXPECT_EQ(m_xProgress.m_xLineUp.m_aeGirls[0], CGirl::Tavi);
}

TEST_F(Progress, PicturesComeBackAsTheyWerePainted) {
    constexpr qColour Pink{248, 64, 128, 255};
    EXPECT_TRUE(m_xPictures.SetDesignedFace(CGirl::Elowa, *Plain(128, qdTextureFormat::RGBA8, Pink)));
    EXPECT_TRUE(m_xPictures.StorePhoto(7, *Plain(256, qdTextureFormat::RGB5A3, Pink)));
    EXPECT_TRUE(m_xPictures.SetTShirtTransfer(2, *Plain(64, qdTextureFormat::RGB5A3, Pink), {1, 2, 3, 127}, 1));
    // A poster of this size is refused, so there is still none after loading.
    EXPECT_FALSE(m_xPictures.SetPoster(*Plain(100, qdTextureFormat::RGB5A3, Pink)));
    m_xPictures.SetPhotoScore(7, 0.5f);
    m_xPictures.SetPhotoLocked(7, true);
    // A locked photo can be neither replaced nor released, so slot 7 keeps the first picture,
    // which is what the save must bring back.
    EXPECT_FALSE(m_xPictures.StorePhoto(7, *Plain(128, qdTextureFormat::RGB5A3, Pink)));
    m_xPictures.SetPhotoSlotUsed(7, false);  // it is locked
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

    // Each slot has room for a picture, whether there is one or not.
    constexpr size_t Slot = 4 + 8212 + 4 + 4;
    const std::vector<uint8_t>& photos = m_xStore.FindRecord("__gamedata_photos__")->m_axBytes;
    // A slot takes 4 + 8212 + 4 + 4 = 8224 bytes, and the version pushes them all back by 4. Slot
    // 0 is empty and has size 0. In slot 7 the size 8212 covers a head of 20 bytes and 8192 bytes
    // of pixels, for a photo that came in at 256 and is kept at 128. The slot's last word lies at
    // 8 * Slot.
    const std::pair<size_t, uint32_t> words[] = {{0, 7},
                                                 {4, 0},
                                                 {4 + 7 * Slot, 8212},
                                                 {8 + 7 * Slot, 21},
                                                 {12 + 7 * Slot, 128},
                                                 {20 + 7 * Slot, 64},
                                                 {24 + 7 * Slot, 8192},
                                                 {8 * Slot, 1}};
    for (auto [offset, value] : words) EXPECT_EQ(ByteReader(photos).At(offset).Read<uint32_t>(), value) << offset;

    // However a record is damaged, it gives a picture or none.
    const CStateRecords blocks = m_xStore.GetRecords();
    for (size_t i = 0; i < blocks.size(); ++i) {
        // Each of the first 40 bytes is flipped in turn, then the record is cut off just before
        // that byte. Nothing is compared: the test passes as long as no exception leaves
        // SetRecords and nothing crashes.
        for (size_t byte = 0; byte < std::min<size_t>(blocks[i].m_axBytes.size(), 40); ++byte) {
            CStateRecords damaged = blocks;
            damaged[i].m_axBytes[byte] ^= 0xff;
            m_xStore.SetRecords(damaged);
            damaged[i].m_axBytes.resize(byte);
            m_xStore.SetRecords(damaged);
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
    // The state of a single player wasn't overwritten, only hidden while two were playing.
    EXPECT_EQ(palettes.GetState(3), CItemState::Unlocked);
    EXPECT_EQ(CPlayers::GetCurrent(), 0);
}
