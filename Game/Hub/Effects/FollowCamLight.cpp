#include "Game/Hub/Effects/FollowCamLight.h"

#include "Quessa/Display/Camera.h"

void CFollowCamLight::Update() {
    if (m_pxLocalTransform) {
        m_pxLocalTransform->m_xPosition = qdGetView().m_xEye;
        m_pxLocalTransform->m_xRotation = qmMatrixToQuat(qdGetView().m_xCameraRotation);
        m_pxLocalTransform->m_bRotated = true;
    }
    CVWorldNodeLight::Update();
}
