// The way to ringtones and covers.
#pragma once

#include "Game/Phone/Pages/Page.h"

class CPDASettingsPage : public CPDAPage {
public:
    explicit CPDASettingsPage(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    CPageList m_xList{2, 75, 125};
};
