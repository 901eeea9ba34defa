/*
 * Builds memory card saves and checks where their parts lie, which pictures are taken, and that
 * damage never yields wrong data. Describe supplies texts and pictures, and MakeData the bytes to
 * save. qkCardBuildImage joins them, and the header, read from behind the pictures, leads back to
 * the data.
 */
#include "Quessa/Card/CardImage.h"

#include <gtest/gtest.h>

#include "Quessa/Display/Textures/Texture.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Tests/Damage.h"

using enum qdTextureFormat;

static std::vector<uint8_t> MakeData(size_t size) {
    std::vector<uint8_t> data(size);
    // As 7 is odd, 256 bytes in a row all differ, so shifted data can't pass as right.
    for (size_t i = 0; i < size; ++i) data[i] = uint8_t(i * 7 + 1);
    return data;
}

static qkCardIdentity Describe(const qdTexture* banner, const qdTexture* icon) {
    return {"GAME", "MK", {"Four in the City", "A comment of more than thirty characters"}, u"Mirel", banner, icon};
}

TEST(CardImage, HasTheLayoutOfTheCardScreen) {
    auto banner = qdCreateTexture(96, 32, CI8_RGB5A3), icon = qdCreateTexture(32, 32, CI8_RGB5A3);
    icon->m_aiTexels[8] = 0x77;  // texels lie in tiles of 8 x 4
    icon->m_aiPalette[1] = 0x1234;
    auto data = MakeData(1000);
    auto image = qkCardBuildImage(Describe(banner.get(), icon.get()), data);
    ASSERT_TRUE(image);
    ByteReader file(image->m_aiFile);
    EXPECT_EQ(image->m_aiFile.size(), 8192u);
    EXPECT_EQ(file.ReadText(), "Four in the City\n");
    // A line has 32 bytes: 30 characters, the line break and a closing zero.
    EXPECT_EQ(file.At(32).ReadText(), "A comment of more than thirty \n");
    // After 64 bytes of text come the banner's 96 * 32 texels and 512 bytes of palette, so the
    // icon starts at 64 + 3072 + 512 = 3648. Its 1024 + 512 bytes end at 5184, where a header of
    // 96 leads to the data at 5280.
    EXPECT_EQ(file.At(3648 + 32).Read<uint8_t>(), 0x77);
    EXPECT_EQ(file.At(3648 + 1024 + 2).Read<uint16_t>(), 0x1234);
    EXPECT_EQ(file.At(5184).Read<uint32_t>(), 4u);
    EXPECT_EQ(file.At(5188).Read<uint32_t>(), 1000u);
    EXPECT_EQ(file.At(5200).ReadWideText(), u"Mirel");
    EXPECT_EQ(file.At(5280).Read<uint16_t>(), 0x0108);

    qkCardHeader header = qkReadCardHeader(image->m_aiFile, 5184);
    EXPECT_EQ(header.m_sDescription, u"Mirel");
    EXPECT_TRUE(std::ranges::equal(qkReadCardData(image->m_aiFile, header), data));
}

TEST(CardImage, TakesOnlyPicturesThatTheCardScreenCanShow) {
    struct {
        int m_iWidth;
        qdTextureFormat m_eFormat;
        int m_iFrames;
        bool m_bFits;
    } icons[] = {{32, CI8_RGB5A3, 1, true},
                 {32, CI8_RGB5A3, 7, true},
                 {32, CI8_RGB5A3, 8, false},
                 {64, CI8_RGB5A3, 1, false},
                 {32, RGB5A3, 1, false}};
    for (const auto& c : icons) {
        auto icon = qdCreateTexture(c.m_iWidth, 32, c.m_eFormat, c.m_iFrames);
        EXPECT_EQ(qkCardBuildImage(Describe(nullptr, icon.get()), {}).has_value(), c.m_bFits);
        EXPECT_FALSE(qkCardBuildImage(Describe(icon.get(), icon.get()), {}));
    }
    EXPECT_FALSE(qkCardBuildImage(Describe(nullptr, nullptr), {}));

    auto banner = qdCreateTexture(96, 32, CI8_RGB5A3);
    // Behind the banner, three frames and one palette end at 3648 + 3072 + 512 = 7232, but four
    // would end at 8256, beyond 8192.
    for (int frames : {3, 4}) {
        auto icon = qdCreateTexture(32, 32, CI8_RGB5A3, frames);
        EXPECT_EQ(qkCardBuildImage(Describe(banner.get(), icon.get()), {}).has_value(), frames == 3);
    }
}

// A damaged save is refused, or what was damaged is none of the game's data.
TEST(CardImage, NeverGivesWrongData) {
    auto icon = qdCreateTexture(32, 32, CI8_RGB5A3);
    auto data = MakeData(100);
    auto image = qkCardBuildImage(Describe(nullptr, icon.get()), data);
    ASSERT_TRUE(image);
    constexpr uint32_t EndOfPictures = 64 + 1024 + 512;
    // Cuts the file to 1800 bytes, so that only four bytes of padding are left behind the data.
    image->m_aiFile.resize(EndOfPictures + 96 + data.size() + 4);
    int whole = 0;
    auto load = [&](const std::vector<uint8_t>& file) {
        try {
            auto loaded = qkReadCardData(file, qkReadCardHeader(file, EndOfPictures));
            EXPECT_TRUE(std::ranges::equal(loaded, data));
            ++whole;
        } catch (const qkDamagedData&) {
        }
    };
    // The bound below comes to 84 * 5 + 1800 = 2220. Two unnoticed changes to each of the 1600
    // bytes before the header would already break it, so damage there has to be refused too.
    Damage(image->m_aiFile, load);
    // The description, the rest of its room and of the file; and values that were there already.
    EXPECT_LT(whole, (64 + 16 + 4) * 5 + int(image->m_aiFile.size()));
    // Places before, beside and past the header; the largest would overflow if a size were added
    // to it.
    for (uint32_t wrong : {0u, 63u, EndOfPictures - 32, EndOfPictures + 32, 8192u, 0xffffffffu})
        EXPECT_THROW(qkReadCardHeader(image->m_aiFile, wrong), qkDamagedData) << wrong;
}
