// What the phone's pages are drawn with. Their screen is 410 wide and about 475 high, its origin is in the middle, and
// y grows upwards.
#pragma once

#include <map>
#include <string_view>

#include "Quessa/Display/FlatPicture.h"
#include "Quessa/Display/Text/Text.h"
#include "Veltra/Resources/GenericResource.h"
#include "Veltra/Resources/TextureResource.h"

class CVMode;

constexpr qdEdges CTurned{1, 1, 0, 0};  // all of it, upside down

struct CPageText {
    float m_fScale = 1.3f;
    qdAlignX m_eAlign = qdAlignX::Centre;  // around x; Left: from x on
    float m_fWidth = 390;                  // beyond which it goes on in the next line
    qColour m_xColour{0, 0, 0, 127};
};

class CPhoneScreen {
public:
    explicit CPhoneScreen(CVMode& owner);

    static void SetScreenScale(float scale);  // of all that is drawn next

    void DrawBackground();

    // Around its middle.
    void DrawPicture(Name picture, float x, float y, float width, float height, uint8_t alpha = 127,
                     const qdEdges& part = qdWholeTexture, uint8_t light = 127);

    // Downwards from y. Returns its height.
    float DrawText(std::u16string_view text, float x, float y, const CPageText& look = {}) const;
    float DrawTextKey(Name key, float x, float y, const CPageText& look = {}) const;
    float GetTextWidth(std::u16string_view text, const CPageText& look) const;
    float GetTextHeight(std::u16string_view text, const CPageText& look) const;
    void DrawTitle(Name key) const;

    // A row of settings: before its name a tick, or else its part of their picture.
    void DrawChoice(std::u16string_view name, bool isTaken, const qdEdges& part, float y, bool isChosen);

    // Beside a list that goes on there.
    void DrawArrows(bool up, bool down, float lower = -150);

    // What is drawn next is seen only there: in texels of the 256, from above.
    static void SetWindow(int top, int height);
    static void EndWindow();

    // The alpha of what blinks, as the chosen row does.
    static uint8_t GetPulse();
    static uint8_t GetAlpha(bool isChosen) { return isChosen ? GetPulse() : 127; }

private:
    CVMode& m_xOwner;
    Ref<CVGenericResource<qdFont>> m_pxFont;
    std::map<uint32_t, Ref<CVTextureResource>> m_apxPictures;  // by name, once they were drawn
};

// Rows of which one is chosen. The others follow it through the window.
class CPageList {
public:
    CPageList(size_t rows, float top, float spacing) : m_iRows(rows), m_fTop(top), m_fSpacing(spacing) {}

    void SetCount(size_t count);
    bool Move(int step);  // false: it stays where it is
    void RemoveChosen();  // its neighbour takes its place on the screen
    void Choose(size_t item);
    size_t GetChosen() const { return m_iChosen; }
    bool IsEmpty() const { return m_iCount == 0; }

    bool HasMoreAbove() const { return m_iTop > 0; }
    bool HasMoreBelow() const { return m_iTop + m_iRows < m_iCount; }

    // Each row is told its item and its height.
    template <class Row>
    void Draw(Row drawRow) const {
        for (size_t row = 0; row < m_iRows && m_iTop + row < m_iCount; ++row)
            drawRow(m_iTop + row, m_fTop - float(row) * m_fSpacing);
    }

private:
    size_t m_iRows, m_iCount = 0, m_iTop = 0, m_iChosen = 0;
    float m_fTop, m_fSpacing;
};
