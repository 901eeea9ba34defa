// The viewfinder of a camera that somebody holds, or that stands on a tripod: it turns with the stick, and zooms.
#pragma once

#include "Game/Cameras/FirstPersonCamera.h"
#include "Game/Cameras/Viewfinder.h"

class CPhotoCamera : public CFirstPersonCamera {
public:
    CPhotoCamera() : CFirstPersonCamera("CPhotoCamera", CCameraKind::Photo) {}

    void OnSelected() override;
    void OnDeselected(float time) override;
    void Update() override;
    void Configure(const CECPhotoCamera& settings);

    void LookAhead();
    int GetZoom() const { return m_xViewfinder.GetZoom(); }
    bool CanZoom() const { return m_xViewfinder.CanZoom(); }

protected:
    void UpdatePosition(float step) override;

private:
    static constexpr size_t Zoom = Pitch + 1;
    CViewfinder m_xViewfinder;
    float m_fWidest = 0;  // field of view, in degrees
};

class CPhotoCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CPhotoCamera; }
};
