// Where she can go from here: an arrow leads her to the one that she chooses.
#pragma once

#include <vector>

#include "Game/Phone/CityPlan.h"
#include "Game/Phone/Pages/Page.h"
#include "Game/Phone/PhonePageRecords.h"

class CPDAGPSPage : public CPDAPage {
public:
    explicit CPDAGPSPage(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;
    bool NeedsRoom() const override { return m_xPlan.IsThere(); }
    void DrawBeside(CPhoneScreen& screen, uint8_t alpha) override;

private:
    CPDAPageId Choose();

    std::vector<const CECGPSLocationDTHeader*> m_apxPlaces;
    CCityPlan m_xPlan;
    CPageList m_xList{6, 140, 55, -18};
};
