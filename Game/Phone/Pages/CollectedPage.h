// What she and her friends have found, and what they spent.
#pragma once

#include "Game/Phone/Pages/Page.h"

class CPDACollectedPage : public CPDAPage {
public:
    using CPDAPage::CPDAPage;
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    float SpinIcon(float width);  // who is played turns like a coin, once in each picture

    float m_fSpin = 0;  // radians
};
