/*
 * Breaks text into lines, places them in a box and makes four vertices for each character, to be
 * drawn or measured. qPrintFontVerts does the layout: TakeLine cuts off one line after another,
 * then the alignment helpers shift and stretch them. Drawing and measuring both use its vertices,
 * so they agree as long as the callback does the same each time. Here y grows upwards and each
 * line starts at its top. qdPrintFormatted goes without the layout and puts everything on one
 * line.
 */
#include "Quessa/Display/Text/Text.h"

#include <algorithm>

#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Kernel/Log.h"

static const qdGlyph& GetGlyph(const qdFont& font, char16_t code) {
    // Static, because a reference to it is returned. It has no width, so a character without any
    // glyph takes no room.
    static constexpr qdGlyph nothing{};
    const qdGlyph* glyph = qdFindGlyph(font, code);
    if (!glyph) glyph = qdFindGlyph(font, qdSubstitute);
    return glyph ? *glyph : nothing;
}

namespace {
struct Line {
    // Points into the caller's text, which has to outlive the line.
    std::u16string_view m_sText;
    float m_fWidth;
};
}  // namespace

// Takes the first line off a text, with the space or line break that ends it. A word that is too long for the box
// breaks behind the first character that stands out.
static Line TakeLine(const qdFont& font, std::u16string_view& text, const qdTextBox& box) {
    // The width leaves out the ending, so that a space at the break doesn't disturb the alignment.
    auto take = [&](size_t length, float width, size_t ending) {
        Line line{text.substr(0, length), width};
        text.remove_prefix(length + ending);
        return line;
    };
    std::optional<size_t> space;
    float width = 0, widthBeforeSpace = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == font.m_iLineBreak) return take(i, width, 1);
        if (text[i] == font.m_iSpace) {
            // With characters 10 wide and a box of 50, "abc defg" grows to 60 at the e. The line
            // becomes "abc" with width 30, and "defg" is left.
            space = i;
            widthBeforeSpace = width;
        }
        width += GetGlyph(font, text[i]).m_iWidth;
        if (!box.m_bWrap || width <= box.m_fWidth) continue;
        // Without a space at least one character is taken, even in a box narrower than that. The
        // caller's loop relies on every call shortening the text.
        return space ? take(*space, widthBeforeSpace, 1) : take(i + 1, width, 0);
    }
    return take(text.size(), width, 0);
}

// As a strip: below and above on the left, then on the right.
static void AddGlyph(const qdFont& font, const qdGlyph& glyph, float x, float y, const qColour& colour,
                     std::vector<qdVertex>& vertices) {
    auto width = float(font.m_pxTexture->m_iWidth), height = float(font.m_pxTexture->m_iHeight);
    for (bool right : {false, true}) {
        for (bool above : {false, true}) {
            // The quad is as high as the line, whatever the glyph's own height, which only picks
            // the part of the texture. A glyph 16 wide at texel 64 of 256 gets u from 0.25 to
            // 0.3125.
            vertices.push_back({.x = x + float(right ? glyph.m_iWidth : 0),
                                .y = y - (above ? 0 : font.m_fHeight),
                                .m_xColour = colour,
                                .u = float(glyph.m_iX + (right ? glyph.m_iWidth : 0)) / width,
                                .v = float(glyph.m_iY + (above ? 0 : glyph.m_iHeight)) / height});
        }
    }
}

static void Call(const qdGlyphCallback& callback, qdTextEvent event, std::vector<qdVertex>& vertices, int line,
                 int inLine) {
    // The callback gets the last character's four vertices in place, none at the end. The span
    // holds only during the call, since the vector may grow afterwards.
    std::span<qdVertex> drawn = vertices;
    if (callback) callback({event, drawn.last(event == qdTextEvent::End ? 0 : 4), line, inLine, int(drawn.size() / 4)});
}

// The room that a box leaves beside a line or a block goes before it, between its words, or behind it.
static float GetIndent(const Line& line, const qdTextBox& box) {
    // Negative for a line that stands out: 120 in a box of 100 begins 10 to the left when centred.
    float room = box.m_fWidth - line.m_fWidth;
    if (box.m_eAlignX == qdAlignX::Centre) return room / 2;
    return box.m_eAlignX == qdAlignX::Right ? room : 0;
}

static float GetExtraSpace(const qdFont& font, const Line& line, const qdTextBox& box) {
    auto spaces = std::ranges::count(line.m_sText, font.m_iSpace);
    // Lines with fewer than two spaces stay as they are. Otherwise a line of 80 with 4 spaces in a
    // box of 100 gets 5 more at each, and this goes for the last line too.
    if (box.m_eAlignX != qdAlignX::Justified || spaces < 2) return 0;
    return (box.m_fWidth - line.m_fWidth) / float(spaces);
}

