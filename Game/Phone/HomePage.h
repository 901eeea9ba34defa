// The phone's first page: nine signs that lead to the others.
#pragma once

#include "Game/Phone/Page.h"
#include "Veltra/Resources/TextureResource.h"

class CPDAHomePage : public CPDAPage {
public:
    explicit CPDAHomePage(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw() override;

private:
    Ref<CVTextureResource> m_pxIcons, m_pxUnread;
};
