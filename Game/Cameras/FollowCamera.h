// Circles its target at a distance that the player chooses.
#pragma once

#include "Game/Cameras/StaticCamera.h"

class CFollowCamera : public CStaticCamera {
public:
    // Until somebody configures it, it may come nearer than those of worlds, and goes through walls.
    CFollowCamera() : CStaticCamera("CFollowCamera", CCameraKind::Follow) {
        m_xSettings.m_afDistanceLimits[1] = 10;
        m_xSettings.m_iCollisionMode = 0;
    }

    void Update() override;
    void Configure(const CECFollowCamera& settings);

    // Puts the camera as near to that place as its limits let it come.
    void PlaceAt(const qmVector& place);
    void SetAngles(float yaw, float pitch);  // in radians: which way it looks, and how far down
    void SetDistance(float distance);
    void SetRates(float pitch, float yaw, float zoom);  // of its sticks, in a second: degrees, and units of distance

protected:
    void UpdatePosition(float step) override;

private:
    enum Channel { Yaw, Pitch, Zoom };
    struct Place {
        float m_fYaw = 0, m_fPitch = qmPi / 6, m_fDistance = 500;
    };
    qmVector GetOffset(const Place& place) const;
    float CollideDistance(const Place& place) const;

    CECFollowCamera m_xSettings;
    Place m_xPlace;
};

class CFollowCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CFollowCamera; }
};
