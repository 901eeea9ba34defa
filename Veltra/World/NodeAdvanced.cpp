/*
 * Moves nodes, lets them follow one another, carries them through portals and tests whether they
 * are in view. Load keeps the followed node only by name, Link attaches to it and Unresolve lets
 * go. In each frame PropagateTransform first brings the followed node up to date, then
 * UpdateAttachment writes the local transform, CheckPortals compares it with the old world
 * transform, and only then does the world transform take it over.
 */
#include "Veltra/World/NodeAdvanced.h"

#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/AttachedTransform.h"
#include "Veltra/View/ViewVolume.h"
#include "Veltra/World/Nodes/Portal.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/PortalView.h"
#include "Veltra/World/WorldMode.h"

CVWorldNodeAdvanced::CVWorldNodeAdvanced(CVNodeType type) : CVWorldNode(type) {
    m_iFlags |= CVNodeAdvanced;
}

void CVWorldNodeAdvanced::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    auto& own = static_cast<CVAdvancedNodeRecord&>(record);
    // Only the priorities that the record switches on replace the defaults: with just the third
    // set to 10, the node has -64, 0, 10 and 96.
    for (size_t pass = 0; pass < m_aiPriorities.size(); ++pass) {
        if (own.m_aiPriorities[pass].m_bOn) m_aiPriorities[pass] = own.m_aiPriorities[pass].m_iValue;
    }
    m_iLightMask = own.m_iLightMask;
    m_iViewMask = own.m_iViewMask;
    float distance = own.m_xFarDistance.m_iValue;
    if (own.m_xFarDistance.m_bOn) m_fFarDistance = distance * distance;
    m_pxRenderStates = own.m_xRenderStates.Take(&GetWorld());
    if (own.m_bDrawnInCurrentRoom) m_iFlags |= CVNodeDrawnInCurrentRoom;

    if (!own.m_xAttachment) return;
    const CVAttachmentRecord& attachment = *own.m_xAttachment;
    m_xFollowedNode = {Name(attachment.m_sNode), nullptr};
    m_xFollowedPart = Name(attachment.m_sPart);
    m_xAttachMode = {attachment.m_bPosition, attachment.m_bRotation, attachment.m_bScale};
    if (attachment.m_xOffset) SetOffsetTransform(attachment.m_xOffset->MakeTransform());
}

void CVWorldNodeAdvanced::Link() {
    // A node that code has attached before keeps that one. Else the name left by Load or CopyTo is
    // looked up, and if no node has it, this one stays unattached.
    if (IsAttached()) return;
    CVWorldNode* followed = GetWorld().FindNode(m_xFollowedNode.m_iName);
    if (followed) AttachTo(*followed, m_xFollowedPart, m_xAttachMode);
}

void CVWorldNodeAdvanced::Unresolve() {
    Detach();
}

void CVWorldNodeAdvanced::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeAdvanced&>(target);
    copy.m_iPasses = m_iPasses;
    copy.m_aiPriorities = m_aiPriorities;
    copy.m_bCulled = m_bCulled;
    copy.m_fCameraDistance = m_fCameraDistance;
    copy.m_fFarDistance = m_fFarDistance;
    copy.m_iLightMask = m_iLightMask;
    copy.m_xFollowedNode = {m_xFollowedNode.m_iName, nullptr};  // until it is resolved
    copy.m_xFollowedPart = m_xFollowedPart;
    copy.m_xAttachMode = m_xAttachMode;
    // Cloned, because Move shifts the offset in place and would else shift that of the other node
    // too.
    if (m_pxOffset) copy.m_pxOffset = m_pxOffset->Clone();
}

void CVWorldNodeAdvanced::SetEnabled(bool enabled) {
    CVWorldNode::SetEnabled(enabled);
    // PropagateTransform skips disabled nodes, so the local transform may have fallen behind the
    // followed node.
    if (enabled) UpdateAttachment();
}

// ---- Following

