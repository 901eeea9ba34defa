// Is towed behind its target like a sledge, and can be swung round it.
#pragma once

#include "Game/Cameras/StaticCamera.h"

class CDragCamera : public CStaticCamera {
public:
    CDragCamera() : CStaticCamera("CDragCamera", CCameraKind::Drag) {}

    void Update() override;
    void Configure(const CECDragCamera& settings);

protected:
    void UpdatePosition(float step) override;

private:
    CECDragCamera m_xSettings;
    float m_fTurn = 0;  // how far the player swings it in this frame
};

class CDragCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CDragCamera; }
};
