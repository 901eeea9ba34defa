/*
 * Gives a node a camera that follows the node's world transform. Load makes the camera, sets its
 * lens and adds it to the world's camera context if there is one, Link hands it the transform, and
 * Unresolve takes it out again.
 */
#include "Veltra/World/Nodes/Camera.h"

#include "Veltra/View/CameraContext.h"
#include "Veltra/World/WorldMode.h"

Ref<CVCamera> CVWorldNodeCamera::CreateCamera() const {
    return new CVCamera;
}

void CVWorldNodeCamera::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    auto& own = static_cast<CVCameraRecord&>(record);
    m_pxCamera = CreateCamera();
    m_pxCamera->SetFieldOfView(qmDegrees(own.m_fFieldOfView));
    m_pxCamera->SetClipPlanes(own.m_fNear, own.m_fFar);
    if (GetWorld().m_pxCameraContext) GetWorld().m_pxCameraContext->AddCamera(m_pxCamera);
}

void CVWorldNodeCamera::Link() {
    CVWorldNodeAdvanced::Link();
    if (m_pxCamera && m_pxWorldTransform) m_pxCamera->SetTransform(m_pxWorldTransform);
}

void CVWorldNodeCamera::Unresolve() {
    if (m_pxCamera) {
        // Needs the camera, so it comes before the reference is dropped.
        if (GetWorld().m_pxCameraContext) GetWorld().m_pxCameraContext->RemoveCamera(m_pxCamera);
        m_pxCamera = nullptr;
    }
    CVWorldNodeAdvanced::Unresolve();
}

void CVWorldNodeCamera::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    static_cast<CVWorldNodeCamera&>(target).m_pxCamera = CreateCamera();
}
