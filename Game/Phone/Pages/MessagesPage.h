// The texts that came. New ones are announced first; the list has the newest on top. A text goes when she has read it.
#pragma once

#include "Game/Phone/Letters.h"
#include "Game/Phone/Pages/Page.h"

class CPDAMessagesPage : public CPDAPage {
public:
    explicit CPDAMessagesPage(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    enum class State { News, Reading, List };

    size_t GetCount() const;
    size_t ToIndex(size_t row) const { return GetCount() - 1 - row; }  // in the inbox, where the oldest is the first
    const CPDAMessage& GetChosen() const;
    CPDAPageId UpdateNews();
    CPDAPageId UpdateReading();
    CPDAPageId UpdateList();
    void Read();
    bool CanAnswer() const;
    void Scroll();
    void Remove();

    void DrawNews(CPhoneScreen& screen) const;
    void DrawLetter(CPhoneScreen& screen);
    void DrawList(CPhoneScreen& screen) const;

    State m_eState = State::List;
    CPageList m_xList{5, 140, 60};
    CLetter m_xLetter;
    float m_fScroll = 0, m_fBelow = 0;  // what lies above and below the window
};
