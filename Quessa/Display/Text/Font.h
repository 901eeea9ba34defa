// Fonts: a picture with all characters, and where each is.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>

#include "Quessa/Display/Textures/Texture.h"

struct qdGlyph {
    int16_t m_iX, m_iY;           // texels
    int16_t m_iWidth, m_iHeight;  // the width is also how far the next character stands away
};

// Characters with a meaning of their own: the first is drawn where a font lacks what the text asks for.
constexpr char16_t qdSubstitute = 27, qdLineBreak = 30;

struct qdFont : qkResource, qkHeapObject<qkModule::qDisplay> {
    float m_fHeight = 0;  // of a line
    std::unordered_map<char16_t, qdGlyph> m_axGlyphs;
    std::unique_ptr<qdTexture> m_pxTexture;

    char16_t m_iSpace = ' ', m_iLineBreak = qdLineBreak;
    std::optional<char16_t> m_iMarker;  // a place in the text, where nothing is drawn
};

// Null when the font lacks it.
const qdGlyph* qdFindGlyph(const qdFont& font, char16_t code);

std::unique_ptr<qkResource> qdLoadFont(ByteReader data, const qkResourceOrigin& origin);
