// Drawing into textures.
#pragma once

#include <cstdint>
#include <memory>

#include "Console/Graphics.h"
#include "Quessa/Display/Textures/Texture.h"

// What is drawn into it appears in the frame first and becomes the texture's when the drawing moves on. It covers the
// frame's top left corner, so targets are drawn before the picture that the player sees.
struct qdRenderTexture : qdTexture {
    ~qdRenderTexture() override;

    Console::Rectangle m_xViewport, m_xScissor;  // as they were when the texture was last drawn into
};

// A texture to draw into, at most as large as the screen. Formats: RGBA8, RGB5A3, RGB565, I8Alpha, and I4 and I8, which
// take the red channel.
std::unique_ptr<qdRenderTexture> qdCreateRenderTexture(int width, int height, qdTextureFormat format);

// From now on everything is drawn into this texture; null: to the screen again. The frame is cleared unless it is
// kept, then for the new target as the flags say.
enum qdTargetFlag : uint32_t { qdTargetClearColour = 1, qdTargetClearDepth = 2, qdTargetKeepFrame = 4 };
void qdSetRenderTarget(qdRenderTexture* target, const qColour& colour = {}, uint32_t flags = 0, float depth = 1);
qdRenderTexture* qdGetRenderTarget();
