#include "Game/Shops/ShopCameras.h"

#include <algorithm>

#include "Game/Progress/Players.h"
#include "Game/Shops/ShopInterface.h"
#include "Game/World/GameWorld.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Triggers.h"
#include "Veltra/World/WorldMode.h"

// ---- Near what is being dressed

// All of her, with who sells there; then from her crown to her feet. Each piece is seen whole, and her face with it.
static constexpr CAccessoryView GirlAll{"j_spine_2_mid", 0, -46, 1.25f}, GirlWhole{"j_spine_2_mid", -15, -58, 1.52f},
    GirlTop{"j_spine_2_mid", 8, -38, 2.2f};
static constexpr CAccessoryView GirlViews[] = {
    {"j_spine_4_head", 15, -30, 2.8f},  // hats
    {"j_spine_4_head", 12, -26, 3},     // hair
    {"j_spine_4_head", 15, -26, 3},     // faces
    {"j_spine_4_head", 0, -26, 3},      // glasses
    {"j_spine_4_head", 0, -26, 3},      // earrings
    {"j_spine_3_neck", 0, -26, 3},      // necklaces
    GirlTop,                            // jackets
    GirlTop,                            // tops
    GirlTop,                            // bracelets, left
    GirlTop,                            // and right
    {"j_root", -40, -45, 2},            // legs
    {"j_root", -56, -20, 3.5f},         // shoes
    {"j_root", -56, -20, 3.5f},         // skates
};
static constexpr CAccessoryView PetAll{"shoulders", 26, -60, 1.0f}, PetWhole{"shoulders", 0, -35, 1.9f};
static constexpr CAccessoryView PetViews[] = {
    PetWhole,                      // bodies
    {"shoulders", 10, -28, 2.3f},  // coats
    {"shoulders", 10, -28, 2.3f},  // shirts
    {"neck", 10, -28, 2.3f},       // collars
    {"ears", 10, -28, 2.3f},       // hats
    {"ears", 0, -35, 1.9f},        // treats
};

Ref<CVCamera> CAccessoryCameraNode::CreateCamera() const {
    return new CAccessoryCamera("CAccessoryCamera", GirlViews, GirlAll, GirlWhole);
}
Ref<CVCamera> CPetAccessoryCameraNode::CreateCamera() const {
    return new CAccessoryCamera("CPetAccessoryCamera", PetViews, PetAll, PetWhole);
}

void CAccessoryCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CAccessoryCameraSettings>();
    if (settings) static_cast<CAccessoryCamera*>(GetGameCamera())->Begin(*settings);
}

void CAccessoryCamera::Begin(const CAccessoryCameraSettings& settings) {
    m_xFigure = settings.m_iTarget;
    m_xShop = settings.m_pxShop;
    constexpr CVControllerChannelDesc Channels[] = {{"Zoom"}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonY}};
    ListenTo(CPlayers::GetCurrent() == 1 ? 2 : int(settings.m_iPlayer), Channels, Bindings);
}

void CAccessoryCamera::OnSelected() {
    m_fFieldOfView = m_xFieldOfView.GetTarget()[0];
    m_iSlot = -1;
    m_iFrames = 0;
    CStaticCamera::OnSelected();
}

void CAccessoryCamera::OnDeselected(float time) {
    SetFieldOfView(m_fFieldOfView);
    CStaticCamera::OnDeselected(time);
}

const CAccessoryView& CAccessoryCamera::GetView() const {
    switch (m_eSight) {
        case CShopSight::All:
            return m_xAll;
        case CShopSight::Whole:
            return m_xWhole;
        case CShopSight::Piece:
            break;
    }
    return m_axViews[size_t(m_iSlot)];
}

// False while the figure isn't there.
bool CAccessoryCamera::Look(int slot, CShopSight sight) {
    const auto* shop = m_xShop.As<CShopInterface>();
    const auto* figure = shop ? dynamic_cast<CVWorldNodeAdvanced*>(shop->GetWorld().FindNode(m_xFigure)) : nullptr;
    if (!figure || !figure->GetActor() || !figure->GetActor()->GetInstance()) return false;
    m_iSlot = slot;
    m_eSight = sight;
    m_pxJoint = new CVAttachedTransform(figure->GetActor(), GetView().m_xJoint);
    m_fProgress = 0;
    return true;
}

