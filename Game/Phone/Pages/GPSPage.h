// Where she can go from here: an arrow leads her to the one that she chooses.
#pragma once

#include <vector>

#include "Game/Phone/CityPlan.h"
#include "Game/Phone/Pages/Page.h"
#include "Game/Phone/PhonePageRecords.h"

class CPDAGPSPage : public CPDAPage {
public:
    using Places = std::vector<const CECGPSLocationDTHeader*>;

    explicit CPDAGPSPage(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;
    bool NeedsRoom() const override { return m_xPlan.IsThere(); }
    void DrawBeside(CPhoneScreen& screen, uint8_t alpha) override;

private:
    struct List {
        Name m_xHeading;
        Places m_apxPlaces;
    };

    const List& GetList() const { return m_axLists[m_iList]; }
    const CECGPSLocationDTHeader& GetChosen() const { return *GetList().m_apxPlaces[m_xRows.GetChosen()]; }
    void MoveCursor();
    CPDAPageId Choose();

    std::vector<List> m_axLists;  // none is empty
    size_t m_iList = 0;           // the open one
    CCityPlan m_xPlan;
    CPageList m_xRows{6, 140, 55, -18};
};
