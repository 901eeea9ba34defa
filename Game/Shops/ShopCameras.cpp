/*
 * Moves the cameras in shops. Each node's Prepare hands its settings to the camera after the base
 * class has prepared it, and UpdatePosition does the work from then on. The accessory camera stays
 * in its place: it asks the shop interface for the slot, takes the view with that index, zooms,
 * and glides its gaze to a joint of the figure. The shop camera moves itself, along one side of a
 * trigger box, to keep level with its target. The treat camera is merely given a target.
 */
#include "Game/Shops/ShopCameras.h"

#include <algorithm>

#include "Game/Progress/Players.h"
#include "Game/Shops/ShopInterface.h"
#include "Game/World/GameWorld.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

// ---- Near what is being dressed

static constexpr CAccessoryView GirlWhole{"j_spine_2_mid", 0, -40, 1.25f};
// Indexed by slot, so the rows must keep the order of the slots. After the joint come height,
// shift along x, and zoom: 3 narrows the field of view to a third.
static constexpr CAccessoryView GirlViews[] = {
    {"j_spine_4_head", 15, -20, 3},  // hats
    {"j_spine_4_head", 0, -20, 3},   // hair
    {"j_spine_4_head", 15, -20, 3},  // faces
    {"j_spine_4_head", 0, -20, 3},   // glasses
    {"j_spine_4_head", 0, -20, 3},   // earrings
    {"j_spine_3_neck", 0, -20, 3},   // necklaces
    {"j_spine_2_mid", 0, -20, 3},    // jackets
    {"j_spine_2_mid", 0, -20, 3},    // tops
    {"j_arm_l4_wrist", 0, -20, 3},   // bracelets, left
    {"j_arm_r4_wrist", 0, -20, 3},   // and right
    {"j_root", -40, -20, 2},         // legs
    {"j_root", -60, -20, 2},         // shoes
    {"j_root", -60, -20, 2},         // skates
};
static constexpr CAccessoryView PetWhole{"shoulders", 0, -55, 1.25f};
static constexpr CAccessoryView PetViews[] = {
    {"shoulders", 0, -35, 1.9f},   // bodies
    {"shoulders", 10, -28, 2.3f},  // coats
    {"shoulders", 10, -28, 2.3f},  // shirts
    {"neck", 10, -28, 2.3f},       // collars
    {"ears", 10, -28, 2.3f},       // hats
    {"ears", 0, -35, 1.9f},        // treats
};

CAccessoryCamera::CAccessoryCamera() : CAccessoryCamera("CAccessoryCamera", GirlViews, GirlWhole) {}
CPetAccessoryCamera::CPetAccessoryCamera() : CAccessoryCamera("CPetAccessoryCamera", PetViews, PetWhole) {}

void CAccessoryCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CAccessoryCameraSettings>();
    // The cast holds as long as CreateCamera returns a CAccessoryCamera or a class derived from
    // it, in derived nodes too.
    if (settings) static_cast<CAccessoryCamera*>(GetGameCamera())->Begin(*settings);
}

void CAccessoryCamera::Begin(const CAccessoryCameraSettings& settings) {
    m_xFigure = settings.m_iTarget;
    m_xShop = settings.m_pxShop;
    constexpr CVControllerChannelDesc Channels[] = {{"Zoom"}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonY}};
    // Only the girls' camera follows the second player to pad 2. The one for pets keeps the player
    // from its settings, 1 by default.
    const bool isSecond = CPlayers::GetCurrent() == 1 && dynamic_cast<const CECAccessoryCamera*>(&settings);
    ListenTo(isSecond ? 2 : int(settings.m_iPlayer), Channels, Bindings);
}

void CAccessoryCamera::OnSelected() {
    // Taken before any zoom, as each zoom is reckoned from it. Slot -1 then makes the next update
    // look anew, and the cleared flag lets the first view jump to its goal instead of gliding
    // there.
    m_fFieldOfView = GetFieldOfViewAim();
    m_iSlot = -1;
    m_bIsThere = false;
    CStaticCamera::OnSelected();
}

void CAccessoryCamera::OnDeselected(float time) {
    SetFieldOfView(m_fFieldOfView);
    CStaticCamera::OnDeselected(time);
}

// Nothing changes while the figure isn't there.
void CAccessoryCamera::Look(int slot, bool whole) {
    const auto* shop = m_xShop.As<CShopInterface>();
    const auto* figure = dynamic_cast<CVWorldNodeAdvanced*>(shop->GetWorld().FindNode(m_xFigure));
    // Leaves before the slot is noted, so the next update finds it still different and tries
    // again.
    if (!figure || !figure->GetActor() || !figure->GetActor()->GetInstance()) return;
    m_iSlot = slot;
    m_bWhole = whole;
    // GetView reads the slot and the flag set just above, so they must come first.
    m_pxJoint = new CVAttachedTransform(figure->GetActor(), GetView().m_xJoint);
    m_fProgress = 0;
}

