#include "Quessa/Display/ScreenGrab.h"

#include <algorithm>
#include <cmath>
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

// The pixels that a texel covers along one side, and how much of each. It is at least one pixel wide: so what is
// enlarged has smooth edges, too.
struct Cover {
    int m_iPixel;
    float m_fPart;
};
static std::vector<std::vector<Cover>> FindCovers(int first, int pixels, int texels, int most) {
    std::vector<std::vector<Cover>> covers(static_cast<size_t>(texels));
    const float size = float(pixels) / float(texels), half = std::max(size, 1.0f) / 2;
    for (int i = 0; i < texels; ++i) {
        const float middle = float(first) + (float(i) + 0.5f) * size, from = middle - half, to = middle + half;
        for (int pixel = int(std::floor(from)); float(pixel) < to; ++pixel) {
            const float part = std::min(to, float(pixel + 1)) - std::max(from, float(pixel));
            covers[size_t(i)].push_back({std::clamp(pixel, 0, most - 1), part / (2 * half)});
        }
    }
    return covers;
}

// Each texel is the mean of what it covers: so photos have smooth edges. Beyond the frame its edge goes on.
static void TakePicture(std::span<const qColour> frame, int width, int height, qdTexture& destination) {
    const Console::Rectangle& area = s_xGrab.m_xArea;
    qdTexels texels(destination);
    const auto columns = FindCovers(area.m_iX, area.m_iWidth, texels.Width(), width),
               rows = FindCovers(area.m_iY, area.m_iHeight, texels.Height(), height);
    for (int y = 0; y < texels.Height(); ++y) {
        for (int x = 0; x < texels.Width(); ++x) {
            float red = 0.5f, green = 0.5f, blue = 0.5f;
            for (const Cover& row : rows[size_t(y)]) {
                for (const Cover& column : columns[size_t(x)]) {
                    const qColour& pixel = frame[size_t(row.m_iPixel * width + column.m_iPixel)];
                    const float part = row.m_fPart * column.m_fPart;
                    red += part * pixel.r, green += part * pixel.g, blue += part * pixel.b;
                }
            }
            texels.Store(x, y, {uint8_t(red), uint8_t(green), uint8_t(blue), 255});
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
