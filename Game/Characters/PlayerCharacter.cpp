/*
 * Steers a girl frame by frame: her speed creeps to a wanted one, she turns to a wanted direction,
 * and an action can play over both. In Update, walking by herself comes before turning and speed,
 * so what it wants takes effect in the same frame. The motion layers are used only while m_pxMover
 * is set, between BeginMovements and EndMovements.
 */
#include "Game/Characters/PlayerCharacter.h"

#include <algorithm>

#include "Game/Characters/MoreMovements.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

// ---- Her movements

bool CPlayerCharacter::CreateAnimTree() {
    m_pxNonAction = AddGroup(nullptr, "non-action");
    m_pxMovement = AddGroup(m_pxNonAction, "movement");
    m_pxActionGroup = AddGroup(nullptr, "actions", qaLayerKeepWeights | qaLayerOverlay);
    if (m_pxActionGroup) qaSetMotionLayerWeight(*m_pxActionGroup, 0, 0);
    return m_pxActionGroup;
}

bool CPlayerCharacter::BeginMovements() {
    m_pxMover = dynamic_cast<CVNodeActorResource*>(m_pxMesh.Get());
    if (!m_pxMover) return false;
    if (!CreateAnimTree()) {
        qkPrintf("%s: too few channels for her movements\n", GetName().c_str());
        // Update and LinkMovements test this pointer, so clearing it keeps them away from layers
        // that weren't all made.
        m_pxMover = nullptr;
        return false;
    }
    m_xAction.Begin(*m_pxMover, m_pxActionGroup);
    m_xSegments.Begin(*m_pxMover, *m_pxMovement, m_fSpeed);
    SetActorDriven(true);
    OnMovementsLoaded();
    return true;
}

void CPlayerCharacter::EndMovements() {
    // Told first, while m_pxMover is still set, so that a derived class can unlink its own
    // movements from it.
    OnMovementsGone();
    SetActorDriven(false);
    m_xSegments.End();
    m_xAction.End();
    m_pxMover = nullptr;
}

qaMotionLayer* CPlayerCharacter::AddGroup(qaMotionLayer* parent, Name name, uint32_t flags) {
    return m_pxMover->SetLayerPose(parent, name, flags);
}

void CPlayerCharacter::LinkMovements(Ref<CVAnimDataResource>& data, Name name) const {
    if (m_pxMover) CLinkMovements(*m_pxMover, GetWorld(), data, name);
}

void CPlayerCharacter::UnlinkMovements(Ref<CVAnimDataResource>& data) const {
    CUnlinkMovements(m_pxMover, data);
}

// ---- Each frame

static float Approach(float value, float target, float rise, float fall) {
    // Stops at the target instead of swinging round it. From 0 to 1 at 1.5 a second, a frame of
    // 1/60 second adds 0.025, so full speed takes 40 frames.
    return value < target ? std::min(value + rise, target) : std::max(value - fall, target);
}

void CPlayerCharacter::Update() {
    // The more of an action is seen, the less she moves otherwise.
    if (m_pxMover) qaSetMotionLayerWeight(*m_pxNonAction, 1 - m_pxActionGroup->m_fWeight, 0);
    CCharacter::Update();
    if (m_xWay) GoOnHerWay();
    Turn();
    m_fSpeed = Approach(m_fSpeed, m_fTargetSpeed, m_xMotion.m_fAcceleration * g_fFrameTime,
                        m_xMotion.m_fDeceleration * g_fFrameTime);
    m_xSegments.UpdateMovementSegments(m_fSpeed);
}

void CPlayerCharacter::Turn() {
    if (!m_xTarget || !m_pxLocalTransform) return;
    constexpr float Close = 0.999f;
    qmQuat& rotation = m_pxLocalTransform->m_xRotation;
    if (qmQuatSameHemisphere(rotation, *m_xTarget) >= Close) return StopTurning();
    rotation = qmQuatRotateTowards(rotation, *m_xTarget, m_xMotion.m_fTurnRate).m_xResult;
}

void CPlayerCharacter::TurnToward(const qmVector& direction) {
    qmVector level{direction.x, 0, direction.z};
    // A direction straight up or of no length says nothing about where to face, so the former
    // target stays.
    if (qmVectorLength(level) > 0) m_xTarget = qmQuatFromVectors(level, qmVector{0, 1, 0});
}

void CPlayerCharacter::SetRotation(const qmQuat& rotation) {
    CCharacter::SetRotation(rotation);
    StopTurning();
}

void CPlayerCharacter::WalkTo(CVWorldNode& place) {
    m_xWay = {place.GetRef()};
}

void CPlayerCharacter::GoOnHerWay() {
    constexpr float WalkingSpeed = 0.5f, Reached = 20, Step = 10, Patience = 3;
    CVWorldNode* place = m_xWay->m_xPlace.Get();
    // If the place is gone the way has no length, which counts as having arrived and ends the
    // walk.
    qmVector way = place ? place->m_pxWorldTransform->m_xPosition - m_pxWorldTransform->m_xPosition : qmVector();
    way.y = 0;
    float distance = qmVectorLength(way);
    if (distance < Reached) {
        m_fTargetSpeed = 0;
        StopTurning();
        return m_xWay.reset();
    }
    m_xWay->m_fStuck += g_fFrameTime;
    // Only a gain of more than 10 counts as progress, so small shuffling against a wall doesn't
    // reset the clock. After a nearest distance of 200, 195 changes nothing but 189 does. The
    // first frame gets through because the nearest starts at the largest float.
    if (distance < m_xWay->m_fNearest - Step) {
        m_xWay->m_fNearest = distance;
        m_xWay->m_fStuck = 0;
    }
    // This also ends the walk, through ResetMovement, so m_xWay must not be used after it.
    if (m_xWay->m_fStuck > Patience) return PlaceAtNode(*place, false, false);
    TurnToward(way);
    m_fTargetSpeed = WalkingSpeed;
}

void CPlayerCharacter::ResetMovement() {
    m_xWay.reset();
    m_fSpeed = m_fTargetSpeed = 0;
    StopTurning();
    m_xSegments.UpdateMovementSegments(0);
    ResetMotion();
}

void CPlayerCharacter::PlaceAtNode(CVWorldNode& other, bool rotation, bool scale) {
    CCharacter::PlaceAtNode(other, rotation, scale);
    ResetMovement();
    StopAction({}, 0.25f);
}

// ---- Actions

bool CPlayerCharacter::PlayAction(Name segment, CSegmentPlay play) {
    play.m_fFadeOut = 0;
    // Copied before play is moved away, as it is still needed when nothing plays.
    auto ended = play.m_fnEnded;
    bool plays = m_xAction.Play(segment, std::move(play));
    if (!plays && ended) ended(false);
    return plays;
}

void CPlayerCharacter::StopAction(Name segment, float fadeOut) {
    // Naming a segment protects an action that has started since: if another one plays by now, it
    // goes on.
    if (!segment || segment == m_xAction.GetSegment()) m_xAction.Stop(fadeOut);
}
