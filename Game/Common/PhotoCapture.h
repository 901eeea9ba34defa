// Photographs: the screen without its overlays and icons.
#pragma once

#include <memory>

#include "Game/Common/Locks.h"
#include "Quessa/Display/Texture.h"
#include "Veltra/Core/Singleton.h"

class CPhotoCapture : public CVSingleton<CPhotoCapture> {
public:
    ~CPhotoCapture();

    // The picture is there some frames later: "phototaken" tells it, with the same slot. False while one is being
    // taken.
    bool Take(int slot);
    const qdTexture& GetPicture() const { return *m_pxPicture; }

    void Update();

private:
    void End();

    std::unique_ptr<qdTexture> m_pxPicture = qdCreateTexture(128, 128, qdTextureFormat::RGB5A3);
    bool m_bTakes = false, m_bHadOverlays = false;
    int m_iSlot = 0;
    CLock m_xMenuLock, m_xIconLock;
};
