/*
 * Takes its position and rotation from a bone of an animated rig: UpdateTransitions moves the rig
 * on, and UpdatePosition copies the bone.
 */
#include "Game/Cameras/PosingCamera.h"

void CPosingCamera::SetRig(const Ref<CVAnimatedActorResource>& rig) {
    m_pxRig = rig;
    m_pxBone = rig ? new CVAttachedTransform(rig, "camera_bone") : nullptr;
    // A hold that was set for the last rig mustn't stop the new one.
    m_bHeld = false;
    UpdateLocation();
}

void CPosingCamera::OnDeselected(float time) {
    CStaticCamera::OnDeselected(time);
    SetRig(nullptr);
}

void CPosingCamera::UpdateTransitions(float step) {
    constexpr float Steps = 60;  // in a second
    // The step counts sixtieths and the rig takes seconds: 3 becomes 0.05.
    if (m_pxRig && !m_bHeld) m_pxRig->Update(step / Steps);
    CStaticCamera::UpdateTransitions(step);
}

// The rig's node looks along its negative z axis, as figures do.
void CPosingCamera::UpdatePosition(float) {
    if (!m_pxBone) return;
    m_pxBone->Update();
    // The camera looks along its positive z axis, so the bone's rotation is turned back to front.
    constexpr qmQuat HalfTurn{0, 1, 0, 0};
    GetTransform()->m_xPosition = m_pxBone->m_xPosition;
    GetTransform()->m_xRotation = qmQuatNormalise(qmQuatMultiply(HalfTurn, m_pxBone->m_xRotation));
}

void CPosingCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECPosingCamera>();
    if (settings) GetGameCamera()->SetTarget({.m_xNode = settings->m_pxTarget, .m_bHidden = true});
}
