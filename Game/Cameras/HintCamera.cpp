#include "Game/Cameras/HintCamera.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>
#include <vector>

#include "Game/World/GameWorld.h"
#include "Veltra/Core/FrameTime.h"

constexpr float LookHeight = 85, HeadHeight = 130;  // above her feet
constexpr float Distance = 240, Height = 60;        // from the point that it looks at
constexpr float LeastScale = 0.35f;
constexpr float Measured = 3;  // frames, for whose movements the limits are made

// The part of its way that something goes in this time. In frames of nearly the same length it goes equally far: none
// of the usual ones, 1 or 2 long, is near the end of a grain. What is left of the way is cut to 500ths as well.
static float GetPart(float factor, float step) {
    constexpr float Shortest = 0.1f, Longest = 2.1f, Grain = 0.4f;
    if (step < Shortest || step >= Longest) return 1 - std::pow(1 - factor, step);
    return 1 - std::pow(std::trunc((1 - factor) * 500) / 500, (std::floor((step - Shortest) / Grain) + 1) * Grain);
}

static qmVector Level(const qmVector& v) {
    return {v.x, 0, v.z};
}

static qmVector GetDirection(float angle) {
    return {qmSin(angle), 0, qmCos(angle)};
}

static float GetAngle(const qmVector& way) {
    return qmAtan2(way.x, way.z);
}

// ---- Whom it follows

void CHintCamera::SetTarget(const CCameraTarget& target) {
    const bool isNew = target.m_xNode.Get() != GetTargetNode();
    CStaticCamera::SetTarget(target);
    if (isNew) Snap();
}

void CHintCamera::Walk(float step) {
    constexpr float Jump = 100;                            // no frame lasts so long: nobody has walked
    constexpr float Walking = 10 / (Measured * Measured);  // squared
    const CVTransform& place = *GetTargetNode()->m_pxWorldTransform;
    m_xMovement = step > Jump ? qmVector{0, 0, 0} : (place.m_xPosition - m_xTarget) * (1 / step);
    m_xTarget = place.m_xPosition;
    m_fHeading = GetTargetHeading();
    m_bMoves = qmDot(m_xMovement, m_xMovement) > Walking;
    m_bStands = qmDot(Level(m_xMovement), Level(m_xMovement)) <= Walking;
    m_fFloor += (m_xTarget.y - m_fFloor) * GetPart(0.1f, step);
    if (!m_bStands && m_fCloseUp == 1) SetCloseUp({}, false);
}

// The angle behind her.
float CHintCamera::GetTargetHeading() const {
    return GetAngle(qmQuatAxisZ(GetTargetNode()->m_pxWorldTransform->m_xRotation));
}

qmVector CHintCamera::ComputeLookPoint() const {
    constexpr float MostBelow = 0.53f * LookHeight;
    return {m_xTarget.x, std::max(m_fFloor, m_xTarget.y - MostBelow) + LookHeight, m_xTarget.z};
}

// Who comes nearer or goes aside is looked at from farther ahead, so that it draws back in time.
qmVector CHintCamera::FindLead() const {
    constexpr float Longest = 10;
    qmVector level = Level(m_xMovement);
    if (qmVectorLength(level) > Longest) level = qmVectorSetLength(level, Longest);
    const qmQuat& view = GetTransform()->m_xRotation;
    const float distance = qmDistance(m_xEye, m_xLook);
    const float x = qmDot(level, qmQuatAxisX(view)) * 0.045f * distance;
    const float y = std::min(qmDot(m_xMovement, qmQuatAxisY(view)), 0.0f) * 0.01f * distance;
    const float z = std::min(qmDot(level, qmQuatAxisZ(view)), 0.0f) * 0.12f * distance - 0.75f * std::abs(x);
    return qmQuatRotateVector(view, {x, y, z});
}

bool CHintCamera::LooksHerWay() const {
    return qmDot(qmQuatNegAxisZ(GetTransform()->m_xRotation), GetDirection(m_fHeading)) > 0.8f;
}

