// She writes: one of three questions to a friend, or an answer to a text that came.
#pragma once

#include "Game/Phone/Letters.h"
#include "Game/Phone/Pages/Page.h"

struct CLineSet;

class CPDAComposePage : public CPDAPage {
public:
    explicit CPDAComposePage(CGameMode_PDA& phone);
    ~CPDAComposePage() override;
    CPDAPageId Update() override;
    void Draw(CPhoneScreen& screen) override;

private:
    enum class State { Writing, Sending, Sent };

    CPDAPageId GetWayBack() const;
    CPDAPageId UpdateWriting();
    void Send(int question);
    bool SendQuestion(int question);
    void DrawWriting(CPhoneScreen& screen) const;
    void DrawSending(CPhoneScreen& screen) const;

    State m_eState = State::Writing;
    std::u16string m_sHeading;
    std::u16string m_sOriginal;  // what came
    CPageList m_xLines{10, 0, 0};
    std::vector<Name> m_axLines;  // that she may choose
    bool m_bArrived = false;
    float m_fTime = 0;  // seconds
};
