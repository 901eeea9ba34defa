/*
 * Draws text in a font, with or without shadows, from the game or from a string table. Load keeps
 * the names of font and table, Activate requests them, and Render does nothing until font and text
 * are there. Render fetches the text, renews the layout if something has changed, writes four
 * corners for each visible letter (eight with a shadow), lets a subclass move them in LayoutText,
 * then finishes the shadows and draws. Draw passes on only counts of vertices, so it must skip the
 * very glyphs that MakeVertices skips.
 */
#include "Veltra/Overlays/StringOverlay.h"

#include <array>
#include <cmath>
#include <cstdio>

#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Records/Classes/Overlays.h"
#include "Veltra/World/WorldMode.h"

void CVWorldNodeStringOverlay::Load(CVNodeRecord& record) {
    CVWorldNodeOverlay::Load(record);
    auto& own = static_cast<CVStringOverlayRecord&>(record);
    SetColour(own.m_aiColour, 128);
    m_iBlendMode = own.m_iBlendMode;
    m_bShadow = own.m_bShadow;
    m_fShadowOffset = own.m_fShadowOffset;
    m_xShadowColour = own.m_xShadowColour;
    // Width and height stay 0 here; UpdateLayout takes them from the overlay.
    m_xBox = {.m_eAlignX = CVTextAlignX(own.m_iAlignX),
              .m_eAlignY = CVTextAlignY(own.m_iAlignY),
              .m_bWrap = own.m_bWrap,
              .m_fLineSpacing = own.m_fLineSpacing,
              .m_fScale = own.m_fScale};
    m_xFontName = own.m_sFont;
    m_eFontSource = CVResourceSource(own.m_iFontSource);
    m_xTableName = own.m_sTable;
    m_eTableSource = CVResourceSource(own.m_iTableSource);
    m_xKey = own.m_sKey;
}

void CVWorldNodeStringOverlay::Activate() {
    CVWorldNodeOverlay::Activate();
    if (m_xFontName) m_pxFont = Request(MakeRef<Font>(CVResourceType::Font, Name(), m_xFontName), m_eFontSource);
    // Without a table name nothing is requested, and a table given earlier through SetStringTable
    // stays.
    if (m_xTableName) m_pxTable = Request(MakeRef<CVStringTableResource>(Name(), m_xTableName), m_eTableSource);
}

void CVWorldNodeStringOverlay::Deactivate() {
    m_pxFont = nullptr;
    m_pxTable = nullptr;
    CVWorldNodeOverlay::Deactivate();
}

void CVWorldNodeStringOverlay::CopyTo(CVWorldNode& target) const {
    CVWorldNodeOverlay::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeStringOverlay&>(target);
    copy.m_fnText = m_fnText;
    copy.m_iBlendMode = m_iBlendMode;
    copy.m_bShadow = m_bShadow;
    copy.m_fShadowOffset = m_fShadowOffset;
    copy.m_xShadowColour = m_xShadowColour;
    copy.m_xFontName = m_xFontName;
    copy.m_xTableName = m_xTableName;
    copy.m_eFontSource = m_eFontSource;
    copy.m_eTableSource = m_eTableSource;
    copy.m_pxFont = m_pxFont;
    copy.m_pxTable = m_pxTable;
    copy.m_xKey = m_xKey;
    copy.m_iFollowing = m_iFollowing;
    // The layout is not copied: m_bChanged starts as true in a new overlay, so it makes its own at
    // the first Render.
    copy.m_sText = m_sText;
    copy.m_xBox = m_xBox;
}

// ---- What it shows

void CVWorldNodeStringOverlay::Show(std::u16string_view text) {
    // m_fnText hands over a text in every frame, and an equal one must not cost a new layout.
    if (text == m_sText) return;
    m_sText = text;
    m_bChanged = true;
}

void CVWorldNodeStringOverlay::SetText(std::u16string_view text) {
    if (m_xKey) m_bChanged = true;  // characters that stood for items of the old table no longer do
    m_xKey = {};
    Show(text);
}

void CVWorldNodeStringOverlay::SetInteger(int value) {
    std::string digits = std::to_string(value);
    // Digits and the minus sign are ASCII, so widening them one by one gives valid UTF-16.
    SetText(std::u16string(digits.begin(), digits.end()));
}

void CVWorldNodeStringOverlay::SetFloat(float value, int decimals) {
    std::array<char, 64> digits;
    // The largest float has 39 digits before the point. With a sign, the point and 9 decimals that
    // makes 50 characters, so the 64 are enough and length stays within the array.
    int length = std::snprintf(digits.data(), digits.size(), "%.*f", std::clamp(decimals, 0, 9), double(value));
    SetText(std::u16string(digits.begin(), digits.begin() + length));
}

