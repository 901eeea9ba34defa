// Flies about, moved by hand.
#pragma once

#include "Game/Cameras/StaticCamera.h"
#include "Veltra/View/FreeCameras.h"

class CDebugCamera : public CVFlyAroundCamera {
public:
    void Update() override;

    bool m_bHasPad = false;
};

class CDebugCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CDebugCamera; }
};
