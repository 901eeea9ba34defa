// Drawing into textures, and pictures of the screen.
#pragma once

#include <cstdint>
#include <memory>

#include "Quessa/Display/Texture.h"

struct qdRenderTexture;

struct qdRenderTextureDeleter {
    void operator()(qdRenderTexture* texture) const;
};
using qdRenderTexturePtr = std::unique_ptr<qdRenderTexture, qdRenderTextureDeleter>;

// At most as large as the screen. The format is one of the copies' (RGBA8, RGB5A3, RGB565, I4, I8, I8Alpha).
qdRenderTexturePtr qdCreateRenderTexture(int width, int height, qdTextureFormat format);
qdTexture& qdGetRenderTexture(qdRenderTexture& texture);

// Finishes what was drawn into the present target. Null goes back to the screen.
enum qdTargetFlag : uint32_t { qdTargetClearColour = 1, qdTargetClearDepth = 2, qdTargetKeepFrame = 4 };
void qdSetRenderTarget(qdRenderTexture* target, const qColour& colour = {}, uint32_t flags = 0, float depth = 1);

// Copies a part of a coming frame into a texture of format RGBA8 or RGB5A3.
enum class qdGrabState { None, Requested, Done, Failed };
void qdRequestScreenGrab(int x, int y, int width, int height, qdTexture& destination);
qdGrabState qdGetScreenGrabResult();  // Done is told once

// -1, -1: in the middle of the screen.
void qdDrawSplash(qdTexture& splash, int x = -1, int y = -1);