void CVWorldNodeStringOverlay::SetStringId(Name key, uint32_t following) {
    // SetText also clears the key, so the table is no longer asked.
    if (key == 0) return SetText(u"");
    if (key == m_xKey && following == m_iFollowing) return;
    m_xKey = key;
    m_iFollowing = following;
    m_bChanged = true;
}

void CVWorldNodeStringOverlay::SetStringTable(const Ref<CVStringTableResource>& table, Name key, uint32_t following) {
    m_pxTable = table;
    // Must be set here, as SetStringId returns early when key and place are the same, even though
    // the table is another.
    m_bChanged = true;
    SetStringId(key, following);
}

// False while the text's table isn't loaded.
bool CVWorldNodeStringOverlay::UpdateText() {
    const std::u16string* entry = nullptr;
    if (m_xKey) {
        entry = m_pxTable ? m_pxTable->FindString(m_xKey, m_iFollowing) : nullptr;
        if (!entry) return false;
        // Glyphs point at the table's items, so a new stamp calls for a new layout even if the
        // text reads the same.
        if (m_pxTable->GetStamp() != m_iTableStamp) m_bChanged = true;
        m_iTableStamp = m_pxTable->GetStamp();
    }
    // The function has the last word. With neither function nor entry, the text set before stays.
    if (m_fnText) {
        Show(m_fnText(entry));
    } else if (entry) {
        Show(*entry);
    }
    // An empty text also answers false, so Render stops before it touches the vertex buffer.
    return !m_sText.empty();
}

void CVWorldNodeStringOverlay::UpdateLayout(const qdFont& font) {
    bool isSameSize = m_xBox.m_fWidth == m_fWidth && m_xBox.m_fHeight == m_fHeight;
    // While a picture is missing the layout is not whole, and it is made again in each Render
    // until the picture has come.
    if (!m_bChanged && isSameSize && m_pxFont->GetStamp() == m_iFontStamp && m_xLayout.m_bIsWhole) return;
    m_bChanged = false;
    m_iFontStamp = m_pxFont->GetStamp();
    m_xBox.m_fWidth = m_fWidth;
    m_xBox.m_fHeight = m_fHeight;
    // Without a key there are no items, so each character is looked up in the font.
    m_xLayout = CVLayOutText(font, m_sText, m_xKey ? m_pxTable->GetTextItems() : std::span<const qkTextItem>(), m_xBox);
}

// ---- Drawing

void CVWorldNodeStringOverlay::Render() {
    const qdFont* font = m_pxFont ? m_pxFont->Get() : nullptr;
    if (!font || !UpdateText()) return;
    UpdateLayout(*font);
    qdVertexBuffer<qdVertex2D>& vertices = CVMode_World::LockVerts2D();
    MakeVertices(*font, vertices);
    LayoutText(vertices);
    // Comes after LayoutText, so that shadows fall to the same side however the letters were
    // turned, and fade with them.
    if (m_bShadow) MakeShadows(vertices);
    BeginRender(m_iBlendMode);
    Draw(*font);
}

// Each letter lies on its own shadow, and on those of the letters before it.
void CVWorldNodeStringOverlay::MakeShadows(std::span<qdVertex2D> vertices) const {
    // Of each eight corners the first four are the shadow and the other four the letter; both
    // stand in the same place until now.
    for (; !vertices.empty(); vertices = vertices.subspan(8)) {
        for (qdVertex2D& vertex : vertices.first(4)) {
            vertex.x += m_fShadowOffset;
            vertex.y -= m_fShadowOffset;
            vertex.m_xColour = {m_xShadowColour.r, m_xShadowColour.g, m_xShadowColour.b, vertex.m_xColour.a};
        }
    }
}

// Null for what is not seen, and for a picture that hasn't come yet.
static qdTexture* FindTexture(const qdFont& font, const CVTextGlyph& glyph) {
    if (!glyph.m_bVisible) return nullptr;
    return glyph.m_pxItem ? CVFindPicture(*glyph.m_pxItem) : font.m_pxTexture.get();
}

