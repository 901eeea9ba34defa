/*
 * Adds the player's limited yaw and pitch to the target's own rotation and puts the camera at the
 * target's place, bobbing with the distance walked. UpdateOrientation takes a part of the full
 * speed, and Update passes 1.
 */
#include "Game/Cameras/FirstPersonCamera.h"

void CFirstPersonCamera::Update() {
    UpdateOrientation(1);
}

void CFirstPersonCamera::UpdateOrientation(float part) {
    m_xYaw.Turn(Read(Yaw) * part);
    m_xPitch.Turn(ReadUpwards(Pitch) * part);
}

void CFirstPersonCamera::SetTarget(const CCameraTarget& target) {
    CStaticCamera::SetTarget(target);
    // Otherwise the gap between the old and the new target would count as walked.
    m_xLastPlace = GetTargetPosition().m_xPosition;
}

void CFirstPersonCamera::UpdatePosition(float) {
    constexpr float StepsAUnit = 0.04f;
    CVTransform eye = GetTargetPosition();
    qmVector walked = eye.m_xPosition - std::exchange(m_xLastPlace, eye.m_xPosition);
    // Height is left out, so rising or falling alone doesn't move the bob on.
    m_fWalked += qmVectorLength({walked.x, 0, walked.z});
    qmQuat head = qmQuatFromEuler(qmEulerOrder::XYZ, {m_xPitch.Get(), -m_xYaw.Get(), 0});
    // One full bob takes 2 pi / 0.04, about 157 units of walking, and goes along the target's own
    // up axis.
    GetTransform()->m_xPosition =
        eye.m_xPosition + qmQuatAxisY(eye.m_xRotation) * (m_fBob * qmSin(m_fWalked * StepsAUnit));
    GetTransform()->m_xRotation = qmQuatNormalise(qmQuatMultiply(head, eye.m_xRotation));
}

void CFirstPersonCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECFirstPersonCamera>();
    if (!settings) return;
    auto& camera = static_cast<CFirstPersonCamera&>(*GetGameCamera());
    constexpr CVControllerChannelDesc Channels[] = {{"Yaw", qiAutoRepeat}, {"Pitch", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {{0, qiCStickX}, {1, qiCStickY}};
    camera.ListenTo(int(settings->m_iPlayer), Channels, bindings);
    camera.m_fBob = settings->m_fBob;
    camera.Configure(*settings);
}
