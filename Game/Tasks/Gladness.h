// Whoever has done a task is seen from in front, and cheers, before its results cover the picture. A task that has
// shown her in its own way keeps its picture.
#pragma once

#include <vector>

#include "Game/Cameras/CameraManager.h"
#include "Game/Common/Locks.h"

class CGladness {
public:
    // In each frame in which she may be looked at. True: for long enough.
    bool IsSeen();
    bool HoldsHer() const { return bool(m_xView); }
    void End();  // the results have been read

private:
    CHeldCamera m_xView;
    std::vector<CLock> m_axLocks;
    float m_fTime = 0;  // seconds
};