void CVWorldNodeStringOverlay::Draw(const qdFont& font) const {
    qdTexture* texture = nullptr;
    size_t count = 0;
    auto draw = [&] {
        qdSetTexture(0, texture);
        CVMode_World::DrawVerts2D(std::exchange(count, 0), QPRIM_QUADLIST_LOOP);
    };
    for (const CVTextGlyph& glyph : m_xLayout.m_axGlyphs) {
        qdTexture* next = FindTexture(font, glyph);
        // Such a glyph has no vertices in the buffer and must not be counted.
        if (!next) continue;
        // What has gathered is drawn with the old texture before the new one takes its place. Two
        // letters, a picture and a letter, without shadows, make draws of 8, 4 and 4 vertices.
        if (next != texture && count > 0) draw();
        texture = next;
        count += m_bShadow ? 8 : 4;
    }
    if (count > 0) draw();
}

// ---- Letters, and what is done to them

static void Tint(const qkTextItem& effect, qColour& colour) {
    // 128 leaves a part as it is: 100 with 64 becomes 50, while 200 with 255 would be 398 and
    // stops at 255.
    int number = 0;
    for (uint8_t* part : {&colour.r, &colour.g, &colour.b, &colour.a}) {
        *part = uint8_t(std::min(*part * effect.GetNumber(number++) / 128, 255));
    }
}

static void Apply(const qkTextItem& effect, size_t place, std::span<qdVertex2D, 4> corners) {
    if (effect.m_eKind == qkTextItem::Slant) {
        // The number is a signed byte in tenths: 246 means -10 and shifts the bottom corners, 2
        // and 3, by 1 to the left, so that the letter leans to the right.
        float shift = float(int8_t(effect.GetNumber(0))) * 0.1f;
        corners[2].x += shift;
        corners[3].x += shift;
    } else if (effect.m_eKind == qkTextItem::Tint) {
        for (qdVertex2D& corner : corners) Tint(effect, corner.m_xColour);
    } else if (effect.m_eKind == qkTextItem::Wave) {
        // The lower limit of 1 keeps a 0 in the text from dividing by zero.
        float time = g_fTotalSteps / float(std::max<int>(effect.GetNumber(0), 1));
        float length = effect.GetNumber(1), height = float(effect.GetNumber(2)) * 0.1f;
        for (size_t i = 0; i < 4; ++i) {
            bool isRight = i == 1 || i == 2;
            // The right corners take the phase of the next place, so neighbours stay joined: the
            // right side of letter 3 and the left side of letter 4 both use 4.
            float shift = height * std::sin(time + length * float(place + isRight));
            if (effect.m_iFlags & 1) corners[i].x += shift;
            if (effect.m_iFlags & 2) corners[i].y += shift;
        }
    }
}

// The corners of a letter, from the top left one around.
static std::array<qdVertex2D, 4> MakeCorners(const CVTextGlyph& glyph, const CVOverlayRectangle& box,
                                             const qColour& colour) {
    float left = box.m_fLeft + glyph.m_fX, right = left + glyph.m_fWidth;
    // Glyphs count downwards from the top of the box, overlays upwards: a top of 100 with a y of
    // 20 and a height of 16 gives 80 and 64.
    float top = box.m_fTop - glyph.m_fY, bottom = top - glyph.m_fHeight;
    return {{{left, top, 0, colour, glyph.m_fLeftU, glyph.m_fTopV},
             {right, top, 0, colour, glyph.m_fRightU, glyph.m_fTopV},
             {right, bottom, 0, colour, glyph.m_fRightU, glyph.m_fBottomV},
             {left, bottom, 0, colour, glyph.m_fLeftU, glyph.m_fBottomV}}};
}

// Replaces the text's colour and any tint, but keeps the alpha, so pictures still fade with the
// text.
static void KeepPictureColours(std::span<qdVertex2D> corners) {
    for (qdVertex2D& corner : corners) corner.m_xColour = {127, 127, 127, corner.m_xColour.a};
}

// With a shadow each letter comes twice.
void CVWorldNodeStringOverlay::MakeVertices(const qdFont& font, qdVertexBuffer<qdVertex2D>& vertices) const {
    const CVOverlayRectangle box = GetRectangle();
    // Works as a stack: a mark applies to the letters after it until an End takes it off, the
    // latest first. An End with nothing open is passed over, and what is still open ends with the
    // text.
    std::vector<const qkTextItem*> effects;
    for (size_t i = 0; i < m_xLayout.m_axGlyphs.size(); ++i) {
        const CVTextGlyph& glyph = m_xLayout.m_axGlyphs[i];
        const qkTextItem* item = glyph.m_pxItem;
        if (FindTexture(font, glyph)) {
            std::array<qdVertex2D, 4> corners = MakeCorners(glyph, box, GetColour());
            for (const qkTextItem* effect : effects) Apply(*effect, i, corners);
            if (item) KeepPictureColours(corners);
            // The copy for the shadow goes in first, so that it is drawn beneath its letter.
            if (m_bShadow) vertices.insert(vertices.end(), corners.begin(), corners.end());
            vertices.insert(vertices.end(), corners.begin(), corners.end());
        } else if (item && item->m_eKind >= qkTextItem::Wave && item->m_eKind <= qkTextItem::Tint) {
            effects.push_back(item);
        } else if (item && item->m_eKind == qkTextItem::End && !effects.empty()) {
            effects.pop_back();
        }
    }
}

