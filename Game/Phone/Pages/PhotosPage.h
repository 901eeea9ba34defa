// Her album, a photo at a time. A locked one stays when she takes more.
#pragma once

#include "Game/Phone/Pages/Page.h"

class CPDAPhotoGalleryPage : public CPDAPage {
public:
    explicit CPDAPhotoGalleryPage(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    Name GetAction() const;  // what A does with this one

    size_t m_iCount = 0, m_iPhoto = 0;
    float m_fTime = 0;  // since it was turned to, seconds
};
