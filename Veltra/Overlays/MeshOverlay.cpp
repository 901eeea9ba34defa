/*
 * Draws a model inside an overlay's rectangle through a perspective camera of its own. Load only
 * names the actor and its meshes, Activate requests the resources, and Render does nothing until
 * the actor has an instance. The overlay owns one transform, which SetActor hands to the actor and
 * PlaceModel rewrites at every drawing. Render puts back the viewport, scissor window and camera
 * it found.
 */
#include "Veltra/Overlays/MeshOverlay.h"

#include <cmath>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Resources/AnimatedActorResource.h"
#include "Veltra/World/RenderStateBlock.h"

void CVMeshOverlayRecord::Model::Fields(CVFieldList& list) {
    // The channel count decides whether the next two fields are listed at all, and the mesh count
    // must come before the list that it measures.
    LIST(m_iChannelCount);
    if (m_iChannelCount != 0) LIST(m_bUsesLayers, m_iStartAnimation);
    LIST(m_iMeshCount, m_iMeshSource);
    list.Items("m_axMeshes", m_axMeshes, m_iMeshCount);
}

CVWorldNodeMeshOverlay::CVWorldNodeMeshOverlay() {
    m_pxCamera->SetClipPlanes(1, m_pxCamera->GetFarPlane());
}

void CVWorldNodeMeshOverlay::Load(CVNodeRecord& record) {
    CVWorldNodeOverlay::Load(record);
    auto& own = static_cast<CVMeshOverlayRecord&>(record);
    m_pxCamera->SetFieldOfView(own.m_fFieldOfView);
    m_fCameraDistance = own.m_fCameraDistance;
    if (!own.m_xModel) return;
    m_eSource = CVResourceSource(own.m_xModel->m_iMeshSource);
    m_xStartAnimation = own.m_xModel->m_iStartAnimation;
    for (const CVModelRecord::Mesh& mesh : own.m_xModel->m_axMeshes) {
        // An entry of this name adds nothing. The first real mesh names the actor and is also its
        // first detail level; without one, Load makes no actor.
        if (mesh.m_sName == "<nomesh>") continue;
        Name name = Name(mesh.m_sName);
        if (!m_pxActor) SetActor(CVMakeActor(name, own.m_xModel->m_iChannelCount, own.m_xModel->m_bUsesLayers));
        m_pxActor->AddDetailLevel(name, mesh.m_fDistance);
    }
}

void CVWorldNodeMeshOverlay::SetActor(const Ref<CVActorResource>& actor) {
    m_pxActor = actor;
    if (actor) actor->SetTransform(m_pxPlace);
}

void CVWorldNodeMeshOverlay::Activate() {
    CVWorldNodeOverlay::Activate();
    if (!m_pxActor) return;
    // Requested unshared, as it carries this overlay's transform and start animation. The id of
    // the result then names the animation data, so this order must stay.
    m_pxActor = Request(m_pxActor, m_eSource, false);
    auto* animated = dynamic_cast<CVAnimatedActorResource*>(m_pxActor.Get());
    if (!animated) return;
    animated->SetAnimData(Request(MakeRef<CVAnimDataResource>(Name(), m_pxActor->GetId()), m_eSource));
    if (m_xStartAnimation) animated->SetDefaultAnimation(m_xStartAnimation, true);
}

void CVWorldNodeMeshOverlay::CopyTo(CVWorldNode& target) const {
    CVWorldNodeOverlay::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeMeshOverlay&>(target);
    copy.m_eSource = m_eSource;
    copy.m_xStartAnimation = m_xStartAnimation;
    copy.m_fCameraDistance = m_fCameraDistance;
    copy.m_bCameraFixed = m_bCameraFixed;
    copy.m_pxCamera->SetFieldOfView(m_pxCamera->GetFieldOfView());
    // A clone, so that SetActor can tie it to the copy's own transform and leave the original
    // where it is.
    if (m_pxActor) copy.SetActor(m_pxActor->Clone());
}

