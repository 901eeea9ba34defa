/*
 * Keeps a camera on its target while it is shown, and tells the world which room or sector to take
 * as current. Selection switches on the pad and the hiding of the target and jumps to the place;
 * after that each update moves the camera through UpdatePosition and then looks for its room.
 * Deselection undoes the hiding and the pad.
 */
#include "Game/Cameras/StaticCamera.h"

#include "Game/Progress/Progress.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/WorldMode.h"

CStaticCamera::~CStaticCamera() = default;

Ref<CVCamera> CStaticCamera::Clone() const {
    Ref<CStaticCamera> copy = new CStaticCamera(GetName(), m_eKind);
    copy->SetTarget(m_xTarget);
    return copy;
}

// ---- Whom it shows

void CStaticCamera::SetTarget(const CCameraTarget& target) {
    // HideTarget reads m_xTarget, so the old target has to be released before it is overwritten,
    // or its actor would keep the flag.
    if (m_bShown) HideTarget(false);
    m_xTarget = target;
    if (m_bShown) HideTarget(true);
    m_pxTargetPart = nullptr;
    const auto* model = target.m_xNode.As<CVWorldNodeAdvanced>();
    if (target.m_xPart && model && model->GetActor()) {
        m_pxTargetPart = new CVAttachedTransform(model->GetActor(), target.m_xPart);
    }
    UpdateLocation();
}

void CStaticCamera::HideTarget(bool hides) const {
    const auto* model = m_xTarget.m_xNode.As<CVWorldNodeAdvanced>();
    if (m_xTarget.m_bHidden && model && model->GetActor()) model->GetActor()->m_bCameraTarget = hides;
}

// A part of the model goes before the node's own transform, and has to be updated before it is
// read. The offset is turned along with the figure, after the half turn, so a positive z lies in
// front of it.
CVTransform CStaticCamera::GetTargetPosition() const {
    CVTransform place;
    if (m_pxTargetPart) {
        m_pxTargetPart->Update();
        place.TakePlace(*m_pxTargetPart);
    } else if (GetTargetNode() && GetTargetNode()->m_pxWorldTransform) {
        place.TakePlace(*GetTargetNode()->m_pxWorldTransform);
    }
    // Figures look along their negative z axis.
    constexpr qmQuat HalfTurn{0, 1, 0, 0};
    if (GetTargetNode()) place.m_xRotation = qmQuatNormalise(qmQuatMultiply(HalfTurn, place.m_xRotation));
    place.m_xPosition += qmQuatRotateVector(place.m_xRotation, m_xTarget.m_xOffset);
    return place;
}

// ---- The view

void CStaticCamera::OnSelected() {
    CVCamera::OnSelected();
    // Has to be set before UpdateLocation, which does nothing for a camera that isn't shown.
    m_bShown = true;
    HideTarget(true);
    if (m_pxPad) m_pxPad->SetEnabled(true);
    UpdateLocation();
}

void CStaticCamera::OnDeselected(float time) {
    if (m_pxPad) m_pxPad->SetEnabled(false);
    m_bShown = false;
    HideTarget(false);
    CVCamera::OnDeselected(time);
}

void CStaticCamera::UpdateTransitions(float step) {
    if (m_bShown) UpdatePosition(step);
    CVCamera::UpdateTransitions(step);
    // While it turns round her it may pass beside a portal that she walked through. Who was put elsewhere in this frame
    // is followed later.
    const CVWorldNode* target = m_bShown && !IsBlending() ? GetTargetNode() : nullptr;
    if (target && target->m_pxWorldTransform && !target->m_pxWorldTransform->m_bChanged) EnterRoom();
}

void CStaticCamera::SetView(const qmVector& eye, const qmVector& seen, float roll) {
    GetTransform()->PlaceLookingAt(eye, seen, roll);
}

void CStaticCamera::UpdateLocation() {
    if (!m_bShown) return;
    constexpr float LongTime = 1000;
    // So long a step stands for a jump: CSplineCamera, for one, goes the whole way when it is
    // above 100.
    UpdatePosition(LongTime);
    EnterRoom();
}

// Changes the caller's room only if a portal is crossed. The room must not be null.
static void TraceRoomThroughPortals(const qmVector& from, const qmVector& to, CVWorldNodeRoom*& room) {
    if (CVWorldNodeRoom* beyond = room->FindCrossedPortal(from, to).m_pxRoom) room = beyond;
}

// The way from the target to the camera may lead through portals.
void CStaticCamera::EnterRoom() const {
    const CVWorldNode* start = GetTargetNode() ? GetTargetNode() : m_xNode.Get();
    if (!start || !start->GetSector()) return;
    CVMode_World& world = start->GetWorld();
    CVWorldNodeRoom* room = start->GetRoom();
    if (!world.m_bRooms || !room) {
        world.SetCurrentSector(room ? room->GetSector() : start->GetSector());
        return;
    }
    // Goes in two legs, from the target's origin to the point shown and from there to the camera.
    // The second starts in whatever room the first ended in.
    if (GetTargetNode() && start->m_pxWorldTransform) {
        const qmVector shown = GetTargetPosition().m_xPosition;
        TraceRoomThroughPortals(start->m_pxWorldTransform->m_xPosition, shown, room);
        TraceRoomThroughPortals(shown, GetTransform()->m_xPosition, room);
    }
    world.SetCurrentRoom(room);
}

// ---- The pad

void CStaticCamera::ListenTo(int player, std::span<const CVControllerChannelDesc> channels,
                             std::span<const CVControllerBinding> bindings) {
    m_pxPad = nullptr;
    // Players count from 1, pads from 0. Any other number leaves the camera without a pad, and
    // Read then gives 0.
    if (player < 1 || player > 4) return;
    m_pxPad = std::make_unique<CVController>();
    m_pxPad->Setup(player - 1, channels, bindings);
    m_pxPad->SetEnabled(m_bShown);
}

float CStaticCamera::Read(size_t channel) const {
    if (!m_pxPad) return 0;
    const qiChannel& source = m_pxPad->GetChannel(channel);
    // A value of 64 in a range of 128 gives 0.5; divided as integers it would be 0.
    return float(source.m_iValue) / float(source.m_iRange);
}

float CStaticCamera::ReadUpwards(size_t channel) const {
    const CProgress* progress = CProgress::Find();
    return progress && progress->GetCameraSetting() ? Read(channel) : -Read(channel);
}

bool CStaticCamera::IsPressed(size_t channel) const {
    return m_pxPad && m_pxPad->GetChannel(channel).m_eEvent == qiChannelEvent::Press;
}

// ---- Its node

void CStaticCameraNode::Link() {
    // The camera moves the node, not the other way round.
    m_pxWorldTransform = m_pxLocalTransform;
    CVWorldNodeCamera::Link();
    // Without a target, EnterRoom starts from this node.
    GetGameCamera()->m_xNode = GetRef();
}
