#include "Game/Cameras/HintCamera.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "Game/Common/Locks.h"
#include "Game/Common/Prompt.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Veltra/Core/FrameTime.h"

constexpr float HeadHeight = 130;  // above her feet
constexpr float Nearest = 0.5f;    // the part of its distance to her that it keeps near walls, if it can
constexpr float NearestByHand = 0.3f;
constexpr float Standing = 0.3f, Walking = 3.16f;  // speeds in three frames
constexpr float Degree = qmPi / 180, Aside = 15 * Degree;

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

void CHintCamera::SetStand(float height, float distance) {
    constexpr float LookPart = 0.586f;  // it looks down a little
    m_fHeight = height;
    m_fDistance = distance;
    m_fLookHeight = height * LookPart;
}

// She climbs at once, and comes down softly.
qmVector CHintCamera::GetLookPoint(const qmVector& target) const {
    return {target.x, std::max(m_fFloor, target.y) + m_fLookHeight, target.z};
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

qmVector CHintCamera::GetPlace(float angle) const {
    return m_xLookGoal + qmVector{qmSin(angle) * m_fDistance, m_fHeight - m_fLookHeight, qmCos(angle) * m_fDistance};
}

qmVector CHintCamera::GetHead() const {
    return m_xLastTarget + qmVector{0, HeadHeight, 0};
}

// The part of the way from her head to this place that nothing blocks.
float CHintCamera::GetClearPart(const qmVector& place, Obstacles obstacles) const {
    auto* world = CGetGameWorld(*GetTargetNode());
    if (!world) return 1;
    // The picture begins at the near plane, whose corners lie farther away than its middle.
    float side = std::tan(m_xFieldOfView.GetTarget()[0] / 2 * Degree);
    qcShape sphere{qcGeometryType::Sphere, qcSphere{{0, 0, 0}, m_fNear * std::sqrt(1 + 2 * side * side) + 1}};
    // Lamp posts, trees and furniture fade before a camera, and so do people.
    const bool all = obstacles == Obstacles::All;
    const CQueryOptions options{.m_pxIgnored = GetTargetNode(),
                                .m_iGroups = all ? 0u : qcGroupCamera,
                                .m_iExcludedGroups = all ? 0u : qcGroupMoving};
    qmVector way = place - GetHead();
    std::vector<CHit> hits = CShapeCast(*world, sphere, GetHead(), way, options);
    // What it touches at her head doesn't stop it on its way out.
    std::erase_if(hits, [&](const CHit& hit) { return hit.m_fFraction == 0 && qmDot(hit.m_xNormal, way) > 0; });
    return hits.empty() ? 1 : hits[0].m_fFraction;
}

// Beside a wall half the picture would be that wall.
float CHintCamera::GetWayFromWalls(const CVTransform& view) const {
    constexpr float Room = 70;
    auto* world = CGetGameWorld(*GetTargetNode());
    if (!world) return 0;
    auto getRoom = [&](float side) {
        std::vector<CHit> hits = CRayCast(*world, view.m_xPosition, qmQuatAxisX(view.m_xRotation) * (side * Room),
                                          {.m_iGroups = qcGroupCamera, .m_iExcludedGroups = qcGroupMoving});
        return hits.empty() ? Room : hits[0].m_fFraction * Room;
    };
    return (getRoom(1) - getRoom(-1)) / 2;
}

// The nearest angle with room on both sides, or else the one with most room.
float CHintCamera::FindClearAngle(float angle) const {
    constexpr int Tries = 32;
    float best = angle, most = -1;
    for (int i = 0; i < 2 * Tries - 1 && most < 1; ++i) {
        float turn = float((i + 1) / 2) * qmPi / Tries, other = angle + (i % 2 ? turn : -turn), room = 1;
        for (float side : {-Aside, 0.0f, Aside}) {
            room = std::min(room, GetClearPart(GetPlace(other + side), Obstacles::All));
        }
        if (room > most) most = room, best = other;
    }
    return best;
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
    m_fAngle = FindClearAngle(GetHeading(*target) + (inFront ? qmPi : 0));
    m_xEye = GetPlace(m_fAngle);
    m_fReach = GetClearPart(m_xEye);

    const auto* model = dynamic_cast<const CVWorldNodeAdvanced*>(target);
    m_bShowsFace = inFront && model && model->GetActor();
    m_fFaceTime = m_bShowsFace ? 1.0f : 0;
    if (m_bShowsFace) m_pxFace = new CVAttachedTransform(model->GetActor(), Name("j_spine_3_neck"));
}

// ---- Turns

void CHintCamera::Update() {
    constexpr float DeadZone = 0.15f;
    m_fStick = CLock::IsLocked(CLocked::Prompts) ? 0 : Read(0);  // to the right: she sees what is there
    if (std::abs(m_fStick) < DeadZone) m_fStick = 0;
}

// Turns towards the side with more room, so that no wall comes between her and the camera.
float CHintCamera::GetTurnFromWalls() const {
    float more = 0;
    for (float side : {Aside, 2 * Aside}) {
        more += GetClearPart(GetPlace(m_fAngle + side)) - GetClearPart(GetPlace(m_fAngle - side));
    }
    return std::clamp(more, -1.0f, 1.0f) * 3 * Degree;
}

// Whom she could talk to, or stroke, isn't hidden behind her: the camera goes aside, to where nothing else is in the
// way. Nothing: there is nobody.
std::optional<float> CHintCamera::GetTurnAside() const {
    constexpr float Near = 300, Fastest = 1.2f * Degree, Beside[] = {50 * Degree, 70 * Degree, 35 * Degree};
    std::optional<qmVector> other = CPrompt::FindPartner();
    const qmVector way = other.value_or(m_xLastTarget) - m_xLastTarget;
    if (!other || qmVectorLength(way) > Near) return std::nullopt;
    const float hidden = qmAtan2(-way.x, -way.z), away = qmAngleDiff(hidden, m_fAngle);
    if (std::abs(away) >= Beside[0]) return 0;
    float goal = hidden + std::copysign(Beside[0], away);
    for (float beside : {Beside[0], -Beside[0], Beside[1], -Beside[1], Beside[2], -Beside[2]}) {
        const float angle = hidden + std::copysign(beside, beside * away);
        if (GetClearPart(GetPlace(angle), Obstacles::All) < 1) continue;
        goal = angle;
        break;
    }
    return std::clamp(qmAngleDiff(m_fAngle, goal) * 0.06f, -Fastest, Fastest);
}

float CHintCamera::GetTurn(float heading, float speed) const {
    auto turnTo = [&](float angle, float most) { return std::clamp(qmAngleDiff(m_fAngle, angle), -most, most); };
    if (m_fStick != 0) {
        // Along a wall it comes nearer, and hurries past where it is too near.
        const float turn = m_fStick * 2 * Degree;
        return GetClearPart(GetPlace(m_fAngle + turn)) < NearestByHand ? turn * 4 : turn;
    }
    const bool keepsTurn = m_bTurnedByHand && speed < Standing;
    if (m_fReach < (keepsTurn ? NearestByHand : Nearest)) return turnTo(FindClearAngle(m_fAngle), 8 * Degree);
    if (speed < Standing) {
        if (keepsTurn) return 0;
        if (std::optional<float> aside = GetTurnAside()) return *aside;
        bool isHidden = GetClearPart(GetPlace(m_fAngle), Obstacles::All) < 1;
        if (isHidden) return turnTo(FindClearAngle(m_fAngle), 2 * Degree);
        // Who has come towards the camera sees soon what she looks at.
        constexpr float Patience = 60;
        return m_fStood > Patience && !m_bShowsFace ? turnTo(heading, 1.5f * Degree) : GetTurnFromWalls() / 4;
    }
    if (speed < Walking) return 0;
    // Softly, or else who holds the stick a little aside would walk in circles.
    constexpr float Softly = 0.04f, Fastest = 1.5f * Degree;
    const bool isBehind = qmCos(m_fAngle - heading) > 0.8f;
    const float behind = std::clamp(qmAngleDiff(m_fAngle, heading) * Softly, -Fastest, Fastest);
    return GetTurnFromWalls() + (isBehind ? behind : 0);
}

// ---- Each frame

void CHintCamera::Follow(float step) {
    const CVWorldNode* node = GetTargetNode();
    if (!node || !node->m_pxWorldTransform) return;
    const qmVector& target = node->m_pxWorldTransform->m_xPosition;

    constexpr float Farthest = 100;  // the farthest that somebody walks in a frame
    if (qmDistance(target, m_xLastTarget) > Farthest) ResetView(m_bShowsFace);

    // What counts as walking was measured in steps of this length.
    constexpr float MeasuredStep = 3, Jump = 100;
    qmVector movement = step > Jump ? qmVector{0, 0, 0} : (target - m_xLastTarget) * (MeasuredStep / step);
    m_xLastTarget = target;
    float speed = qmVectorLength(movement);
    bool walks = speed > Walking;
    if (movement.x * movement.x + movement.z * movement.z > 10) m_bShowsFace = false;

    m_fFloor += (target.y - m_fFloor) * GetPart(0.1f, step);
    qmVector lead = walks ? GetLead(movement * (2 / MeasuredStep)) : qmVector{0, 0, 0};
    // Who turns the camera turns it round her, not round where she was going.
    m_xLead = qmVectorLerp(m_xLead, lead, GetPart(walks ? 0.025f : m_bTurnedByHand ? 0.1f : 0.005f, step));
    qmVector before = GetPlace(m_fAngle);
    m_xLookGoal = GetLookPoint(target) + m_xLead;
    m_xLookGoal.y = std::max(m_xLookGoal.y, target.y + m_fLookHeight);
    m_xLook = qmVectorLerp(m_xLook, m_xLookGoal, GetPart(0.2f, step));

    // She draws the camera after her, as on a rope.
    m_fAngle = qmAtan2(before.x - m_xLookGoal.x, before.z - m_xLookGoal.z);
    m_fStood = speed < Standing && step < Jump ? m_fStood + step : 0;
    if (step < Jump) m_fAngle += GetTurn(GetHeading(*node), speed) * step;
    m_bTurnedByHand = m_fStick != 0 || (m_bTurnedByHand && speed < Standing);
    m_fStick = 0;
    m_xEye = qmVectorLerp(m_xEye, GetPlace(m_fAngle), GetPart(0.1f, step));
    float clear = std::max(GetClearPart(m_xEye), 0.2f);
    m_fReach = std::clamp(clear, m_fReach - 0.08f * step, m_fReach + 0.03f * step);
    ShowView(step);
}

void CHintCamera::ShowView(float step) {
    m_fFaceTime = std::clamp(m_fFaceTime + (m_bShowsFace ? g_fFrameTime : -g_fFrameTime), 0.0f, 1.0f);
    // The camera and the point that it looks at come nearer together, so that it keeps its direction. It stays as high
    // as it is, and from a wall it looks over her shoulder, not down on her head.
    auto comeNearer = [&](const qmVector& place) {
        qmVector nearer = qmVectorLerp(GetHead(), place, m_fReach);
        return qmVector{nearer.x, place.y, nearer.z};
    };
    const qmVector eye = comeNearer(m_xEye);
    qmVector seen = comeNearer(m_xLook);
    const float steepest = (m_fHeight - m_fLookHeight) / (m_fDistance * Nearest);
    seen.y = std::max(seen.y, eye.y - std::hypot(eye.x - seen.x, eye.z - seen.z) * steepest);
    float part = CVEvaluateRamp(CVRampKind::EaseOut, m_fFaceTime);
    if (part > 0) {
        m_pxFace->Update();
        seen = qmVectorLerp(seen, m_pxFace->m_xPosition, part);
    }
    if (part > 0 && m_fOwnFieldOfView == 0) m_fOwnFieldOfView = m_xFieldOfView.GetTarget()[0];
    if (m_fOwnFieldOfView != 0) SetFieldOfView(m_fOwnFieldOfView * (1 - part * 2 / 3));
    if (part == 0) m_fOwnFieldOfView = 0;
    SetView(eye, seen);
    m_fAside += (GetWayFromWalls(*GetTransform()) - m_fAside) * GetPart(0.1f, step);
    SetView(GetTransform()->m_xPosition + qmQuatAxisX(GetTransform()->m_xRotation) * m_fAside, seen);
}

void CHintCamera::OnDeselected(float time) {
    if (m_fOwnFieldOfView != 0) SetFieldOfView(std::exchange(m_fOwnFieldOfView, 0.0f));
    CStaticCamera::OnDeselected(time);
}

// ---- Its node

void CHintCameraNode::Prepare() {
    CStaticCameraNode::Prepare();
    const auto* settings = GetEntityClass<CECHintCamera>();
    if (!settings || !GetGameCamera()) return;
    const qmVector& stand = GetRecord<Record>().m_xPlacement.m_xPosition;
    if (stand.z > 0) static_cast<CHintCamera*>(GetGameCamera())->SetStand(stand.y, stand.z);
    GetGameCamera()->SetTarget({settings->m_pxTarget});
    constexpr CVControllerChannelDesc Channels[] = {{"Yaw", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {{0, qiCStickX}};
    GetGameCamera()->ListenTo(int(settings->m_iPlayer), Channels, bindings);
}