void CAccessoryCamera::UpdatePosition(float) {
    constexpr float ZoomPart = 0.05f;
    const auto* shop = m_xShop.As<CShopInterface>();
    // Without a shop the slot is -1 and the update ends below, so Look can count on having one.
    const int slot = shop ? shop->GetSlot() : -1;
    const CWorldHost* host = CWorldHost::Find();
    const bool isFrozen = shop && host && host->IsFrozen(shop->GetWorld());
    if (slot < 0 || size_t(slot) >= m_axViews.size() || isFrozen) return;
    // A new slot begins with its near view; the button switches only while the slot stays the
    // same.
    if (slot != m_iSlot) {
        Look(slot, false);
    } else if (IsPressed(0)) {
        Look(slot, !m_bWhole);
    }
    // Still -1 while the figure hasn't been found, and GetView must not use that as an index.
    if (m_iSlot < 0) return;
    const float zoom = m_fFieldOfView / GetView().m_fZoom;
    // Covers a twentieth of what remains with each call. From a field of 60 and a zoom of 3 the
    // aim is 20, and the steps go 60, 58, 56.1.
    SetFieldOfView(GetFieldOfView() + (zoom - GetFieldOfView()) * ZoomPart);
    if (m_fProgress < 1) MoveToSlotView();  // then it is there, and doesn't breathe with her
}

void CAccessoryCamera::MoveToSlotView() {
    constexpr float GlideTime = 3;
    const CAccessoryView& view = GetView();
    // Read again on each call, so the goal follows a joint that moves during the glide. The joint
    // exists here, as only Look sets the progress below 1.
    m_pxJoint->Update();
    const qmVector goal = m_pxJoint->m_xPosition + qmVector{view.m_fAside, view.m_fHeight, 0};
    m_fProgress += g_fFrameTime / GlideTime;
    const bool isThere = std::exchange(m_bIsThere, true);
    // The lerp starts from the last point seen, not from where the glide began. A ramp value of
    // 0.5 thus covers half of what is left, and the gaze arrives sooner than the ramp alone would
    // bring it.
    m_xSeen = isThere ? qmVectorLerp(m_xSeen, goal, CVEvaluateRamp(CVRampKind::EaseOut, m_fProgress)) : goal;
    SetView(GetTransform()->m_xPosition, m_xSeen);
}

void CPetTreatShopCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CAccessoryCameraSettings>();
    CVWorldNode* target = settings ? GetWorld().FindNode(settings->m_iTarget) : nullptr;
    if (target) GetGameCamera()->SetTarget({.m_xNode = target->GetRef()});
}

// ---- Level with its target

void CShopCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECShopCamera>();
    if (settings) static_cast<CShopCamera*>(GetGameCamera())->Begin(*settings);
}

void CShopCamera::Begin(const CECShopCamera& settings) {
    m_xLimits = settings.m_pxLimits;
    m_iSide = std::clamp(settings.m_iSide, 0, 3);
    // Even sides lie at the least x or z, so the distance counts downwards there: 400 becomes
    // -400.
    m_fDistance = m_iSide % 2 == 0 ? -settings.m_fDistance : settings.m_fDistance;
    const auto* box = m_xLimits.As<CVWorldNodeTriggerBox>();
    if (box && box->m_pxWorldTransform) InitPosition(*box, settings.m_bFacesTarget);
    SetTarget({.m_xNode = settings.m_pxTarget});
    // Needs the target set just before. The eye already has its place by now, so the next line
    // compares the two starting heights; if they are equal, the camera won't follow the target up
    // and down.
    m_fTargetHeight = GetTargetPosition().m_xPosition.y;
    m_bKeepsHeight = GetTransform()->m_xPosition.y != m_fTargetHeight;
}

void CShopCamera::InitPosition(const CVWorldNodeTriggerBox& box, bool facesMiddle) {
    const qmVector anchor = box.m_pxWorldTransform->m_xPosition;
    const qmVector& edge = m_iSide % 2 == 0 ? box.GetBox().m_xMinimum : box.GetBox().m_xMaximum;
    // Starts at the top of the box above its anchor, then moves out to the chosen side, for side 3
    // by the greatest z.
    qmVector eye = anchor + qmVector{0, box.GetBox().m_xMaximum.y, 0};
    m_iSide < 2 ? eye.x += edge.x : eye.z += edge.z;
    GetTransform()->m_xPosition = eye;
    // Looks at a point as high as the eye, so the view is level.
    if (facesMiddle) GetTransform()->LookAt({anchor.x, eye.y, anchor.z});
}

void CShopCamera::UpdatePosition(float) {
    const auto* box = m_xLimits.As<CVWorldNodeTriggerBox>();
    if (!box || !box->m_pxWorldTransform || !GetTargetNode()) return;
    // Sides 0 and 1 face along x and slide along z, the others the reverse. Member pointers let
    // the same steps serve both.
    float qmVector::*across = m_iSide < 2 ? &qmVector::x : &qmVector::z;
    float qmVector::*along = m_iSide < 2 ? &qmVector::z : &qmVector::x;
    const qmVector low = box->m_pxWorldTransform->m_xPosition + box->GetBox().m_xMinimum;
    const qmVector high = box->m_pxWorldTransform->m_xPosition + box->GetBox().m_xMaximum;
    auto isInsideLimits = [&](const qmVector& point, float qmVector::*axis) {
        return point.*axis >= low.*axis && point.*axis <= high.*axis;
    };
    qmVector target = GetTargetPosition().m_xPosition, eye = GetTransform()->m_xPosition;
    if (isInsideLimits(target, along)) {
        eye.*along = target.*along;
        // The last height is noted only while the target is within the limits. If it climbs 50
        // outside them, the eye rises by 50 as soon as it is back.
        if (m_bKeepsHeight) eye.y += target.y - m_fTargetHeight;
        m_fTargetHeight = target.y;
    }
    // Keeps the distance but stays in the box. With x from 0 to 1000 and a distance of -400, a
    // target at 700 puts the eye at 300, and one at 300 would give -100, which becomes 0.
    if (isInsideLimits(eye, across)) eye.*across = std::clamp(target.*across + m_fDistance, low.*across, high.*across);
    GetTransform()->m_xPosition = eye;
}
