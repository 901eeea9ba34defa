/*
 * Checks texture files, frames and the reading and writing of single texels in each format. A
 * small file built byte by byte pins down the layout, and others come from the texture writer.
 * qdTexels gives access to one frame of a texture by x and y, whatever the format. The last test
 * passes the title picture through every format and lays the results out on one sheet.
 */
#include "Quessa/Display/Textures/Texture.h"

#include <gtest/gtest.h>

#include "Quessa/Display/Textures/Texels.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Tests/Damage.h"
#include "Tests/Pictures.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tools/Pack/TextureWriter.h"

static std::unique_ptr<qkResource> ReadTexture(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::Texture, qdLoadTexture);
    return qkReadResource(qkResourceKind::Texture, file);
}

static std::unique_ptr<qdTexture> LoadTexture(const std::vector<uint8_t>& file) {
    return As<qdTexture>(ReadTexture(file));
}

// Two frames of 5 x 1 texels, four bits each, with a palette.
static std::vector<uint8_t> MakeFile() {
    ByteWriter file;
    file.Fill(160);
    file.WriteAt(32, 5);
    file.WriteAt(36, 1);
    file.WriteAt(40, int(qdTextureFormat::CI4_RGB5A3));
    file.WriteAt(46, uint8_t(1));
    file.WriteAt(47, uint8_t(2));
    file.WriteAt(48, 300);
    file.WriteAt(52, uint8_t(3));
    file.WriteAt(56, 64);
    // These three places are where the parts below begin: the palette at 160, the texels at 192
    // after aligning, and the frame times at 256 after two frames of 32 bytes.
    file.WriteAt(108, 160);
    file.WriteAt(112, 192);
    file.WriteAt(116, 256);
    // With the top bit set, a colour has five bits a channel and is opaque: 31 becomes 31 * 8 =
    // 248. Without it, there are three bits of alpha and four a channel: 0x4f00 has alpha 4, which
    // becomes 128, and red 15, which becomes 240.
    for (uint16_t colour : {0xffff, 0x4f00, 0x8000 | 31 << 5}) file.Write(colour);
    file.Align(32);
    // Two texels a byte, the high half first: 0, 1, 2, 0, 1 are the five of the row, and the rest
    // fills the block.
    file.WriteBytes(std::array<uint8_t, 32>{0x01, 0x20, 0x10});
    file.WriteBytes(std::array<uint8_t, 32>{0x22, 0x22, 0x20});
    file.Write(100);
    file.Write(200);
    return file.Bytes();
}

TEST(Texture, ReadsItsFile) {
    auto texture = LoadTexture(MakeFile());
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->m_iWidth, 5);
    EXPECT_EQ(texture->m_iHeight, 1);
    EXPECT_EQ(texture->m_iBlendMode, 3);
    EXPECT_EQ(texture->m_aiFrameTimes, (std::vector{100, 200}));

    constexpr qColour white{248, 248, 248, 255}, thinRed{240, 0, 0, 128}, green{0, 248, 0, 255};
    qdTexels first(*texture), second(*texture, 1);
    const qColour expected[] = {white, thinRed, green, white, thinRed};
    for (int x = 0; x < 5; ++x) {
        EXPECT_EQ(first.Load(x, 0), expected[x]) << x;
        EXPECT_EQ(second.Load(x, 0), green) << x;
    }
}

TEST(Texture, BearsDamage) {
    Damage(MakeFile(), ReadTexture);
}

TEST(Texture, RefusesUnknownFormats) {
    std::vector<uint8_t> file = MakeFile();
    // The format is a big-endian int at 40, so its lowest byte is at 43.
    file[43] = 24;
    EXPECT_EQ(ReadTexture(file), nullptr);
    EXPECT_EQ(qdCreateTexture(8, 8, qdTextureFormat(24)), nullptr);
}

TEST(Texture, FindsFramesByNumberAndTime) {
    auto texture = qdCreateTexture(4, 4, qdTextureFormat::I8, 3);
    texture->m_aiFrameTimes = {100, 200, 300};
    // Numbers wrap around in both directions: 5 is 2 over three frames, and -1 is the last.
    for (auto [frame, taken] : {std::pair(1, 1), {5, 2}, {-1, 2}, {-3, 0}}) {
        EXPECT_EQ(qdSetTextureFrame(*texture, frame), taken) << frame;
    }
    // Frames start at 0, 100 and 300, and the whole takes 600. A frame's end belongs to the next
    // one, so 100 gives frame 1, while 600 starts over and -1 counts as 599.
    for (auto [time, frame] : {std::pair(50, 0), {100, 1}, {599, 2}, {600, 0}, {-1, 2}}) {
        EXPECT_EQ(qdGetTextureFrameForTime(*texture, time), frame) << time;
    }
    texture->m_aiFrameTimes.clear();
    EXPECT_EQ(qdGetTextureFrameForTime(*texture, 150), 0);
}

