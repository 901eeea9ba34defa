// The picture that greets the player.
#pragma once

#include "Veltra/Core/Mode.h"
#include "Veltra/Resources/TextureResource.h"

class CTitleMode : public CVMode {
public:
    CTitleMode() : CVMode("CTitleMode") {}
    void Activate() override;
    void Render() override;

private:
    Ref<CVTextureResource> m_pxPicture;
};