// ---- Where it can stand

float CHintCamera::GetFollowDistance() const {
    return Distance * m_fScale;
}

qmVector CHintCamera::GetPlace(float angle) const {
    return m_xLookGoal + GetDirection(angle) * GetFollowDistance() + qmVector{0, m_fElevation * m_fScale, 0};
}

// The first thing that it would touch on its way.
std::optional<CHit> CHintCamera::Sweep(const qmVector& from, const qmVector& to) const {
    auto* world = CGetGameWorld(*GetTargetNode());
    if (!world) return std::nullopt;
    const qcShape sphere{qcGeometryType::Sphere, qcSphereData{{0, 0, 0}, GetNearPlane() + 1}};
    const CQueryOptions options{.m_pxIgnored = GetTargetNode(), .m_iGroups = qcGroupCamera, .m_iMost = 8};
    const std::vector<CHit> hits = CShapeCast(*world, sphere, from, to - from, options);
    // What it touches at its start doesn't hold it on its way out.
    const auto holds = [&](const CHit& hit) { return hit.m_fFraction > 0 || qmDot(hit.m_xNormal, to - from) < 0; };
    const auto hit = std::ranges::find_if(hits, holds);
    return hit == hits.end() ? std::nullopt : std::optional(*hit);
}

constexpr int Directions = 32;

// The part of its distance that it can keep on some side. 1: nothing is in its way on one of them.
float CHintCamera::ProbeHeightScale(float angle) const {
    float most = 0;
    for (int i = 0; i < Directions && most < 1; ++i) {
        const std::optional<CHit> hit = Sweep(m_xLookGoal, GetPlace(angle + float(i) * 2 * qmPi / Directions));
        most = std::max(most, hit ? hit->m_fFraction : 1);
    }
    return most;
}

// What would hide her from there.
std::optional<CHit> CHintCamera::TestViewAtYaw(float angle) const {
    return Sweep(m_xLook, GetPlace(angle));
}

// Goes to the nearest place on either side from which nothing hides her, or else to the one with most room.
void CHintCamera::FindClearYaw() {
    float most = -1;
    const auto isClear = [&](float angle) {
        const std::optional<CHit> hit = TestViewAtYaw(angle);
        const float part = hit ? hit->m_fFraction : 1;
        if (part > most) m_xEyeGoal = qmVectorLerp(m_xLook, GetPlace(angle), part);
        most = std::max(most, part);
        return !hit;
    };
    if (isClear(m_fAngle)) return;
    const float side = m_fAngle == m_fHeading ? -1 : 1;
    for (int i = 1; i < Directions; ++i) {
        const float aside = side * float(i) * qmPi / Directions;
        if (isClear(m_fAngle + aside) || isClear(m_fAngle - aside)) return;
    }
}

void CHintCamera::Snap() {
    ResetView(CCameraView::Behind);
    UpdateLocation();
}

void CHintCamera::ResetView(CCameraView view) {
    PlaceAnew(view);
}

bool CHintCamera::PlaceAnew(CCameraView view) {
    const CVWorldNode* target = GetTargetNode();
    if (!target || !target->m_pxWorldTransform) return false;
    const bool isBehind = view == CCameraView::Behind;
    SetCloseUp(isBehind ? Name() : Name("j_spine_3_neck"), true);
    m_xTarget = target->m_pxWorldTransform->m_xPosition;
    m_fFloor = m_xTarget.y;
    m_xLookGoal = ComputeLookPoint();
    m_xLead = {0, 0, 0};
    m_fScale = 1;
    m_fElevation = Height;
    m_fHeading = GetTargetHeading();
    const float angle = m_fHeading + (isBehind ? 0 : qmPi);
    constexpr float Tight = 100, Far = 250;
    const float room = ProbeHeightScale(angle);
    m_fScale = std::max(room, LeastScale);
    const bool isTight = room <= Tight / (Distance + GetNearPlane() + 1);
    if (isTight && qmDistance(m_xEye, m_xLookGoal) < Far) return false;
    CancelRecentre();
    m_xLook = m_xLookGoal;
    m_fAngle = angle;
    FindClearYaw();  // else it would look out of the wall that she has her back to
    m_xEye = m_xEyeGoal;
    m_fHitTime = 0;
    m_bHit = m_bSteered = false;
    m_iWalls = 0;
    return true;
}

