/*
 * Checks how text is broken into lines, aligned, measured and drawn. The measuring tests use a
 * made-up font whose characters are all equally large, so that each bound follows from counting.
 * Printing and measuring both take a callback that sees each glyph's vertices and may move them.
 * The page at the end uses the font from the disc and the built-in one, and is compared as a
 * picture.
 */
#include "Quessa/Display/Text/Text.h"

#include <gtest/gtest.h>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Text/ROMFont.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Tests/Frame.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tools/Pack/Sources.h"

static std::unique_ptr<qkResource> ReadFont(std::span<const uint8_t> file) {
    qkSetResourceLoader(qkResourceKind::Font, qdLoadFont);
    return qkReadResource(qkResourceKind::Font, file);
}

static std::unique_ptr<qdFont> LoadFontOfDisc() {
    // The first font in the folder is taken, and the result is null if there is none.
    for (const PackedEntry& entry : ReadPackageFolder(HOUSE "/Disc/Packages/title")) {
        if (entry.m_eKind != qkResourceKind::Font) continue;
        return As<qdFont>(ReadFont(entry.m_axData));
    }
    return nullptr;
}

// Every character is 15 wide, and a line 16 high.
static qdFont MakeFont() {
    qdFont font;
    font.m_fHeight = 16;
    // Just the substitute has a glyph, so every character falls back on it and gets the same size.
    font.m_axGlyphs[qdSubstitute] = {0, 0, 15, 16};
    font.m_pxTexture = qdCreateTexture(16, 16, qdTextureFormat::I8);
    return font;
}

TEST(Text, BreaksLinesAndAlignsThem) {
    using enum qdAlignX;
    constexpr qdAlignY Top = qdAlignY::Top;
    qdFont font = MakeFont();
    // Bounds are given as left, bottom, right and top, with y upwards. "four four" is 9 * 15 = 135
    // wide, too much for 100, so it breaks at the space into two lines of 60. "tencharact" has no
    // space and breaks after the character that crosses the edge, the seventh, at 105. Three lines
    // with a gap of 2 are 3 * 16 + 2 * 2 = 52 high. The literals are split before b and c because
    // these are hexadecimal digits and would be read as part of \x1e.
    struct {
        std::u16string_view m_sText;
        qdTextBox m_xBox;
        qdTextBounds m_xBounds;
    } cases[] = {
        {u"four four", {0, 0, 100, 100}, {0, -32, 60, 0}},
        {u"four four", {0, 0, 100, 100, Left, Top, false}, {0, -16, 135, 0}},
        {u"tencharact", {0, 0, 100, 100}, {0, -32, 105, 0}},
        {u"a\x1e\x1e"
         u"b",
         {0, 0, 100, 100, Left, Top, true, 2},
         {0, -52, 15, 0}},
        {u"four", {10, 50, 100, 100, Right}, {50, 34, 110, 50}},
        {u"a b c", {0, 0, 100, 100, Justified}, {0, -16, 100, 0}},
        {u"a bcd", {0, 0, 100, 100, Justified}, {0, -16, 75, 0}},
        {u"a\x1e"
         u"b\x1e"
         u"c",
         {0, 0, 100, 100, Centre, qdAlignY::Centre, true, 2},
         {42.5f, -76, 57.5f, -24}},
        {u"a", {0, 0, 100, 100, Left, qdAlignY::Bottom}, {0, -100, 15, -84}},
    };
    // Justified, "a b c" lacks 25 and gives each of its two spaces 12.5. The single space of "a
    // bcd" would have to take all 25, and that line stays 75 wide. Centred, 52 of 100 leaves 24
    // above and below.
    for (const auto& c : cases) {
        auto bounds = qdMeasureText(font, c.m_sText, c.m_xBox);
        SCOPED_TRACE(testing::PrintToString(c.m_sText));
        ASSERT_TRUE(bounds);
        EXPECT_EQ(bounds->m_fLeft, c.m_xBounds.m_fLeft);
        EXPECT_EQ(bounds->m_fBottom, c.m_xBounds.m_fBottom);
        EXPECT_EQ(bounds->m_fRight, c.m_xBounds.m_fRight);
        EXPECT_EQ(bounds->m_fTop, c.m_xBounds.m_fTop);
        qdTextExtent extent = qdGetTextExtent(font, c.m_sText, c.m_xBox);
        EXPECT_EQ(extent.m_fWidth, bounds->m_fRight - bounds->m_fLeft);
        EXPECT_EQ(extent.m_fHeight, bounds->m_fTop - bounds->m_fBottom);
    }
    // Text without a single character to draw has no bounds, even if it breaks a line.
    EXPECT_FALSE(qdMeasureText(font, u"", {}));
    EXPECT_FALSE(qdMeasureText(font, u"\x1e", {}));
}

