// A thing that the stick pushes. Up on the stick is away from the camera.
#pragma once

#include "Veltra/Physics/SimObject.h"

class CVController;

class CVWorldNodeRollerBall : public CVWorldNodeSimObject {
public:
    void Update() override;

    bool m_bPushed = true;  // false: the stick does nothing
    float m_fForceScale = 1;
    const CVController* m_pxController = nullptr;  // in place of the one that its settings name
};
