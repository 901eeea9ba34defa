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
    bool Take(bool withFlash);
    bool IsUnderWay() const { return m_bTakes; }
    const qdTexture& GetPicture() const { return *m_pxPicture; }

    void Update();

private:
    void End();

    std::unique_ptr<qdTexture> m_pxPicture = qdCreateTexture(128, 128, qdTextureFormat::RGB5A3);
    bool m_bTakes = false, m_bFlash = false, m_bHadOverlays = false;
    CLock m_xMenuLock, m_xIconLock;
};
