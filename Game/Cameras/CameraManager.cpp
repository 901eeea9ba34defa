#include "Game/Cameras/CameraManager.h"

#include "Game/Common/Events.h"
#include "Veltra/View/CameraContext.h"

CCameraManager* CCameraManager::Find(CVMode_World& world) {
    return dynamic_cast<CCameraManager*>(world.GetNodesOfClass(CECCameraManager::Info).GetFirst());
}

// ---- Its life

void CCameraManager::Link() {
    CVWorldNodeRefPoint::Link();
    if (auto* world = CGetGameWorld(*this)) world->m_pxCameras = this;
}

void CCameraManager::Join() {
    CVWorldNodeRefPoint::Join();
    SetCurrent(FindFirst(), CVRampKind::Ignore, 0);
    m_xHubLoaded.emplace("hubloadedbeforefade", [this](const qkEvent& event) {
        const auto* loaded = event.Data<CHubLoaded>();
        if (loaded && loaded->m_bFromSubMode && GetCamera()) GetCamera()->ResetView(loaded->m_bInFront);
    });
}

void CCameraManager::Leave() {
    m_xHubLoaded.reset();
    auto* world = CGetGameWorld(*this);
    if (world && world->m_pxCameras == this) world->m_pxCameras = nullptr;
    CVWorldNodeRefPoint::Leave();
}

// Worlds disable all cameras but the one that they begin with.
CStaticCameraNode* CCameraManager::FindFirst() const {
    CStaticCameraNode* first = nullptr;
    for (const Ref<CVSector>& sector : GetWorld().GetSectors()) {
        sector->ForEach(CVNodeType::Camera, [&](CVWorldNode& node) {
            if (!first && node.Has(CVNodeEnabled)) first = dynamic_cast<CStaticCameraNode*>(&node);
        });
    }
    return first;
}

// ---- Cameras

bool CCameraManager::SetCurrent(CStaticCameraNode* camera, CVRampKind kind, float seconds) {
    if (!camera) return false;
    m_xCurrent = camera->GetRef();
    if (GetWorld().m_pxCameraContext) GetWorld().m_pxCameraContext->SetCamera(camera->GetCamera(), kind, seconds);
    return true;
}

bool CCameraManager::Activate(Name camera, CVRampKind kind, float seconds) {
    return SetCurrent(dynamic_cast<CStaticCameraNode*>(GetWorld().FindNode(camera)), kind, seconds);
}

bool CCameraManager::Push(Name camera, CVRampKind kind, float seconds) {
    m_axPushed.push_back(m_xCurrent);
    return Activate(camera, kind, seconds);
}

bool CCameraManager::Pop(CVRampKind kind, float seconds) {
    if (m_axPushed.empty()) return false;
    ECNodeRef before = m_axPushed.back();
    m_axPushed.pop_back();
    return SetCurrent(before.As<CStaticCameraNode>(), kind, seconds);
}

CCameraKind CCameraManager::GetKind() const {
    const CVCameraContext* context = GetWorld().m_pxCameraContext.Get();
    if (!GetCurrent() || !context || context->GetCamera() != GetCurrent()->GetCamera()) return CCameraKind::Static;
    return GetCamera() ? GetCamera()->GetKind() : CCameraKind::Debug;
}

void CCameraManager::OnSimulation() {
    if (!GetCamera()) return;
    const CVWorldNode* target = GetCamera()->GetTarget().m_xNode.Get();
    if (target && target->m_pxWorldTransform && target->m_pxWorldTransform->m_bChanged) GetCamera()->Snap();
}
