#include "Quessa/Display/Splash.h"

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"

void qdDrawSplash(qdTexture& splash, int x, int y) {
    qdScreen screen = qdGetScreenSize();
    bool centred = x == -1;
    auto left = float(centred ? -(splash.m_iWidth / 2) : x - screen.m_iWidth / 2);
    auto top = float(centred ? splash.m_iHeight / 2 : screen.m_iHeight / 2 - y);
    float right = left + float(splash.m_iWidth), bottom = top - float(splash.m_iHeight);
    qdVertex corners[] = {{.x = left, .y = top, .z = 1},
                          {.x = left, .y = bottom, .z = 1, .v = 1},
                          {.x = right, .y = top, .z = 1, .u = 1},
                          {.x = right, .y = bottom, .z = 1, .u = 1, .v = 1}};

    qdStateChange clamped(QRENDERSTATE_TEXTUREWRAP, 0), always(QRENDERSTATE_ZFUNC, qdCompareAlways);
    qdStateChange unlit(QRENDERSTATE_LIGHTING, 0), bothSides(QRENDERSTATE_CULLMODE, 0);
    qdProjectionChange projection(qdProjection::Screen);
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, &splash);
    qdDrawPrimitive(QPRIM_TRISTRIP, corners);
}