// The order sets each format's place on the sheet of the last test, which has room for 12. A
// thirteenth needs another row there.
static constexpr qdTextureFormat s_aeFormats[] = {
    qdTextureFormat::RGBA8,      qdTextureFormat::RGB5A3,     qdTextureFormat::RGB565,     qdTextureFormat::Compressed,
    qdTextureFormat::CI8_RGB565, qdTextureFormat::CI8_RGB5A3, qdTextureFormat::CI4_RGB565, qdTextureFormat::CI4_RGB5A3,
    qdTextureFormat::I4,         qdTextureFormat::I8,         qdTextureFormat::I8Alpha,
};

TEST(Texels, StoreAndLoadEveryFormat) {
    for (qdTextureFormat format : s_aeFormats) {
        auto texture = qdCreateTexture(7, 5, format);
        qdTexels texels(*texture);
        // Formats with a palette can only store a colour that is in it. Entry 9 also exists in
        // palettes of 16.
        texels.SetPaletteEntry(9, {248, 248, 248, 255});
        for (int x : {0, 3, 6}) texels.Store(x, x * 2 / 3, {255, 255, 255, 255});
        for (int y = -1; y <= 5; ++y) {
            for (int x = -1; x <= 7; ++x) {
                // White is stored at (0, 0), (3, 2) and (6, 4). The loops go one texel past each
                // edge, where nothing bright may be read. The compressed format ignores Store.
                bool stored = format != qdTextureFormat::Compressed && x % 3 == 0 && y == x * 2 / 3 && x >= 0;
                EXPECT_EQ(texels.Load(x, y).r >= 248, stored) << int(format) << " at " << x << " " << y;
            }
        }
        // Places and indices just out of range must be ignored, also by formats without a palette.
        texels.Store(7, 0, qWhite);
        texels.StoreIndex(0, 5, 1);
        texels.StoreIndex(0, 0, 256);
        texels.SetPaletteEntry(256, qWhite);
        EXPECT_EQ(texels.GetPaletteEntry(-1).a, 0);
    }
}

// A part of the title picture that becomes clear towards its corners.
static Console::Picture MakePicture() {
    constexpr int Side = 128;
    auto title = Console::ReadPng(HOUSE "/Disc/Packages/title/title.png");
    Console::Picture picture{Side, Side, {}};
    for (int y = 0; y < Side; ++y) {
        for (int x = 0; x < Side; ++x) {
            picture.m_axPixels.push_back(title->m_axPixels[size_t((y + 230) * title->m_iWidth + x + 150)]);
            double distance = std::hypot(x - 63.5, y - 63.5);
            // Opaque up to 84 - 255 / 12 = 62.75 from the middle, then fading to nothing at 84.
            // The corners are about 90 away.
            picture.m_axPixels.back().a = uint8_t(std::clamp((84 - distance) * 12, 0.0, 255.0));
        }
    }
    return picture;
}

// Before a chequered ground, so that clear parts are seen.
static qColour OverGround(const qColour& colour, int x, int y) {
    int ground = (x / 8 + y / 8) % 2 ? 200 : 160;
    // An alpha of 0 leaves the ground and 255 the colour. White at 128 over 200 gives (255 * 128 +
    // 200 * 127) / 255 = 227.
    auto mix = [&](int channel) { return uint8_t((channel * colour.a + ground * (255 - colour.a)) / 255); };
    return {mix(colour.r), mix(colour.g), mix(colour.b), 255};
}

TEST(Texture, ShowsThePictureInEveryFormat) {
    Console::Picture picture = MakePicture();
    int side = picture.m_iWidth;
    constexpr int Columns = 4, Rows = 3;
    std::vector<qColour> sheet(size_t(side * Columns * side * Rows));
    int place = 0;
    for (qdTextureFormat format : s_aeFormats) {
        auto texture = LoadTexture(WriteTexture(picture, {.m_eFormat = format}));
        ASSERT_TRUE(texture);
        qdTexels texels(*texture);
        // Place 6 is column 2 of row 1, so left is 256 and top is 128.
        int left = place % Columns * side, top = place / Columns * side;
        ++place;
        for (int y = 0; y < side; ++y) {
            for (int x = 0; x < side; ++x) {
                sheet[size_t((top + y) * side * Columns + left + x)] = OverGround(texels.Load(x, y), x, y);
            }
        }
    }
    ExpectPicture("display-texture-formats", sheet, side * Columns, side * Rows);
}
