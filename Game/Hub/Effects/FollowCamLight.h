// Lights that the game's worlds place.
#pragma once

#include "Veltra/World/Nodes/Light.h"

class CDynamicLight : public CVWorldNodeLight {};

// Shines from where the viewer is.
class CFollowCamLight : public CDynamicLight {
public:
    CFollowCamLight() { m_bWantsUpdate = true; }
    void PropagateTransform() override;
};
