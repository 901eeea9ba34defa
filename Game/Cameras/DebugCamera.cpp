#include "Game/Cameras/DebugCamera.h"

#include "Game/Progress/Progress.h"

void CDebugCamera::Update() {
    if (!m_bHasPad) return;
    const CProgress* progress = CProgress::Find();
    m_bInvertY = progress && progress->m_xSettings.m_bInvertedCamera;
    CVFlyAroundCamera::Update();
}

void CDebugCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECDebugCamera>();
    int player = settings ? int(settings->m_iPlayer) : 0;
    auto& camera = static_cast<CDebugCamera&>(*GetCamera());
    camera.m_bHasPad = player >= 1 && player <= 4;
    if (camera.m_bHasPad) camera.BindControls(player - 1, qiButtonB);
}
