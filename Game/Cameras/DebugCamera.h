// Flies about, moved by hand.
#pragma once

#include "Game/Cameras/StaticCamera.h"
#include "Veltra/View/FreeCameras.h"

class CDebugCameraNode : public CStaticCameraNode {
protected:
    Ref<CVCamera> CreateCamera() const override { return new CVFlyAroundCamera; }
};
