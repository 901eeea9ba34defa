// What there is around her: an arrow leads her to the place that she chooses.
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
    CVWorldNode& GetChosen() const { return *m_apxPlaces[m_xRows.GetChosen()]->m_pxTarget.Get(); }
    CPDAPageId Choose();

    const std::vector<const CECGPSLocationDTHeader*> m_apxPlaces;
    CCityPlan m_xPlan;
    CPageList m_xRows{6, 140, 55, -18};
};
