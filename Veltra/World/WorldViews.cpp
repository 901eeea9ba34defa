// What a world shows: its views, and what is seen in each.
#include "Quessa/Actor/Drawing/Light.h"
#include "Quessa/Display/Camera.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/DisplayContext.h"
#include "Veltra/World/Nodes/Camera.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/WorldMode.h"

// ---- Views

CVDisplayContext& CVMode_World::GetViewDisplayContext(size_t view) {
    Ref<CVDisplayContext>& context = m_axViews[view].m_pxDisplayContext;
    // View 0 shares the mode's own context if there is one, and the other views get one each.
    if (!context) context = view == 0 && m_pxDisplayContext ? m_pxDisplayContext : CreateDisplayContext();
    m_axViews[view].m_bShown = true;
    return *context;
}

void CVMode_World::ShowView(size_t view, bool show) {
    // A view must have a context before it counts as shown, because drawing and updating use it
    // unchecked. Hiding a view keeps its context and camera for later.
    if (show) GetViewDisplayContext(view);
    m_axViews[view].m_bShown = show;
}

void CVMode_World::SetViewCamera(CVWorldNodeCamera* node, size_t view) {
    ECNodeRef& current = m_axViews[view].m_xCamera;
    auto* before = current.As<CVWorldNodeCamera>();
    // Each view counts as one user of its camera: the old one is released here and the new one
    // taken below.
    if (before && before->GetCamera()) before->GetCamera()->RemoveUser();
    current = node ? node->GetRef() : ECNodeRef();
    if (!node || !node->GetCamera()) return;

    // While no view is shown the world is drawn from the mode's own camera, so that is the one to
    // change.
    if (!HasViews()) {
        if (m_pxCameraContext) m_pxCameraContext->SetCamera(node->GetCamera());
        m_xLighting.ResetLightTable();
    }
    node->GetCamera()->AddUser();
    // Only the first view decides where the world plays. A camera in view 3 changes neither the
    // current room nor the sector.
    if (view != 0) return;
    if (node->GetRoom()) {
        SetCurrentRoom(node->GetRoom());
    } else {
        SetCurrentSector(node->GetSector());
    }
}

// ---- Drawing

qdVertexBuffer<qdVertex2D>& CVMode_World::LockVerts2D() {
    // The pools belong to the engine object, so all worlds share them. What is locked here must be
    // drawn with DrawVerts2D, which commits to the same pool.
    return CVEngineObject::Get().m_x2DPool.Alloc();
}
qdVertexBuffer<qdVertex>& CVMode_World::LockVerts3D() {
    return CVEngineObject::Get().m_x3DPool.Alloc();
}
void CVMode_World::DrawVerts2D(size_t count, qdPrimitiveType type) {
    CVEngineObject::Get().m_x2DPool.Commit(count, type);
}
void CVMode_World::DrawVerts3D(size_t count, qdPrimitiveType type) {
    CVEngineObject::Get().m_x3DPool.Commit(count, type);
}

void CVMode_World::Render() {
    CVMode::Render();
    if (!m_bRenders) return;
    switch (m_eLoadState) {
        case CVLoadState::NoTemplate:
            return RenderLoadingTemplate();
        case CVLoadState::Loading:
            return;
        case CVLoadState::WaitingForPackages:
            return RenderWaitingForPackages();
        case CVLoadState::Failed:
            return RenderLoadFailed();
        case CVLoadState::Running:
        case CVLoadState::RunningWithErrors:
            return RenderViews();
    }
}

void CVMode_World::RenderViews() {
    if (!HasViews()) return RenderView();
    // The member itself counts, so that GetCurrentViewBit is right for whatever is drawn
    // meanwhile: in view 3 it gives 1 << 3 = 8.
    for (; m_iCurrentView < ViewCount; ++m_iCurrentView) {
        const View& view = m_axViews[m_iCurrentView];
        if (view.m_bShown) RenderThrough(view);
    }
    // Back to the first view, where the next frame's loop has to start and which stands for the
    // only one when there are no views.
    m_iCurrentView = 0;
}

bool CVMode_World::HasViews() const {
    return std::ranges::any_of(m_axViews, &View::m_bShown);
}

// While a view is drawn its camera is the current one.
void CVMode_World::RenderThrough(const View& view) {
    view.m_pxDisplayContext->Apply();
    CVSector* sector = m_pxCurrentSector;
    ECNodeRef room = m_xCurrentRoom;
    if (const auto* node = view.m_xCamera.As<CVWorldNodeCamera>()) {
        // Set directly and put back below. SetCurrentRoom would run scripts, switch streaming and
        // apply atmospheres for a mere change of view.
        m_pxCurrentSector = node->GetSector();
        m_xCurrentRoom = node->GetRoom() ? node->GetRoom()->GetRef() : ECNodeRef();
        if (node->GetCamera()) node->GetCamera()->MakeCurrent();
    }
    if (const CVCamera* camera = CVCamera::GetCurrent()) camera->Apply();
    RenderView();
    m_pxCurrentSector = sector;
    m_xCurrentRoom = room;
}

