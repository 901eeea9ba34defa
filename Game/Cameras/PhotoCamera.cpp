/*
 * Zooms by narrowing the field of view that the camera had when it was selected. OnSelected keeps
 * that in m_fWidest, Update slows the turns by it, UpdatePosition divides it by the zoom, and
 * OnDeselected puts it back.
 */
#include "Game/Cameras/PhotoCamera.h"

#include "Game/Common/Sounds.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

void CPhotoCamera::Configure(const CECPhotoCamera& settings) {
    m_xViewfinder.Configure(settings.m_pxViewfinder, settings.m_pxZoomLabel, int(settings.m_iZoomSteps));
    CFirstPersonCamera::Configure(settings);
    if (settings.m_bTurnsAllAround && !settings.m_bSmoothYaw) m_xYaw.TurnAllAround();
}

void CPhotoCamera::OnSelected() {
    m_fWidest = GetFieldOfViewAim();
    m_xViewfinder.ZoomOut();
    CFirstPersonCamera::OnSelected();
    m_xViewfinder.Show(true);
}

void CPhotoCamera::OnDeselected(float time) {
    m_xViewfinder.Show(false);
    SetFieldOfView(m_fWidest);
    CFirstPersonCamera::OnDeselected(time);
}

void CPhotoCamera::LookAhead() {
    m_xYaw.Set(0);
    m_xPitch.Set(0);
    UpdateLocation();
}

// The nearer it looks, the slower it turns.
void CPhotoCamera::Update() {
    // Needs OnSelected first, which sets the divisor. Once 60 degrees have narrowed to 20, it
    // turns at a third of the speed.
    UpdateOrientation(GetFieldOfView() / m_fWidest * g_fFrameStep);
    if (!IsPressed(Zoom)) return;
    // One button serves both ways, so only the zoom before and after tells which sound fits.
    int before = GetZoom();
    m_xViewfinder.ZoomOn();
    CPlaySoundEffect(&m_xNode->GetWorld(), GetZoom() > before ? "ge_camera_zoomin.wav" : "ge_camera_zoomout.wav", 100);
}

void CPhotoCamera::UpdatePosition(float step) {
    CFirstPersonCamera::UpdatePosition(step);
    // Each call goes a fifth of what is left, whatever the step: from 60 towards 30 by way of 54
    // and 49.2.
    SetFieldOfView(std::lerp(GetFieldOfView(), m_fWidest / float(GetZoom()), 0.2f));
}

void CPhotoCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECPhotoCamera>();
    if (!settings) return;
    auto& camera = static_cast<CPhotoCamera&>(*GetGameCamera());
    constexpr CVControllerChannelDesc Channels[] = {
        {"Yaw", qiAutoRepeat}, {"Pitch", qiAutoRepeat}, {"Zoom", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {
        {0, qiStickX}, {0, qiDPadRight, qiDPadLeft}, {1, qiStickY}, {1, qiDPadDown, qiDPadUp}, {2, qiButtonY}};
    camera.ListenTo(int(settings->m_iPlayer), Channels, bindings);
    camera.Configure(*settings);
}