void CVWorldNodeCircularStringOverlay::LayoutText(std::span<qdVertex2D> vertices) const {
    const auto* settings = GetEntityClass<CECCircularStringOverlay>();
    // A width of 0 would divide by zero below.
    if (!settings || GetLayout().m_fWidth <= 0) return;
    // Only the fraction of a turn is kept, so the angle stays small however long the clock has
    // run.
    float turned = std::fmod(GetWorld().m_fClock / 60 * settings->m_fSpeed, 1.0f) * 2 * qmPi;
    float scale = qmRadians(settings->m_fArc) / GetLayout().m_fWidth;
    for (qdVertex2D& vertex : vertices) {
        // The place along the line becomes the angle and the height the radius, both read before x
        // and y are overwritten. With an arc of 180 degrees, a width of 200 and no turning, (100,
        // 100) goes to 90 degrees, which is (0, 100).
        float angle = vertex.x * scale + turned, radius = vertex.y;
        vertex.x = radius * std::cos(angle);
        vertex.y = radius * std::sin(angle);
    }
}

// A place that is shifted, and comes in again on the other side when it has left the room.
static float Scroll(float place, float shift, float size, float room) {
    // The way around is the room plus the text itself, so it has left fully before it returns.
    // Place 0, shift 130, size 50 and room 100 give 180, less 150 is 30, less the size is -20: the
    // text is just coming in. The answer is the distance to add to the place.
    float cycle = size + room;
    if (cycle <= 0 || shift == 0) return 0;
    float moved = std::fmod(place + shift + size, cycle);
    // std::fmod keeps the sign, so a backward shift is lifted into the cycle.
    return (moved < 0 ? moved + cycle : moved) - size - place;
}

void CVWorldNodeScrollingStringOverlay::LayoutText(std::span<qdVertex2D> vertices) const {
    const auto* settings = GetEntityClass<CECScrollingStringOverlay>();
    if (!settings || vertices.empty()) return;
    const CVTextLayout& layout = GetLayout();
    CVOverlayRectangle r = GetRectangle();
    float seconds = GetWorld().m_fClock / 60;
    // Repeats the alignment of the layout to find where the text stands before it moves.
    float left = (m_fWidth - layout.m_fWidth) * float(GetBox().m_eAlignX) / 2;
    float top = (m_fHeight - layout.m_fHeight) * float(GetBox().m_eAlignY) / 2;
    float x = Scroll(left, seconds * settings->m_fSpeedX, layout.m_fWidth, m_fWidth);
    // Scroll counts downwards here and the overlay upwards, so both speed and result change sign,
    // and a positive speed moves the text up.
    float y = -Scroll(top, -seconds * settings->m_fSpeedY, layout.m_fHeight, m_fHeight);

    // How much is seen of a letter whose middle stands so far inside of the nearer edge.
    auto show = [&](float inside, float size) {
        float margin = std::min(settings->m_fMargin, size / 2);
        // With a margin of 20, a letter 5 inside is seen at a quarter. A margin of 0 never reaches
        // the division.
        return inside < 0 ? 0 : inside < margin ? inside / margin : 1;
    };
    // Shadows pass as quads of their own and get the same alpha as their letters, since both are
    // still in one place.
    for (size_t letter = 0; letter < vertices.size(); letter += 4) {
        std::span<qdVertex2D> corners = vertices.subspan(letter, 4);
        for (qdVertex2D& corner : corners) {
            corner.x += x;
            corner.y += y;
        }
        // Corners 0 and 2 lie opposite each other, so their mean is the middle.
        float middleX = (corners[0].x + corners[2].x) / 2, middleY = (corners[0].y + corners[2].y) / 2;
        float shown = show(std::min(middleX - r.m_fLeft, r.m_fRight - middleX), m_fWidth) *
                      show(std::min(middleY - r.m_fBottom, r.m_fTop - middleY), m_fHeight);
        for (qdVertex2D& corner : corners) corner.m_xColour.a = uint8_t(float(corner.m_xColour.a) * shown);
    }
}
