/*
 * Draws the parts that phone pages are made of and keeps the scroll position of their lists. The
 * object matrix is shared by everything drawn: DrawBackground sets it to the page's scale, and
 * each text changes it for its own size and puts it back, so pictures can count on a scale of 1.
 * Pictures are requested when first drawn and kept by name. A list's chosen item and its window
 * move together, through Choose.
 */
#include "Game/Phone/Screen.h"

#include <cmath>

#include "Game/Common/Texts.h"
#include "Quessa/Display/Display.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Resources/ResourceManager.h"

constexpr int PageTexels = 256;  // each way

CPhoneScreen::CPhoneScreen(CVMode& owner)
    : m_xOwner(owner),
      m_pxFont(CVResourceManager::Get().Request(
          MakeRef<CVGenericResource<qdFont>>(CVResourceType::Font, CVAnyPackage, Name("small")), &owner, true)) {}

// What is drawn for the whole screen fills a texture that is as high as it is wide.
void CPhoneScreen::SetScreenScale(float scale) {
    // At a width of 640 the factors are 1.5625 across and 0.75 * 1.3625, about 1.02, up. At other
    // widths both follow the width: 1280 gives 3.125 and 2.34.
    constexpr float Aspect = 0.75f, Enlarged = 1.5625f, Wide = 640;
    const auto width = float(CVEngineObject::Get().m_iScreenWidth);
    const float across = width / Wide * Enlarged, up = Aspect * (width == Wide ? 1.3625f : across);
    qdSetObjectMatrix(qmMatrixSetScale({across * scale, up * scale, 1}));
}

uint8_t CPhoneScreen::GetPulse() {
    constexpr float Period = 0.75f;  // seconds
    // The sine swings the alpha around 64, from 0 to 128: the peak comes a quarter of the way
    // through the period, the low at three quarters.
    return uint8_t(64 + int(std::sin(std::fmod(g_fTotalTime, Period) / Period * 2 * qmPi) * 64));
}

// ---- Pictures

void CPhoneScreen::DrawBackground() {
    // The picture below is sized in pixels of the screen, so the page's scale may not apply until
    // it is drawn.
    qdSetIdentityObjectMatrix();
    const CVEngineObject& display = CVEngineObject::Get();
    DrawPicture("t_phone_screenbase", 0, 0, float(display.m_iScreenWidth), float(display.m_iScreenHeight));
    SetScreenScale(1);
}

void CPhoneScreen::DrawPicture(Name name, float x, float y, float width, float height, uint8_t alpha,
                               const qdEdges& part, uint8_t light) {
    // A name that is not in the map yet gets an empty entry here, which the request fills through
    // the reference.
    Ref<CVTextureResource>& picture = m_apxPictures[name];
    if (!picture)
        picture = CVResourceManager::Get().Request(MakeRef<CVTextureResource>(CVAnyPackage, name), &m_xOwner, true);
    // Without a texture behind the resource the call draws nothing, and the next call looks again.
    if (picture->Get())
        qdDrawPicture(picture->Get(), qdEdgesAround(x, y, width, height), {light, light, light, alpha}, part);
}

void CPhoneScreen::DrawChoice(std::u16string_view name, bool isTaken, const qdEdges& part, float y, bool isChosen) {
    const Name picture = isTaken ? "T_Horoscope_Tick" : "pda_setting_images";
    DrawPicture(picture, -106, y - 15, 50, 50, GetAlpha(isChosen), isTaken ? qdWholeTexture : part);
    DrawText(name, -60, y, {.m_eAlign = qdAlignX::Left});
}

void CPhoneScreen::DrawArrows(bool up, bool down, float lower) {
    constexpr Name Arrow = "up_arrow_pda";
    if (up) DrawPicture(Arrow, 160, 130, 32, 32);
    if (down) DrawPicture(Arrow, 160, lower, 32, 32, 127, CTurned);
}

// ---- Texts

static qdTextBox MakeBox(float x, float y, const CPageText& look) {
    // The matrix will multiply all of this by the scale, so it is divided out first. At 1.3 a
    // width of 390 becomes 300, and a centred text at x = 0 starts at -150, which lands on -195.
    float width = look.m_fWidth / look.m_fScale, left = x / look.m_fScale;
    if (look.m_eAlign == qdAlignX::Centre) left -= width / 2;
    return {left, y / look.m_fScale, width, 0, look.m_eAlign};
}

float CPhoneScreen::GetTextHeight(std::u16string_view text, const CPageText& look) const {
    const qdFont* font = m_pxFont->Get();
    // Measured in the font's own units, then brought back to those of the page. Without a font the
    // height is 0.
    return font ? qdGetTextExtent(*font, text, MakeBox(0, 0, look)).m_fHeight * look.m_fScale : 0;
}

float CPhoneScreen::GetTextWidth(std::u16string_view text, const CPageText& look) const {
    const qdFont* font = m_pxFont->Get();
    return font ? qdGetTextExtent(*font, text, MakeBox(0, 0, look)).m_fWidth * look.m_fScale : 0;
}

float CPhoneScreen::DrawText(std::u16string_view text, float x, float y, const CPageText& look) const {
    const qdFont* font = m_pxFont->Get();
    if (!font) return 0;
    SetScreenScale(look.m_fScale);
    qdPrintWide(*font, text, MakeBox(x, y, look), look.m_xColour);
    // Left out, this would enlarge whatever is drawn next by the text's scale.
    SetScreenScale(1);
    return GetTextHeight(text, look);
}

float CPhoneScreen::DrawTextKey(Name key, float x, float y, const CPageText& look) const {
    return DrawText(CFindText(key), x, y, look);
}

void CPhoneScreen::DrawTitle(Name key) const {
    DrawTextKey(key, 0, 219, {.m_fScale = 1.5f});
}

// ---- The window

void CPhoneScreen::SetWindow(int top, int height) {
    qdSetScissorWindow(0, top, PageTexels, height);
}

void CPhoneScreen::EndWindow() {
    qdSetScissorWindow(0, 0, PageTexels, PageTexels);
}

// ---- Lists

void CPageList::SetCount(size_t count) {
    m_iCount = count;
    // The choice stays where it is unless the list became too short for it. An empty list chooses
    // 0, as count - 1 would wrap around.
    Choose(std::min(m_iChosen, count ? count - 1 : 0));
}

bool CPageList::Move(int step) {
    // A step of -1 from item 0 wraps to the greatest size_t, so the one comparison below stops the
    // move at both ends.
    const size_t next = m_iChosen + size_t(step);
    if (step == 0 || next >= m_iCount) return false;
    Choose(next);
    return true;
}

// The last rows stay in the window, which moves up with the chosen one.
void CPageList::RemoveChosen() {
    // With 10 items, 5 rows and the window at 5, removing item 7 moves the window to 4 and the
    // choice to 6. Both are the third row, and items 4 to 8 fill the window. The list may not be
    // empty here, or the count would wrap.
    if (m_iTop > 0 && m_iCount - m_iTop <= m_iRows + 1) --m_iTop, --m_iChosen;
    SetCount(m_iCount - 1);
}

void CPageList::Choose(size_t item) {
    m_iChosen = item;
    // The window moves no further than it must: up until the item is its first row, or down until
    // it is the last. With 5 rows from 0, item 7 moves it to 3.
    m_iTop = std::min(m_iTop, item);
    if (item >= m_iTop + m_iRows) m_iTop = item + 1 - m_iRows;
}
