/*
 * Builds fonts from the console's built-in characters, one for each size asked for, and draws
 * lines of text with them. A font is made at its first use and kept in s_axFonts. The pointers
 * handed out stay valid while other sizes are added, but not beyond qdFreeROMFont.
 */
#include "Quessa/Display/Text/ROMFont.h"

#include <algorithm>
#include <map>

#include "Console/Font.h"
#include "Quessa/Display/Text/Text.h"
#include "Quessa/Kernel/Log.h"

static std::map<int, qdFont> s_axFonts;  // by size: enlarged or reduced characters would be blurred

static qdFont MakeFont(const Console::FontPage& page) {
    qdFont font;
    font.m_fHeight = float(page.m_iCellHeight);
    for (const Console::FontPage::Cell& cell : page.m_axCells) {
        font.m_axGlyphs[cell.m_iCode] = {int16_t(cell.m_iX), int16_t(cell.m_iY), int16_t(cell.m_iWidth),
                                         int16_t(page.m_iCellHeight)};
    }
    font.m_pxTexture = qdCreateTexture(page.m_iWidth, page.m_iHeight, qdTextureFormat::RGBA8);
    auto texel = font.m_pxTexture->m_aiTexels.begin();
    for (uint8_t coverage : page.m_aiCoverage) {
        // White with the coverage as alpha, so that the vertex colour alone decides the colour of
        // the text.
        texel = std::fill_n(texel, 3, uint8_t(255));
        *texel++ = coverage;
    }
    return font;
}

const qdFont* qLoadROMFont(int size) {
    // Limited before the search, so sizes 4 and 8 share one font.
    size = std::clamp(size, 8, 64);
    auto found = s_axFonts.find(size);
    if (found != s_axFonts.end()) return &found->second;
    // The substitute is rendered too, as GetGlyph falls back on it for characters outside this
    // set.
    std::u16string characters{qdSubstitute};
    for (char16_t character = ' '; character < 256; ++character) {
        bool isControl = character >= 127 && character < 160;
        if (!isControl) characters += character;
    }
    auto page = Console::RenderBuiltInFont(size, characters);
    // A failure isn't remembered; the next call tries again.
    if (!page) {
        qkPrintf("qLoadROMFont: ROM font is only available in boot ROM ver 0.8 or later.\n");
        return nullptr;
    }
    return &s_axFonts.emplace(size, MakeFont(*page)).first->second;
}

qdTextExtent qdDrawROMFontText(std::u16string_view text, float x, float y, const qColour& colour, int size) {
    const qdFont* font = qLoadROMFont(size);
    if (!font) return {};
    std::u16string_view line;
    // With <= an empty text and the empty line behind a final line break still count as lines. For
    // "ab\ncd" begin goes 0, 3, 6 and the loop ends.
    for (size_t begin = 0; begin <= text.size(); y -= font->m_fHeight) {
        size_t end = std::min(text.find(u'\n', begin), text.size());
        line = text.substr(begin, end - begin);
        qdPrintFormatted(*font, line, x, y, colour);
        begin = end + 1;
    }
    return {qdGetTextExtent(*font, line, {.m_bWrap = false}).m_fWidth, font->m_fHeight};
}

void qdFreeROMFont() {
    s_axFonts.clear();
}
