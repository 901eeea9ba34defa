#include "Console/Video.h"

#include "Console/Console.h"
#include "Console/Internal.h"

namespace Console {

namespace {

constexpr Ticks Period60 = TicksPerSecond * 1001 / 60000, Period50 = TicksPerSecond / 50;

struct Video {
    Ticks m_iPeriod = Period60, m_iNextRetrace = Period60;
    uint32_t m_iRetraces = 0;
    std::function<void()> m_fnRetrace;

    bool m_bBlack = false;
    Picture m_xNext, m_xShown;
    bool m_bNext = false;  // shown from the next retrace on
};
Video s_xVideo;

Picture BlackPicture(int width, int height) {
    return {width, height, std::vector<Colour>(size_t(width) * size_t(height))};
}

}  // namespace

void ResetVideo() {
    s_xVideo = {};
}

VideoStandard GetVideoStandard() {
    return VideoStandard::NTSC;
}

void StartVideo(VideoStandard standard, int width, int height) {
    s_xVideo.m_iPeriod = standard == VideoStandard::PAL ? Period50 : Period60;
    s_xVideo.m_xNext = BlackPicture(width, height);
    s_xVideo.m_bNext = true;
}

void SetVideoBlack(bool black) {
    s_xVideo.m_bBlack = black;
}

void ShowPicture(std::span<const Colour> pixels, int width, int height) {
    s_xVideo.m_xNext = {width, height, {pixels.begin(), pixels.end()}};
    s_xVideo.m_bNext = true;
}

uint32_t GetRetraceCount() {
    return s_xVideo.m_iRetraces;
}

void SetRetraceCallback(std::function<void()> callback) {
    s_xVideo.m_fnRetrace = std::move(callback);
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
    s_xVideo.m_iNextRetrace += s_xVideo.m_iPeriod;
    if (std::exchange(s_xVideo.m_bNext, false)) std::swap(s_xVideo.m_xShown, s_xVideo.m_xNext);
    if (s_xVideo.m_fnRetrace) s_xVideo.m_fnRetrace();
}

Picture GetShownPicture() {
    const Picture& shown = s_xVideo.m_xShown;
    if (shown.m_axPixels.empty()) return BlackPicture(640, 480);
    return s_xVideo.m_bBlack ? BlackPicture(shown.m_iWidth, shown.m_iHeight) : shown;
}

}  // namespace Console
