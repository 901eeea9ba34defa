#include "Game/Hub/Effects/FollowCamLight.h"

#include "Veltra/View/CameraContext.h"
#include "Veltra/World/WorldMode.h"

// This late in a frame, since scripts may have cut to another camera, which already draws it.
void CFollowCamLight::PropagateTransform() {
    const CVCameraContext* cameras = GetWorld().m_pxCameraContext.Get();
    if (m_pxLocalTransform && cameras && cameras->GetCamera())
        m_pxLocalTransform->TakePlace(cameras->GetCamera()->GetView());
    CVWorldNodeLight::PropagateTransform();
}
