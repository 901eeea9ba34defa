/*
 * Pushes a body with one impulse a frame in the stick's direction as the camera sees it, where a
 * controller set on the node goes before the one in its settings.
 */
#include "Veltra/Physics/RollerBall.h"

#include "Veltra/Core/Controller.h"
#include "Veltra/Records/Classes/Players.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/Nodes/Controller.h"

void CVWorldNodeRollerBall::Update() {
    CVWorldNodeSimObject::Update();
    const auto* settings = GetEntityClass<CECZeffRollerBall>();
    const CVController* own = settings ? CVFindController(settings->m_pxController) : nullptr;
    const CVController* pad = m_pxController ? m_pxController : own;
    const CVCamera* camera = CVCamera::GetCurrent();
    if (!m_bPushed || !settings || !pad || !camera || !GetBody() || !GetBody()->m_pxWorld) return;
    const CVController::Stick& stick = pad->m_axSticks[0];
    float push = m_fForceScale * stick.m_fMagnitude;
    // A push of 0.1 or less counts as none, so a slightly loose stick doesn't wake the body in
    // each frame.
    if (push <= 0.1f) return;
    float heading = qmQuatToEulerXZY(camera->GetView().m_xRotation).y + stick.m_fAngle;
    qmQuat turn = qmQuatFromEuler(qmEulerOrder::ZYX, {0, heading, 0});
    qcWakeBody(*GetBody());
    qcApplyBodyImpulse(*GetBody(), qmQuatRotateVector(turn, {0, 0, -settings->m_fForce * push}));
}
