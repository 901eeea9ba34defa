/*
 * Loads a splash picture as an ordinary texture and draws it unblended, with coordinates that
 * start in the middle of the screen and grow upwards.
 */
#include "Quessa/Display/Splash.h"

#include "Quessa/Display/Display.h"
#include "Quessa/Display/FlatPicture.h"
#include "Quessa/Kernel/Log.h"

std::unique_ptr<qkResource> qLoadSplashByCRC(ByteReader data, const qkResourceOrigin& origin) {
    qkPrintf("qLoadSplashByCRC -> %d\n", int(origin.m_iNameHash));
    return qdLoadTexture(data, origin);
}

void qdDrawSplash(qdTexture& splash, int x, int y) {
    qdScreen screen = qdGetScreenSize();
    // An x of -1 centres both ways and y is ignored. Otherwise 0, 0 on a 640 by 480 screen gives
    // left -320 and top 240.
    bool centred = x == -1;
    auto left = float(centred ? -(splash.m_iWidth / 2) : x - screen.m_iWidth / 2);
    auto top = float(centred ? splash.m_iHeight / 2 : screen.m_iHeight / 2 - y);
    // Read before the flat drawing begins, so that it is the caller's setting.
    const int writesDepth = qdGetRenderState(QRENDERSTATE_ZWRITE);
    qdFlatDrawing flat(qdBlendOpaque);
    qdStateChange depth(QRENDERSTATE_ZWRITE, writesDepth);  // it lies behind all that comes after it
    qdSetTexture(0, &splash);
    qdDrawRectangle({left, top, left + float(splash.m_iWidth), top - float(splash.m_iHeight)}, qWhite, qdWholeTexture,
                    1);
    qdSetTexture(0, nullptr);
}
