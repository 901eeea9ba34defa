// A thing that the stick pushes where the camera sees it point.
#pragma once

#include "Veltra/Physics/SimObject.h"

class CVWorldNodeRollerBall : public CVWorldNodeSimObject {
public:
    void Update() override;

    bool m_bPushed = true;  // else the stick does nothing
    float m_fForceScale = 1;
};
