#include "Quessa/Display/Display.h"

#include "Quessa/Display/Texture.h"

bool qdInit() {
    qkSetResourceLoader(qkResourceKind::Texture, qdLoadTexture);
    return true;
}

void qdShutdown() {}
