// The texts that came. New ones are announced first; the list has the newest on top, and who has read one finds the
// next that is new.
#pragma once

#include "Game/Phone/Letters.h"
#include "Game/Phone/Pages/Page.h"

class CPDAMessagesPage : public CPDAPage {
public:
    explicit CPDAMessagesPage(CGameMode_PDA& phone);
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    enum class State { News, Reading, Asking, List };

    size_t GetCount() const;
    size_t ToIndex(size_t row) const { return GetCount() - 1 - row; }  // in the inbox, where the oldest is the first
    const CPDAMessage& GetChosen() const;
    CPDAPageId UpdateNews();
    CPDAPageId UpdateReading();
    CPDAPageId UpdateList();
    bool ClosesPhone() const;
    void Read();
    size_t FindUnread() const;  // the next one, or else the chosen one
    void Close();
    CPDAPageId UpdateQuestion();
    bool CanAnswer() const;
    void Scroll(int lines);

    void DrawNews(CPhoneScreen& screen) const;
    void DrawLetter(CPhoneScreen& screen);
    void DrawQuestion(CPhoneScreen& screen) const;
    void DrawList(CPhoneScreen& screen) const;

    State m_eState = State::List;
    bool m_bHasRung = false;
    CPageList m_xList{5, 140, 60, -25};
    CPageList m_xAnswers{2, -30, 50, -19};  // whether she keeps it
    CLetter m_xLetter;
    float m_fScroll = 0, m_fBelow = 0;  // what lies above and below the window
};
