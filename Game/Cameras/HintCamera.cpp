#include "Game/Cameras/HintCamera.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Veltra/Core/FrameTime.h"

constexpr float LookHeight = 85;

// ---- Numbers that go a part of their way in each frame

// Frames of nearly the same length go equally far, so that an uneven beat isn't seen.
static float GetPart(float factor, float step) {
    constexpr float Shortest = 0.2f, Grain = 0.4f;
    int row = step < Shortest ? 5 : int((step - Shortest) / Grain);
    return 1 - std::pow(1 - factor, row < 5 ? Grain * float(row + 1) : step);
}

static float GetHeading(const CVWorldNode& target) {
    qmVector back = qmQuatAxisZ(target.m_pxWorldTransform->m_xRotation);
    return qmAtan2(back.x, back.z);
}

// ---- Whom it follows

void CHintCamera::SetTarget(const CCameraTarget& target) {
    bool isNew = target.m_xNode.Get() != GetTargetNode();
    CStaticCamera::SetTarget(target);
    if (isNew) Snap();
}

// She climbs at once, and comes down softly.
qmVector CHintCamera::GetLookPoint(const qmVector& target) const {
    return {target.x, std::max(m_fFloor, target.y) + LookHeight, target.z};
}

// Far ahead of her when she comes nearer, so that it draws back in time.
qmVector CHintCamera::GetLead(const qmVector& movement) const {
    constexpr float Longest = 10;
    qmVector flat{movement.x, 0, movement.z};
    if (qmVectorLength(flat) > Longest) flat = qmVectorSetLength(flat, Longest);
    qmVector ahead = qmVectorNormalise({m_xLook.x - m_xEye.x, 0, m_xLook.z - m_xEye.z});
    qmVector aside{ahead.z, 0, -ahead.x};
    float distance = qmDistance(m_xEye, m_xLook);
    float x = qmDot(flat, aside) * 0.045f * distance;
    float z = std::min(0.0f, qmDot(flat, ahead)) * 0.12f * distance - 0.75f * std::abs(x);
    return aside * x + ahead * z + qmVector{0, std::min(0.0f, movement.y) * 0.01f * distance, 0};
}

// ---- Where it can stand

float CHintCamera::GetDistance() const {
    return 240 * m_fScale;
}

float CHintCamera::GetAngle() const {
    return qmAtan2(m_xEyeGoal.x - m_xLookGoal.x, m_xEyeGoal.z - m_xLookGoal.z);
}

qmVector CHintCamera::GetPlace(float angle) const {
    return m_xLookGoal + qmVector{qmSin(angle) * GetDistance(), 60 * m_fScale, qmCos(angle) * GetDistance()};
}

// The nearest one from which nothing hides her, or else the farthest one that there is. How much of its way is clear.
float CHintCamera::FindClearPlace(float angle) {
    constexpr int Tries = 32;
    float most = -1;
    for (int i = 0; i < 2 * Tries - 1; ++i) {
        float turn = float((i + 1) / 2) * qmPi / Tries;
        qmVector place = GetPlace(angle + (i % 2 ? turn : -turn));
        Sweep sweep = SweepSphere(m_xLookGoal, place);
        if (sweep.m_fWay <= most) continue;
        most = sweep.m_fWay;
        m_xEyeGoal = sweep.m_xEnd;
        if (most == 1) break;
    }
    return most;
}

void CHintCamera::Snap() {
    ResetView(m_bShowsFace);
    Settle();
}

void CHintCamera::ResetView(bool inFront) {
    const CVWorldNode* target = GetTargetNode();
    if (!target || !target->m_pxWorldTransform) return;
    m_xLastTarget = target->m_pxWorldTransform->m_xPosition;
    m_fFloor = m_xLastTarget.y;
    m_xLook = m_xLookGoal = GetLookPoint(m_xLastTarget);
    m_xLead = {0, 0, 0};
    m_fTurn = m_fHeldTime = m_fBetweenWalls = 0;
    m_bHeld = m_bSwings = false;

    const auto* model = dynamic_cast<const CVWorldNodeAdvanced*>(target);
    m_bShowsFace = inFront && model && model->GetActor();
    m_fFaceTime = m_bShowsFace ? 1.0f : 0;
    m_fFaceRest = 1.5f;
    if (m_bShowsFace) m_pxFace = new CVAttachedTransform(model->GetActor(), Name("j_spine_3_neck"));

    constexpr float SmallestScale = 0.35f;
    float angle = GetHeading(*target) + (inFront ? qmPi : 0);
    m_fScale = 1;
    float clear = FindClearPlace(angle);
    if (clear < 1) {
        m_fScale = std::max(clear, SmallestScale);
        FindClearPlace(angle);
    }
    m_xEye = m_xEyeGoal;
}

