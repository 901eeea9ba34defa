// A photographer beside the catwalk: slides along it, rises and bows, and turns to its girls.
#pragma once

#include "Game/Cameras/StaticCamera.h"
#include "Game/Cameras/SteeredAngle.h"
#include "Game/Cameras/Viewfinder.h"

class CFashionEventCamera : public CStaticCamera {
public:
    CFashionEventCamera() : CStaticCamera("CFashionEventCamera", CCameraKind::FashionEvent) {}

    void OnSelected() override;
    void OnDeselected(float time) override;
    void Update() override;
    void Configure(const CECFashionEventCamera& settings);

protected:
    void UpdatePosition(float step) override;

private:
    enum Channel { Yaw, Slide, Height, Zoom };

    CECFashionEventCamera m_xSettings;
    CVTransform m_xPlace;  // the place of its node, from which the camera looks across the catwalk
    CSteeredAngle m_xYaw;
    CViewfinder m_xViewfinder;
    float m_fSlide = 0.5f;  // from the line's start to its end
    float m_fHeight = 0;
    float m_fWidest = 0;  // field of view, in degrees
};

class CFashionEventCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CFashionEventCamera; }
};
