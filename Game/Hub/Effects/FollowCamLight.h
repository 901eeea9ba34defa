// Shines from where the viewer is.
#pragma once

#include "Veltra/World/Nodes/Light.h"

class CFollowCamLight : public CVWorldNodeLight {
public:
    CFollowCamLight() { m_bWantsUpdate = true; }
    void Update() override;
};