void CHintCamera::Approach(float step) {
    m_fScale = std::max(m_fScale - 0.025f * step, std::min(m_fScale, 0.35f));
}

// ---- Turns

void CHintCamera::Update() {
    constexpr float DeadZone = 0.15f;
    m_fStick = -Read(0);
    if (std::abs(m_fStick) < DeadZone) m_fStick = 0;
    if (m_fStick == 0) return;
    // Towards a wall it comes nearer instead.
    SideWall& wall = m_axSideWalls[m_fStick > 0];
    if (wall.m_bKnown) {
        Approach(g_fFrameStep);
    } else {
        m_fTurn = m_fStick * 2 * qmPi / 180 * g_fFrameStep;
    }
}

float CHintCamera::TakeTurn(float heading, float step) {
    if (m_fTurn != 0) return std::exchange(m_fTurn, 0.0f);
    if (!m_bSwings) return 0;
    float turn = qmAngleDiff(GetAngle(), heading), most = qmPi / 2 / 60 * step;
    m_bSwings = std::abs(turn) > most;
    return std::clamp(turn, -most, most);
}

// ---- Each frame

void CHintCamera::Follow(float step) {
    const CVWorldNode* node = GetTargetNode();
    if (!node || !node->m_pxWorldTransform) return;
    const qmVector& target = node->m_pxWorldTransform->m_xPosition;
    float heading = GetHeading(*node);

    // What counts as walking was measured in steps of this length.
    constexpr float MeasuredStep = 3, Jump = 100;
    qmVector movement = step > Jump ? qmVector{0, 0, 0} : (target - m_xLastTarget) * (MeasuredStep / step);
    m_xLastTarget = target;
    bool walks = qmDot(movement, movement) > 10;
    if (movement.x * movement.x + movement.z * movement.z > 10) m_bShowsFace = false;

    m_fFloor += (target.y - m_fFloor) * GetPart(0.1f, step);
    m_xLookGoal = GetLookPoint(target);
    bool leads = !m_bHeld && qmDot(movement, movement) > 9;
    qmVector lead = leads ? GetLead(movement * (2 / MeasuredStep)) : qmVector{0, 0, 0};
    m_xLead = qmVectorLerp(m_xLead, lead, GetPart(leads ? 0.025f : 0.005f, step));
    m_xLookGoal += m_xLead;
    m_xLookGoal.y = std::max(m_xLookGoal.y, target.y + LookHeight);

    float angle = GetAngle();
    float away = std::hypot(m_xEyeGoal.x - m_xLookGoal.x, m_xEyeGoal.z - m_xLookGoal.z);
    bool lags = away > GetDistance() + qmVectorLength(lead);
    constexpr float ShortTime = 5;
    if (m_fBetweenWalls <= ShortTime) {
        m_xEyeGoal = GetPlace(angle);
        bool isBehind = qmCos(angle - heading) > 0.8f;
        if (walks && !lags && m_fStick == 0 && isBehind) {
            m_bSwings = true;
        } else {
            FindClearPlace(angle);
        }
    }
    if (!walks) m_bSwings = false;
    if (float turn = TakeTurn(heading, step); turn != 0) m_xEyeGoal = GetPlace(GetAngle() + turn);

    m_xLook = qmVectorLerp(m_xLook, m_xLookGoal, GetPart(0.2f, step));
    qmVector wanted = qmVectorLerp(m_xEye, m_xEyeGoal, GetPart(0.1f, step));
    Sweep sweep = SweepSphere(m_xEye, wanted);
    m_bHeld = sweep.m_fWay < 1;
    m_fHeldTime = m_bHeld ? m_fHeldTime + step : 0;
    bool isLost =
        lags && m_fHeldTime > 20 && (qmDistance(sweep.m_xEnd, wanted) > 270 || qmDistance(sweep.m_xEnd, m_xLook) > 250);
    if (isLost || m_fBetweenWalls > 40) {
        ResetView(false);
    } else {
        m_xEye = sweep.m_xEnd;
        if (m_bHeld && !walks) m_xEyeGoal = m_xEye;
        if (m_bHeld && m_fStick != 0) Approach(step);
        if (!m_bHeld && (walks || m_fStick != 0)) m_fScale = std::min(1.0f, m_fScale + 0.01f * step);
        AvoidSideWalls(target, step);
    }
    ShowView();
}

