/*
 * Keeps a camera on a sphere round its target, as a yaw, a pitch and a distance in m_xPlace, with
 * both angles in radians. Sticks and setters change that place within the limits, and
 * UpdatePosition turns it into an offset from the target, so the camera comes along when the
 * target moves. A ray from the target outwards tells how much of the distance is free of walls.
 */
#include "Game/Cameras/FollowCamera.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Veltra/Core/FrameTime.h"

void CFollowCamera::Configure(const CECFollowCamera& settings) {
    m_xSettings = settings;
    // The clamps below compare radians, so the limits must be converted before them. Only the copy
    // is changed: configuring again from the same settings doesn't convert twice.
    for (float& limit : m_xSettings.m_afPitchLimits) limit = qmRadians(limit);
    m_xPlace.m_fPitch = CClampBetween(m_xPlace.m_fPitch, m_xSettings.m_afPitchLimits);
    m_xPlace.m_fDistance = CClampBetween(m_xPlace.m_fDistance, m_xSettings.m_afDistanceLimits);
}

// Upwards is below 0.
static std::pair<float, float> DirectionToYawPitch(const qmVector& way) {
    // Undoes GetOffset, given the way from the camera to its target: from 100 above and 100
    // behind, way is {0, -100, 100}, which gives yaw 0 and a pitch of 45 degrees.
    return {qmAtan2(way.x, way.z), -qmAtan2(way.y, std::hypot(way.x, way.z))};
}

void CFollowCamera::PlaceAt(const qmVector& place) {
    const CVWorldNode* target = GetTargetNode();
    const qmVector way = (target ? target->m_pxWorldTransform->m_xPosition : qmVector()) - place;
    const auto [yaw, pitch] = DirectionToYawPitch(way);
    m_xPlace = {yaw, CClampBetween(pitch, m_xSettings.m_afPitchLimits),
                CClampBetween(qmVectorLength(way), m_xSettings.m_afDistanceLimits)};
    UpdateLocation();
}

// Unlike Update, this doesn't ask whether a wall is in the way; in modes 1 and 2 UpdatePosition
// draws the camera in instead.
void CFollowCamera::SetAngles(float yaw, float pitch) {
    m_xPlace.m_fYaw = yaw;
    m_xPlace.m_fPitch = CClampBetween(pitch, m_xSettings.m_afPitchLimits);
    UpdateLocation();
}

void CFollowCamera::SetDistance(float distance) {
    m_xPlace.m_fDistance = CClampBetween(distance, m_xSettings.m_afDistanceLimits);
    UpdateLocation();
}

void CFollowCamera::SetRates(float pitch, float yaw, float zoom) {
    m_xSettings.m_fPitchRate = pitch;
    m_xSettings.m_fYawRate = yaw;
    m_xSettings.m_fZoomRate = zoom;
}

void CFollowCamera::Update() {
    if (m_xSettings.m_bIgnoresInput) return;
    Place place = m_xPlace;
    place.m_fYaw = qmWrapAngle(place.m_fYaw + g_fFrameTime * qmRadians(m_xSettings.m_fYawRate) * Read(Yaw));
    place.m_fPitch =
        CClampBetween(place.m_fPitch + g_fFrameTime * qmRadians(m_xSettings.m_fPitchRate) * -ReadUpwards(Pitch),
                      m_xSettings.m_afPitchLimits);
    place.m_fDistance = CClampBetween(place.m_fDistance + g_fFrameTime * m_xSettings.m_fZoomRate * Read(Zoom),
                                      m_xSettings.m_afDistanceLimits);
    constexpr int StopsAtWalls = 1;
    // In mode 1 a step that would put a wall between them is dropped whole, turn and zoom alike,
    // which is why Update works on a copy.
    if (m_xSettings.m_iCollisionMode != StopsAtWalls || CollideDistance(place) == 1) m_xPlace = place;
}

qmVector CFollowCamera::GetOffset(const Place& place) const {
    float flat = place.m_fDistance * qmCos(place.m_fPitch);
    return {-flat * qmSin(place.m_fYaw), place.m_fDistance * qmSin(place.m_fPitch), -flat * qmCos(place.m_fYaw)};
}

float CFollowCamera::CollideDistance(const Place& place) const {
    CVWorldNode* node = GetTargetNode() ? GetTargetNode() : m_xNode.Get();
    auto* world = node ? CGetGameWorld(*node) : nullptr;
    if (!world) return 1;
    std::vector<CHit> hits = CRayCast(*world, GetTargetPosition().m_xPosition, GetOffset(place), {.m_pxIgnored = node});
    return hits.empty() ? 1 : hits[0].m_fFraction;
}

void CFollowCamera::UpdatePosition(float) {
    qmVector target = GetTargetPosition().m_xPosition;
    const int mode = m_xSettings.m_iCollisionMode;
    // m_xPlace keeps its full distance: at 500 with a hit at 0.4 the camera stands 200 away, and
    // goes back out once the way is free.
    const float part = mode == 1 || mode == 2 ? CollideDistance(m_xPlace) : 1;
    SetView(target + GetOffset(m_xPlace) * part, target);
}

void CFollowCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECFollowCamera>();
    if (!settings) return;
    auto& camera = static_cast<CFollowCamera&>(*GetGameCamera());
    camera.SetTarget({settings->m_pxTarget, {}, {0, settings->m_fHeight, 0}});
    constexpr CVControllerChannelDesc Channels[] = {
        {"Yaw", qiAutoRepeat}, {"Pitch", qiAutoRepeat}, {"Zoom", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {{0, qiCStickX}, {1, qiCStickY}, {2, qiStickY}};
    camera.ListenTo(int(settings->m_iPlayer), Channels, bindings);
    camera.Configure(*settings);
    // Comes last, as it measures from the target and clamps to the limits set above.
    if (m_pxLocalTransform) camera.PlaceAt(m_pxLocalTransform->m_xPosition);
}
