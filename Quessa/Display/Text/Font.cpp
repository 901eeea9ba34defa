#include "Quessa/Display/Text/Font.h"

const qdGlyph* qdFindGlyph(const qdFont& font, char16_t code) {
    auto glyph = font.m_axGlyphs.find(code);
    return glyph == font.m_axGlyphs.end() ? nullptr : &glyph->second;
}

// 48: number of glyphs. 64: code, place and size of each.
static void ReadSortedGlyphs(ByteReader file, qdFont& font) {
    constexpr size_t GlyphSize = 8;
    uint32_t count = file.At(48).ReadCount(GlyphSize);
    ByteReader glyphs = file.At(64);
    while (count-- > 0) {
        auto code = glyphs.Read<char16_t>();
        auto x = glyphs.Read<int16_t>(), y = glyphs.Read<int16_t>();
        auto width = glyphs.Read<uint8_t>(), height = glyphs.Read<uint8_t>();
        font.m_axGlyphs.emplace(code, qdGlyph{x, y, width, height});
    }
}

// 48: place and size of each glyph from code 27 on, up to the texture. Those without a width are missing.
static void ReadDirectGlyphs(ByteReader file, uint32_t texture, qdFont& font) {
    font.m_iSpace = 27;
    font.m_iLineBreak = 25;
    font.m_iMarker = 24;
    ByteReader glyphs = file.At(48);
    for (char16_t code = 27; glyphs.Position() + 8 <= texture; ++code) {
        auto x = glyphs.Read<int16_t>(), y = glyphs.Read<int16_t>();
        auto width = glyphs.Read<int16_t>(), height = glyphs.Read<int16_t>();
        if (width > 0) font.m_axGlyphs.emplace(code, qdGlyph{x, y, width, height});
    }
}

// 32: 1 for a sorted table of glyphs. 36: height of a line. 44: offset of the texture, whose own offsets count from its
// start.
std::unique_ptr<qkResource> qdLoadFont(ByteReader data, const qkResourceOrigin& origin) {
    auto font = std::make_unique<qdFont>();
    ByteReader header = data.At(32);
    bool sorted = header.Read<uint32_t>() == 1;
    font->m_fHeight = header.Read<float>();
    header.Skip(4);
    uint32_t offset = header.Read<uint32_t>();
    if (sorted)
        ReadSortedGlyphs(data, *font);
    else
        ReadDirectGlyphs(data, offset, *font);

    ByteReader rest = data.At(offset);
    std::unique_ptr<qkResource> texture = qdLoadTexture(ByteReader(rest.ReadBytes(rest.Left())), origin);
    ByteReader::Check(texture != nullptr, "no texture");
    font->m_pxTexture.reset(static_cast<qdTexture*>(texture.release()));
    return font;
}
