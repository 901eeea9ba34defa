// A thing that the stick pushes. Up on the stick is away from the camera.
#pragma once

#include "Veltra/Physics/SimObject.h"

class CVWorldNodeRollerBall : public CVWorldNodeSimObject {
public:
    void Update() override;

    bool m_bPushed = true;  // false: the stick does nothing
    float m_fForceScale = 1;
};