void CAccessoryCamera::HearPad() {
    bool isHeld = Read(0) != 0, isPressed = isHeld && !m_bHeld;
    m_bHeld = isHeld;
    if (!isPressed || m_iSlot < 0) return;
    const CShopSight wider = m_eShopSight == CShopSight::Piece ? CShopSight::Whole : m_eShopSight;
    Look(m_iSlot, m_eSight == CShopSight::Piece ? wider : CShopSight::Piece);
}

void CAccessoryCamera::Follow(float step) {
    constexpr float GlideTime = 3, ZoomPart = 0.05f;
    const auto* shop = m_xShop.As<CShopInterface>();
    int slot = shop ? shop->GetSlot() : -1;
    const CWorldHost* host = CWorldHost::Find();
    bool isFrozen = shop && host && host->IsFrozen(shop->GetWorld());
    if (slot < 0 || size_t(slot) >= m_axViews.size() || isFrozen) return;
    HearPad();
    const CShopSight sight = shop->GetSight();
    const bool isChanging = std::exchange(m_eShopSight, sight) != sight;
    if ((slot != m_iSlot || isChanging) && !Look(slot, sight)) return;
    const CAccessoryView& view = GetView();
    float zoom = m_fFieldOfView / view.m_fZoom;
    // At first it is still dark, and the figure takes up its pose.
    constexpr int FirstFrames = 5;
    bool isAtOnce = m_iFrames < FirstFrames || step > 100;
    ++m_iFrames;
    SetFieldOfView(isAtOnce ? zoom : m_xFieldOfView[0] + (zoom - m_xFieldOfView[0]) * ZoomPart);
    if (m_fProgress >= 1) return;  // it doesn't breathe with her
    m_pxJoint->Update();
    qmVector goal = m_pxJoint->m_xPosition + qmVector{view.m_fAside, view.m_fHeight, 0};
    m_fProgress += g_fFrameTime / GlideTime;
    m_xSeen = isAtOnce ? goal : qmVectorLerp(m_xSeen, goal, CVEvaluateRamp(CVRampKind::EaseOut, m_fProgress));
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
    bool isAtLeast = m_iSide % 2 == 0;
    m_fDistance = isAtLeast ? -settings.m_fDistance : settings.m_fDistance;
    const auto* box = m_xLimits.As<CVWorldNodeTriggerBox>();
    if (box && box->m_pxWorldTransform) {
        const qmVector anchor = box->m_pxWorldTransform->m_xPosition;
        const qmVector& edge = isAtLeast ? box->GetBox().m_xMinimum : box->GetBox().m_xMaximum;
        qmVector eye = anchor + qmVector{0, box->GetBox().m_xMaximum.y, 0};
        m_iSide < 2 ? eye.x += edge.x : eye.z += edge.z;
        GetTransform()->m_xPosition = eye;
        if (settings.m_bFacesTarget) GetTransform()->LookAt({anchor.x, eye.y, anchor.z});
    }
    SetTarget({.m_xNode = settings.m_pxTarget});
    m_fTargetHeight = GetTargetPlace().m_xPosition.y;
    m_bKeepsHeight = GetTransform()->m_xPosition.y != m_fTargetHeight;
}

void CShopCamera::Follow(float) {
    const auto* box = m_xLimits.As<CVWorldNodeTriggerBox>();
    if (!box || !box->m_pxWorldTransform || !GetTargetNode()) return;
    float qmVector::*across = m_iSide < 2 ? &qmVector::x : &qmVector::z;
    float qmVector::*along = m_iSide < 2 ? &qmVector::z : &qmVector::x;
    const qmVector low = box->m_pxWorldTransform->m_xPosition + box->GetBox().m_xMinimum;
    const qmVector high = box->m_pxWorldTransform->m_xPosition + box->GetBox().m_xMaximum;
    auto isInside = [&](const qmVector& point, float qmVector::*axis) {
        return point.*axis >= low.*axis && point.*axis <= high.*axis;
    };
    qmVector target = GetTargetPlace().m_xPosition, eye = GetTransform()->m_xPosition;
    if (isInside(target, along)) {
        eye.*along = target.*along;
        if (m_bKeepsHeight) eye.y += target.y - m_fTargetHeight;
        m_fTargetHeight = target.y;
    }
    if (isInside(eye, across)) eye.*across = std::clamp(target.*across + m_fDistance, low.*across, high.*across);
    GetTransform()->m_xPosition = eye;
}
