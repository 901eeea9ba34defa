/*
 * Links a camera to two followers, one for its place and one for what it looks at, and moves it
 * with them. Link picks the kind of each follower from the settings and installs one look-at
 * transform as both the node's local transform and the camera's. Update then brings the followers
 * up to date before the look is computed from them.
 */
#include "Veltra/World/Nodes/TrackingCamera.h"

#include "Veltra/Core/FrameTime.h"
#include "Veltra/Records/Classes/Cameras.h"
#include "Veltra/Resources/AttachedTransform.h"
#include "Veltra/World/Nodes/Spline.h"

// What moves with a node.
static Ref<CVTransform> MakeFollower(const ECNodeRef& node, const std::string& part,
                                     const CECDefaultVeltraTrackingCamera& settings) {
    // The first kind that fits wins: a spline, then a named part of a node with an actor, then the
    // node's world transform. An empty reference gives null, which Link replaces.
    if (auto* spline = node.As<CVWorldNodeSpline>()) {
        auto ride = MakeRef<CVSplineTransform>();
        ride->SetSpline(spline->GetPath());
        ride->SetParameters(settings.m_fSplineSpeed, CVSplineWrap(settings.m_iSplineWrap),
                            CVSplineUnit(settings.m_iSplineParameterKind), 0);
        return ride;
    }
    auto* model = node.As<CVWorldNodeAdvanced>();
    if (model && model->GetActor() && !part.empty()) {
        return new CVAttachedTransform(model->GetActor(), Name(part));
    }
    return node ? node->m_pxWorldTransform : nullptr;
}

static void UpdateFollower(const Ref<CVTransform>& follower, float time) {
    if (auto ride = RefCast<CVSplineTransform>(follower)) ride->Evaluate(time);
    if (auto part = RefCast<CVAttachedTransform>(follower)) part->Update();
}

void CVWorldNodeTrackingCamera::Link() {
    CVWorldNodeCamera::Link();
    const auto* settings = CVWorldNode::GetEntityClass<CECDefaultVeltraTrackingCamera>();
    if (!settings || !m_pxWorldTransform || !m_pxCamera) return;
    m_pxLook = new CVLookAtTransform;
    m_pxLook->m_xPosition = m_pxWorldTransform->m_xPosition;
    m_pxLook->m_pxEye = MakeFollower(settings->m_pxPositionNode, settings->m_sPositionPart, *settings);
    if (!m_pxLook->m_pxEye) m_pxLook->m_pxEye = m_pxWorldTransform;
    m_pxLook->m_pxTarget = MakeFollower(settings->m_pxTargetNode, settings->m_sTargetPart, *settings);
    if (!m_pxLook->m_pxTarget) m_pxLook->m_pxTarget = m_pxLook->m_pxEye;
    m_pxLocalTransform = m_pxLook;
    m_pxCamera->SetTransform(m_pxLook);
}

void CVWorldNodeTrackingCamera::Update() {
    CVWorldNodeCamera::Update();
    m_fClock += g_fFrameTime;
    if (!m_pxLook) return;
    UpdateFollower(m_pxLook->m_pxEye, m_fClock);
    // Without a target, Link lets both share one follower, which needs no second update.
    if (m_pxLook->m_pxTarget != m_pxLook->m_pxEye) UpdateFollower(m_pxLook->m_pxTarget, m_fClock);
    // Only a ride along a spline gives a roll. It is taken after the ride has moved and before the
    // look is evaluated.
    if (auto ride = RefCast<CVSplineTransform>(m_pxLook->m_pxEye)) m_pxLook->m_fRoll = ride->m_fRoll;
    m_pxLook->Evaluate();
}
