// Pictures that fill the screen while nothing else is there yet.
#pragma once

#include "Quessa/Display/Textures/Texture.h"

std::unique_ptr<qkResource> qLoadSplashByCRC(ByteReader data, const qkResourceOrigin& origin);

// Pixels from the screen's top left corner; -1 for x: in the middle.
void qdDrawSplash(qdTexture& splash, int x = -1, int y = -1);
