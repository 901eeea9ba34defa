/*
 * Keeps a camera at a distance from a target and lets a pad turn and zoom it. In each update the
 * pad is read first, then Follow() eases the focus after the target and moves the camera around
 * it. Distance and heading are not stored but worked out again from where the camera stands, so
 * its last position and m_xFocus are the state that carries over. Reset() goes the same way with
 * settings that leave nothing to ease.
 */
#include "Veltra/World/Nodes/FollowCamera.h"

#include "Quessa/Physics/Simulation.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

namespace {
// These index the channel list in the constructor, so both must keep the same order.
enum Channel { Turn, Zoom };
}

CVWorldNodeFollowCamera::CVWorldNodeFollowCamera() {
    m_bWantsUpdate = true;
    constexpr CVControllerChannelDesc Channels[] = {{"LeftRight", qiAutoRepeat}, {"MoveInOut", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {{Turn, qiCStickX}, {Zoom, qiCStickY}};
    m_xController.Setup(0, Channels, bindings);
}

float CVWorldNodeFollowCamera::Read(size_t channel) const {
    const qiChannel& source = m_xController.GetChannel(channel);
    return float(source.m_iValue) / float(source.m_iRange);
}

static qmVector FindFocus(const CVTransform& target, const CECDefaultVeltraFollowCamera& settings) {
    // The distance runs along the target's own z axis and turns with it; the height is added along
    // the world's y.
    return target.m_xPosition + qmQuatRotateVector(target.m_xRotation, {0, 0, settings.m_fDistance}) +
           qmVector{0, settings.m_fHeight, 0};
}

void CVWorldNodeFollowCamera::Link() {
    CVWorldNodeCamera::Link();
    const auto* settings = CVWorldNode::GetEntityClass<CECDefaultVeltraFollowCamera>();
    if (!settings || !settings->m_pxTargetNode) return;
    const Ref<CVTransform>& target = settings->m_pxTargetNode->m_pxWorldTransform;
    // Without this the first frames would ease the focus over from wherever it was before.
    if (target) m_xFocus = FindFocus(*target, *settings);
}

void CVWorldNodeFollowCamera::Update() {
    m_xController.Update();
    if (const auto* settings = CVWorldNode::GetEntityClass<CECDefaultVeltraFollowCamera>()) Follow(*settings);
    CVWorldNodeCamera::Update();
}

void CVWorldNodeFollowCamera::Reset() {
    const auto* settings = CVWorldNode::GetEntityClass<CECDefaultVeltraFollowCamera>();
    if (!settings) return;
    CECDefaultVeltraFollowCamera atOnce = *settings;
    // Smoothing 1 makes GetStep() return the whole way for any frame time above 0. No tolerance
    // and a single distance, 300 for limits of 200 and 400, then leave one place to land on.
    atOnce.m_fFollowSmoothing = atOnce.m_fZoomSmoothing = atOnce.m_fHeadingSmoothing = 1;
    atOnce.m_fHeightTolerance = atOnce.m_fHeadingTolerance = 0;
    atOnce.m_fMinDistance = atOnce.m_fMaxDistance = (settings->m_fMinDistance + settings->m_fMaxDistance) / 2;
    Follow(atOnce);
    TransformChanged();
}

// The part of the way that is made up in this frame.
static float GetStep(float smoothing) {
    // Steps multiply up to the same result at any frame rate. With 0.5, a frame time of 1 makes up
    // half of the way; two of 0.5 make up 0.29 each of what is left, which is half again.
    return 1 - std::pow(1 - std::clamp(smoothing, 0.0f, 1.0f), g_fFrameTime);
}

// Pulls a value back into its limits, in this frame by a part of the way.
static float PullInto(float value, float least, float most, float step) {
    // A value inside its limits stays as it is; 12 with limits 5 and 10 and a step of 0.5 becomes
    // 11. The inner max is needed because clamp is undefined for an upper limit below the lower.
    return value + (std::clamp(value, least, std::max(least, most)) - value) * step;
}

void CVWorldNodeFollowCamera::Follow(const CECDefaultVeltraFollowCamera& settings) {
    const CVWorldNode* node = settings.m_pxTargetNode.Get();
    if (!node || !node->m_pxWorldTransform || !m_pxLocalTransform) return;
    const CVTransform& target = *node->m_pxWorldTransform;
    m_xFocus = qmVectorLerp(m_xFocus, FindFocus(target, settings), GetStep(settings.m_fFollowSmoothing));

    float zoomStep = GetStep(settings.m_fZoomSmoothing), zoom = g_fFrameStep * Read(Zoom);
    qmVector away = m_pxWorldTransform->m_xPosition - m_xFocus;
    // Only the distance on the ground is kept in limits here; the height is handled apart below.
    float distance = PullInto(std::hypot(away.x, away.z) * (1 + zoom * 0.02f), settings.m_fMinDistance,
                              settings.m_fMaxDistance, zoomStep);

    // Measured from the z axis towards x, which is why x takes the sine and z the cosine below. A
    // full stick turns by half a circle in a frame time of 1.
    float heading = qmAtan2(away.x, away.z) + g_fFrameTime * qmPi * Read(Turn);
    // 0.2 is the cosine of about 78 degrees of tilt.
    if (qmQuatAxisY(target.m_xRotation).y > 0.2f) {  // one that lies on its side has no heading
        float wanted = qmQuatToEulerZXY(target.m_xRotation).y + qmRadians(settings.m_fHeadingOffset);
        float off = qmAngleDiff(wanted, heading), tolerance = qmRadians(settings.m_fHeadingTolerance);
        // The limits apply to the angle off the wanted heading: 50 degrees off with a tolerance of
        // 30 and a step of 0.5 leaves 40.
        heading = wanted + PullInto(off, -tolerance, tolerance, GetStep(settings.m_fHeadingSmoothing));
    }

    float wantedHeight = m_xFocus.y + settings.m_fHeightOffset + zoom * 5;
    float height = PullInto(m_pxLocalTransform->m_xPosition.y, wantedHeight - settings.m_fHeightTolerance,
                            wantedHeight + settings.m_fHeightTolerance, zoomStep);
    m_pxLocalTransform->m_xPosition = {m_xFocus.x + distance * qmSin(heading), height,
                                       m_xFocus.z + distance * qmCos(heading)};
    // The camera stays in front of walls.
    CVSector* sector = GetWorld().GetCurrentSector();
    qmVector way = m_pxLocalTransform->m_xPosition - m_xFocus;
    std::optional<qcRayResult> wall = sector ? sector->RayCast(m_xFocus, way, node) : std::nullopt;
    if (wall) m_pxLocalTransform->m_xPosition = wall->m_axContacts[0].m_xPoint;
    // Comes last, since a wall may have changed the position it looks from.
    m_pxLocalTransform->LookAt(m_xFocus);
}