// ---- Turns

void CHintCamera::Update() {
    constexpr float DeadZone = 0.15f, Elsewhere = 20;
    const float step = g_fFrameTime * 60, turn = -Read(0) * step;
    if (qmDistance(m_xWallPlace, m_xLookGoal) > Elsewhere) m_abWall = {};
    m_bZoomed = false;
    m_bSteered = std::abs(turn) >= DeadZone;
    m_eStick.reset();
    if (!m_bSteered) return m_eBlocked.reset();
    const Side side = turn > 0 ? Up : Down;
    if (m_eBlocked == side) return;
    if (m_abWall[side]) return ZoomIn(step);
    m_eStick = side;
    m_eBlocked.reset();
    m_abWall = {};
    BeginYawTurn(qmRadians(turn * 2));
}

void CHintCamera::BeginYawTurn(float angle) {
    m_fTurn = angle;
    m_xYawTurn.reset();
}

void CHintCamera::BeginRecentre(float angle, const Recentre& how) {
    constexpr float Rates[] = {1 / 600.0f, 1 / 240.0f, 1 / 120.0f, 1 / 60.0f, 1 / 30.0f};
    const float rate = size_t(how.m_iSpeed) < std::size(Rates) ? Rates[how.m_iSpeed] : 0;
    if (!how.m_bKeepsYaw) {
        const bool isOpposite = !how.m_bExact && std::abs(qmAngleDiff(m_fAngle, angle)) > qmPi / 2;
        m_xYawTurn = {isOpposite ? angle - qmPi : angle, rate * qmPi / 2};
        m_fTurn = 0;
    }
    if (how.m_eElevation == Elevation::Keep) return;
    m_xZoomTween = {how.m_eElevation == Elevation::Near ? 0 : Height, rate * 500};
}

void CHintCamera::CancelRecentre() {
    m_xYawTurn.reset();
    m_xZoomTween.reset();
}

// Goes on by so much as the rate allows, or without one all the way. True: it is there.
static bool Approach(float way, float rate, float step, float& value) {
    const float part = rate > 0 ? std::clamp(way, -rate * step, rate * step) : way;
    value += part;
    return part == way;
}

void CHintCamera::UpdateYaw(float step) {
    m_fAngle += std::exchange(m_fTurn, 0.0f);
    if (m_xYawTurn) {
        const float way = qmAngleDiff(m_fAngle, m_xYawTurn->m_fGoal);
        if (Approach(way, m_xYawTurn->m_fRate, step, m_fAngle)) m_xYawTurn.reset();
    }
    const qmVector way = m_xEyeGoal - m_xLookGoal;
    m_xEyeGoal = m_xLookGoal + GetDirection(m_fAngle) * qmVectorLength(Level(way)) + qmVector{0, way.y, 0};
}

// Who walks on is soon seen from the usual height again.
void CHintCamera::UpdateZoomTween(float step) {
    if (!m_xZoomTween && !m_bMoves) return;
    const Tween tween = m_xZoomTween.value_or(Tween{Height, 1.5f});
    if (Approach(tween.m_fGoal - m_fElevation, tween.m_fRate, step, m_fElevation)) m_xZoomTween.reset();
}

void CHintCamera::ZoomIn(float step) {
    if (!std::exchange(m_bZoomed, true)) m_fScale = std::max(m_fScale - 0.025f * step, LeastScale);
}

void CHintCamera::ZoomOut(float step) {
    if (!m_bZoomed) m_fScale = std::min(m_fScale + 0.01f * step, 1.0f);
}

