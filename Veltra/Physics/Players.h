// Things that a player walks with: one that sees through its own eyes, and one that is seen and moves its legs.
#pragma once

#include "Veltra/Physics/SimObject.h"

struct CECDefaultVeltraPlayer1stPerson;
struct CECDefaultVeltraPlayer3rdPerson;
class CVController;
struct qaMotionLayer;

class CVWorldNodePlayer : public CVWorldNodeSimObject {
protected:
    // Sets the player's speed along the ground, in units a second, or a frame where there is no simulation. The speed
    // of a fall stays as it is.
    void Walk(const qmVector& velocity, bool mayRise = true);
};

class CVWorldNodePlayer1stPerson : public CVWorldNodePlayer {
public:
    void Update() override;

private:
    void Look(const CVController& pad, float speed);
    void Jump(const CECDefaultVeltraPlayer1stPerson& settings);

    float m_fPitch = 0, m_fYaw = 0;
    bool m_bJumps = false;
    int m_iGroundFrames = 0;  // for so many frames the player can still jump after leaving the ground
};

// A player who is seen. Its mesh has layers of motion.
class CVWorldNodePlayer3rdPerson : public CVWorldNodePlayer {
public:
    void Update() override;
    void OnBodyMade() override { LinkBody(); }

private:
    void LinkBody();
    bool HasLayers(const CECDefaultVeltraPlayer3rdPerson& settings);
    void Turn(const CVController& pad, const CECDefaultVeltraPlayer3rdPerson& settings);
    void Blend(float forward) const;

    qaMotionLayer *m_pxMove = nullptr, *m_pxIdle = nullptr, *m_pxWalk = nullptr, *m_pxRun = nullptr;
    bool m_bHearsMesh = false;
};
