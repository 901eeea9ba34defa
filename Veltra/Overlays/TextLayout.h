// Where each character of a text stands in its box. Pictures in the text are as high as the font.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "Quessa/Display/Text/Font.h"
#include "Quessa/Kernel/StringTable.h"

// The numbers stand in world templates.
enum class CVTextAlignX { Left, Centre, Right };
enum class CVTextAlignY { Top, Centre, Bottom };

struct CVTextBox {
    float m_fWidth = 0, m_fHeight = 0;
    CVTextAlignX m_eAlignX = CVTextAlignX::Left;
    CVTextAlignY m_eAlignY = CVTextAlignY::Top;
    bool m_bWrap = false;  // else it is one line, even where the text says that it ends
    float m_fLineSpacing = 0;
    float m_fScale = 1;
};

struct CVTextGlyph {
    float m_fX = 0, m_fY = 0;  // from the top left corner of the box, downwards
    float m_fWidth = 0, m_fHeight = 0;
    float m_fLeftU = 0, m_fRightU = 0, m_fTopV = 0, m_fBottomV = 0;
    bool m_bVisible = false;
    const qkTextItem* m_pxItem = nullptr;  // the picture or mark that stands here; null: a letter does
};

struct CVTextLayout {
    std::vector<CVTextGlyph> m_axGlyphs;  // one for each character of the text
    float m_fWidth = 0, m_fHeight = 0;    // of its widest line, and of all
    bool m_bIsWhole = true;  // false: a picture's package is not loaded, so the layout has no room for it yet
};

// The picture that a text contains; null while its package is not loaded.
qdTexture* CVFindPicture(const qkTextItem& item);

CVTextLayout CVLayOutText(const qdFont& font, std::u16string_view text, std::span<const qkTextItem> items,
                          const CVTextBox& box);
