// What the buttons of poses look like, and what shines behind one that was pressed.
#pragma once

#include "Game/Characters/PoseInput.h"
#include "Veltra/Resources/TextureResource.h"

class CVMode;

struct CPoseButtonIcons {
    void Request(CVMode& owner, Name package);  // until then there are none

    Ref<CVTextureResource> m_apxPlain[4], m_apxLit[4];  // by CPoseButton
};
