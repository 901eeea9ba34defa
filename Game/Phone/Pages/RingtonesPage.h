// The ringtones that she owns: she may hear each before she takes it. The phone has room for one at a time.
#pragma once

#include <optional>
#include <vector>

#include "Game/Menus/VolumeSound.h"
#include "Game/Phone/Pages/Page.h"

class CPDARingtonesPage : public CPDAPage {
public:
    explicit CPDARingtonesPage(CGameMode_PDA& phone);
    ~CPDARingtonesPage() override;
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;
    void OnPauseMenuEvent() override { m_xSound.reset(); }

private:
    enum class State { List, Fetching, FetchingToHear, Fetched };

    CPDAPageId UpdateList();
    void DrawList(CPhoneScreen& screen) const;
    void UpdateFetching();
    void Fetch(State state);
    void Hear();

    std::vector<int> m_aiRingtones;
    CPageList m_xList{6, 140, 50};
    State m_eState = State::List;
    int m_iAssigned;  // another one may be in the phone, to be heard
    std::optional<CVolumeSound> m_xSound;
};
