// Flat pictures on the screen, over all that was drawn before: fades, films, icons.
#pragma once

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/Texture.h"

// As long as this lives, whatever is drawn is flat: in pixels from the middle of the screen, y up.
class qdFlatDrawing {
public:
    explicit qdFlatDrawing(qdBlendMode mode = qdBlendAlpha) : m_xMode(QRENDERSTATE_BLENDMODE, mode) {}

private:
    qdProjectionChange m_xPixels{qdProjection::Screen};
    qdStateChange m_xUnmoved{QRENDERSTATE_2DTRANSFORM, 0};
    qdStateChange m_xInFront{QRENDERSTATE_ZFUNC, qdCompareAlways}, m_xNoDepth{QRENDERSTATE_ZWRITE, 0};
    qdStateChange m_xUnlit{QRENDERSTATE_LIGHTING, 0}, m_xBothSides{QRENDERSTATE_CULLMODE, 0};
    qdStateChange m_xClamped{QRENDERSTATE_TEXTUREWRAP, 0};
    qdStateChange m_xBlending{QRENDERSTATE_ALPHABLEND, 1}, m_xMode;
};

struct qdEdges {
    float m_fLeft, m_fTop, m_fRight, m_fBottom;
};
constexpr qdEdges qdWholeTexture{0, 0, 1, 1};
qdEdges qdGetScreenEdges();
qdEdges qdEdgesAround(float x, float y, float width, float height);

// A rectangle with the texture that is set, or without one in plain colour.
void qdDrawRectangle(const qdEdges& place, const qColour& colour, const qdEdges& part = qdWholeTexture, float z = 0);

// The same with a texture of its own, which it doesn't leave behind.
void qdDrawPicture(qdTexture* texture, const qdEdges& place, const qColour& colour = qWhite,
                   const qdEdges& part = qdWholeTexture);
