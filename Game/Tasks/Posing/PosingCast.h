// The girls who take part in something, from when they are fetched until each is where she was, and free again. Another
// one may be played meanwhile, and nothing else has the player.
#pragma once

#include <optional>
#include <vector>

#include "Game/Characters/HubPlayer.h"
#include "Game/Hub/StandIns.h"
#include "Game/Tasks/Posing/SeatedPet.h"

class CPosingCast {
public:
    CPosingCast();
    ~CPosingCast();
    CPosingCast(const CPosingCast&) = delete;

    // Puts a girl to a place, where she waits for poses. Does nothing without the girl or the place.
    void Place(CHubPlayer* girl, const ECNodeRef& place);
    void Beam() { SetExpressions(CFacialExpression::Happy); }  // they have done it
    void AllowHelp() { m_xHelpLock.Release(); }                // texts about buttons are seen from now on

private:
    void SetExpressions(CFacialExpression::Emotion emotion);

    struct Member {
        ECNodeRef m_xGirl;
        CHubPlayer::Freeze m_pxFreeze;
    };
    std::vector<Member> m_axMembers;
    std::optional<CSeatedPet> m_xPet;  // beside the first of them
    std::vector<CLock> m_axLocks;
    CLock m_xHelpLock{CLocked::Help};
    CStandIns m_xStandIns{true};
};
