/*
 * Renders characters with FreeType and packs them into one coverage picture, row after row. For
 * each one RenderCharacter leaves a bitmap in the face's glyph slot, and CopyCharacter has to copy
 * it before the next load overwrites it.
 */
#include "Console/Font.h"

#include <ft2build.h>

#include <algorithm>
#include <string>

#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace Console {

namespace {
// Owns the library and the face, hence no copies. If either fails to open, m_pxFace is null, which
// is all that RenderFont needs to check.
struct FontFile {
    explicit FontFile(const std::filesystem::path& file) {
        if (FT_Init_FreeType(&m_pxLibrary)) return;
        if (FT_New_Face(m_pxLibrary, file.c_str(), 0, &m_pxFace)) m_pxFace = nullptr;
    }
    ~FontFile() {
        if (m_pxFace) FT_Done_Face(m_pxFace);
        if (m_pxLibrary) FT_Done_FreeType(m_pxLibrary);
    }
    FontFile(const FontFile&) = delete;
    FontFile& operator=(const FontFile&) = delete;

    FT_Library m_pxLibrary = nullptr;
    FT_Face m_pxFace = nullptr;
};
}  // namespace

// Leaves the character's picture in the face and returns the width of its cell. Hinting puts stems and advances on
// whole pixels; what would stand out of the cell moves inwards.
static int RenderCharacter(FT_Face face, FT_UInt character) {
    constexpr FT_Pos Pixel = 64;
    // Embedded bitmaps are refused because the steps below need an outline.
    if (FT_Load_Glyph(face, character, FT_LOAD_FORCE_AUTOHINT | FT_LOAD_NO_BITMAP)) return 0;
    FT_Outline& outline = face->glyph->outline;
    FT_BBox ink;
    FT_Outline_Get_CBox(&outline, &ink);
    // Rounded up to whole pixels: ink from -32 to 500 is 532 units wide and becomes 576, or 9
    // pixels.
    FT_Pos inkWidth = (ink.xMax - ink.xMin + Pixel - 1) / Pixel * Pixel;
    FT_Pos width = std::max(face->glyph->advance.x, inkWidth);
    // Shifts as little as possible. With that ink and a width of 576 the limits are 32 and 76, so
    // it moves right by 32. The width is at least that of the ink, so the limits never cross.
    FT_Outline_Translate(&outline, std::clamp(FT_Pos(0), -ink.xMin, width - ink.xMax), 0);
    FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL);
    return int(width / Pixel);
}

// Beyond the cell nothing is kept: an accent may be higher than the font says.
static void CopyCharacter(const FT_GlyphSlotRec& glyph, const FontPage::Cell& cell, int ascent, FontPage& page) {
    for (int row = 0; row < int(glyph.bitmap.rows); ++row) {
        // bitmap_top counts upwards from the baseline: with an ascent of 15 and a top of 12, the
        // first row lands at y = 3.
        int y = ascent - glyph.bitmap_top + row;
        if (y < 0 || y >= page.m_iCellHeight) continue;
        const uint8_t* source = glyph.bitmap.buffer + row * glyph.bitmap.pitch;
        auto out = page.m_aiCoverage.begin() + (cell.m_iY + y) * page.m_iWidth + cell.m_iX + glyph.bitmap_left;
        std::copy_n(source, glyph.bitmap.width, out);
    }
}

std::optional<FontPage> RenderFont(const std::filesystem::path& file, int size, std::u16string_view characters) {
    constexpr int Gap = 1;
    FontFile font(file);
    FT_Face face = font.m_pxFace;
    if (!face || FT_Set_Pixel_Sizes(face, 0, FT_UInt(size))) return std::nullopt;

    // Metrics are in 64ths of a pixel and the descender is negative below the baseline: 960 and
    // -256 give 15 and 4, a cell 19 high.
    int ascent = int(face->size->metrics.ascender >> 6), descent = int(-face->size->metrics.descender >> 6);
    FontPage page{.m_iWidth = size <= 24 ? 256 : 1024, .m_iCellHeight = ascent + descent};
    std::u16string sorted(characters);
    std::ranges::sort(sorted);
    FontPage::Cell next{0, Gap, Gap, 0};
    for (char16_t character : sorted) {
        FT_UInt number = FT_Get_Char_Index(face, character);
        next.m_iCode = character;
        next.m_iWidth = RenderCharacter(face, number);
        // On a page 256 wide, a cell of 10 at x = 245 just fits with its gap; one of 11 starts a
        // new row.
        if (next.m_iX + next.m_iWidth + Gap > page.m_iWidth) {
            next.m_iX = Gap;
            next.m_iY += page.m_iCellHeight + Gap;
        }
        page.m_iHeight = next.m_iY + page.m_iCellHeight + Gap;
        // The width is fixed, so growing keeps earlier rows in place, and the new texels are zero.
        page.m_aiCoverage.resize(size_t(page.m_iWidth * page.m_iHeight));
        CopyCharacter(*face->glyph, next, ascent, page);
        page.m_axCells.push_back(next);
        next.m_iX += next.m_iWidth + Gap;
    }
    return page;
}

std::optional<FontPage> RenderBuiltInFont(int size, std::u16string_view characters) {
    return RenderFont("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", size, characters);
}

}  // namespace Console
