/*
 * Holds a single request for a picture of the screen and carries it out during a later call of
 * qdProcessScreenGrab. The state goes from Requested to Done or Failed, and a new request replaces
 * whatever was there. The destination is only pointed to, so a texture that is deleted early has
 * to be reported to qdForgetScreenGrab.
 */
#include "Quessa/Display/ScreenGrab.h"

#include <algorithm>
#include <vector>

#include "Console/Graphics.h"
#include "Quessa/Display/Textures/Texels.h"

namespace {
struct Grab {
    qdGrabState m_eState = qdGrabState::None;
    int m_iFramesBefore = 0;
    Console::Rectangle m_xArea;
    qdTexture* m_pxDestination = nullptr;
};
}  // namespace
static Grab s_xGrab;

void qdRequestScreenGrab(int x, int y, int width, int height, qdTexture& destination) {
    s_xGrab = {qdGrabState::Requested, 2, {x, y, width, height}, &destination};
}

bool qdIsScreenGrabRequested() {
    return s_xGrab.m_eState == qdGrabState::Requested;
}

qdGrabState qdGetScreenGrabResult() {
    qdGrabState state = s_xGrab.m_eState;
    // Only Done is reset by asking; Failed stays until the next request.
    if (state == qdGrabState::Done) s_xGrab = {};
    return state;
}

void qdForgetScreenGrab(const qdTexture& destination) {
    if (s_xGrab.m_pxDestination == &destination) s_xGrab = {};
}

static bool CanHold(const qdTexture& texture) {
    return texture.m_eFormat == qdTextureFormat::RGBA8 || texture.m_eFormat == qdTextureFormat::RGB5A3;
}

// Each texel takes one pixel. Beyond the frame its edge goes on.
static void TakePicture(std::span<const qColour> frame, int width, int height, qdTexture& destination) {
    const Console::Rectangle& area = s_xGrab.m_xArea;
    qdTexels texels(destination);
    for (int y = 0; y < texels.Height(); ++y) {
        // Multiplied before the division to keep the fraction: for 128 texels across an area 256
        // wide that starts at 32, texel 10 takes column 10 * 256 / 128 + 32 = 52.
        const int row = std::clamp(y * area.m_iHeight / texels.Height() + area.m_iY, 0, height - 1);
        for (int x = 0; x < texels.Width(); ++x) {
            const int column = std::clamp(x * area.m_iWidth / texels.Width() + area.m_iX, 0, width - 1);
            const qColour& pixel = frame[size_t(row * width + column)];
            texels.Store(x, y, {pixel.r, pixel.g, pixel.b, 255});
        }
    }
}

void qdProcessScreenGrab(int width, int height) {
    // The count goes 2, 1, 0 while a request waits, so two calls return here and the third takes
    // the picture.
    if (s_xGrab.m_eState != qdGrabState::Requested || s_xGrab.m_iFramesBefore-- > 0) return;
    if (!CanHold(*s_xGrab.m_pxDestination)) {
        s_xGrab = {qdGrabState::Failed};
        return;
    }
    std::vector<qColour> frame(size_t(width) * size_t(height));
    Console::CopyToPicture({0, 0, width, height}, frame);
    TakePicture(frame, width, height, *s_xGrab.m_pxDestination);
    s_xGrab = {qdGrabState::Done};
}
