// The picture that greets the player, and its music.
#pragma once

#include "Veltra/Core/Mode.h"
#include "Veltra/Resources/TextureResource.h"

class CTitleMode : public CVMode {
public:
    CTitleMode() : CVMode("CTitleMode") {}
    void Activate() override;
    void Deactivate() override;
    void Render() override;

private:
    Ref<CVTextureResource> m_pxPicture;
};
