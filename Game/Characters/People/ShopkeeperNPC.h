// The keeper of a shop greets the girl when she comes in, and has an answer when she talks to him. He never walks.
#pragma once

#include "Game/Characters/People/AnimTreeNPC.h"
#include "Game/Common/EventListener.h"

class CShopkeeperNPC : public CAnimTreeNPC {
public:
    CShopkeeperNPC();

    void Resolve() override;
    void SetMoveTarget(CVWorldNode& /*node*/, bool /*jog*/) override {}  // whoever sends him

protected:
    void OnMovementsLoaded() override;
    void UpdateTalking() override;

private:
    void Greet();
    void Say(bool ambient);
    int NextRemark(bool ambient);  // each kind of lines in its turn; CNoVoiceLine: he has none

    float m_fGreetingTime = 0;  // seconds until he greets her
    bool m_bKnowsHer = false;   // she only comes back from inside
    size_t m_aiNext[2] = {};    // of what he answers, and of what he remarks by himself
    CEventListener m_xHubLoaded;
};
