// The player talks to another girl, or goes on as her: one who stands close by is marked by the halo and a prompt.
#pragma once

#include "Game/Characters/Halo.h"
#include "Game/Common/Prompt.h"

class CHubPlayer;

// The two greet each other. Cameras that showed the one before show this girl now; where the camera has to follow, the
// present one does so whatever it showed.
void CGoOnAs(CHubPlayer& girl, bool cameraFollows);

class CGirlSwap {
public:
    explicit CGirlSwap(CHubPlayer& girl) : m_xGirl(girl) {}

    void Link();    // her world is there
    bool Update();  // in each frame in which she hears the pad. True: a button was meant for this
    void Forget();

private:
    CHubPlayer* FindOther() const;
    bool MaySwapWith(const CHubPlayer& other) const;
    void Mark(CHubPlayer* other);

    CHubPlayer& m_xGirl;
    CHalo m_xHalo;
    static constexpr float Never = -1000;
    float m_fPressTime = Never;  // when the player last wanted to go on as the other
    bool m_bMarks = false;       // somebody
    CPrompt m_xPrompt{1.5f};     // girls like to stand where there is something to do
};
