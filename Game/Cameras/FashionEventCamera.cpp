/*
 * Slides a seen point along a line between two nodes and looks at it from a limited distance.
 * Update changes slide, height, yaw and zoom from the pad, and UpdatePosition builds the view from
 * them. Selecting the camera resets slide, yaw and zoom but keeps the height.
 */
#include "Game/Cameras/FashionEventCamera.h"

#include <algorithm>

#include "Veltra/Core/FrameTime.h"

void CFashionEventCamera::Configure(const CECFashionEventCamera& settings) {
    m_xSettings = settings;
    // The node's place has to be kept now, because SetView moves the camera away from it later.
    m_xPlace.TakePlace(*GetTransform());
    m_xYaw.Configure(settings.m_afYawLimits, settings.m_fYawRate / 60);
    m_xViewfinder.Configure(settings.m_pxViewfinder, settings.m_pxZoomLabel, int(settings.m_iZoomSteps));
    m_fHeight = CClampBetween(settings.m_fHeight, settings.m_afHeightLimits);
}

void CFashionEventCamera::OnSelected() {
    m_fWidest = GetFieldOfViewAim();
    m_fSlide = 0.5f;
    m_xYaw.Centre();
    m_xViewfinder.ZoomOut();
    CStaticCamera::OnSelected();
    m_xViewfinder.Show(true);
}

void CFashionEventCamera::OnDeselected(float time) {
    m_xViewfinder.Show(false);
    // UpdatePosition has divided the field of view by the zoom, so the full one is put back.
    SetFieldOfView(m_fWidest);
    CStaticCamera::OnDeselected(time);
}

void CFashionEventCamera::Update() {
    constexpr float SlideRate = 0.005f, HeightRate = 1;
    m_xYaw.Turn(-Read(Yaw) * g_fFrameStep);
    // 0 is the line's start and 1 its end. At a reading of 1, the way from the middle to the end
    // takes 0.5 / 0.005 = 100 frame steps.
    m_fSlide = std::clamp(m_fSlide + SlideRate * Read(Slide) * g_fFrameStep, 0.0f, 1.0f);
    m_fHeight =
        CClampBetween(m_fHeight + HeightRate * ReadUpwards(Height) * g_fFrameStep, m_xSettings.m_afHeightLimits);
    if (IsPressed(Zoom)) m_xViewfinder.ZoomOn();
}

void CFashionEventCamera::UpdatePosition(float) {
    // A missing end is replaced by the node's own place; if both are missing, sliding changes
    // nothing.
    auto find = [&](const ECNodeRef& end) { return end ? end->m_pxWorldTransform->m_xPosition : m_xPlace.m_xPosition; };
    const qmVector start = find(m_xSettings.m_pxLineStart), end = find(m_xSettings.m_pxLineEnd);
    const qmVector seen = start + (end - start) * m_fSlide + qmVector{0, m_fHeight, 0};
    // Half a turn is straight across.
    qmQuat view = qmQuatMultiply(qmQuatRotationY(qmPi - m_xYaw.Get()), m_xPlace.m_xRotation);
    SetView(seen - qmQuatAxisZ(view) * CClampBetween(m_xSettings.m_fDistance, m_xSettings.m_afDistanceLimits), seen);
    // A widest field of 60 degrees at zoom 2 becomes 30.
    SetFieldOfView(m_fWidest / float(m_xViewfinder.GetZoom()));
}

void CFashionEventCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECFashionEventCamera>();
    if (!settings) return;
    auto& camera = static_cast<CFashionEventCamera&>(*GetGameCamera());
    constexpr CVControllerChannelDesc Channels[] = {
        {"Yaw", qiAutoRepeat}, {"Slide", qiAutoRepeat}, {"VOffset", qiAutoRepeat}, {"Zoom", qiAutoRepeat}};
    // The first numbers are the values of Channel; yaw can be steered by the stick or the pad's
    // left and right.
    const CVControllerBinding bindings[] = {
        {0, qiCStickX}, {0, qiDPadRight, qiDPadLeft}, {1, qiStickX}, {2, qiStickY}, {3, qiButtonY}};
    camera.ListenTo(int(settings->m_iPlayer), Channels, bindings);
    camera.Configure(*settings);
}
