/*
 * Turns a sprite into four corners in pixels of the viewport and draws them as a strip. Billboards
 * and screen sprites differ only in the scale they hand to MakeSprite: the first shrink with
 * distance, the second follow the size of the viewport. Both give no corners for a sprite that
 * can't be seen, and then nothing is drawn or set.
 */
#include "Quessa/Display/Sprite.h"

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Textures/TextureStage.h"

// Nothing when the point is not in front of the camera, or the sprite lies beside the viewport. It turns before it is
// scaled to pixels, which are not square on every screen.
static std::optional<std::array<qdVertex2D, 4>> MakeSprite(const qdSprite& sprite, float scaleX, float scaleY) {
    qmVector at = qdWorldToScreen(sprite.m_xPosition);
    if (at.z < 0 || at.z > 1) return {};
    const Console::Rectangle& viewport = qdGetView().m_xViewport;
    float width = float(viewport.m_iWidth), height = float(viewport.m_iHeight);
    float c = qmCos(sprite.m_fRotation), s = qmSin(sprite.m_fRotation);

    std::array<qdVertex2D, 4> corners;
    int left = 0, right = 0, above = 0, below = 0;
    for (int i = 0; i < 4; ++i) {
        // The corners run right above, right below, left above, left below. So i < 2 means right
        // and an odd i means below, for the positions as for u and v.
        float x = i < 2 ? sprite.m_fHalfWidth : -sprite.m_fHalfWidth;
        float y = i & 1 ? -sprite.m_fHalfHeight : sprite.m_fHalfHeight;
        qdVertex2D& corner = corners[size_t(i)];
        corner.x = width / 2 + at.x + (x * c - y * s) * scaleX;
        // Subtracted, because pixels count downwards while the sprite's y points up.
        corner.y = height / 2 - at.y - (x * s + y * c) * scaleY;
        corner.z = sprite.m_fDepth - at.z;
        corner.m_xColour = sprite.m_xColour;
        corner.u = (i < 2) != sprite.m_bFlipU;
        corner.v = ((i & 1) != 0) != sprite.m_bFlipV;
        left += corner.x < 0, right += corner.x >= width, above += corner.y < 0, below += corner.y >= height;
    }
    // Dropped only when all four corners lie beyond the same edge. A large sprite can have every
    // corner outside and still cover the viewport.
    if (left == 4 || right == 4 || above == 4 || below == 4) return {};
    return corners;
}

std::optional<std::array<qdVertex2D, 4>> qdMakeBillboard(const qdSprite& sprite) {
    // One unit each way gives the pixels per world unit at this distance: with 30 of them, a half
    // width of 2 reaches 60 pixels from the centre.
    qdProjectedSize unit = qdProjectSize(sprite.m_xPosition, 1, 1);
    if (unit.m_fDepth == 0) return {};
    return MakeSprite(sprite, unit.m_fWidth, unit.m_fHeight);
}

std::optional<std::array<qdVertex2D, 4>> qdMakeScreenSprite(const qdSprite& sprite) {
    const Console::Rectangle& viewport = qdGetView().m_xViewport;
    const qdScreen screen = qdGetScreenSize();
    // In a viewport 320 wide on a screen of 640 the scale is 0.5, so a half width of 40 becomes 20
    // pixels.
    return MakeSprite(sprite, float(viewport.m_iWidth) / float(screen.m_iWidth),
                      float(viewport.m_iHeight) / float(screen.m_iHeight));
}

static bool DrawSprite(const std::optional<std::array<qdVertex2D, 4>>& corners, qdTexture* texture) {
    if (!corners) return false;
    qdSetTexture(0, texture);
    qdProjectionChange projection(qdProjection::Pixels);
    qdDrawPrimitive(QPRIM_TRISTRIP, std::span<const qdVertex2D>(*corners));
    return true;
}

bool qdDrawBillboard(const qdSprite& sprite, qdTexture* texture) {
    return DrawSprite(qdMakeBillboard(sprite), texture);
}
bool qdDrawScreenSprite(const qdSprite& sprite, qdTexture* texture) {
    return DrawSprite(qdMakeScreenSprite(sprite), texture);
}
