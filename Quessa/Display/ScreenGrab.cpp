#include "Quessa/Display/ScreenGrab.h"

#include <algorithm>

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

qdGrabState qdGetScreenGrabResult() {
    qdGrabState state = s_xGrab.m_eState;
    if (state == qdGrabState::Done) s_xGrab = {};
    return state;
}

void qdForgetScreenGrab(const qdTexture& destination) {
    if (s_xGrab.m_pxDestination == &destination) s_xGrab = {};
}

static bool CanHold(const qdTexture& texture) {
    return texture.m_eFormat == qdTextureFormat::RGBA8 || texture.m_eFormat == qdTextureFormat::RGB5A3;
}

// Each texel is the mean of the pixels that it covers: so small photos have smooth edges. Beyond the frame its edge
// goes on.
static void TakePicture(std::span<const qColour> frame, int width, int height, qdTexture& destination) {
    const Console::Rectangle& area = s_xGrab.m_xArea;
    qdTexels texels(destination);
    auto getMean = [&](int left, int top, int right, int bottom) {
        int red = 0, green = 0, blue = 0;
        for (int y = top; y < bottom; ++y) {
            const int row = std::clamp(y, 0, height - 1) * width;
            for (int x = left; x < right; ++x) {
                const qColour& pixel = frame[size_t(row + std::clamp(x, 0, width - 1))];
                red += pixel.r, green += pixel.g, blue += pixel.b;
            }
        }
        const int count = (right - left) * (bottom - top);
        return qColour{uint8_t(red / count), uint8_t(green / count), uint8_t(blue / count), 255};
    };
    for (int y = 0; y < texels.Height(); ++y) {
        const int top = area.m_iY + y * area.m_iHeight / texels.Height();
        const int bottom = std::max(top + 1, area.m_iY + (y + 1) * area.m_iHeight / texels.Height());
        for (int x = 0; x < texels.Width(); ++x) {
            const int left = area.m_iX + x * area.m_iWidth / texels.Width();
            const int right = std::max(left + 1, area.m_iX + (x + 1) * area.m_iWidth / texels.Width());
            texels.Store(x, y, getMean(left, top, right, bottom));
        }
    }
}

void qdProcessScreenGrab(int width, int height) {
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
