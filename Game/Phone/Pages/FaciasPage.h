// The phone's covers that she owns.
#pragma once

#include <vector>

#include "Game/Phone/Pages/Page.h"
#include "Game/Phone/PhonePageRecords.h"

// Shows her covers as a list; choosing another one leads through Changing to Changed, and back to
// the list once she confirms.
class CPDAFaciasPage : public CPDAPage {
public:
    explicit CPDAFaciasPage(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    enum class State { List, Changing, Changed };

    CPDAPageId UpdateList();
    void UpdateChange();
    void DrawList(CPhoneScreen& screen) const;
    void DrawChange(CPhoneScreen& screen) const;

    // In the order of the rows, so the cursor indexes it.
    std::vector<const CECPDASkinListDTHeader*> m_apxCovers;
    CPageList m_xList{6, 140, 55};
    State m_eState = State::List;
};
