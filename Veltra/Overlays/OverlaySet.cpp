/*
 * Draws a list of overlays in order of priority, all on one base matrix: the stretched 640 by 480
 * screen, the set's place in the world, or that place turned to the camera. Load fills a container
 * overlay and then either places it on the screen or gives the set bounds for culling in the
 * world. CullTest and RenderPass raise m_iDrawing before they place overlays, and AddOverlay
 * resets an overlay's own number, which came from its former set. Sorting waits until the next
 * drawing after an overlay was added.
 */
#include "Veltra/Overlays/OverlaySet.h"

#include "Quessa/Display/RenderState.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/View/Camera.h"

CVWorldNodeOverlaySet::CVWorldNodeOverlaySet() : CVWorldNodeAdvanced(CVNodeType::OverlaySet) {
    m_bWantsUpdate = true;
    m_iPasses = CVPassTranslucent;
    m_aiPriorities[2] = 80;
    // The container is a member and does not come through AddOverlay, so it is tied to its set by
    // hand.
    m_xContainer.m_pxSet = this;
    m_xContainer.SetVisible(true);
}

void CVWorldNodeOverlaySet::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    auto& own = static_cast<CVOverlaySetRecord&>(record);
    m_eDisplay = Display(own.m_iDisplayMode);
    // For a set on the screen, the lines below write through the local transform without testing
    // it.
    if (!m_pxWorldTransform) CreateTransforms();
    m_xContainer.m_fWidth = own.m_fWidth;
    m_xContainer.m_fHeight = own.m_fHeight;
    m_xContainer.m_fPivotX = own.m_fPivotX;
    m_xContainer.m_fPivotY = own.m_fPivotY;
    m_xContainer.m_bClips = own.m_bClips;
    // Sets in the world are culled by the base class and need bounds. A set on the screen is
    // culled by its container instead.
    if (m_eDisplay != Display::Screen) return SetBounds();

    // The set's own place counts from the top of the screen downwards, those of its overlays upwards.
    m_pxLocalTransform->m_xPosition.y *= -1;
    m_pxLocalTransform->m_xPosition.z = 0;
    TransformChanged();
    PlaceContainer();
}

void CVWorldNodeOverlaySet::PlaceContainer() {
    m_xContainer.m_pxWorldTransform->TakePlace(*m_pxLocalTransform);
    m_xContainer.StartAtTransform();
}

void CVWorldNodeOverlaySet::SetBounds() {
    CVOverlayRectangle r = m_xContainer.GetRectangle();
    m_xBoundsMinimum = {r.m_fLeft, r.m_fBottom, -0.001f};
    m_xBoundsMaximum = {r.m_fRight, r.m_fTop, 0.001f};
    // A board that turns to the camera can reach in any direction, so its box is a cube as large
    // as its farthest side. Left -10, right 30, bottom -5 and top 15 give a cube from -30 to 30.
    if (m_eDisplay == Display::FacingCamera) {
        float reach = std::max({-r.m_fLeft, r.m_fRight, r.m_fTop, -r.m_fBottom});
        m_xBoundsMinimum = {-reach, -reach, -reach};
        m_xBoundsMaximum = {reach, reach, reach};
    }
    UpdateRadius();
}

void CVWorldNodeOverlaySet::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeOverlaySet&>(target);
    copy.m_eDisplay = m_eDisplay;
    copy.m_xContainer.m_fWidth = m_xContainer.m_fWidth;
    copy.m_xContainer.m_fHeight = m_xContainer.m_fHeight;
    copy.m_xContainer.m_fPivotX = m_xContainer.m_fPivotX;
    copy.m_xContainer.m_fPivotY = m_xContainer.m_fPivotY;
    copy.m_xContainer.m_bClips = m_xContainer.m_bClips;
    if (m_eDisplay == Display::Screen) copy.PlaceContainer();
    for (size_t i = 0, count = GetChildren().size(); i < count; ++i) {
        GetChildren()[i]->Clone(*target.GetSector(), &target, true);
    }
}

void CVWorldNodeOverlaySet::AddOverlay(CVWorldNodeOverlay& overlay, CVWorldNodeOverlay* above) {
    overlay.m_pxSet = this;
    overlay.m_pxAbove = above;
    overlay.m_iDrawing = 0;  // it was placed for another set
    m_axOverlays.Add(&overlay);
    // RemoveOverlay needs no such mark, since taking one out leaves the others in order.
    m_bSorted = false;
}

