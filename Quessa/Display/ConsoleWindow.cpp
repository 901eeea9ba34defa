/*
 * Collects printed text in a short list of lines and draws the finished ones over the picture.
 * Without an open window both printing and drawing return at once, and opening one starts with an
 * empty list.
 */
#include "Quessa/Display/ConsoleWindow.h"

#include <algorithm>
#include <deque>
#include <optional>
#include <string>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Text/ROMFont.h"
#include "Quessa/Display/Text/Text.h"

constexpr size_t LineLimit = 50, LengthLimit = 127;

static std::optional<qdConsoleWindow> s_xWindow;
static std::deque<std::u16string> s_asLines;  // the last one is still written to

void qdEnableConsoleWindow(const qdConsoleWindow& window) {
    // Printing writes to the last line, so there must be one before the window counts as open.
    if (!s_xWindow) qdClearConsoleWindow();
    s_xWindow = window;
    // Drawing divides by the scale.
    if (window.m_fScale == 0) s_xWindow->m_fScale = 1;
}
void qdDisableConsoleWindow() {
    s_xWindow.reset();
}
void qdClearConsoleWindow() {
    s_asLines.assign(1, {});
}

static void EndLine() {
    s_asLines.emplace_back();
    if (s_asLines.size() > LineLimit) s_asLines.pop_front();
}

void qdConsolePrintf(std::string_view text) {
    if (!s_xWindow) return;
    bool escaped = false;
    for (char character : text) {
        bool ends = character == '\n' || (escaped && character == 'n');
        // Starts afresh with each call, so a backslash at the end of one text doesn't join an n in
        // the next.
        escaped = character == '\\';
        if (ends) {
            EndLine();
        } else if (!escaped && s_asLines.back().size() < LengthLimit) {
            // Through uint8_t, or characters above 127 could turn negative and widen to wrong
            // ones.
            s_asLines.back() += char16_t(uint8_t(character));
        }
    }
}

void qdDrawConsoleWindow() {
    if (!s_xWindow) return;
    const qdFont* font = s_xWindow->m_pxFont ? s_xWindow->m_pxFont : qLoadROMFont(12);
    if (!font) return;
    qdProjectionChange projection(qdProjection::Screen);
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), mode(QRENDERSTATE_BLENDMODE, qdBlendAlpha);
    qdStateChange scaling(QRENDERSTATE_2DTRANSFORM, 1), inFront(QRENDERSTATE_ZFUNC, qdCompareAlways);
    qdSetObjectMatrix(qmMatrixSetScale({s_xWindow->m_fScale, s_xWindow->m_fScale, 1}));

    // The object matrix multiplies by the scale again, so the corner stays where it was asked for.
    float x = s_xWindow->m_fX / s_xWindow->m_fScale, y = s_xWindow->m_fY / s_xWindow->m_fScale;
    auto room = size_t(s_xWindow->m_fHeight / s_xWindow->m_fScale / font->m_fHeight);
    // The line still being written isn't shown. With a height of 200 and lines of 20 there is room
    // for 10; 3 finished ones start 7 lines lower.
    size_t end = s_asLines.size() - 1, shown = std::min(end, room);
    y -= float(room - shown) * font->m_fHeight;  // the last line stands at the bottom
    for (size_t i = end - shown; i < end; ++i) {
        qdPrintFormatted(*font, s_asLines[i], x, y, s_xWindow->m_xColour);
        y -= font->m_fHeight;
    }
}
