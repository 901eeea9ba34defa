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

struct Video {
    Ticks m_iPeriod = Period60, m_iNextRetrace = Period60;
    uint32_t m_iRetraces = 0;
    std::function<void()> m_fnRetrace;

    Picture m_xShown = BlackPicture(640, 480);
    std::optional<Picture> m_xNext;   // shown from the next retrace on
    std::optional<Picture> m_xBlack;  // shown in place of the other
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
    s_xVideo.m_iPeriod = standard == VideoStandard::PAL ? Period50 : Period60;
    s_xVideo.m_xNext = BlackPicture(width, height);
}

void SetVideoBlack(bool black) {
    s_xVideo.m_xBlack.reset();
    if (black) s_xVideo.m_xBlack = BlackPicture(s_xVideo.m_xShown.m_iWidth, s_xVideo.m_xShown.m_iHeight);
}

void ShowPicture(std::span<const Colour> pixels, int width, int height) {
    s_xVideo.m_xNext = {width, height, {pixels.begin(), pixels.end()}};
    SmoothEdges(pixels, s_xVideo.m_xNext->m_axPixels, width, height);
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
    if (auto next = std::exchange(s_xVideo.m_xNext, std::nullopt)) s_xVideo.m_xShown = std::move(*next);
    auto callback = s_xVideo.m_fnRetrace;  // it may put another in its place
    if (callback) callback();
}

const Picture& GetShownPicture() {
    return s_xVideo.m_xBlack ? *s_xVideo.m_xBlack : s_xVideo.m_xShown;
}

}  // namespace Console
