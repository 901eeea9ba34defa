// To whom she can write.
#pragma once

#include <vector>

#include "Game/Phone/Pages/Page.h"

class CPDAContactsPage : public CPDAPage {
public:
    explicit CPDAContactsPage(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    std::vector<int> m_aiContacts;  // rows of the roster
};

// Nothing is drawn for who has none.
void CDrawPortrait(CPhoneScreen& screen, int contact, float x, float y, float width, float height, uint8_t alpha = 127);
