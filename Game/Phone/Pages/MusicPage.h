// Her tracks, and the playlist that she makes of them.
#pragma once

#include "Game/Phone/Pages/Page.h"

class CPDAMP3Page : public CPDAPage {
public:
    explicit CPDAMP3Page(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    void MoveCursor();
    void UpdateTrackList();
    void UpdatePlaylistEdit();
    void ShowButtons();

    CPageList m_xList{4, 140, 70};
    bool m_bEdits = false;    // the playlist; else the list of all tracks is shown
    bool m_bCarries = false;  // the chosen track goes where the cursor goes
};
