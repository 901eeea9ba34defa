// Photographs: the screen without its overlays and icons.
#pragma once

#include <memory>

#include "Game/Common/Locks.h"
#include "Quessa/Display/Textures/Texture.h"
#include "Veltra/Core/Singleton.h"

class CPhotoCapture : public CVSingleton<CPhotoCapture> {
public:
    ~CPhotoCapture();

    // The picture is there some frames later: "phototaken" tells it. False while one is being taken.
    bool BeginPhotoCapture(bool withFlash);
    bool IsUnderWay() const { return m_bTakes; }
    const qdTexture& GetPicture() const { return *m_pxPicture; }

    void Update();

private:
    void EndPhotoCapture();

    std::unique_ptr<qdTexture> m_pxPicture = qdCreateTexture(512, 512, qdTextureFormat::RGBA8);
    bool m_bTakes = false, m_bFlash = false, m_bHadOverlays = false;
    CLock m_xMenuLock, m_xIconLock;
};
