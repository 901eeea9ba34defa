// The quick way home, for all four girls.
#pragma once

#include "Game/Phone/Pages/Page.h"

class CPDAReturnHomePage : public CPDAPage {
public:
    using CPDAPage::CPDAPage;
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;
};