static float GetDescent(const qdFont& font, size_t lines, const qdTextBox& box) {
    // Spacing counts only between lines: two lines of 20 with a spacing of 10 leave 50 in a box of
    // 100, so centred text starts 25 lower.
    float room = box.m_fHeight - float(lines) * font.m_fHeight - float(lines - 1) * box.m_fLineSpacing;
    if (box.m_eAlignY == qdAlignY::Centre) return room / 2;
    return box.m_eAlignY == qdAlignY::Bottom ? room : 0;
}

std::vector<qdVertex> qPrintFontVerts(const qdFont& font, std::u16string_view text, const qdTextBox& box,
                                      const qColour& colour, const qdGlyphCallback& callback) {
    constexpr size_t Longest = 1024, MostLines = 64;
    if (text.size() > Longest) {
        qkPrintf("qPrintFontVerts: *** WARNING : String length truncated to %zu chars ***\n", Longest);
        text = text.substr(0, Longest);
    }
    std::vector<qdVertex> vertices;
    // Enough for the whole text, as a character makes four vertices at most and the line endings
    // make none.
    vertices.reserve(text.size() * 4);
    std::vector<Line> lines;
    while (!text.empty() && lines.size() < MostLines) lines.push_back(TakeLine(font, text, box));
    float y = box.m_fY - GetDescent(font, lines.size(), box);
    for (size_t i = 0; i < lines.size(); ++i) {
        float x = box.m_fX + GetIndent(lines[i], box), extraSpace = GetExtraSpace(font, lines[i], box);
        int inLine = 0;
        for (char16_t character : lines[i].m_sText) {
            const qdGlyph& glyph = GetGlyph(font, character);
            const bool isMarker = character == font.m_iMarker;
            if (isMarker) {
                // Four equal points keep the count at four per character, on which Call depends,
                // and tell the callback where the marker stands.
                vertices.insert(vertices.end(), 4, {.x = x, .y = y});
            } else {
                AddGlyph(font, glyph, x, y, colour, vertices);
            }
            Call(callback, isMarker ? qdTextEvent::Marker : qdTextEvent::Character, vertices, int(i), inLine++);
            // A marker moves on by its glyph's width as well, just as TakeLine counted it.
            x += glyph.m_iWidth;
            if (character == font.m_iSpace) x += extraSpace;
        }
        y -= font.m_fHeight + box.m_fLineSpacing;
    }
    // Comes even for an empty text, with the number of lines in place of a line's index.
    Call(callback, qdTextEvent::End, vertices, int(lines.size()), 0);
    return vertices;
}

static void Draw(const qdFont& font, std::span<const qdVertex> vertices) {
    // Leaves the current texture alone when there is nothing to draw.
    if (vertices.empty()) return;
    qdSetTexture(0, font.m_pxTexture.get());
    qdDrawPrimitive(QPRIM_QUADLIST, vertices);
}

void qdPrintWide(const qdFont& font, std::u16string_view text, const qdTextBox& box, const qColour& colour,
                 const qdGlyphCallback& callback) {
    Draw(font, qPrintFontVerts(font, text, box, colour, callback));
}

void qdPrintFormatted(const qdFont& font, std::u16string_view text, float x, float y, const qColour& colour,
                      const qdGlyphCallback& callback) {
    // Line breaks and markers have no meaning here and are drawn like other characters, and no End
    // event follows. Text of several lines must be split by the caller.
    std::vector<qdVertex> vertices;
    int inLine = 0;
    for (char16_t character : text) {
        const qdGlyph& glyph = GetGlyph(font, character);
        AddGlyph(font, glyph, x, y, colour, vertices);
        Call(callback, qdTextEvent::Character, vertices, 0, inLine++);
        x += glyph.m_iWidth;
    }
    Draw(font, vertices);
}

std::optional<qdTextBounds> qdMeasureText(const qdFont& font, std::u16string_view text, const qdTextBox& box,
                                          const qdGlyphCallback& callback) {
    // Measures the vertices after the callback has seen them, so whatever it moves counts. Spaces
    // and markers have vertices too.
    std::vector<qdVertex> vertices = qPrintFontVerts(font, text, box, qWhite, callback);
    // Happens for an empty text and for one made of line breaks alone.
    if (vertices.empty()) return std::nullopt;
    auto [left, right] = std::ranges::minmax_element(vertices, {}, &qdVertex::x);
    auto [bottom, top] = std::ranges::minmax_element(vertices, {}, &qdVertex::y);
    return qdTextBounds{left->x, bottom->y, right->x, top->y};
}

qdTextExtent qdGetTextExtent(const qdFont& font, std::u16string_view text, qdTextBox box,
                             const qdGlyphCallback& callback) {
    // The box is a copy, so the caller's alignment stays. Vertical alignment would only move the
    // lines and not change their size. Empty lines at the start or end have no vertices and add no
    // height.
    box.m_eAlignY = qdAlignY::Top;
    auto bounds = qdMeasureText(font, text, box, callback);
    if (!bounds) return {};
    return {bounds->m_fRight - bounds->m_fLeft, bounds->m_fTop - bounds->m_fBottom};
}
