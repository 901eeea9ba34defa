// Rides on a rig: its way is an animation, with cuts and all.
#pragma once

#include "Game/Cameras/StaticCamera.h"
#include "Veltra/Resources/AnimatedActorResource.h"

class CPosingCamera : public CStaticCamera {
public:
    CPosingCamera() : CStaticCamera("CPosingCamera", CCameraKind::Posing) {}

    void OnDeselected(float time) override;
    void UpdateTransitions(float step) override;

    // The rig stands where its transform does, and the camera looks where the rig's node "camera_bone" does. The camera
    // moves the rig from now on, and lets it go when another camera takes over. Null: it stays where it is.
    void SetRig(const Ref<CVAnimatedActorResource>& rig);
    bool IsRigMoving() const { return m_pxRig && m_pxRig->IsBusy(); }

    bool m_bHeld = false;  // the rig stands still as long as this is set

protected:
    void UpdatePosition(float step) override;

private:
    Ref<CVAnimatedActorResource> m_pxRig;
    Ref<CVAttachedTransform> m_pxBone;
};

class CPosingCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CPosingCamera; }
};
