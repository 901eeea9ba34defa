/*
 * Finds the size and place of each character of a text in its box. LayOut measures the characters
 * into glyphs, FillLines cuts these into lines and sets x from the start of each line, and
 * PlaceLines then aligns the lines and sets y; each step builds on the one before. Characters from
 * qkFirstTextItem on stand for items, which are pictures with a size or marks without one. The
 * glyphs keep pointers to these items, so the items must outlive the layout.
 */
#include "Veltra/Overlays/TextLayout.h"

#include <algorithm>

#include "Veltra/Core/Missing.h"

namespace {

// Good for one layout only: it refers to the caller's font and box, and LayOut moves the result
// out.
class TextLayouter {
public:
    TextLayouter(const qdFont& font, std::u16string_view text, std::span<const qkTextItem> items, const CVTextBox& box)
        : m_xFont(font), m_sText(text), m_axItems(items), m_xBox(box) {}

    CVTextLayout LayOut();

private:
    struct Line {
        size_t m_iBegin, m_iEnd;
        float m_fWidth;   // where the text wraps, without the blanks at its end
        float m_fHeight;  // of its tallest character
    };

    CVTextGlyph Measure(char16_t character);
    CVTextGlyph MeasurePicture(const qkTextItem& item);
    bool IsBreak(size_t place) const;
    bool IsSpace(size_t place) const { return m_sText[place] == m_xFont.m_iSpace; }
    float GetWordWidth(size_t begin) const;
    void FillLines();
    void PlaceLines();

