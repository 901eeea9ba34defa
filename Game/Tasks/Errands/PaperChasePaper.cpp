/*
 * Drives one loose paper from the time it is put out until she catches it. Link measures where it
 * belongs around the middle of the chase and hides it, and Reset puts it out and turns its updates
 * on. An update looks for a catch first, then goes on with a movement or lets a resting paper flee
 * or wander. The chase gives the time by which the anchors circle, and grants or refuses flights.
 */
#include <algorithm>
#include <cmath>

#include "Game/Common/Hub.h"
#include "Game/Tasks/Errands/PaperChase.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

constexpr float Braking = 1000, Acceleration = 750, TopSpeed = 500;  // in a second

void CPaperChasePaper::Link() {
    CVWorldNodeProp::Link();
    m_pxChase = dynamic_cast<CPaperChase*>(GetParent());
    if (!m_pxLocalTransform) CreateTransforms();
    m_xHome = m_pxLocalTransform->m_xPosition;
    if (m_pxChase && m_pxChase->m_pxWorldTransform) {
        qmVector way = m_xHome - m_pxChase->m_pxWorldTransform->m_xPosition;
        m_fAnchorRadius = qmVectorLength(way);
        // Measured from the z axis, because FindAnchor turns a vector that lies along z. For a
        // home level with the chase, the anchor at time 0 is home itself.
        m_fAnchorAngle = qmAtan2(way.x, way.z);
    }
    PutAway();
}

void CPaperChasePaper::PutAway() {
    m_eState = State::Away;
    m_bWantsUpdate = false;
    SetVisible(false);
}

void CPaperChasePaper::Reset() {
    CVWorldNodeProp::Reset();
    const auto* settings = GetEntityClass<CECPaperChasePaper>();
    // Update, Wander and Flee use both without asking, so updates are turned on only after this.
    if (!m_pxChase || !settings) return;
    // At time 0 the anchor can be home itself, and there GetDirection would have no direction to
    // take, so the paper starts beside it.
    m_pxLocalTransform->m_xPosition = m_xHome + qmVector{settings->m_fNear, 0, 0};
    DropToGround();
    TransformChanged();
    Rest();
    m_bWantsUpdate = true;
    SetVisible(true);
}

void CPaperChasePaper::Rest() {
    m_eState = State::Resting;
    m_bWary = true;
    m_fRestTime = 1 + 2 * qkRandomPart();
}

void CPaperChasePaper::Update() {
    CVWorldNodeProp::Update();
    constexpr float CatchDistance = 50, WaryDistance = 200;
    if (CIsGirlNear(this, CatchDistance)) {
        // It goes away first, so that it is already gone when the chase hears of the catch.
        PutAway();
        return m_pxChase->OnCaught(*this);
    }
    if (m_eState == State::Moving) return Move();
    m_fRestTime -= g_fFrameTime;
    if (m_bWary && CIsGirlNear(this, WaryDistance)) {
        if (m_pxChase->LetFlee()) return Flee();
        // A refusal holds until the next rest; otherwise LetFlee would be asked in every frame she
        // stays near.
        m_bWary = false;
    } else if (m_fRestTime <= 0) {
        Wander();
    }
}

// ---- Where to: around a point that slowly circles the middle of the chase

qmVector CPaperChasePaper::FindAnchor() const {
    // A full circle takes 2 / 0.04 = 50 seconds.
    constexpr float TurnRate = 0.04f * qmPi;  // in a second
    return m_pxChase->m_pxWorldTransform->m_xPosition +
           qmVectorRotateY({0, 0, m_fAnchorRadius}, m_fAnchorAngle + m_pxChase->GetTime() * TurnRate);
}

// The direction from the anchor to the paper, without height.
qmVector CPaperChasePaper::GetDirection(const qmVector& anchor) const {
    qmVector way = m_pxLocalTransform->m_xPosition - anchor;
    return qmVectorNormalise({way.x, 0, way.z});
}

void CPaperChasePaper::Wander() {
    const auto& settings = *GetEntityClass<CECPaperChasePaper>();
    qmVector anchor = FindAnchor();
    // 135 to 225 degrees from where it lies, so it crosses to the other side of the anchor.
    float angle = qmPi + (2 * qkRandomPart() - 1) * qmPi / 4;
    float distance = std::lerp(settings.m_fNear, settings.m_fFar, qkRandomPart());
    MoveTo(anchor + qmVectorRotateY(GetDirection(anchor), angle) * distance, 0);
}

// The paper flees to one side or the other, whichever is farther from her.
void CPaperChasePaper::Flee() {
    const auto& settings = *GetEntityClass<CECPaperChasePaper>();
    qmVector anchor = FindAnchor();
    // From the outer half of the range: with 100 near and 300 far, the target is 200 to 300 from
    // the anchor.
    float distance = std::lerp(settings.m_fNear, settings.m_fFar, 0.5f + 0.5f * qkRandomPart());
    qmVector side = qmVectorRotateY(GetDirection(anchor), qmPi / 2) * distance;
    const qmVector& girl = CGetPlayedGirl()->m_pxWorldTransform->m_xPosition;
    bool isFarther = qmDistance(anchor + side, girl) > qmDistance(anchor - side, girl);
    MoveTo(isFarther ? anchor + side : anchor - side, TopSpeed);
}

// ---- On its way

void CPaperChasePaper::MoveTo(const qmVector& target, float speed) {
    const qmVector& place = m_pxLocalTransform->m_xPosition;
    m_xTarget = target;
    m_xDirection = qmVectorNormalise({target.x - place.x, 0, target.z - place.z});
    m_fSpeed = speed;
    m_bArrives = false;
    m_eState = State::Moving;
}

void CPaperChasePaper::Move() {
    CVTransform& place = *m_pxLocalTransform;
    qmQuat ahead = qmQuatFromVectors(m_xDirection, qmVector{0, 1, 0});
    place.m_xRotation = qmQuatRotateTowards(place.m_xRotation, ahead, g_fFrameTime * qmPi / 2).m_xResult;
    m_fSpeed =
        m_bArrives ? m_fSpeed - Braking * g_fFrameTime : std::min(m_fSpeed + Acceleration * g_fFrameTime, TopSpeed);
    if (m_fSpeed <= 0) return Rest();
    place.m_xPosition += m_xDirection * m_fSpeed * g_fFrameTime;
    DropToGround();
    // The paper has also arrived when it has passed the target.
    qmVector way = m_xTarget - place.m_xPosition;
    way.y = 0;
    // Braking begins when the way left is no longer than the way it takes to stop, which is 125 at
    // a speed of 500 and 20 at 200. From then on it only slows down, until Rest.
    if (qmDot(way, m_xDirection) <= m_fSpeed * m_fSpeed / (2 * Braking)) m_bArrives = true;
}

void CPaperChasePaper::DropToGround() {
    constexpr float Above = 400;
    auto* world = CGetGameWorld(*this);
    qmVector& place = m_pxLocalTransform->m_xPosition;
    // Where no ground is found, the paper keeps its height.
    if (auto ground = world ? CFindGround(*world, place, Above, Above) : std::nullopt) place = ground->m_xPoint;
}
