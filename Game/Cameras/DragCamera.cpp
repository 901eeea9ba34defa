/*
 * Update turns the stick into an angle, and UpdatePosition uses it up. The direction to the target
 * is taken from where the camera stands now, so it trails after the target's path instead of
 * copying its rotation.
 */
#include "Game/Cameras/DragCamera.h"

#include <algorithm>
#include <utility>

#include "Veltra/Core/FrameTime.h"

void CDragCamera::Configure(const CECDragCamera& settings) {
    m_xSettings = settings;
    SetTarget({settings.m_pxTarget, settings.m_xTargetPart.m_iKey});
}

void CDragCamera::Update() {
    m_fTurn = qmRadians(m_xSettings.m_fYawRate) * Read(0) * g_fFrameTime;
}

void CDragCamera::UpdatePosition(float) {
    constexpr float Shortest = 0.001f;
    qmVector target = GetTargetPosition().m_xPosition, way = target - GetTransform()->m_xPosition;
    way.y = 0;
    float distance = qmVectorLength(way);
    // A direction of no length can't be normalised, so one along z is taken.
    if (distance < Shortest) way = {0, 0, -1};
    // With limits of 100 and 300, a distance of 350 becomes 300, 50 becomes 100 and 200 stays.
    float kept = std::min(std::max(distance, m_xSettings.m_fMinDistance), m_xSettings.m_fMaxDistance);
    // Emptied on use, so another position update before the next Update doesn't swing again.
    const qmQuat turn = qmQuatRotationY(std::exchange(m_fTurn, 0.0f));
    way = qmQuatRotateVector(turn, qmVectorNormalise(way) * kept);
    SetView(target - way + qmVector{0, m_xSettings.m_fHeight, 0}, target + qmVector{0, m_xSettings.m_fLookHeight, 0});
}

void CDragCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECDragCamera>();
    if (!settings) return;
    auto& camera = static_cast<CDragCamera&>(*GetGameCamera());
    constexpr CVControllerChannelDesc Channels[] = {{"Yaw", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {{0, qiCStickX}};
    camera.ListenTo(int(settings->m_iPlayer), Channels, bindings);
    camera.Configure(*settings);
}
