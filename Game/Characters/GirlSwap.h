// The player goes on as another girl: one who stands close by is marked by the halo and a prompt.
#pragma once

#include "Game/Characters/Halo.h"
#include "Quessa/Kernel/Name.h"

class CHubPlayer;

// The two greet each other. Cameras that showed the one before show this girl now; where the camera has to follow, the
// present one does so whatever it showed.
void CGoOnAs(CHubPlayer& girl, bool cameraFollows);

class CGirlSwap {
public:
    explicit CGirlSwap(CHubPlayer& girl) : m_xGirl(girl) {}

    void Link();    // her world is there
    void Update();  // in each frame in which she hears the pad and can move
    void SetNearbyGirl(CHubPlayer* girl /*or none*/);

private:
    CHubPlayer* FindNearbyGirl() const;
    bool IsAccepted() const;

    CHubPlayer& m_xGirl;
    CHalo m_xHalo;
    Name m_xHelp;  // of the girl who is marked
};
