// What the girl has got flies into her hands, and she shows it to the player, who sees her from in front.
#pragma once

#include <vector>

#include "Game/Common/Locks.h"
#include "Quessa/Maths/Vector.h"
#include "Veltra/Records/NodeRef.h"

class CHubPlayer;

class CHoldUp {
public:
    ~CHoldUp() { End(); }

    // "lift" is how far above her feet the thing's own place is then. There may be no thing.
    void Begin(CHubPlayer& girl, CVWorldNode* thing, float lift);
    bool Update();  // once in each frame: whether she still holds it
    bool IsEnding() const;
    void End();

    qmVector m_xFrom;  // where it comes from: at first her own place

private:
    ECNodeRef m_xGirl, m_xThing;
    float m_fLift = 0, m_fTime = 0;
    std::vector<CLock> m_axLocks;  // while she holds it
};