// ---- Each frame

void CHintCamera::UpdatePosition(float step) {
    if (!GetTargetNode() || !GetTargetNode()->m_pxWorldTransform) return;
    Walk(step);
    Draw(step);
    UpdateZoomTween(step);
    UpdateYaw(step);
    if (!Move(step)) return;
    AvoidSideWalls(step);
    ShowView();
}

// She draws it after her.
void CHintCamera::Draw(float step) {
    constexpr float Still = 3 / Measured, Briefly = 5;
    constexpr float Near = 235, Quickness = qmRadians(0.4f), Least = qmRadians(2), Most = qmRadians(12);
    const bool leads = !m_bHit && qmVectorLength(m_xMovement) > Still;
    const qmVector lead = leads ? FindLead() : qmVector{0, 0, 0};
    m_xLead = qmVectorLerp(m_xLead, lead, GetPart(leads ? 0.025f : 0.005f, step));
    m_xLookGoal = ComputeLookPoint() + m_xLead;
    m_xLookGoal.y = std::max(m_xLookGoal.y, m_xTarget.y + LookHeight);

    const qmVector rope = Level(m_xEyeGoal - m_xLookGoal);
    m_bLags = (qmVectorLength(rope) - GetFollowDistance()) / step > qmVectorLength(lead);
    // With a wall behind it, it can't draw back from her: it goes round her, the faster the nearer she comes.
    const float tooNear = m_bHit && m_bMoves ? Near - qmDistance(m_xEye, m_xLook) : 0;
    if (tooNear > 0 || (m_iWalls == 2 && m_fWallTime > Briefly)) {
        FindClearYaw();
        const float angle = GetAngle(m_xEye - m_xLookGoal), most = std::clamp(tooNear * Quickness, Least, Most);
        const float turn = qmAngleDiff(angle, GetAngle(m_xEyeGoal - m_xLookGoal));
        m_xEyeGoal = GetPlace(angle + std::clamp(turn, -most, most));
        m_eBlocked = m_eStick;
    } else {
        m_xEyeGoal = GetPlace(GetAngle(rope));
        if (m_bMoves && !m_bLags && !m_eStick && LooksHerWay()) BeginRecentre(m_fHeading, {});
    }
    if (!m_bMoves) CancelRecentre();
    m_fAngle = GetAngle(m_xEyeGoal - m_xLookGoal);
}

// Goes there, or along what is in its way. False: this leaves it less than half of its way.
bool CHintCamera::SweepMove(const qmVector& goal) {
    constexpr float OffWall = 0.1f;
    const qmVector start = m_xEye, way = goal - start;
    qmVector to = goal;
    m_bHit = false;
    for (int i = 0; i < 2; ++i) {
        const std::optional<CHit> hit = Sweep(m_xEye, to);
        if (!hit) {
            m_xEye = to;
            break;
        }
        m_bHit = true;
        m_xEye = qmVectorLerp(m_xEye, to, hit->m_fFraction) + hit->m_xNormal * OffWall;
        to = m_xEye + CProjectOntoPlane(to - m_xEye, hit->m_xNormal);
    }
    return qmDot(m_xEye - start, way) >= qmDot(way, way) / 2;
}

// False: it was stuck, and begins anew behind her.
bool CHintCamera::Move(float step) {
    constexpr float Nearest = 140;  // else she would fill the picture
    const qmVector goal = qmVectorLerp(m_xEye, m_xEyeGoal, GetPart(0.1f, step));
    m_xLook = qmVectorLerp(m_xLook, m_xLookGoal, GetPart(0.2f, step));
    m_fHitTime = SweepMove(goal) ? 0 : m_fHitTime + step;
    m_fWallTime = m_iWalls > 0 ? m_fWallTime + step : 0;
    const bool isFar = qmDistance(m_xEye, goal) > 270 || qmDistance(m_xEye, m_xLook) > 250;
    const bool isInHerWay = m_bHit && m_bMoves && qmDistance(m_xEye, m_xLook) < Nearest;
    const bool isStuck = isInHerWay || (m_iWalls == 2 && m_fWallTime > 40) || (m_bLags && isFar && m_fHitTime > 20);
    if (isStuck && PlaceAnew(CCameraView::Behind)) return false;
    if (m_bHit) {
        if (m_bStands) m_xEyeGoal = m_xEye;
        if (m_bSteered) ZoomIn(step);
        m_eBlocked = m_eStick;
    } else if (m_bMoves || m_bSteered) {
        ZoomOut(step);
    }
    return true;
}

