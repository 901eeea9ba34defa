// Text laid out in a box. It grows downwards, while y grows upwards.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/Text/Font.h"

enum class qdAlignX { Left = 0, Centre = 2, Right = 3, Justified = 5 };
enum class qdAlignY { Top = 1, Centre = 2, Bottom = 4 };

struct qdTextBox {
    float m_fX = 0, m_fY = 0;  // the top left corner
    float m_fWidth = 0, m_fHeight = 0;
    qdAlignX m_eAlignX = qdAlignX::Left;
    qdAlignY m_eAlignY = qdAlignY::Top;
    bool m_bWrap = true;  // else lines end only where the text says so
    float m_fLineSpacing = 0;
};

// Called for each character before it is drawn, for each marker, and without vertices when all are laid out.
enum class qdTextEvent { Character = 0, Marker = 3, End = 4 };
struct qdGlyphDrawn {
    qdTextEvent m_eEvent;
    std::span<qdVertex> m_axVertices;  // four, which may be changed
    int m_iLine, m_iInLine, m_iCount;  // the line, the place in it, and the characters so far, this one included
};
using qdGlyphCallback = std::function<void(const qdGlyphDrawn&)>;

// Projection, object matrix and blending are the caller's. At most 1,024 characters are drawn, and 64 lines.
void qdPrintWide(const qdFont& font, std::u16string_view text, const qdTextBox& box, const qColour& colour,
                 const qdGlyphCallback& callback = {});

// The same characters, four vertices each: below and above on the left, then on the right.
std::vector<qdVertex> qPrintFontVerts(const qdFont& font, std::u16string_view text, const qdTextBox& box,
                                      const qColour& colour, const qdGlyphCallback& callback = {});

// A single line, from its top left corner on.
void qdPrintFormatted(const qdFont& font, std::u16string_view text, float x, float y, const qColour& colour,
                      const qdGlyphCallback& callback = {});

// Where qdPrintWide would draw; nothing when it would draw nothing.
struct qdTextBounds {
    float m_fLeft, m_fBottom, m_fRight, m_fTop;
};
std::optional<qdTextBounds> qdMeasureText(const qdFont& font, std::u16string_view text, const qdTextBox& box,
                                          const qdGlyphCallback& callback = {});

// How much room it takes there. Nothing takes none.
struct qdTextExtent {
    float m_fWidth = 0, m_fHeight = 0;
};
qdTextExtent qdGetTextExtent(const qdFont& font, std::u16string_view text, qdTextBox box,
                             const qdGlyphCallback& callback = {});
