/*
 * Keeps a stack of shown cameras, whose last entry is the current one, and passes that camera to
 * the world's camera context. Scripts add entries with holder 0 and each CHeldCamera adds one with
 * its own number. Both kinds leave through TakeAway, which changes the picture only when the last
 * entry goes.
 */
#include "Game/Cameras/CameraManager.h"

#include <algorithm>
#include <ranges>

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

void CCameraManager::Resolve() {
    CVWorldNodeRefPoint::Resolve();
    const std::vector<CStaticCameraNode*> cameras = ListCameras();
    const auto first = std::ranges::find_if(cameras, [](const auto* camera) { return camera->Has(CVNodeEnabled); });
    // With no enabled camera in the world nothing is set, and GetCurrent stays null.
    if (first != cameras.end()) SetCurrent(*first, CVRampKind::Ignore, 0);
    m_xHubLoaded.emplace("hubloadedbeforefade", [this](const qkEvent& event) {
        if (!CIsFromSubMode(event) || !GetCamera()) return;
        const auto* loaded = event.Data<CHubLoaded>();
        GetCamera()->ResetView(loaded && loaded->m_bInFront ? CCameraView::Face : CCameraView::Behind);
        // She was put there before this: it isn't to go behind her once more.
        const CVWorldNode* target = GetCamera()->GetTarget().m_xNode.Get();
        if (target && target->m_pxWorldTransform) target->m_pxWorldTransform->m_bChanged = false;
    });
}

void CCameraManager::Unresolve() {
    // The listener's function captures this manager, so it must not outlive the node's time in the
    // world.
    m_xHubLoaded.reset();
    auto* world = CGetGameWorld(*this);
    // Another manager may have linked itself since; its entry has to stay.
    if (world && world->m_pxCameras == this) world->m_pxCameras = nullptr;
    CVWorldNodeRefPoint::Unresolve();
}

// ---- Cameras

std::vector<CStaticCameraNode*> CCameraManager::ListCameras() const {
    std::vector<CStaticCameraNode*> cameras;
    for (const Ref<CVSector>& sector : GetWorld().GetSectors()) {
        sector->ForEach(CVNodeType::Camera, [&](CVWorldNode& node) {
            auto* camera = dynamic_cast<CStaticCameraNode*>(&node);
            if (camera && camera->GetGameCamera()) cameras.push_back(camera);  // else it has left its world
        });
    }
    return cameras;
}

CStaticCameraNode* CCameraManager::FindNode(Name name) const {
    const std::vector<CStaticCameraNode*> cameras = ListCameras();
    // Searched from the back: if places 1 and 4 of the list have the same name, place 4 is found.
    const auto last = std::ranges::find(cameras.rbegin(), cameras.rend(), name, &CVWorldNode::GetId);
    return last == cameras.rend() ? nullptr : *last;
}

bool CCameraManager::SetCurrent(CStaticCameraNode* camera, CVRampKind kind, float seconds) {
    if (!camera) return false;
    // Overwrites the last entry instead of adding one, so an Activate after a Push replaces the
    // pushed camera only, and Pop still returns to the one below.
    m_axShown.back().m_xCamera = camera->GetRef();
    if (GetWorld().m_pxCameraContext) GetWorld().m_pxCameraContext->SetCamera(camera->GetCamera(), kind, seconds);
    return true;
}

bool CCameraManager::Activate(Name camera, CVRampKind kind, float seconds) {
    return SetCurrent(FindNode(camera), kind, seconds);
}

bool CCameraManager::Push(Name camera, CVRampKind kind, float seconds) {
    // The new entry starts with the camera already shown. If A is shown and an unknown name is
    // pushed, the stack is A, A, and the next Pop leaves A.
    m_axShown.push_back({m_axShown.back().m_xCamera});
    return Activate(camera, kind, seconds);
}

bool CCameraManager::Pop(CVRampKind kind, float seconds) {
    // Takes the newest script entry, even from below a held one: with A, B of a script and C of
    // holder 5, B goes, C stays in view and the answer is false.
    return TakeAway(0, kind, seconds);
}

// Removes the camera of a holder. False when the picture stays the same, since another camera is shown.
bool CCameraManager::TakeAway(int holder, CVRampKind kind, float seconds) {
    // The search ends at entry 0 without testing its holder, so the bottom entry can't be taken
    // and back() stays valid.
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

CStaticCamera* CCameraManager::GetSeenCamera() const {
    const CVCameraContext* context = GetWorld().m_pxCameraContext.Get();
    return context ? dynamic_cast<CStaticCamera*>(context->GetCamera()) : nullptr;
}

CCameraKind CCameraManager::GetKind() const {
    const CStaticCamera* seen = GetSeenCamera();
    // Both pointers can be null and would then be equal, so seen is tested first.
    return seen && seen == GetCamera() ? seen->GetKind() : CCameraKind::Static;
}

void CCameraManager::Follow(const ECNodeRef& target, const CVWorldNode* before, bool presentMust) {
    for (const CStaticCameraNode* node : ListCameras()) {
        CStaticCamera* camera = node->GetGameCamera();
        CCameraTarget own = camera->GetTarget();
        // Without a camera target before, nothing matches here, and only presentMust can still
        // turn the current camera.
        const bool showedBefore = before && own.m_xNode.Get() == before;
        if (!showedBefore && !(presentMust && camera == GetCamera())) continue;
        // Only the node is exchanged; the rest of the camera's target settings stay its own.
        own.m_xNode = target;
        camera->SetTarget(own);
    }
}

void CCameraManager::OnSimulation() {
    const CVWorldNode* target = GetCamera() ? GetCamera()->GetTarget().m_xNode.Get() : nullptr;
    // The hub listener clears this mark after it has reset the view, so that no Snap follows it.
    if (target && target->m_pxWorldTransform && target->m_pxWorldTransform->m_bChanged) GetCamera()->Snap();
}

// ---- Whoever holds one

CHeldCamera::CHeldCamera(CVMode_World& world, Name camera, CVRampKind kind, float seconds) {
    CCameraManager* manager = CCameraManager::Find(world);
    // Tested ahead of the push, so unlike Push an unknown name leaves no entry behind.
    if (!manager || !manager->FindNode(camera)) return;
    m_xManager = manager->GetRef();
    // Counting starts at 1, since 0 belongs to the scripts and also means that nothing is held.
    m_iHolder = ++manager->m_iHolders;
    manager->m_axShown.push_back({{}, m_iHolder});
    manager->Activate(camera, kind, seconds);
}

CHeldCamera& CHeldCamera::operator=(CHeldCamera&& other) noexcept {
    // The swap hands the camera held so far to the other object, which lets go of it at once
    // instead of when it dies.
    std::swap(m_xManager, other.m_xManager);
    std::swap(m_iHolder, other.m_iHolder);
    other.Release();
    return *this;
}

void CHeldCamera::Release(CVRampKind kind, float seconds) {
    auto* manager = m_xManager.As<CCameraManager>();
    // The number is cleared first, so a second Release, such as the destructor's, does nothing.
    int holder = std::exchange(m_iHolder, 0);
    if (manager && holder) manager->TakeAway(holder, kind, seconds);
}
