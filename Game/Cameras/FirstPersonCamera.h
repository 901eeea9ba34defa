// Looks out of its target's eyes, as far to the sides as the player turns its head.
#pragma once

#include "Game/Cameras/StaticCamera.h"
#include "Game/Cameras/SteeredAngle.h"

class CFirstPersonCamera : public CStaticCamera {
public:
    explicit CFirstPersonCamera(std::string_view className = "CFirstPersonCamera",
                                CCameraKind kind = CCameraKind::FirstPerson)
        : CStaticCamera(className, kind) {}

    void Update() override;
    void SetTarget(const CCameraTarget& target) override;

    // For the settings of this camera or of a photo camera, whose members have the same names.
    template <class Settings>
    void Configure(const Settings& settings) {
        m_xYaw.Configure(settings.m_afYawLimits, settings.m_fYawRate);
        m_xPitch.Configure(settings.m_afPitchLimits, settings.m_fPitchRate);
        if (settings.m_bSmoothYaw) m_xYaw.FollowStick(settings.m_fSmoothing);
        if (settings.m_bSmoothPitch) m_xPitch.FollowStick(settings.m_fSmoothing);
        SetTarget({settings.m_pxTarget, settings.m_xTargetPart.m_iKey, {0, settings.m_fHeight, 0}, true});
    }
    float m_fBob = 0;  // how far it goes up and down with the steps

protected:
    enum Channel { Yaw, Pitch };
    void UpdateOrientation(float part);  // turns at this part of the full speed
    void UpdatePosition(float step) override;

    CSteeredAngle m_xYaw, m_xPitch;  // to the right, and up

private:
    qmVector m_xLastPlace;
    float m_fWalked = 0;
};

class CFirstPersonCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CFirstPersonCamera; }
};