void CVMode_World::RenderView() {
    // A world that is made of overlays needs no camera.
    const CVCamera* camera = CVCamera::GetCurrent();
    qdSetIdentityObjectMatrix();
    m_xRenderList.Begin(CVViewVolume::FromCamera(camera), camera ? camera->GetView().m_xPosition : qmVector());
    BuildRenderList(camera);
    m_xRenderList.Sort();

    // Lighting is begun once for the view, then again for each node in DrawRenderList.
    m_xLighting.BeginView();
    DrawRenderList();
}

void CVMode_World::BuildRenderList(const CVCamera* camera) {
    std::vector<CVSector*> drawn;
    for (const Ref<CVSector>& sector : m_apxSectors) {
        if (sector->m_bShown && (!sector->m_bDrawnWhileLoaded || sector->IsLoaded())) drawn.push_back(sector.Get());
    }
    const bool hasRooms = m_bRooms && camera;
    // With rooms every sector starts as not drawn, and only those that the walk reaches are marked
    // again below.
    for (const Ref<CVSector>& sector : m_apxSectors) sector->m_bDrawn = !hasRooms;
    if (!hasRooms) {
        for (CVSector* sector : drawn) sector->FillRenderList(m_xRenderList);
        return;
    }
    // What the previous view or frame left in the rooms must go before the walk begins, or rooms
    // that are out of sight by now would still count as shown.
    for (const Ref<CVSector>& sector : m_apxSectors) {
        sector->ForEach(CVNodeType::Room, [](CVWorldNode& node) {
            auto& room = static_cast<CVWorldNodeRoom&>(node);
            room.m_bShown = false;
            room.m_apxViews.clear();
        });
    }
    m_xPortalWalk.Begin(GetCurrentRoom(), *camera, m_xRenderList.GetVolume());
    const std::vector<CVSector*>& seen = m_xPortalWalk.GetSectors();
    for (CVSector* sector : drawn) {
        // Sectors marked m_bEverywhere are drawn even if no portal leads to them.
        sector->m_bDrawn = sector->m_bEverywhere || std::ranges::find(seen, sector) != seen.end();
        if (sector->m_bDrawn) sector->FillRenderListWithPortalViews(m_xRenderList, m_xPortalWalk.GetViews());
    }
}

// Another place of the world that a portal shows is drawn as if the camera stood there.
class CVViewThere {
public:
    // Needs a current camera. Views through portals come only from the walk, which isn't made
    // without one.
    explicit CVViewThere(const CVPortalView& view) : m_xBefore(qdGetView()), m_pxBefore(CVCamera::GetCurrent()) {
        auto place = MakeRef<CVTransform>(m_pxBefore->GetView());
        place->SetFromMatrix(place->GetMatrix() * view.m_xThere);
        m_xCamera.SetTransform(place);
        // Field of view and clip planes stay those of the real camera, so the destructor has only
        // position and rotation to restore.
        m_xCamera.m_bSetsFieldOfView = m_xCamera.m_bSetsClipPlanes = false;
        m_xCamera.MakeCurrent();
        m_xCamera.Apply();
    }
    ~CVViewThere() {
        // The earlier camera must be current again before m_xCamera, a member, is destroyed after
        // this body.
        m_pxBefore->MakeCurrent();
        qdSetViewPosition(m_xBefore.m_xEye);
        qdSetViewRotation(m_xBefore.m_xViewRotation);
    }
    CVViewThere(const CVViewThere&) = delete;
    CVViewThere& operator=(const CVViewThere&) = delete;

private:
    const qdView m_xBefore;
    CVCamera* m_pxBefore;
    CVCamera m_xCamera;
};

void CVMode_World::DrawRenderList() {
    m_xRenderCallbacks.Begin();
    for (const CVRenderEntry& entry : m_xRenderList.GetEntries()) {
        // Relies on the list being sorted, which RenderView has done. Callbacks whose turn hasn't
        // come by the last entry are left to RunRest.
        m_xRenderCallbacks.RunBefore(entry.m_iPriority);
        m_xLighting.BeginNode(*entry.m_pxNode);
        if (entry.m_pxView && entry.m_pxView->m_bTransferred) {
            // Lives for this one entry, so the next starts from the real camera again.
            CVViewThere there(*entry.m_pxView);
            entry.m_pxNode->RenderPass(entry.m_ePass, entry.m_pxView);
        } else {
            entry.m_pxNode->RenderPass(entry.m_ePass, entry.m_pxView);
        }
    }
    m_xRenderCallbacks.RunRest();
}
