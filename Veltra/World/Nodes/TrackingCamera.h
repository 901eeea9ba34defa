// Sits on one thing and looks at another. Either can be a node, a part of an actor, or a ride along a spline.
#pragma once

#include "Veltra/World/Nodes/Camera.h"

class CVWorldNodeTrackingCamera : public CVWorldNodeCamera {
public:
    CVWorldNodeTrackingCamera() { m_bWantsUpdate = true; }

    void Link() override;
    void Update() override;

private:
    Ref<CVLookAtTransform> m_pxLook;
    float m_fClock = 0;  // seconds
};