void CVWorldNodeAdvanced::AttachTo(CVWorldNode& node, Name part, const CVAttachMode& mode) {
    auto* advanced = dynamic_cast<CVWorldNodeAdvanced*>(&node);
    CVActorResource* actor = part && advanced ? advanced->GetActor() : nullptr;
    m_xAttachMode = mode;
    m_xFollowedNode = node.GetRef();
    m_xFollowedPart = actor ? part : Name();
    m_pxFollowed = actor ? Ref<CVTransform>(new CVAttachedTransform(actor, part)) : node.m_pxWorldTransform;
    // Without m_bKeepOffset an offset that was set before stays, which is how the one from Load
    // outlives Link.
    if (!mode.m_bKeepOffset || !m_pxWorldTransform || !m_pxFollowed) return;

    if (auto part = RefCast<CVAttachedTransform>(m_pxFollowed)) part->Update();
    m_pxOffset = new CVTransform;
    // UpdateAttachment multiplies the offset by the followed matrix, so the inverse here gives the
    // present place back. Without rotation or scale, a node at 5 that follows one at 2 gets the
    // offset 3, and when the other goes to 10, this one goes to 13.
    m_pxOffset->SetFromMatrix(m_pxWorldTransform->GetMatrix() * m_pxFollowed->GetInverseMatrix());
}

void CVWorldNodeAdvanced::Detach() {
    // It stays where it was let go.
    if (m_pxFollowed && m_xAttachMode.m_bPosition) CVWorldNodeAdvanced::SetVelocity({});
    m_xFollowedNode = {};
    m_xFollowedPart = {};
    m_pxFollowed = nullptr;
}

void CVWorldNodeAdvanced::UpdateAttachment() {
    if (!m_pxFollowed || !m_pxLocalTransform) return;
    // m_pxFollowed keeps the transform alive after its node has gone, so only the reference can
    // tell.
    if (!IsAttached()) return Detach();  // the other one is gone
    if (auto part = RefCast<CVAttachedTransform>(m_pxFollowed)) part->Update();

    CVTransform place;
    place.TakePlace(*m_pxFollowed);
    if (m_pxOffset) {
        place.m_bRotated = true;
        place.m_bScaled = m_pxOffset->m_bScaled || m_pxFollowed->m_bScaled;
        place.SetFromMatrix(m_pxOffset->GetMatrix() * m_pxFollowed->GetMatrix());
    }
    CVTransform& local = *m_pxLocalTransform;
    if (m_xAttachMode.m_bRotation) local.m_xRotation = place.m_xRotation;
    if (m_xAttachMode.m_bScale) {
        local.m_xScale = place.m_xScale;
        local.m_bScaled = place.m_bScaled;
    }
    if (!m_xAttachMode.m_bPosition) return;
    local.m_xPosition = place.m_xPosition;
    if (auto mover = RefCast<CVMovingTransform>(m_pxWorldTransform)) {
        // The mover still has the old position here, since the world transform takes the new one
        // later: a way of 3 in a step of 0.5 gives the velocity 6. The lower limit keeps a step of
        // zero from dividing by zero.
        mover->m_xVelocity = (local.m_xPosition - mover->m_xPosition) * (1 / std::max(g_fFrameStep, 0.001f));
    }
}

// ---- Moving

void CVWorldNodeAdvanced::Move(const qmVector& step) {
    if (!IsAttached() || !m_pxOffset) return CVWorldNode::Move(step);
    // UpdateAttachment would overwrite a change of the local position. The step counts along the
    // axes of the followed transform, because the offset is multiplied by its matrix.
    m_pxOffset->m_xPosition += step;
}

void CVWorldNodeAdvanced::SetVelocity(const qmVector& velocity) {
    if (auto mover = RefCast<CVMovingTransform>(m_pxWorldTransform)) mover->m_xVelocity = velocity;
}

void CVWorldNodeAdvanced::ApplyVelocity() {
    auto mover = RefCast<CVMovingTransform>(m_pxWorldTransform);
    if (!mover || Has(CVNodeStatic) || mover->m_bFrozen) return;
    if (m_pxFollowed && m_xAttachMode.m_bPosition) return;  // its velocity only tells how it is carried
    qmVector& position = m_pxLocalTransform ? m_pxLocalTransform->m_xPosition : mover->m_xPosition;
    float t = g_fFrameStep;
    // The position needs the old velocity, so it comes first: with velocity 2, acceleration 4 and
    // t 0.5 it moves by 1.5, and then the velocity becomes 4.
    position += mover->m_xVelocity * t + mover->m_xAcceleration * (t * t / 2);
    mover->m_xVelocity += mover->m_xAcceleration * t;
    if (!mover->m_bStepped) return;
    position += mover->m_xStep;
    mover->m_xRotation = qmQuatMultiply(mover->m_xRotation, mover->m_xTurn);
}

