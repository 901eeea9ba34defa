// What all cameras of the game share: they know whom they show, and make the room that they look from the current one.
#pragma once

#include <memory>

#include "Game/Cameras/CameraRecords.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Resources/AttachedTransform.h"
#include "Veltra/World/Nodes/Camera.h"

// Scripts ask for them by these numbers.
enum class CCameraKind {
    Static,
    FirstPerson,
    Debug,
    Follow,
    Spline,
    Drag = 6,
    Photo,  // and in shops
    Hint,
    Posing,
    Conversation,
    FashionEvent,
    Accessory
};

struct CCameraTarget {
    ECNodeRef m_xNode;
    Name m_xPart = {};               // of its actor; none: the node itself
    qmVector m_xOffset = {0, 0, 0};  // as the target sees it, which looks along its z axis
    bool m_bHidden = false;          // its model isn't drawn while the camera, which stands in it, is shown
};

enum class CCameraView { Behind, Face };  // the last one from in front, until she walks

// This class itself stands still.
class CStaticCamera : public CVCamera {
public:
    explicit CStaticCamera(std::string_view className = "CStaticCamera", CCameraKind kind = CCameraKind::Static)
        : CVCamera(className), m_eKind(kind) {}
    ~CStaticCamera() override;

    void OnSelected() override;
    void OnDeselected(float time) override;
    void UpdateTransitions(float step) override;
    Ref<CVCamera> Clone() const override;  // stands still, whatever this one does
    CCameraKind GetKind() const { return m_eKind; }

    virtual void SetTarget(const CCameraTarget& target);
    const CCameraTarget& GetTarget() const { return m_xTarget; }

    virtual void Snap() { UpdateLocation(); }  // the target was put elsewhere: goes at once to its place of rest
    virtual void ResetView(CCameraView /*view*/) {}

    // While the camera is shown it follows the pad of this player, 1 to 4; 0: no pad.
    void ListenTo(int player, std::span<const CVControllerChannelDesc> channels,
                  std::span<const CVControllerBinding> bindings);

    ECNodeRef m_xNode;  // the node that the camera belongs to

protected:
    // Once in each frame while it is shown. After a thousand steps it has come to rest.
    virtual void UpdatePosition(float /*sixtieths of a second*/) {}
    void SetView(const qmVector& eye, const qmVector& seen, float roll = 0);

    // The point that the camera shows, turned as the target looks.
    CVTransform GetTargetPosition() const;
    CVWorldNode* GetTargetNode() const { return m_xTarget.m_xNode.Get(); }

    float Read(size_t channel) const;         // -1 to 1
    float ReadUpwards(size_t channel) const;  // or downwards, when the player likes that better
    bool IsPressed(size_t channel) const;     // in this frame
    bool IsShown() const { return m_bShown; }
    void UpdateLocation();

private:
    void EnterRoom() const;
    void HideTarget(bool hides) const;

    CCameraKind m_eKind;
    CCameraTarget m_xTarget;
    Ref<CVAttachedTransform> m_pxTargetPart;
    std::unique_ptr<CVController> m_pxPad;
    bool m_bShown = false;
};

// Each class of camera has a class of nodes, which puts down its settings.
class CStaticCameraNode : public CVWorldNodeCamera {
public:
    void Link() override;

    CStaticCamera* GetGameCamera() const { return static_cast<CStaticCamera*>(GetCamera()); }

protected:
    Ref<CVCamera> CreateCamera() const override { return new CStaticCamera; }
};
