/*
 * Keeps the picture that the player sees and the one that follows it, all within s_xVideo.
 * ShowPicture leaves its picture in m_xNext, and RunRetrace moves it to m_xShown, which
 * GetShownPicture gives out unless black covers it. Painting is put off: Look runs the paint
 * function when the picture is first asked for, or at once while the window is seen.
 */
#include "Console/Video.h"

#include "Console/Console.h"
#include "Console/Graphics/Edges.h"
#include "Console/Internal.h"

namespace Console {

namespace {

constexpr Ticks Period60 = TicksPerSecond * 1001 / 60000, Period50 = TicksPerSecond / 50;

Picture BlackPicture(int width, int height) {
    return {width, height, std::vector<Colour>(size_t(width) * size_t(height))};
}

struct Shown : Picture {
    std::function<void(std::span<Colour>)> m_fnPaint;  // until somebody has looked at it
    bool m_bDrawn = true;
};

struct Video {
    Ticks m_iPeriod = Period60, m_iNextRetrace = Period60;
    uint32_t m_iRetraces = 0;

    Shown m_xShown{BlackPicture(640, 480)};
    std::optional<Shown> m_xNext;     // shown from the next retrace on
    std::optional<Picture> m_xBlack;  // shown in place of the other
    std::vector<Colour> m_axSpare;    // memory of the picture before, for the next one
};
Video s_xVideo;

}  // namespace

void ResetVideo() {
    s_xVideo = {};
}

VideoStandard GetVideoStandard() {
    return GetOptions().m_bPal ? VideoStandard::PAL : VideoStandard::NTSC;
}

void StartVideo(VideoStandard standard, int width, int height) {
    // The retrace that is already due keeps its time; the new period counts from there on.
    s_xVideo.m_iPeriod = standard == VideoStandard::PAL ? Period50 : Period60;
    s_xVideo.m_xNext = {BlackPicture(width, height)};
}

// Black has the size of the picture shown now and only covers it: retraces still change m_xShown
// beneath.
void SetVideoBlack(bool black) {
    s_xVideo.m_xBlack.reset();
    if (black) s_xVideo.m_xBlack = BlackPicture(s_xVideo.m_xShown.m_iWidth, s_xVideo.m_xShown.m_iHeight);
}

// Takes the paint function out before it runs, so a picture is painted once however often it is
// looked at.
static void Look(Shown& shown) {
    auto paint = std::exchange(shown.m_fnPaint, nullptr);
    if (!paint) return;
    static std::vector<Colour> plain;  // its memory serves every frame
    plain.assign(size_t(shown.m_iWidth) * size_t(shown.m_iHeight), {});
    paint(plain);
    shown.m_axPixels.resize(plain.size());
    SmoothEdges(plain, shown.m_axPixels, shown.m_iWidth, shown.m_iHeight);
}

// What paint refers to must live until the first look, which can come after the retrace. A second
// call before the retrace replaces the first picture.
void ShowPicture(int width, int height, std::function<void(std::span<Colour>)> paint) {
    s_xVideo.m_xNext = {{width, height, std::move(s_xVideo.m_axSpare)}, std::move(paint), IsFrameSeen()};
    if (IsWindowSeen()) Look(*s_xVideo.m_xNext);  // it has to be there at the retrace
}

bool IsShownFrameDrawn() {
    return s_xVideo.m_xShown.m_bDrawn;
}

bool IsFrameSeen() {
    return !GetOptions().m_bHeadless || IsScriptLooking();
}

uint32_t GetRetraceCount() {
    return s_xVideo.m_iRetraces;
}

void WaitForRetrace() {
    uint32_t present = s_xVideo.m_iRetraces;
    while (s_xVideo.m_iRetraces == present) Wait();
}

Ticks GetNextRetrace() {
    return s_xVideo.m_iNextRetrace;
}

void RunRetrace() {
    ++s_xVideo.m_iRetraces;
    // Counts from the time that was due, so a late retrace doesn't delay those after it.
    s_xVideo.m_iNextRetrace += s_xVideo.m_iPeriod;
    auto next = std::exchange(s_xVideo.m_xNext, std::nullopt);
    if (!next) return;
    s_xVideo.m_axSpare = std::move(s_xVideo.m_xShown.m_axPixels);
    s_xVideo.m_xShown = std::move(*next);
}

const Picture& GetShownPicture() {
    if (s_xVideo.m_xBlack) return *s_xVideo.m_xBlack;
    Look(s_xVideo.m_xShown);
    return s_xVideo.m_xShown;
}

}  // namespace Console
