/*
 * Carries out camera commands and tests on the manager of the hub's world. FindManager looks it up
 * anew for each use, so without a hub or a manager the commands do nothing and the tests answer
 * false.
 */
#include "Game/Cameras/CameraFunctions.h"

#include "Game/Cameras/CameraManager.h"
#include "Game/Common/Hub.h"

static CCameraManager* FindManager() {
    return CHub::Find() ? CCameraManager::Find(CHub::Get().GetWorld()) : nullptr;
}

void ActivateCameraParms::Run() {
    if (FindManager() && m_pxCamera) FindManager()->Activate(m_pxCamera.m_iName);
}

void PushCameraParms::Run() {
    if (FindManager() && m_pxCamera) FindManager()->Push(m_pxCamera.m_iName);
}

void PopCameraParms::Run() {
    if (FindManager()) FindManager()->Pop();
}

bool IsCameraActiveParms::Test() {
    return FindManager() && m_pxCamera && FindManager()->GetCurrent() == m_pxCamera.Get();
}

bool IsActiveCameraOfTypeParms::Test() {
    return FindManager() && int(FindManager()->GetKind()) == m_iKind;
}

bool IsActiveCameraTargetParms::Test() {
    if (!FindManager()) return false;
    // When no game camera is seen, null is compared, so an empty m_pxTarget then gives true.
    const CStaticCamera* camera = FindManager()->GetSeenCamera();
    return (camera ? camera->GetTarget().m_xNode.Get() : nullptr) == m_pxTarget.Get();
}
