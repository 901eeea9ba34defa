/*
 * Lays out short texts in a font with made-up letter sizes and compares the place of each visible
 * letter and the size of the whole with numbers that can be added up by hand. The second test
 * checks which package a picture in a text is taken from when two packages have one of the same
 * name. No text is drawn, so the font's texture may stay blank.
 */
#include "Veltra/Overlays/TextLayout.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/Package.h"
#include "Tools/Pack/StringTableWriter.h"

// Letters are ten texels wide, blanks five, and lines twenty high.
static const qdFont& GetFont() {
    static const qdFont s_xFont = [] {
        qdFont font;
        font.m_fHeight = 20;
        font.m_pxTexture = qdCreateTexture(64, 32, qdTextureFormat::I8);
        for (char16_t letter = 'a'; letter <= 'z'; ++letter) font.m_axGlyphs[letter] = {0, 0, 10, 20};
        font.m_axGlyphs[' '] = {0, 0, 5, 20};
        // Stands in for letters that the font lacks. Its own width of 7 makes it show in the sums:
        // 10 + 7 = 17.
        font.m_axGlyphs[qdSubstitute] = {0, 0, 7, 20};
        return font;
    }();
    return s_xFont;
}

// The places of all letters, as "x,y " each.
static std::string Describe(const CVTextLayout& layout) {
    std::string places;
    for (const CVTextGlyph& glyph : layout.m_axGlyphs) {
        // Blanks are not listed and show only as a gap before the next letter. Cutting to int
        // loses nothing, as the expected places are whole numbers.
        if (glyph.m_bVisible) places += std::to_string(int(glyph.m_fX)) + "," + std::to_string(int(glyph.m_fY)) + " ";
    }
    return places;
}

TEST(TextLayout, PlacesEachLetter) {
    // The character e000 in a text stands for the first of these items.
    const std::vector<qkTextItem> items = {{qkTextItem::LineBreak}};
    // "ab cd" measures 10 + 10 + 5 + 10 + 10 = 45, so it fits a box of 45 and wraps in one of 40.
    // The blank at the wrap is then left out: aligned right, each line starts at 40 - 20 = 20.
    // With a spacing of 3, the second line starts at 23 and the height is 20 + 3 + 20 = 43. The
    // letter b is written as \x62 after an escape, which would otherwise take it in as another hex
    // digit.
    struct {
        const char* m_sRule;
        std::u16string m_sText;
        CVTextBox m_xBox;
        const char* m_sPlaces;
        float m_fWidth, m_fHeight;
    } cases[] = {
        {"one line runs on", u"ab c", {.m_fWidth = 20, .m_fHeight = 20}, "0,0 10,0 25,0 ", 35, 20},
        {"centred",
         u"ab",
         {.m_fWidth = 60, .m_fHeight = 40, .m_eAlignX = CVTextAlignX::Centre, .m_eAlignY = CVTextAlignY::Centre},
         "20,10 30,10 ",
         20,
         20},
        {"right and bottom",
         u"ab",
         {.m_fWidth = 60, .m_fHeight = 40, .m_eAlignX = CVTextAlignX::Right, .m_eAlignY = CVTextAlignY::Bottom},
         "40,20 50,20 ",
         20,
         20},
        {"a blank at the end of one line counts",
         u"ab ",
         {.m_fWidth = 60, .m_eAlignX = CVTextAlignX::Right},
         "35,0 45,0 ",
         25,
         20},
        {"twice as large", u"ab", {.m_fWidth = 60, .m_fHeight = 40, .m_fScale = 2}, "0,0 20,0 ", 40, 40},
        {"unknown letters", u"a\x263a", {.m_fWidth = 60, .m_fHeight = 40}, "0,0 10,0 ", 17, 20},
        {"words wrap", u"ab cd", {.m_fWidth = 40, .m_bWrap = true}, "0,0 10,0 0,20 10,20 ", 20, 40},
        {"an exact fit doesn't", u"ab cd", {.m_fWidth = 45, .m_bWrap = true}, "0,0 10,0 25,0 35,0 ", 45, 20},
        {"a blank at the end doesn't count",
         u"ab cd",
         {.m_fWidth = 40, .m_eAlignX = CVTextAlignX::Right, .m_bWrap = true},
         "20,0 30,0 20,20 30,20 ",
         20,
         40},
        {"lines keep their distance",
         u"a b",
         {.m_fWidth = 10, .m_bWrap = true, .m_fLineSpacing = 3},
         "0,0 0,23 ",
         10,
         43},
        {"a long word has its own line",
         u"a bcd e",
         {.m_fWidth = 20, .m_bWrap = true},
         "0,0 0,20 10,20 20,20 0,40 ",
         30,
         60},
        {"an empty line takes no room", u"a\x1e\x1e\x62", {.m_fWidth = 50, .m_bWrap = true}, "0,0 0,20 ", 10, 40},
        {"a blank fills it", u"a\x1e \x1e\x62", {.m_fWidth = 50, .m_bWrap = true}, "0,0 0,40 ", 10, 60},
        {"a break among the items", u"a\xe000\x62", {.m_fWidth = 50, .m_bWrap = true}, "0,0 0,20 ", 10, 40},
        {"no break without wrapping", u"a\xe000\x62", {.m_fWidth = 50}, "0,0 10,0 ", 20, 20},
        {"nothing", u"", {.m_fWidth = 50, .m_bWrap = true}, "", 0, 0},
    };
    for (const auto& c : cases) {
        CVTextLayout layout = CVLayOutText(GetFont(), c.m_sText, items, c.m_xBox);
        // The rule names the case that failed.
        EXPECT_EQ(Describe(layout), c.m_sPlaces) << c.m_sRule;
        EXPECT_EQ(layout.m_fWidth, c.m_fWidth) << c.m_sRule;
        EXPECT_EQ(layout.m_fHeight, c.m_fHeight) << c.m_sRule;
    }
}

TEST(TextLayout, TakesPicturesOfItsOwnPackageFirst) {
    qkPackage other;
    auto own = std::make_unique<qkPackage>();
    other.m_iKey = 1, own->m_iKey = 2;
    auto addStar = [](qkPackage& package) {
        auto texture = qdCreateTexture(8, 8, qdTextureFormat::I8);
        return qkAddResourceNode(std::move(texture), qkResourceKind::Texture, {&package, Name("star")});
    };
    // The other package's star is added first, so being first is not enough to be chosen.
    const qkResource *othersStar = addStar(other), *ownStar = addStar(*own);
    auto file = WriteStringTable({}, {{qkTextItem::Picture, 0, Name("star")}});
    // Loaded as part of its own package, which is how the item comes to prefer that one's star.
    auto table = qkLoadStringTable(ByteReader(file), {own.get()});
    const qkTextItem& item = dynamic_cast<qkStringTable&>(*table).m_axItems[0];
    EXPECT_EQ(CVFindPicture(item), ownStar);
    // Its star goes with the package, so ownStar must not be followed any more, and the search
    // falls back on the other package.
    own.reset();
    EXPECT_EQ(CVFindPicture(item), othersStar);
}
