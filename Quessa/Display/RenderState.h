// The states that a draw depends on. They are set one by one, and whoever changes one for a single draw gives it back.
#pragma once

#include "Quessa/Display/Colour.h"

// The numbers stand in world templates.
enum qdRenderState {
    QRENDERSTATE_RESERVED0,
    QRENDERSTATE_TEXTUREFILTER,  // 1 nearest, 2 linear (the default), 3 to 5 with smaller levels
    QRENDERSTATE_TEXTUREWRAP,    // of stage 0: 1 repeat in s, 2 in t
    QRENDERSTATE_LIGHTING,
    QRENDERSTATE_CULLMODE,  // 0 none, 1 back faces, 2 front faces
    QRENDERSTATE_ZWRITE,
    QRENDERSTATE_ALPHABLEND,
    QRENDERSTATE_ZFUNC,  // qdCompareFunc
    QRENDERSTATE_FOG,
    QRENDERSTATE_CLEARMASK,     // what the flip clears: 0x0f colour, 0x10 depth
    QRENDERSTATE_BLENDMODE,     // qdBlendMode, while blending is on
    QRENDERSTATE_COLOURWRITE,   // 1 all, 0 nothing, 0x0e colour, 0x10 alpha
    QRENDERSTATE_2DTRANSFORM,   // the object matrix acts on screen projections too
    QRENDERSTATE_TEXTURESTAGE,  // stage, then on or off
    QRENDERSTATE_RESERVED14,
    QRENDERSTATE_ALPHATEST,        // qdCompareFunc, then the reference 0 to 127
    QRENDERSTATE_TEXTUREMODULATE,  // texture times vertex colour, else the texture alone
    QRENDERSTATE_COUNT,
};

enum qdCompareFunc {
    qdCompareNever,
    qdCompareAlways,
    qdCompareLessOrEqual,
    qdCompareLess,
    qdCompareGreaterOrEqual,
    qdCompareGreater,
    qdCompareEqual,
    qdCompareNotEqual
};

// Source factor, destination factor.
enum qdBlendMode {
    qdBlendAlpha,                // source alpha, 1 - source alpha
    qdBlendAdd,                  // source alpha, one
    qdBlendMultiply,             // destination colour, source colour
    qdBlendSubtract,             // destination - source
    qdBlendOpaque,               // one, zero
    qdBlendDestinationAlpha,     // destination alpha, 1 - destination alpha
    qdBlendAddDestinationAlpha,  // destination alpha, one
    qdBlendAddOne,               // one, one
    qdBlendSubtractOne,
    qdBlendKeep,          // zero, one
    qdBlendAddKeepAlpha,  // one, source alpha
    qdBlendAddDestinationAlpha2,
    qdBlendNone = 255,
};

enum class qdStateResult { Applied, Unchanged, Locked };
qdStateResult qdSetRenderState(qdRenderState state, int value, int extra = 0);
int qdGetRenderState(qdRenderState state, int* extra = nullptr);

// Sets a state as long as this object lives. Locked: until then nobody else can change it.
class qdStateChange {
public:
    qdStateChange(qdRenderState state, int value, int extra = 0, bool lock = false);
    ~qdStateChange();
    qdStateChange(const qdStateChange&) = delete;
    qdStateChange& operator=(const qdStateChange&) = delete;

private:
    qdRenderState m_eState;
    bool m_bLock;
};

void qdResetRenderStates();

// For those who cannot hold an object of the kind above: script actions that switch something on and another one off.
void qdPushRenderState(qdRenderState state, int value, int extra = 0);
void qdPopRenderState(qdRenderState state);
void qdLockRenderState(qdRenderState state);
void qdUnlockRenderState(qdRenderState state);

void qdSetFogRange(float start, float end);
void qdSetFogColour(const qColour& colour);

// Alpha of everything drawn until it is 127 again.
void qdSetGlobalAlpha(int alpha);
