/*
 * Builds small font files byte by byte and checks the glyphs that come out of them, also with
 * damaged files and with a font rendered on the spot. The two file makers write the same glyphs in
 * different layouts, so one set of expectations serves both.
 */
#include "Quessa/Display/Text/Font.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/ByteWriter.h"
#include "Tests/Damage.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tools/Pack/FontWriter.h"
#include "Tools/Pack/TextureWriter.h"

static std::unique_ptr<qkResource> LoadFont(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::Font, qdLoadFont);
    return qkReadResource(qkResourceKind::Font, file);
}

static void WritePage(ByteWriter& file) {
    file.WriteAt(36, 12.5f);
    // The file notes where its texture begins, so this has to run after the glyphs are written and
    // before the texture is.
    file.WriteAt(44, file.Position());
    file.WriteBytes(WriteTexture({2, 1, {qWhite, qWhite}}));
}

// Glyphs for the substitute and for A.
static std::vector<uint8_t> MakeSorted() {
    ByteWriter file;
    file.Fill(64);
    file.WriteAt(32, 1);
    file.WriteAt(48, 2);
    // Eight bytes for each glyph, the high byte first: code, x and y take two each, width and
    // height one. The x of A is 1, 0, which is 256.
    file.WriteBytes(std::array<uint8_t, 16>{0, 27, 0, 1, 0, 2, 3, 4, 0, 'A', 1, 0, 0, 5, 6, 7});
    WritePage(file);
    return file.Bytes();
}

// Glyphs for the codes 27 to 29; the second one is missing.
static std::vector<uint8_t> MakeDirect() {
    ByteWriter file;
    file.Fill(48);
    // No codes here, as the place gives them, and width and height take two bytes each.
    file.WriteBytes(std::array<uint8_t, 24>{0, 1, 0, 2, 0, 3, 0, 4, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 5, 0, 6, 0, 7});
    WritePage(file);
    return file.Bytes();
}

TEST(Font, ReadsBothKindsOfFile) {
    for (auto [file, last] : {std::pair(MakeSorted(), u'A'), {MakeDirect(), char16_t(29)}}) {
        auto font = As<qdFont>(LoadFont(file));
        ASSERT_TRUE(font);
        EXPECT_EQ(font->m_fHeight, 12.5f);
        EXPECT_EQ(font->m_pxTexture->m_iWidth, 2);
        EXPECT_EQ(font->m_axGlyphs.size(), 2u);
        ASSERT_TRUE(qdFindGlyph(*font, qdSubstitute));
        EXPECT_EQ(qdFindGlyph(*font, qdSubstitute)->m_iWidth, 3);
        const qdGlyph* glyph = qdFindGlyph(*font, last);
        ASSERT_TRUE(glyph);
        EXPECT_EQ(glyph->m_iX, 256);
        EXPECT_EQ(glyph->m_iY, 5);
        EXPECT_EQ(glyph->m_iWidth, 6);
        EXPECT_EQ(glyph->m_iHeight, 7);
        // Code 28 has no entry in one file and an empty one in the other.
        EXPECT_EQ(qdFindGlyph(*font, 28), nullptr);
    }
}

TEST(Font, BearsDamage) {
    Damage(MakeSorted(), LoadFont);
    Damage(MakeDirect(), LoadFont);
}

TEST(Font, IsRenderedFromAFontFile) {
    auto page = Console::RenderBuiltInFont(20, u"iMÄ");
    ASSERT_TRUE(page);
    auto font = As<qdFont>(LoadFont(WriteFont(*page)));
    ASSERT_TRUE(font);
    EXPECT_GT(font->m_fHeight, 20);
    EXPECT_GT(qdFindGlyph(*font, u'M')->m_iWidth, 2 * qdFindGlyph(*font, u'i')->m_iWidth);
    EXPECT_TRUE(qdFindGlyph(*font, u'Ä'));
    EXPECT_FALSE(Console::RenderFont(HOUSE "/README.md", 20, u"A"));
}