void CHintCamera::ShowView() {
    m_fFaceRest -= g_fFrameTime;
    if (m_fFaceRest <= 0) m_bShowsFace = false;
    m_fFaceTime = std::clamp(m_fFaceTime + (m_bShowsFace ? g_fFrameTime : -g_fFrameTime), 0.0f, 1.0f);
    if (m_fOwnFieldOfView == 0) m_fOwnFieldOfView = m_xFieldOfView[0];
    qmVector seen = m_xLook;
    float part = CVEvaluateRamp(CVRampKind::EaseOut, m_fFaceTime);
    if (part > 0) {
        m_pxFace->Update();
        seen = qmVectorLerp(seen, m_pxFace->m_xPosition, part);
    }
    SetFieldOfView(m_fOwnFieldOfView * (1 - part * 2 / 3));
    SetView(m_xEye, seen);
}

void CHintCamera::OnDeselected(float time) {
    if (m_fOwnFieldOfView != 0) SetFieldOfView(std::exchange(m_fOwnFieldOfView, 0.0f));
    CStaticCamera::OnDeselected(time);
}

// ---- Walls

static CQueryOptions IgnoreTarget(const CVWorldNode* target) {
    return {.m_pxIgnored = target, .m_iGroups = qcGroupCamera};
}

CHintCamera::Sweep CHintCamera::SweepSphere(const qmVector& from, const qmVector& to) const {
    auto* world = dynamic_cast<CGameMode_World*>(&GetTargetNode()->GetWorld());
    qmVector way = to - from;
    constexpr float Nothing = 0.0001f, Gap = 1.5f;
    if (!world || qmVectorLength(way) < Nothing) return {to};
    // The picture begins at the near plane, whose corners lie farther away than its middle.
    float side = std::tan(m_xFieldOfView[0] / 2 * qmPi / 180);
    qcShape sphere{qcGeometryType::Sphere, qcSphere{{0, 0, 0}, m_fNear * std::sqrt(1 + 2 * side * side) + 1}};
    std::vector<CHit> hits = CShapeCast(*world, sphere, from, way, IgnoreTarget(GetTargetNode()));
    // Who stands close to her doesn't stop it on its way out.
    std::erase_if(hits, [&](const CHit& hit) { return hit.m_fFraction == 0 && qmDot(hit.m_xNormal, way) > 0; });
    if (hits.empty()) return {to};
    float clear = std::min(hits[0].m_fFraction, 0.999f);
    return {from + way * clear + hits[0].m_xNormal * Gap, clear};
}

// Turns away from what would soon hide her.
void CHintCamera::AvoidSideWalls(const qmVector& target, float step) {
    for (SideWall& wall : m_axSideWalls) {
        constexpr float Left = 20;  // the place where it was seen
        if (qmDistance(wall.m_xSeenFrom, m_xLookGoal) > Left) wall.m_bKnown = false;
    }
    auto* world = dynamic_cast<CGameMode_World*>(&GetTargetNode()->GetWorld());
    if (!world) return;
    qmVector chest = target + qmVector{0, 130, 0}, toHer = qmVectorNormalise(chest - m_xEye);
    qmVector aside = qmVectorSetLength({-toHer.z, 0, toHer.x}, m_fNear + 1);  // where a turn above 0 leads
    float nearest = 0;
    int hitCount = 0, side = 0;
    for (int i = 0; i < 2; ++i) {
        qmVector start = m_xEye + aside * (i == 0 ? -1.0f : 1.0f);
        std::vector<CHit> hits = CRayCast(*world, start, chest - start, IgnoreTarget(GetTargetNode()));
        if (hits.empty()) continue;
        qmVector toWall = hits[0].m_xPoint - m_xEye;
        constexpr float Wide = 0.342f;  // cosine of 70 degrees
        if (qmDot(qmVectorNormalise(toWall), toHer) <= Wide) continue;
        float distance = qmVectorLength(toWall);
        if (hitCount++ == 0 || distance < nearest) nearest = distance, side = i;
    }
    m_fBetweenWalls = hitCount == 2 ? m_fBetweenWalls + step : 0;
    if (hitCount == 0) {
        for (SideWall& wall : m_axSideWalls) wall.m_bKnown = false;
        return;
    }
    if (!std::exchange(m_axSideWalls[side].m_bKnown, true)) m_axSideWalls[side].m_xSeenFrom = m_xLookGoal;
    m_fTurn += 0.04f * float(hitCount) * std::min(step, 3.0f) * (side == 0 ? 1.0f : -1.0f);
}

// ---- Its node

void CHintCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECHintCamera>();
    if (!settings || !GetGameCamera()) return;
    GetGameCamera()->SetTarget({settings->m_pxTarget});
    constexpr CVControllerChannelDesc Channels[] = {{"Yaw", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {{0, qiCStickX}};
    GetGameCamera()->ListenTo(int(settings->m_iPlayer), Channels, bindings);
}