// A wall that comes into the picture from a side turns it away.
void CHintCamera::AvoidSideWalls(float step) {
    constexpr float InPicture = 0.342f, Quickness = 0.04f;
    auto* world = CGetGameWorld(*GetTargetNode());
    if (!world) return;
    const qmVector head = m_xTarget + qmVector{0, HeadHeight, 0}, way = head - m_xEye;
    const qmVector aside = qmVectorSetLength({-way.z, 0, way.x}, GetNearPlane() + 1);
    float nearest = std::numeric_limits<float>::max();
    Side side = Up;
    int hits = 0;
    m_iWalls = 0;
    for (Side each : {Up, Down}) {
        const qmVector from = m_xEye + aside * GetSign(each);
        const auto hit =
            CRayCast(*world, from, head - from, {.m_pxIgnored = GetTargetNode(), .m_iGroups = qcGroupCamera});
        if (hit.empty()) continue;
        ++hits;
        const qmVector seen = hit[0].m_xPoint - m_xEye;
        if (qmDot(qmVectorNormalise(seen), qmVectorNormalise(way)) <= InPicture) continue;
        ++m_iWalls;
        if (qmVectorLength(seen) < nearest) nearest = qmVectorLength(seen), side = each;
    }
    if (m_iWalls == 0) {
        m_abWall = {};
        return;
    }
    if (!std::exchange(m_abWall[side], true)) m_xWallPlace = m_xLookGoal;
    BeginYawTurn(-GetSign(side) * Quickness * float(hits) * step);
}

// ---- The view

void CHintCamera::SetCloseUp(Name part, bool atOnce) {
    const auto* model = dynamic_cast<const CVWorldNodeAdvanced*>(GetTargetNode());
    m_bCloseUp = part && model && model->GetActor();
    if (m_bCloseUp) m_pxShown = new CVAttachedTransform(model->GetActor(), part);
    if (atOnce) m_fCloseUp = m_bCloseUp ? 1.0f : 0.0f;
}

void CHintCamera::ShowView() {
    m_fCloseUp = std::clamp(m_fCloseUp + (m_bCloseUp ? g_fFrameTime : -g_fFrameTime), 0.0f, 1.0f);
    const float part = CVEvaluateRamp(CVRampKind::EaseOut, m_fCloseUp);
    qmVector seen = m_xLook;
    if (part > 0) {
        m_pxShown->Update();
        seen = qmVectorLerp(seen, m_pxShown->m_xPosition, part);
    }
    SetFieldOfView(m_fOwnFieldOfView * (1 - part * 2 / 3));
    SetView(m_xEye, seen);
}

void CHintCamera::OnSelected() {
    m_fOwnFieldOfView = GetFieldOfViewAim();
    CStaticCamera::OnSelected();
}

void CHintCamera::OnDeselected(float time) {
    SetCloseUp({}, true);  // she is seen from elsewhere meanwhile, and walks on
    SetFieldOfView(m_fOwnFieldOfView);
    CStaticCamera::OnDeselected(time);
}

// ---- Its node

void CHintCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECHintCamera>();
    if (!settings) return;
    GetGameCamera()->SetTarget({settings->m_pxTarget});
    constexpr CVControllerChannelDesc Channels[] = {{"Yaw", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {{0, qiCStickX}};
    GetGameCamera()->ListenTo(int(settings->m_iPlayer), Channels, bindings);
}
