// Rides round and round along a way and looks at a point that rides along another one. It keeps its height, even where
// the way climbs, and cuts the corners a little.
#pragma once

#include "Game/Cameras/StaticCamera.h"
#include "Veltra/Core/SplineTransform.h"

class CSplineCamera : public CStaticCamera {
public:
    CSplineCamera() : CStaticCamera("CSplineCamera", CCameraKind::Spline) {}

    // Without a way to look at it looks ahead and a little down.
    void Ride(const Ref<CVSpline>& path, const Ref<CVSpline>& lookPath, float speed);

protected:
    void UpdatePosition(float step) override;

private:
    CVSpline::Point GetPoint() const;
    qmVector GetSeenPoint() const;

    Ref<CVSpline> m_pxPath, m_pxLookPath;
    qmVector m_xEye, m_xSeen;
    float m_fSpeed = 0;  // thousandths of the way in a sixtieth of a second
    float m_fRidden = 0;
};

class CSplineCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CSplineCamera; }
};
