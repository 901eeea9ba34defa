// What there is around her: an arrow leads her to the place that she chooses.
#pragma once

#include <vector>

#include "Game/Phone/Pages/Page.h"
#include "Game/Phone/PhonePageRecords.h"

class CPDAGPSPage : public CPDAPage {
public:
    explicit CPDAGPSPage(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    CVWorldNode& GetChosen() const { return *m_apxPlaces[m_xRows.GetChosen()]->m_pxTarget.Get(); }
    CPDAPageId Choose();

    const std::vector<const CECGPSLocationDTHeader*> m_apxPlaces;
    CPageList m_xRows{6, 140, 55};
};
