// The girls stand on a stage before a camera of its own. Each can step forward and back, be dressed, and be taken into
// a shop or an editor. When this goes, all is as it was before.
#pragma once

#include <array>
#include <vector>

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/Halo.h"
#include "Game/Common/Locks.h"
#include "Game/Hub/StandIns.h"
#include "Game/Hub/SubMode.h"
#include "Game/Progress/Ids.h"

class CHubPlayer;

class CLineUp {
public:
    using Places = std::array<ECNodeRef, CGirlCount>;  // by girl; who has none stays where she is

    CLineUp(Places places, Places steps, Name camera);  // each begins at her place, and steps forward to the other
    ~CLineUp();
    CLineUp(const CLineUp&) = delete;

    void Update();  // in each frame

    void Step(CGirl girl, bool forward);
    bool IsWalking(CGirl girl) const { return m_abWalking[size_t(girl)]; }
    bool IsAnyoneWalking() const;

    // A halo for each player.
    void Mark(int player, CGirl girl);  // None: over nobody

    // She becomes the played girl. False when no menu can open now, or there is no such mode; coming back, the line-up
    // goes on where it was.
    bool Dress(CGirl girl, ECBitSet clothingLines);
    bool Enter(CGirl girl, const CSubMode& mode);

private:
    static CHubPlayer* FindGirl(CGirl girl);  // or null

    Places m_axPlaces, m_axSteps;
    std::array<bool, CGirlCount> m_abWalking{};
    std::array<CHalo, 2> m_axHalos;
    ECNodeRef m_xSecondHalo;
    CHeldCamera m_xCamera;
    std::vector<CLock> m_axLocks;
    CStandIns m_xStandIns{false};
};