// ---- Drawing

// The radius of a ball around the model's origin that holds all of it.
static float GetRadius(const qaActorData& model) {
    // On each axis the farther side counts: a box from (-3, -4, 0) to (1, 2, 0) gives 3, 4 and 0,
    // so a radius of 5.
    const qmVector &a = model.m_xMinimum, &b = model.m_xMaximum;
    return qmVectorLength({std::max(-a.x, b.x), std::max(-a.y, b.y), std::max(-a.z, b.z)});
}

void CVWorldNodeMeshOverlay::Render() {
    if (!m_pxActor || !m_pxActor->GetInstance()) return;
    const qaActorData& model = *m_pxActor->GetInstance()->m_pxActor;
    const Console::Rectangle viewport = qdGetView().m_xViewport, window = qdGetView().m_xScissor;
    qdProjectionChange projection(qdProjection::Perspective);
    SetViewport();
    qdSetScissorWindow(window.m_iX, window.m_iY, window.m_iWidth, window.m_iHeight);
    PlaceCamera(model);
    PlaceModel(model);

    // Unlike the flat overlays, a model needs depth written and tested, so that its near parts
    // hide its far ones.
    if (!CVApplyRenderStates(*this)) {
        qdSetRenderState(QRENDERSTATE_ZWRITE, 1);
        qdSetRenderState(QRENDERSTATE_ZFUNC, qdCompareLess);
    }
    m_pxActor->Update(g_fFrameTime);
    m_pxActor->Render();

    qdSetViewport(viewport.m_iX, viewport.m_iY, viewport.m_iWidth, viewport.m_iHeight);
    qdSetScissorWindow(window.m_iX, window.m_iY, window.m_iWidth, window.m_iHeight);
    if (const CVCamera* current = CVCamera::GetCurrent()) current->Apply();
}

void CVWorldNodeMeshOverlay::SetViewport() const {
    const CVEngineObject& engine = CVEngineObject::Get();
    const Console::Rectangle& screen = qdGetView().m_xViewport;
    // A width of 320 on a screen 1280 wide gives 640 pixels. The overlay's scale is left out here
    // because PlaceModel puts it on the model.
    int width = std::max(1, int(m_fWidth * float(engine.m_iScreenWidth) / 640));
    int height = std::max(1, int(m_fHeight * float(engine.m_iScreenHeight) / 480));
    std::array<qmVector, 4> corners = GetCorners();
    qmVector middle = (corners[0] + corners[2]) * 0.5f;
    qdSetViewport(screen.m_iX + (screen.m_iWidth - width) / 2 + int(std::lround(middle.x)),
                  screen.m_iY + (screen.m_iHeight - height) / 2 - int(std::lround(middle.y)), width, height);
}

void CVWorldNodeMeshOverlay::PlaceCamera(const qaActorData& model) {
    if (!m_bCameraFixed) {
        float distance = m_fCameraDistance;
        // With a radius of 5 the camera stands 7.07 in front of the origin.
        if (distance == 0) distance = 1.414f * GetRadius(model);
        m_pxCamera->GetTransform()->m_xPosition = {0, 0, -distance};
    }
    m_pxCamera->Apply();
}

// The middle of the model's box stands where the camera looks, however the model is turned.
void CVWorldNodeMeshOverlay::PlaceModel(const qaActorData& model) {
    CVTransform& place = *m_pxPlace;
    float width = m_axChannels[CVOverlayScaleX].Get(), height = m_axChannels[CVOverlayScaleY].Get();
    // The scale must be set before the matrix is read, since the offset depends on it. A middle at
    // (0, 2, 0) with a height scale of 2 and no rotation gives the position (0, -4, 0).
    place.m_xScale = {width, height, width};
    place.m_bScaled = width != 1 || height != 1;
    place.m_xPosition = -qmMatrixRotateVector(place.GetMatrix(), (model.m_xMinimum + model.m_xMaximum) * 0.5f);
}
