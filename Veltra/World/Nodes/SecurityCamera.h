// Swings to and fro like a camera that watches a shop.
#pragma once

#include "Veltra/World/Nodes/Camera.h"

class CVWorldNodeSecurityCamera : public CVWorldNodeCamera {
public:
    CVWorldNodeSecurityCamera() { m_bWantsUpdate = true; }

    void Link() override;
    void Update() override;

private:
    Ref<CVSweepTransform> m_pxSweep;
    float m_fClock = 0;  // seconds
};
