// The player goes on as another girl: one who stands close by is marked by the halo and a prompt.
#pragma once

#include <optional>

#include "Game/Characters/Halo.h"
#include "Game/Common/Prompt.h"

class CHubPlayer;

// He does so himself, so the two greet each other. The camera follows who was played, or has to.
void CGoOnAs(CHubPlayer& girl, bool cameraFollows);

class CGirlSwap {
public:
    explicit CGirlSwap(CHubPlayer& girl) : m_xGirl(girl) {}

    void Link();    // her world is there
    void Update();  // in each frame in which she hears the pad
    void Forget() { Mark(nullptr); }

private:
    bool CanGoOnAs(const CHubPlayer& other) const;
    CHubPlayer* FindOther() const;
    void Mark(CHubPlayer* other);

    CHubPlayer& m_xGirl;
    ECNodeRef m_xOther;
    CHalo m_xHalo;
    std::optional<CPrompt> m_xPrompt;
};