void CVWorldNodeOverlaySet::RemoveOverlay(CVWorldNodeOverlay& overlay) {
    overlay.m_pxSet = nullptr;
    overlay.m_pxAbove = nullptr;
    m_axOverlays.Remove(&overlay);
}

void CVWorldNodeOverlaySet::Update() {
    CVWorldNodeAdvanced::Update();
    auto update = [](CVWorldNode& overlay) {
        for (CVValueChannel& channel : static_cast<CVWorldNodeOverlay&>(overlay).m_axChannels) {
            channel.Update(g_fFrameTime);
        }
    };
    // The container is not in the list, so here and in RenderPass it has a call of its own.
    update(m_xContainer);
    m_axOverlays.ForEach(update);
}

// ---- Drawing

// The matrix that all overlays of the set stand on.
qmMatrix CVWorldNodeOverlaySet::GetBaseMatrix() const {
    const CVCamera* camera = CVCamera::GetCurrent();
    if (m_eDisplay == Display::Screen) {
        // Flat, since the screen has no depth for what is turned out of it.
        const CVEngineObject& engine = CVEngineObject::Get();
        // Overlays count in units of a 640 by 480 screen: at 1280 by 960 the scale is 2 both ways.
        return qmMatrixSetScale({float(engine.m_iScreenWidth) / 640, float(engine.m_iScreenHeight) / 480, 0});
    }
    // Without a camera to face, the set stands as it does in the world.
    if (m_eDisplay == Display::InWorld || !camera) return m_pxWorldTransform->GetMatrix();
    // Only this copy is turned, so the set's own rotation stays as it was.
    CVTransform facing = *m_pxWorldTransform;
    facing.m_xRotation = camera->GetView().m_xRotation;
    facing.m_bRotated = true;
    return facing.GetMatrix();
}

bool CVWorldNodeOverlaySet::CullTest(const CVViewVolume& volume, const CVPortalView* view) {
    if (m_eDisplay != Display::Screen) return CVWorldNodeAdvanced::CullTest(volume, view);
    ++m_iDrawing;
    m_xContainer.Place();
    return m_xContainer.IsOnScreen();
}

void CVWorldNodeOverlaySet::SortOverlays() {
    // Reads the old flag and sets it in one step, so a list that is in order costs nothing.
    if (std::exchange(m_bSorted, true)) return;
    auto getPriority = [](const CVWorldNode* node) {
        return static_cast<const CVWorldNodeOverlay*>(node)->GetPriority();
    };
    // Lowest first, so that higher priorities are drawn later and lie on top: 10, 80, 20 becomes
    // 10, 20, 80.
    m_axOverlays.Sort([&](const CVWorldNode* a, const CVWorldNode* b) { return getPriority(a) < getPriority(b); });
}

void CVWorldNodeOverlaySet::RenderPass(CVPass, const CVPortalView*) {
    if (!g_bOverlaysEnabled) return;
    SortOverlays();
    qdProjectionChange projection(m_eDisplay == Display::Screen ? qdProjection::Screen : qdProjection::Perspective);
    const Console::Rectangle window = qdGetView().m_xScissor;
    auto endClip = [&] { qdSetScissorWindow(window.m_iX, window.m_iY, window.m_iWidth, window.m_iHeight); };
    const CVWorldNodeOverlay* clipping = nullptr;
    auto draw = [&](CVWorldNode& node) {
        auto& overlay = static_cast<CVWorldNodeOverlay&>(node);
        if (!overlay.Has(CVNodeVisible)) return;
        overlay.Place();
        // An overlay with the same one above it is a sibling of the clipping overlay and not
        // inside it, so the clip ends here. This comes before the test for hidden or fully
        // transparent overlays, so such a sibling ends the clip too.
        if (clipping && clipping->m_pxAbove == overlay.m_pxAbove) {
            endClip();
            clipping = nullptr;
        }
        if (!overlay.m_bShown || overlay.m_xColour.a == 0) return;
        if (overlay.m_bClips) {
            overlay.BeginClip();
            clipping = &overlay;
        }
        overlay.Render();
    };
    ++m_iDrawing;
    draw(m_xContainer);
    m_axOverlays.ForEach(draw);
    // The last clip may still be in force, and what is drawn next needs the view's own window.
    endClip();
}
