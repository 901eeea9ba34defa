#include "Game/Cameras/CameraManager.h"

#include "Game/Common/Events.h"
#include "Veltra/View/CameraContext.h"

CCameraManager* CCameraManager::Find(CVMode_World& world) {
    return dynamic_cast<CCameraManager*>(world.GetNodesOfClass(CECCameraManager::Info).GetFirst());
}

CStaticCamera* CCameraManager::FindCamera(CVMode_World& world) {
    const CCameraManager* manager = Find(world);
    return manager ? manager->GetCamera() : nullptr;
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
        if (!loaded || !loaded->m_bFromSubMode || !GetCamera()) return;
        GetCamera()->ResetView(loaded->m_bInFront ? CCameraView::Face : CCameraView::Behind);
        // She has been put there already.
        m_pxTarget = GetCamera()->GetTarget().m_xNode.Get();
        if (m_pxTarget && m_pxTarget->m_pxWorldTransform) m_xTargetPlace = m_pxTarget->m_pxWorldTransform->m_xPosition;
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
    m_axShown.back().m_xCamera = camera->GetRef();
    if (GetWorld().m_pxCameraContext) GetWorld().m_pxCameraContext->SetCamera(camera->GetCamera(), kind, seconds);
    return true;
}

bool CCameraManager::Activate(Name camera, CVRampKind kind, float seconds) {
    return SetCurrent(dynamic_cast<CStaticCameraNode*>(GetWorld().FindNode(camera)), kind, seconds);
}

bool CCameraManager::Push(Name camera, CVRampKind kind, float seconds) {
    m_axShown.push_back({m_axShown.back().m_xCamera});
    return Activate(camera, kind, seconds);
}

bool CCameraManager::Pop(CVRampKind kind, float seconds) {
    return TakeAway(0, kind, seconds);
}

// Removes the camera of a holder. False when the picture stays the same, since another camera is shown.
bool CCameraManager::TakeAway(int holder, CVRampKind kind, float seconds) {
    size_t last = m_axShown.size() - 1, i = last;
    while (i > 0 && m_axShown[i].m_iHolder != holder) --i;
    if (i == 0) return false;
    Shown taken = m_axShown[i];
    m_axShown.erase(m_axShown.begin() + std::ptrdiff_t(i));
    if (i < last) return false;
    if (SetCurrent(GetCurrent(), kind, seconds)) return true;
    m_axShown.back().m_xCamera = taken.m_xCamera;  // stays shown, since the one below is gone
    return false;
}

CCameraKind CCameraManager::GetKind() const {
    const CVCameraContext* context = GetWorld().m_pxCameraContext.Get();
    if (!GetCurrent() || !context || context->GetCamera() != GetCurrent()->GetCamera()) return CCameraKind::Static;
    return GetCamera() ? GetCamera()->GetKind() : CCameraKind::Debug;
}

void CCameraManager::Follow(const ECNodeRef& target, const CVWorldNode* before, bool presentMust) {
    for (const Ref<CVSector>& sector : GetWorld().GetSectors()) {
        sector->ForEach(CVNodeType::Camera, [&](CVWorldNode& node) {
            auto* cameraNode = dynamic_cast<CStaticCameraNode*>(&node);
            CStaticCamera* camera = cameraNode ? cameraNode->GetGameCamera() : nullptr;
            if (!camera) return;
            CCameraTarget own = camera->GetTarget();
            bool showedBefore = before && own.m_xNode.Get() == before;
            if (!showedBefore && !(presentMust && camera == GetCamera())) return;
            own.m_xNode = target;
            camera->SetTarget(own);
        });
    }
}

void CCameraManager::OnSimulation() {
    if (!GetCamera()) return;
    const CVWorldNode* target = GetCamera()->GetTarget().m_xNode.Get();
    const bool isNew = target != std::exchange(m_pxTarget, target);
    if (!target || !target->m_pxWorldTransform) return;
    // Who was only turned round, as for a talk, is seen on from where she was seen.
    const qmVector& place = target->m_pxWorldTransform->m_xPosition;
    const bool isElsewhere = std::exchange(m_xTargetPlace, place) != place;
    if ((isNew || isElsewhere) && target->m_pxWorldTransform->m_bChanged) GetCamera()->Snap();
}

// ---- Whoever holds one

CHeldCamera::CHeldCamera(CVMode_World& world, Name camera, CVRampKind kind, float seconds) {
    CCameraManager* manager = CCameraManager::Find(world);
    if (!manager || !dynamic_cast<CStaticCameraNode*>(world.FindNode(camera))) return;
    m_xManager = manager->GetRef();
    m_iHolder = ++manager->m_iHolders;
    manager->m_axShown.push_back({{}, m_iHolder});
    manager->Activate(camera, kind, seconds);
}

CHeldCamera& CHeldCamera::operator=(CHeldCamera&& other) noexcept {
    std::swap(m_xManager, other.m_xManager);
    std::swap(m_iHolder, other.m_iHolder);
    other.Release();
    return *this;
}

void CHeldCamera::Release(CVRampKind kind, float seconds) {
    auto* manager = m_xManager.As<CCameraManager>();
    int holder = std::exchange(m_iHolder, 0);
    if (manager && holder) manager->TakeAway(holder, kind, seconds);
}
