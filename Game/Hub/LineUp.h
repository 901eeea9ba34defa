// The girls stand in a row on a stage, and the player chooses one. Each can step forward and back, be dressed, and be
// taken into a shop or an editor. When this object is destroyed, the girls stand and are played as before.
#pragma once

#include <array>
#include <span>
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
    using Places = std::array<ECNodeRef, CGirlCount>;  // by girl; a girl without a place stays where she is

    // Each girl stands at her place, and steps forward to that of the second list.
    CLineUp(Places places, Places steps, Name camera);
    ~CLineUp();
    CLineUp(const CLineUp&) = delete;

    void Update();  // in each frame

    void Step(CGirl girl, bool forward);
    // At the first places, in this order; the others are where they were before.
    void Keep(std::span<const CGirl> girls);
    bool IsWalking(CGirl girl) const { return m_abWalking[size_t(girl)]; }
    bool IsAnyoneWalking() const;

    // Puts the player's halo over a girl. None: over nobody.
    void Mark(int player, CGirl girl);

    void Play(CGirl girl);  // makes her the played girl

    // Plays her, and opens her wardrobe or a shop or editor. False when that can't open now. When the player comes
    // back, the line-up goes on where it was.
    bool Dress(CGirl girl, ECBitSet clothingLines);
    bool Enter(CGirl girl, const CSubMode& mode);

private:
    static CHubPlayer* FindGirl(CGirl girl);  // or null

    Places m_axPlaces, m_axSteps;
    std::array<bool, CGirlCount> m_abWalking{};
    std::array<CHalo, 2> m_axHalos;
    CHeldCamera m_xCamera;
    std::vector<CLock> m_axLocks;
    CStandIns m_xStandIns{false};
};
