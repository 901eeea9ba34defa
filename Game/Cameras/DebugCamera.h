// Flies about, moved by hand.
#pragma once

#include "Game/Cameras/StaticCamera.h"

// Update replaces the base class's and steers by hand through Turn and Move, unless the toggle has
// cleared m_bHearsPad; the node creates the camera and connects it to a player's pad.
class CDebugCamera : public CStaticCamera {
public:
    CDebugCamera() : CStaticCamera("CDebugCamera", CCameraKind::Debug) {}

    void Update() override;
    Ref<CVCamera> Clone() const override;

private:
    void Turn(bool swapsSticks);
    void Move(bool swapsSticks);

    bool m_bHearsPad = true;
};

class CDebugCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CDebugCamera; }
};