TEST(Text, TellsOfItsCharactersAndMarkers) {
    qdFont font = MakeFont();
    font.m_iMarker = 24;
    qdTextBox box;
    box.m_bWrap = false;
    std::string told;
    float markerX = 0;
    qPrintFontVerts(font, u"w\x1ex\x18y", box, qWhite, [&](const qdGlyphDrawn& drawn) {
        told += "c  me"[int(drawn.m_eEvent)] + std::to_string(drawn.m_iLine) + std::to_string(drawn.m_iInLine) +
                std::to_string(drawn.m_iCount) + " ";
        if (drawn.m_eEvent == qdTextEvent::Marker) markerX = drawn.m_axVertices[3].x;
    });
    EXPECT_EQ(told, "c001 c102 m113 c124 e204 ");
    EXPECT_EQ(markerX, 15);

    auto rise = [](const qdGlyphDrawn& drawn) {
        // The first character rises by 5 and the second by 10. They then reach from -16 + 5 = -11
        // up to 10, which is 21.
        for (qdVertex& vertex : drawn.m_axVertices) vertex.y += float(drawn.m_iCount * 5);
    };
    EXPECT_EQ(qdGetTextExtent(font, u"xy", box, rise).m_fHeight, 16 + 5) << "what the callback changes counts";
}

TEST(Text, EndsAfterSoManyCharactersAndLines) {
    qdFont font = MakeFont();
    qdTextBox box;
    box.m_bWrap = false;
    // Text is cut after 1024 characters, and below after 64 lines, without failing.
    EXPECT_EQ(qdMeasureText(font, std::u16string(2000, 'a'), box)->m_fRight, 1024 * 15);
    std::u16string lines;
    for (int i = 0; i < 70; ++i) lines += u"a\x1e";
    EXPECT_EQ(qdMeasureText(font, lines, box)->m_fBottom, -64 * 16);
}

TEST(Text, FillsAPageInFourAlignments) {
    Frame frame(512, 448);
    auto font = LoadFontOfDisc();
    ASSERT_TRUE(font);
    // Grounds and letters lie at the same depth, so the comparison must let the later ones
    // through.
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), inFront(QRENDERSTATE_ZFUNC, qdCompareAlways);
    qdProjectionChange projection(qdProjection::Screen);
    const struct {
        qdAlignX m_eX;
        qdAlignY m_eY;
        std::u16string_view m_sText;
    } texts[] = {
        {qdAlignX::Left, qdAlignY::Top,
         u"Mirel has found a map in her grandmother's attic. Will she follow it before the shops close?"},
        {qdAlignX::Centre, qdAlignY::Centre,
         u"Größe, Äpfel und süße Träume.\x1e¿Dónde está la niña? ¡Aquí!\x1eÇa va, cœur naïf? Où êtes-vous?"},
        {qdAlignX::Right, qdAlignY::Bottom, u"Perché no? 0123456789\x1e«Così è più bello» – €25.00"},
        {qdAlignX::Justified, qdAlignY::Top,
         u"The quick brown fox jumps over the lazy dog, while five wizards pack my box with jugs."},
    };
    float x = -248, y = 216;
    for (const auto& text : texts) {
        qdTextBox box{x, y, 240, 120, text.m_eX, text.m_eY};
        // The ground is plain, so no texture may be left bound from the text printed before it.
        qdSetTexture(0, nullptr);
        qColour ground{20, 25, 40, 127};
        qdVertex corners[] = {{.x = x, .y = y, .m_xColour = ground},
                              {.x = x + 240, .y = y, .m_xColour = ground},
                              {.x = x, .y = y - 120, .m_xColour = ground},
                              {.x = x + 240, .y = y - 120, .m_xColour = ground}};
        qdDrawPrimitive(QPRIM_TRISTRIP, corners);
        qdPrintWide(*font, text.m_sText, box, qWhite);
        // Goes right, then back to the left and 130 down, which leaves 10 between boxes 120 high.
        x = x < 0 ? 8 : -248;
        if (x < 0) y -= 130;
    }
    qdPrintFormatted(*font, u"One run whose letters dance", -248, -50, {127, 100, 30, 127},
                     [](const qdGlyphDrawn& glyph) {
                         // The count starts at 1, so the letters rise by 3, 6, 0 and so on.
                         for (qdVertex& vertex : glyph.m_axVertices) vertex.y += float(glyph.m_iCount % 3 * 3);
                     });
    qdDrawROMFontText(u"The disc could not be read. Größe 16", -248, -90, {127, 127, 0, 127}, 16);
    qdTextExtent lastLine = qdDrawROMFontText(u"The built-in font in size 24", -248, -120, qWhite, 24);
    EXPECT_NEAR(lastLine.m_fWidth, 315, 20);
    EXPECT_NEAR(lastLine.m_fHeight, 28, 6);
    frame.Expect("display-text");
}