void CVWorldNodeAdvanced::PropagateTransform() {
    uint32_t frame = GetWorld().GetFrame();
    if (!m_pxWorldTransform || !Has(CVNodeEnabled) || Has(CVNodeStatic) || m_iPropagatedFrame == frame) return;
    // Marked before the call below, so that nodes which follow each other in a ring do not recurse
    // forever.
    m_iPropagatedFrame = frame;
    if (auto* followed = m_xFollowedNode.As<CVWorldNodeAdvanced>()) followed->PropagateTransform();
    UpdateAttachment();
    if (m_pxWorldTransform->m_bChanged) {
        m_pxWorldTransform->m_bChanged = false;
    } else if (m_pxLocalTransform) {
        // Must come before TakePlace, which overwrites the old position that the crossing is
        // measured from.
        CheckPortals();
        m_pxWorldTransform->TakePlace(*m_pxLocalTransform);
    }
}

static void PropagateBelow(const CVWorldNode& node) {
    for (const auto& child : node.GetChildren()) {
        if (auto* advanced = dynamic_cast<CVWorldNodeAdvanced*>(child.get())) advanced->PropagateTransform();
        PropagateBelow(*child);
    }
}

void CVWorldNodeAdvanced::CheckPortals() {
    if (!GetRoom() || !Has(CVNodeCrossesPortals)) return;
    auto [portal, room] =
        GetRoom()->FindCrossedPortal(m_pxWorldTransform->m_xPosition, m_pxLocalTransform->m_xPosition);
    if (!portal) return;
    m_pxWorldTransform->TakePlace(*m_pxLocalTransform);
    PassThroughPortal(*portal, *room);
    if (GetSector()->m_iSimulatedFrame == GetWorld().GetFrame()) PropagateBelow(*this);  // who would else be late
}

void CVWorldNodeAdvanced::PassThroughPortal(CVWorldNodePortal& portal, CVWorldNodeRoom& room) {
    if (portal.GetTransfer()) {
        m_pxLocalTransform->SetFromMatrix(m_pxLocalTransform->GetMatrix() * *portal.GetTransfer());
        TransformChanged();
    }
    // PropagateTransform copies the local transform without regard to the parent, so a new parent
    // needs no correction of the place; only the portal's transfer changes it.
    SetParent(&room);
}

// ---- Drawing

qdVisibility CVWorldNodeAdvanced::TestVisibility(const CVViewVolume& volume, const CVPortalView* view) const {
    CVTransform place;
    place.TakePlace(*m_pxWorldTransform);
    if (view && view->m_bTransferred) place.SetFromMatrix(place.GetMatrix() * view->m_xBack);
    qdVisibility visibility = volume.TestSphere(place.m_xPosition, m_fRadius);
    if (visibility == qdVisibility::Outside) return visibility;
    if (view && view->m_pxPortal && view->m_iWays == 1 &&
        view->m_pxPortal->m_xVolume.TestSphere(place.m_xPosition, m_fRadius) == qdVisibility::Outside)
        return qdVisibility::Outside;
    if (visibility == qdVisibility::Inside) return visibility;
    // Only a sphere that cuts the edge of the volume needs the finer test of the box.
    return volume.ClipBounds(m_xBoundsMinimum, m_xBoundsMaximum, place) ? visibility : qdVisibility::Outside;
}

bool CVWorldNodeAdvanced::CullTest(const CVViewVolume& volume, const CVPortalView* view) {
    if (Has(CVNodeBoundsEachCull)) UpdateBounds();
    // Without a world transform the last result stands, which is Outside at first.
    if (m_pxWorldTransform) m_eVisibility = TestVisibility(volume, view);
    return m_eVisibility != qdVisibility::Outside;
}
