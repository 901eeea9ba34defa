/*
 * Keeps clear colour, fog and viewport as ramps of floats and writes them to the display on
 * demand. The setters give new targets, Update advances all four ramps even when their flags are
 * off, and Apply sends the present values and makes this context the current one.
 */
#include "Veltra/View/DisplayContext.h"

#include <algorithm>
#include <array>

#include "Quessa/Display/Display.h"
#include "Quessa/Display/FlatPicture.h"

static uint8_t ToByte(float value) {
    // Clamped first, since C++ leaves the conversion of a float outside the byte's range
    // undefined. The fraction is cut off: 127.9 becomes 127.
    return uint8_t(std::clamp(value, 0.0f, 255.0f));
}

void CVDisplayContext::SetClearColour(qColour colour, CVRampKind kind, float time) {
    m_xClearColour.Set({float(colour.r), float(colour.g), float(colour.b), float(colour.a)}, kind, time);
}

void CVDisplayContext::SetFogColour(qColour colour, CVRampKind kind, float time) {
    // The alpha of the colour is dropped, as the fog ramp has three channels.
    m_xFogColour.Set({float(colour.r), float(colour.g), float(colour.b)}, kind, time);
}

void CVDisplayContext::SetFogRange(float nearest, float farthest, CVRampKind kind, float time) {
    m_xFogRange.Set({nearest, farthest}, kind, time);
}

void CVDisplayContext::SetViewport(int x, int y, int width, int height, CVRampKind kind, float time) {
    m_xViewport.Set({float(x), float(y), float(width), float(height)}, kind, time);
}

void CVDisplayContext::Update(float step) {
    m_xClearColour.Update(step);
    m_xFogColour.Update(step);
    m_xFogRange.Update(step);
    m_xViewport.Update(step);
}

qColour CVDisplayContext::GetClearColour() const {
    return {ToByte(m_xClearColour[0]), ToByte(m_xClearColour[1]), ToByte(m_xClearColour[2]), ToByte(m_xClearColour[3])};
}

void CVDisplayContext::Apply() const {
    s_pxCurrent = this;
    if (m_bSetViewport)
        qdSetViewport(int(m_xViewport[0]), int(m_xViewport[1]), int(m_xViewport[2]), int(m_xViewport[3]));
    if (m_bFog) {
        qdSetFogRange(m_xFogRange[0], m_xFogRange[1]);
        qdSetFogColour({ToByte(m_xFogColour[0]), ToByte(m_xFogColour[1]), ToByte(m_xFogColour[2])});
    } else {
        qdSetFogRange(1000000, 1100000);  // beyond all that render states of their own put into fog
    }
    qdSetRenderState(QRENDERSTATE_FOG, m_bFog);
    // Stands before the return below, so that depth can be cleared while the picture is kept.
    if (m_bClearDepth) qdClear({}, qdClearDepth);
    if (!m_bClearScreen) return;
    qColour colour = GetClearColour();
    // The test sees the alpha after its fraction is cut off: a ramp at 126.9 gives 126 and is
    // still painted over, and from 127 on the screen is really cleared.
    if (colour.a >= 127) return qdClear(colour, qdClearColour);
    qdFlatDrawing flat;  // the clear colour is painted over the picture, as strongly as its alpha says
    qdDrawPicture(nullptr, qdGetScreenEdges(), colour);
}
