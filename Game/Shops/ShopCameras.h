// Cameras in shops: one comes nearer to what is being dressed, one keeps level with who walks about.
#pragma once

#include "Game/Cameras/StaticCamera.h"
#include "Game/Shops/ShopStock.h"
#include "Veltra/Resources/AttachedTransform.h"
#include "Veltra/World/Nodes/Triggers.h"

// ---- Settings

struct CECShopCamera : CECStaticCamera {
    static constexpr ECInfo Info{223, "Shop Camera", "CShopCameraNode", 0x187d2eae};

    ECNodeRef m_pxTarget;
    ECNodeRef m_pxLimits;  // a trigger box, in which it stays
    float m_fDistance = 400;
    uint8_t m_bFacesTarget = 1;
    int32_t m_iSide = 0;  // of the box, where it stands: at the least x, the greatest, the least z, the greatest

    void Fields(CVFieldList& list) override { LIST(m_pxTarget, m_pxLimits, m_fDistance, m_bFacesTarget, m_iSide); }
};

struct CAccessoryCameraSettings : CECStaticCamera {
    Name m_iTarget;
    ECNodeRef m_pxShop;  // its interface
    ECAmount<uint8_t> m_iPlayer = 1;

    void Fields(CVFieldList& list) override { LIST(m_iTarget, m_pxShop, m_iPlayer); }
};
struct CECAccessoryCamera : CAccessoryCameraSettings {
    static constexpr ECInfo Info{104, "Accessory Camera", "CAccessoryCameraNode", 0xb9f2b746};
};
struct CECPetAccessoryCamera : CAccessoryCameraSettings {
    static constexpr ECInfo Info{140, "Pet Accessory Camera", "CPetAccessoryCameraNode", 0xb9f2b746};
};
struct CECPetTreatShopCamera : CAccessoryCameraSettings {
    static constexpr ECInfo Info{291, "Pet Treat Shop Camera", "CPetTreatShopCameraNode", 0xb9f2b746};
};

// ---- Near what is being dressed; Y shows more of the figure, and again less

struct CAccessoryView {
    Name m_xJoint;
    float m_fHeight, m_fAside;  // of what it looks at, from that joint
    float m_fZoom;
};

class CAccessoryCamera : public CStaticCamera {
public:
    CAccessoryCamera();

    void Begin(const CAccessoryCameraSettings& settings);
    void OnSelected() override;
    void OnDeselected(float time) override;

protected:
    // A view for each slot, and the one that shows more.
    CAccessoryCamera(std::string_view className, std::span<const CAccessoryView> views, const CAccessoryView& whole)
        : CStaticCamera(className, CCameraKind::Accessory), m_axViews(views), m_xWhole(whole) {}

    void UpdatePosition(float step) override;

private:
    const CAccessoryView& GetView() const { return m_bWhole ? m_xWhole : m_axViews[size_t(m_iSlot)]; }
    void Look(int slot, bool whole);
    void MoveToSlotView();

    std::span<const CAccessoryView> m_axViews;
    const CAccessoryView m_xWhole;
    Name m_xFigure;
    ECNodeRef m_xShop;
    int m_iSlot = -1;
    bool m_bWhole = false;
    bool m_bIsThere = false;   // it looks at something already
    float m_fFieldOfView = 0;  // without zoom
    Ref<CVAttachedTransform> m_pxJoint;
    qmVector m_xSeen;
    float m_fProgress = 1;  // of the way to what it looks at next
};

class CPetAccessoryCamera : public CAccessoryCamera {
public:
    CPetAccessoryCamera();
};

class CAccessoryCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CAccessoryCamera; }
};
class CPetAccessoryCameraNode : public CAccessoryCameraNode {
    Ref<CVCamera> CreateCamera() const override { return new CPetAccessoryCamera; }
};

// Shows what its node shows.
class CPetTreatShopCamera : public CStaticCamera {
public:
    CPetTreatShopCamera() : CStaticCamera("CPetTreatShopCamera", CCameraKind::Accessory) {}
};
class CPetTreatShopCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CPetTreatShopCamera; }
};

// ---- Level with its target, at one side of a box

class CShopCamera : public CStaticCamera {
public:
    CShopCamera() : CStaticCamera("CShopCamera", CCameraKind::Photo) {}

    void Begin(const CECShopCamera& settings);

protected:
    void UpdatePosition(float step) override;

private:
    void InitPosition(const CVWorldNodeTriggerBox& box, bool facesMiddle);

    ECNodeRef m_xLimits;
    int m_iSide = 0;
    float m_fDistance = 0;
    bool m_bKeepsHeight = false;  // above the target
    float m_fTargetHeight = 0;
};

class CShopCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CShopCamera; }
};
