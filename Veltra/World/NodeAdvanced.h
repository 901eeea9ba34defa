// A node that can move, follow another one, and be drawn.
#pragma once

#include "Quessa/Display/Camera.h"
#include "Veltra/World/Node.h"

class CVActorResource;
class CVViewVolume;
class CVWorldNodePortal;
struct CVPortalView;

// What an attached node takes over from the one that it follows.
struct CVAttachMode {
    bool m_bPosition = true, m_bRotation = true, m_bScale = true;
    bool m_bKeepOffset = false;  // the node keeps its present distance to the other one
};

// When a node is drawn, in the order of their usual priorities.
enum CVPass : uint8_t {
    CVPassBackground = 1,
    CVPassSolid = 2,
    CVPassTranslucent = 4,
    CVPassLightMesh = 8,
};

class CVWorldNodeAdvanced : public CVWorldNode {
public:
    using Record = CVAdvancedNodeRecord;

    explicit CVWorldNodeAdvanced(CVNodeType type = CVNodeType::Node);

    void Load(CVNodeRecord& record) override;
    void Link() override;
    void Unresolve() override;
    void CopyTo(CVWorldNode& target) const override;
    void SetEnabled(bool enabled) override;

    // ---- Drawing

    // Draws the node in one of its passes. "view" is null unless the node is seen through a portal.
    virtual void RenderPass(CVPass /*pass*/, const CVPortalView* /*view*/) {}

    virtual bool CullTest(const CVViewVolume& volume, const CVPortalView* view);

    uint8_t m_iPasses = 0;                                 // bits of CVPass
    std::array<int8_t, 4> m_aiPriorities{-64, 0, 64, 96};  // of each pass; lower ones are drawn first
    bool m_bCulled = true;                                 // else it is always in view
    qdVisibility m_eVisibility = qdVisibility::Outside;    // as the last cull test found it
    float m_fCameraDistance = 0;                           // squared, as the next one
    float m_fFarDistance = 0;                              // not drawn from here on; 0: always
    uint32_t m_iLightMask = 0;                             // the node is lit by lights that share a bit with this

    // ---- Following

    // Follows the other node, or a part of its actor.
    void AttachTo(CVWorldNode& node, Name part, const CVAttachMode& mode);
    void Detach();
    void SetOffsetTransform(const Ref<CVTransform>& offset) { m_pxOffset = offset; }  // from the other one; null: none
    bool IsAttached() const { return bool(m_xFollowedNode); }
    void UpdateAttachment();

    // The actor that it shows, if it shows one.
    virtual CVActorResource* GetActor() const { return nullptr; }

    // ---- Moving

    void Move(const qmVector& step) override;  // while the node follows another one: changes its distance to that
    void SetVelocity(const qmVector& velocity) override;
    virtual void ApplyVelocity();

    // Once in each frame: brings the world transform up to date, first that of the node that this one follows.
    virtual void PropagateTransform();

    // Called when the node has crossed a portal of its room on the way to its new place.
    virtual void PassThroughPortal(CVWorldNodePortal& portal, CVWorldNodeRoom& room);

private:
    void CheckPortals();
    qdVisibility TestVisibility(const CVViewVolume& volume, const CVPortalView* view) const;

    ECNodeRef m_xFollowedNode;
    Name m_xFollowedPart;
    Ref<CVTransform> m_pxFollowed;  // the other's own, or one that stands at its part
    CVAttachMode m_xAttachMode;
    Ref<CVTransform> m_pxOffset;
    uint32_t m_iPropagatedFrame = ~0u;
};
