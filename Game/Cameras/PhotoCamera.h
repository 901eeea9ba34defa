// The viewfinder of a camera that somebody holds, or that stands on a tripod: it turns with the stick, and zooms.
#pragma once

#include <optional>

#include "Game/Cameras/FirstPersonCamera.h"
#include "Game/Cameras/Viewfinder.h"

class CPhotoCamera : public CFirstPersonCamera {
public:
    CPhotoCamera() : CFirstPersonCamera("CPhotoCamera", CCameraKind::Photo) {}

    void OnSelected() override;
    void OnDeselected(float time) override;
    void Update() override;
    void Configure(const CECPhotoCamera& settings);

    void LookAhead();                    // looks ahead, without zoom
    void StepBack();                     // looks level, without zoom, but not all at once
    void TiltTo(const qmVector& place);  // likewise, unless the stick tilts it
    int GetZoom() const { return m_xViewfinder.GetZoom(); }
    bool CanZoom() const { return m_xViewfinder.CanZoom(); }
    bool IsNearest() const { return m_xViewfinder.IsNearest(); }  // another step would take it back

protected:
    void Follow(float step) override;

private:
    float GetPitchTo(const qmVector& place) const;

    static constexpr size_t Zoom = Pitch + 1;
    CViewfinder m_xViewfinder;
    float m_fWidest = 0;           // field of view, in degrees
    std::optional<float> m_xTilt;  // to which it tilts by itself
};

class CPhotoCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CPhotoCamera; }
};