    const qdFont& m_xFont;
    std::u16string_view m_sText;
    std::span<const qkTextItem> m_axItems;
    const CVTextBox& m_xBox;
    // Is computed from m_xFont and m_xBox, so it must be declared after them.
    const float m_fLineHeight = m_xFont.m_fHeight * m_xBox.m_fScale;
    CVTextLayout m_xLayout;
    std::vector<Line> m_axLines;
};

CVTextLayout TextLayouter::LayOut() {
    m_xLayout.m_axGlyphs.reserve(m_sText.size());
    for (char16_t character : m_sText) m_xLayout.m_axGlyphs.push_back(Measure(character));
    FillLines();
    PlaceLines();
    return std::move(m_xLayout);
}

// ---- Characters

CVTextGlyph TextLayouter::Measure(char16_t character) {
    // Wraps around for characters below the first item, hence the test of the character itself in
    // the next line.
    size_t item = size_t(character) - qkFirstTextItem;
    if (character >= qkFirstTextItem && item < m_axItems.size()) return MeasurePicture(m_axItems[item]);
    // An empty glyph keeps glyphs and characters at the same index.
    if (character == m_xFont.m_iLineBreak) return {};

    const qdGlyph* glyph = qdFindGlyph(m_xFont, character);
    if (!glyph) CVTellMissing("letter", character);
    if (!glyph) glyph = qdFindGlyph(m_xFont, qdSubstitute);
    // If the font lacks even the substitute, an unseen gap of width 1 is left.
    if (!glyph) return {.m_fWidth = 1};
    const qdTexture& page = *m_xFont.m_pxTexture;
    auto width = float(page.m_iWidth), height = float(page.m_iHeight);
    // The half texel at each side keeps filtering from picking up neighbouring letters: x 32 and
    // width 16 on a page of 256 give 32.5 / 256 to 47.5 / 256.
    return {.m_fWidth = float(glyph->m_iWidth) * m_xBox.m_fScale,
            .m_fHeight = m_fLineHeight,
            .m_fLeftU = (float(glyph->m_iX) + 0.5f) / width,
            .m_fRightU = (float(glyph->m_iX + glyph->m_iWidth) - 0.5f) / width,
            .m_fTopV = (float(glyph->m_iY) + 0.5f) / height,
            .m_fBottomV = (float(glyph->m_iY + glyph->m_iHeight) - 0.5f) / height,
            .m_bVisible = character != m_xFont.m_iSpace};
}

CVTextGlyph TextLayouter::MeasurePicture(const qkTextItem& item) {
    const bool isPicture = item.m_eKind == qkTextItem::Picture;
    const qdTexture* texture = isPicture ? CVFindPicture(item) : nullptr;
    // Makes UpdateLayout lay the text out again at the next drawing.
    if (isPicture && !texture) m_xLayout.m_bIsWhole = false;
    if (!texture) return {.m_pxItem = &item};
    // Keeps the picture's proportions: 64 by 32 at a line height of 20 is 40 wide.
    return {.m_fWidth = m_fLineHeight * float(texture->m_iWidth) / float(texture->m_iHeight),
            .m_fHeight = m_fLineHeight,
            .m_fRightU = 1,
            .m_fBottomV = 1,
            .m_bVisible = true,
            .m_pxItem = &item};
}

bool TextLayouter::IsBreak(size_t place) const {
    const qkTextItem* item = m_xLayout.m_axGlyphs[place].m_pxItem;
    return m_sText[place] == m_xFont.m_iLineBreak || (item && item->m_eKind == qkTextItem::LineBreak);
}

// ---- Lines

float TextLayouter::GetWordWidth(size_t begin) const {
    float width = 0;
    for (size_t i = begin; i < m_sText.size() && !IsSpace(i) && !IsBreak(i); ++i) {
        width += m_xLayout.m_axGlyphs[i].m_fWidth;
    }
    return width;
}

// A word that is wider than the box has a line of its own, and sticks out.
void TextLayouter::FillLines() {
    constexpr float Tolerance = 0.01f;  // a line that fits exactly does fit, however it was added up
    Line line{};
    float x = 0;
    bool wordBegins = true;
    auto end = [&](size_t place) {
        line.m_iEnd = place;
        m_axLines.push_back(line);
        line = {place, place, 0, 0};
        x = 0;
    };
    for (size_t i = 0; i < m_sText.size(); ++i) {
        CVTextGlyph& glyph = m_xLayout.m_axGlyphs[i];
        bool isWord = !IsSpace(i) && !IsBreak(i);
        if (m_xBox.m_bWrap) {
            // Only the start of a word can move to a new line, and only if something stands before
            // it, so a word that is too wide leaves no empty line behind. In a box of 100, a word
            // of 35 at 70 would reach 105 and moves down.
            bool isFull = isWord && wordBegins && x > 0 && x + GetWordWidth(i) > m_xBox.m_fWidth + Tolerance;
            // A break belongs to the line that it ends; the character after it begins the next.
            if (isFull || (i > 0 && IsBreak(i - 1))) end(i);
        }
        glyph.m_fX = x;
        x += glyph.m_fWidth;
        line.m_fHeight = std::max(line.m_fHeight, glyph.m_fHeight);
        // When wrapping, blanks count only once a word follows them, so those at the end don't
        // disturb the alignment.
        if (isWord || !m_xBox.m_bWrap) line.m_fWidth = x;
        wordBegins = !isWord;
    }
    // Closes the last line; an empty text gets one empty line.
    end(m_sText.size());
}

void TextLayouter::PlaceLines() {
    // The alignments are 0, 1 and 2, which give none, half or all of the free room. A line wider
    // than the box has negative room and sticks out on the left, on both sides or, if aligned
    // left, on the right.
    auto align = [](auto alignment, float room) { return room * float(alignment) / 2; };
    // Starts one spacing short, as the loop adds one for each line: three lines of 20 with a
    // spacing of 5 make 70.
    m_xLayout.m_fHeight = -m_xBox.m_fLineSpacing;
    for (const Line& line : m_axLines) m_xLayout.m_fHeight += line.m_fHeight + m_xBox.m_fLineSpacing;
    float y = align(m_xBox.m_eAlignY, m_xBox.m_fHeight - m_xLayout.m_fHeight);
    for (const Line& line : m_axLines) {
        float indent = align(m_xBox.m_eAlignX, m_xBox.m_fWidth - line.m_fWidth);
        for (size_t i = line.m_iBegin; i < line.m_iEnd; ++i) {
            m_xLayout.m_axGlyphs[i].m_fX += indent;
            m_xLayout.m_axGlyphs[i].m_fY = y;
        }
        m_xLayout.m_fWidth = std::max(m_xLayout.m_fWidth, line.m_fWidth);
        y += line.m_fHeight + m_xBox.m_fLineSpacing;
    }
}

}  // namespace

qdTexture* CVFindPicture(const qkTextItem& item) {
    const auto name = Name::FromHash(item.m_iValue);
    // The cast also gives null for a resource that is not a texture.
    return dynamic_cast<qdTexture*>(qkFindResource(qkResourceKind::Texture, name, item.m_iPackageKey));
}

CVTextLayout CVLayOutText(const qdFont& font, std::u16string_view text, std::span<const qkTextItem> items,
                          const CVTextBox& box) {
    return TextLayouter(font, text, items, box).LayOut();
}
