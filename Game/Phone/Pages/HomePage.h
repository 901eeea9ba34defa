// The phone's first page: nine signs that lead to the others.
#pragma once

#include "Game/Phone/Pages/Page.h"

class CPDAHomePage : public CPDAPage {
public:
    explicit CPDAHomePage(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    void MoveCursor();
};
