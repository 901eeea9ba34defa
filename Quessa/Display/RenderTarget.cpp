/*
 * Lets textures be drawn into by way of the frame: the drawing happens there, and its top left
 * part is copied into the texture's texels when the target changes. qdSetRenderTarget does the
 * whole switch, and s_pxTarget tells it whose picture the frame now holds. Each target, the screen
 * included, gets its own viewport and scissor window back when it is chosen again.
 */
#include "Quessa/Display/RenderTarget.h"

#include <algorithm>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Pipe.h"

// Not owned; null stands for the screen.
static qdRenderTexture* s_pxTarget = nullptr;
static Console::Rectangle s_xScreenViewport, s_xScreenScissor;  // while another target is drawn into

static std::optional<Console::CopyFormat> GetCopyFormat(qdTextureFormat format) {
    switch (format) {
        case qdTextureFormat::RGBA8:
            return Console::CopyFormat::RGBA8;
        case qdTextureFormat::RGB5A3:
            return Console::CopyFormat::RGB5A3;
        case qdTextureFormat::RGB565:
            return Console::CopyFormat::RGB565;
        case qdTextureFormat::I4:
            return Console::CopyFormat::Red4;
        case qdTextureFormat::I8:
            return Console::CopyFormat::Red8;
        case qdTextureFormat::I8Alpha:
            return Console::CopyFormat::Alpha8;
        default:
            return {};
    }
}

qdRenderTexture::~qdRenderTexture() {
    // Switching away still copies the frame into this texture. That works here because the members
    // and the base class are destroyed only after this body.
    if (s_pxTarget == this) qdSetRenderTarget(nullptr);
}

std::unique_ptr<qdRenderTexture> qdCreateRenderTexture(int width, int height, qdTextureFormat format) {
    if (!GetCopyFormat(format)) return nullptr;
    qdScreen screen = qdGetScreenSize();
    auto texture = std::make_unique<qdRenderTexture>();
    // The drawing has to fit into the frame: 1024 by 256 becomes 640 by 256 on a screen of 640 by
    // 480.
    width = std::min(width, screen.m_iWidth);
    height = std::min(height, screen.m_iHeight);
    if (!qdMakeTexture(*texture, width, height, format)) return nullptr;
    texture->m_xViewport = texture->m_xScissor = {0, 0, width, height};
    return texture;
}

static void Finish(qdRenderTexture& target, bool keepsFrame) {
    // Dereferencing the format relies on qdCreateRenderTexture, which refuses those without a copy
    // format.
    Console::CopyToTexture({0, 0, target.m_iWidth, target.m_iHeight}, *GetCopyFormat(target.m_eFormat),
                           target.m_aiTexels,
                           keepsFrame ? std::nullopt : qdGetFrameClear(qdClearColour | qdClearDepth));
}

// The view's rectangles are first stored with the target that is being left. Leaving the screen
// copies nothing, so in that case the flags alone decide whether the frame is cleared.
void qdSetRenderTarget(qdRenderTexture* target, const qColour& colour, uint32_t flags, float depth) {
    (s_pxTarget ? s_pxTarget->m_xViewport : s_xScreenViewport) = qdGetView().m_xViewport;
    (s_pxTarget ? s_pxTarget->m_xScissor : s_xScreenScissor) = qdGetView().m_xScissor;
    // Must come before the clear below, which could wipe out the picture that is still to be
    // copied.
    if (s_pxTarget) Finish(*s_pxTarget, flags & qdTargetKeepFrame);

    s_pxTarget = target;
    const Console::Rectangle& viewport = target ? target->m_xViewport : s_xScreenViewport;
    const Console::Rectangle& scissor = target ? target->m_xScissor : s_xScreenScissor;
    qdSetViewport(viewport.m_iX, viewport.m_iY, viewport.m_iWidth, viewport.m_iHeight);
    qdSetScissorWindow(scissor.m_iX, scissor.m_iY, scissor.m_iWidth, scissor.m_iHeight);
    uint32_t mask = 0;
    if (flags & qdTargetClearColour) mask |= qdClearColour;
    if (flags & qdTargetClearDepth) mask |= qdClearDepth;
    if (mask) qdClear(colour, mask, depth);
}

qdRenderTexture* qdGetRenderTarget() {
    return s_pxTarget;
}
