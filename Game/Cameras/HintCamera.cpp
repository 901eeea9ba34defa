#include "Game/Cameras/HintCamera.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Prompt.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Veltra/Core/FrameTime.h"

constexpr float HeadHeight = 130;  // above her feet
// How much of its distance to her it keeps near walls.
constexpr float Closest = 0.22f;             // always
constexpr float Cramped = 0.35f;             // with less it turns to where there is more room
constexpr float FromKnees = 0.52f;           // she is seen from there up
constexpr float Standing = 6, Walking = 60;  // speeds
constexpr float Approach = 1.2f;             // the part of its distance by which it gently comes nearer in a second
constexpr float Degree = qmPi / 180;
constexpr float There = 5 * Degree;
constexpr float AtEdge = 25 * Degree;  // beside the camera: a wall there fills half of the picture
constexpr float Anywhere = 2 * qmPi;   // farther than it can turn: it takes any place from which she is seen

// The part of its way that something goes in this time, sooner at first.
static float GetPart(float quickness, float seconds) {
    return 1 - std::exp(-quickness * seconds);
}

static float GetHeading(const CVWorldNode& target) {
    qmVector back = qmQuatAxisZ(target.m_pxWorldTransform->m_xRotation);
    return qmAtan2(back.x, back.z);
}

// ---- Whom it follows

// To somebody who stands beside her it only slides over: the player still sees where he was going.
void CHintCamera::SetTarget(const CCameraTarget& target) {
    constexpr float Beside = 150;
    const CVWorldNode* next = target.m_xNode.Get();
    const bool isNew = next != GetTargetNode();
    const bool isBeside = isNew && GetTargetNode() && next && next->m_pxWorldTransform &&
                          CIsWithinRange(next->m_pxWorldTransform->m_xPosition, m_xLastTarget, Beside);
    if (isBeside) m_xLastTarget = next->m_pxWorldTransform->m_xPosition;
    const qmVector look = m_xLook;
    CStaticCamera::SetTarget(target);
    if (isBeside) m_xLook = look;
    if (isNew && !isBeside) Snap();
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

// It looks at the ground before her feet, so that one sees where she goes before it stands behind her. It
// doesn't nod meanwhile.
qmVector CHintCamera::FindLead() const {
    constexpr float Seconds = 0.4f, Farthest = 0.375f;
    const qmVector way = qmVector{m_xPace.x, 0, m_xPace.z} * Seconds;
    const float length = qmVectorLength(way), part = std::min(1.0f, Farthest * m_fDistance / std::max(length, 1.0f));
    const float slope = (m_fHeight - m_fLookHeight) / m_fDistance;
    const float away = -way.x * qmSin(m_fAngle) - way.z * qmCos(m_fAngle);
    return qmVector{way.x, -away * slope, way.z} * part;
}

// Whom she chases, or where the arrow points. A gate is wide enough to be seen on both sides of her.
std::optional<qmVector> CHintCamera::FindSought() const {
    if (m_xNext) return m_xChased;
    const CVWorldNode* goal = CHub::Find() ? CHub::Get().GetPointedAt() : nullptr;
    return goal && goal->m_pxWorldTransform ? std::optional(goal->m_pxWorldTransform->m_xPosition) : std::nullopt;
}

// She doesn't hide what she is after: the camera looks past her, over a shoulder, on the side where it is. Else it
// keeps off shop windows. The answer is how far it goes to the right.
float CHintCamera::FindAside() const {
    constexpr float Near = 60, Far = 600, Gap = 15, OffWalls = 50;
    if (IsInFront()) return 0;
    const float offWalls = OffWalls * (GetRoom(m_fAngle + AtEdge) - GetRoom(m_fAngle - AtEdge));
    const std::optional<qmVector> sought = FindSought();
    if (!sought) return offWalls;
    const float halfWidth = m_xChased ? 65 : 42, most = m_xChased ? 110 : 65;  // who runs needs more room
    const qmVector way = *sought - m_xLastTarget, ahead{-qmSin(m_fAngle), 0, -qmCos(m_fAngle)},
                   right{-ahead.z, 0, ahead.x};
    const float depth = qmDot(way, ahead), side = qmDot(way, right) * m_fDistance / (m_fDistance + depth);
    if (depth < Near || (depth > Far && !m_xChased) || std::abs(side) > halfWidth) return offWalls;
    const float wish = std::copysign(halfWidth, std::abs(m_fAside) > Gap ? m_fAside : side) - side;
    const float aside = std::clamp(wish * (m_fDistance + depth) / depth, -most, most);
    return GetClearPart(GetPlace(m_fAngle) + right * aside) < m_fReach ? 0 : aside;
}

bool CHintCamera::IsIndoors() const {
    return CHub::Find() && !CHub::Get().AllowsSkates(*GetTargetNode());
}

// ---- Where it can stand

qmVector CHintCamera::GetPlace(float angle) const {
    return m_xLook + qmVector{qmSin(angle) * m_fDistance, m_fHeight - m_fLookHeight, qmCos(angle) * m_fDistance};
}

qmVector CHintCamera::GetHead() const {
    return m_xLastTarget + qmVector{0, HeadHeight, 0};
}

// The part of the way from her head to this place that nothing blocks, or would block once both have moved on.
float CHintCamera::GetClearPart(const qmVector& place, Obstacles obstacles, const qmVector& moved) const {
    auto* world = CGetGameWorld(*GetTargetNode());
    if (!world) return 1;
    // The picture begins at the near plane, whose corners lie farther away than its middle.
    float side = std::tan(m_xFieldOfView.GetTarget()[0] / 2 * Degree);
    qcShape sphere{qcGeometryType::Sphere, qcSphere{{0, 0, 0}, m_fNear * std::sqrt(1 + 2 * side * side) + 1}};
    // Lamp posts, trees and furniture fade before a camera.
    const CQueryOptions options{.m_pxIgnored = GetTargetNode(),
                                .m_iGroups = qcGroupCamera,
                                .m_iExcludedGroups = obstacles == Obstacles::Walls ? qcGroupMoving : 0u};
    qmVector way = place - GetHead();
    std::vector<CHit> hits = CShapeCast(*world, sphere, GetHead() + moved, way, options);
    // What it touches at her head doesn't stop it on its way out.
    std::erase_if(hits, [&](const CHit& hit) { return hit.m_fFraction == 0 && qmDot(hit.m_xNormal, way) > 0; });
    return hits.empty() ? 1 : hits[0].m_fFraction;
}

// How much of its way it can keep so that it comes to no wall in haste, while she walks on and the view turns on.
float CHintCamera::FindReach() const {
    constexpr float Steps[] = {0.15f, 0.3f, 0.45f, 0.6f}, Farthest = 0.6f;      // seconds
    const float way = Farthest * GetClearPart(GetHead() + m_xPace * Farthest);  // she stops at walls
    float reach = 1;
    for (float seconds : Steps) {
        const qmVector moved = m_xPace * std::min(seconds, way);
        const qmVector place = GetPlace(m_fAngle + m_fSpin * seconds);
        reach = std::min(reach, GetClearPart(place, Obstacles::Walls, moved) + Approach * seconds);
    }
    return reach;
}

// Rather than look down on her it goes behind a wall, which isn't seen from there: in rooms, and where the player wants
// to look from. Else a shop would lose its front beside its corner.
float CHintCamera::GetLeastReach() const {
    return IsIndoors() || m_bTurnedByHand ? FromKnees : Closest;
}

// It comes nearer and goes back gently, but for a wall that nobody saw coming.
void CHintCamera::Reach(float seconds) {
    constexpr float Back = 0.9f, Quick = 3;
    const float clear = std::max(GetClearPart(GetPlace(m_fAngle)), FromKnees);
    const float wish = std::clamp(FindReach(), m_fReach - Approach * seconds, m_fReach + Back * seconds);
    m_fReach = std::min(std::max(wish, GetLeastReach()), std::max(clear, m_fReach - Quick * seconds));
}

// From where she soon is, so that it goes round corners with her.
void CHintCamera::LookAround(Obstacles obstacles) {
    constexpr float Soon = 0.3f;  // seconds
    const qmVector way = m_xPace * Soon, moved = way * GetClearPart(GetHead() + way);
    const float step = 2 * qmPi / float(m_afRoom.size());
    for (size_t i = 0; i < m_afRoom.size(); ++i) {
        m_afRoom[i] = GetClearPart(GetPlace(float(i) * step), obstacles, moved);
    }
}

float CHintCamera::GetRoom(float angle) const {
    const float count = float(m_afRoom.size()), turns = angle / (2 * qmPi), place = (turns - std::floor(turns)) * count;
    const size_t i = size_t(place);
    return std::lerp(m_afRoom[i % m_afRoom.size()], m_afRoom[(i + 1) % m_afRoom.size()], place - float(i));
}

// The best place near this angle: no wall is behind it or beside it.
float CHintCamera::FindRoomNear(float wish, float noRoom) const {
    constexpr float Step = 5 * Degree, Farthest = 150 * Degree, Move = 0.2f;
    float best = wish, least = 2 * noRoom;
    for (float aside = -Farthest; aside <= Farthest; aside += Step) {
        const float angle = wish + aside;
        const float room = (GetRoom(angle - AtEdge) + GetRoom(angle) + GetRoom(angle + AtEdge)) / 3;
        const float cost = std::abs(aside) + noRoom * (1 - room) + Move * std::abs(qmAngleDiff(m_fAngle, angle));
        if (cost < least) least = cost, best = angle;
    }
    return best;
}

// Who has just come sees where she can go: near this angle, no tree or lamp post stands in the middle of the picture,
// nor fades right before the camera.
float CHintCamera::FindFreeView(float wish) const {
    constexpr float Step = 6 * Degree, Farthest = 60 * Degree, Chest = 90, Width = 42, Ahead = 800, Blocked = 2;
    auto* world = CGetGameWorld(*GetTargetNode());
    if (!world) return wish;
    const qcShape sphere{qcGeometryType::Sphere, qcSphere{{0, 0, 0}, Width}};
    const qmVector chest = m_xLastTarget + qmVector{0, Chest, 0};
    auto getBlocked = [&](const qmVector& way) {
        const auto hits = CShapeCast(*world, sphere, chest, way, {.m_pxIgnored = GetTargetNode()});
        return hits.empty() ? 0 : 1 - hits[0].m_fFraction;
    };
    float best = wish, least = Anywhere;
    for (float aside = -Farthest; aside <= Farthest; aside += Step) {
        const qmVector back = GetPlace(wish + aside) - chest;
        const qmVector ahead = qmVectorNormalise({-back.x, 0, -back.z}) * Ahead;
        const float cost = std::abs(aside) + Blocked * (getBlocked(back) + getBlocked(ahead));
        if (cost < least) least = cost, best = wish + aside;
    }
    return best;
}

void CHintCamera::Snap() {
    ResetView(m_eView);
    Settle();
}

void CHintCamera::ResetView(CCameraView view) {
    const CVWorldNode* target = GetTargetNode();
    if (!target || !target->m_pxWorldTransform) return;
    m_xLastTarget = target->m_pxWorldTransform->m_xPosition;
    m_fFloor = m_xLastTarget.y;
    m_xLook = GetLookPoint(m_xLastTarget);
    m_xPace = m_xLead = m_xLeadSoon = {0, 0, 0};
    m_fSpin = m_fAway = m_fAside = 0;
    m_fAwaitsWay = 0;
    m_xWayOn.reset();
    LookAround(Obstacles::WallsAndPeople);
    const float wish = GetHeading(*target) + (view != CCameraView::Behind ? qmPi : 0);
    m_fAngle = wish;
    m_fAngle = FindRoomNear(wish, 1);
    constexpr float Whole = 0.72f;  // from there on her feet are in the picture
    if (GetClearPart(GetPlace(m_fAngle), Obstacles::WallsAndPeople) < Whole) m_fAngle = FindRoomNear(wish, Anywhere);
    if (view == CCameraView::Behind && !m_xNext) m_fAngle = FindFreeView(m_fAngle);
    m_fReach = GetClearPart(GetPlace(m_fAngle));

    const auto* model = dynamic_cast<const CVWorldNodeAdvanced*>(target);
    m_eView = model && model->GetActor() ? view : CCameraView::Behind;
    m_fFrontTime = IsInFront() ? 1.0f : 0;
    m_fLooked = 0;
    if (!IsInFront()) return;
    const bool isFace = view == CCameraView::Face;
    m_pxShown = new CVAttachedTransform(model->GetActor(), isFace ? Name("j_spine_3_neck") : Name("j_spine"));
    m_fZoom = isFace ? 3 : 1.65f;
}

// ---- Turns

void CHintCamera::ShowWayOn() {
    constexpr float Patience = 3;  // the arrow may take a moment to find it
    m_fAwaitsWay = Patience;
}

// Until she walks it stays as it shows the way, past whom she has talked to.
void CHintCamera::HeedWayOn(float speed, float seconds) {
    const bool stands = speed < Standing && !m_bTurnedByHand;
    m_fAwaitsWay = stands ? m_fAwaitsWay - seconds : 0;
    if (!stands) m_xWayOn.reset();
    const std::optional<qmVector> way = m_fAwaitsWay > 0 && CHub::Find() ? CHub::Get().GetWayOn() : std::nullopt;
    if (way) m_xWayOn = FindRoomNear(qmAtan2(-way->x, -way->z));
}

void CHintCamera::Update() {
    constexpr float DeadZone = 0.15f;
    m_fStick = CLock::IsLocked(CLocked::Prompts) ? 0 : Read(Yaw);  // to the right: she sees what is there
    if (std::abs(m_fStick) < DeadZone) m_fStick = 0;
    constexpr float Aside = 0.4f;
    m_fSide = Read(Side);
    if (std::abs(m_fSide) < Aside) m_fSide = 0;
}

// What the player has turned stays so while she stands, or goes on the same way.
void CHintCamera::HeedHand(float heading, float speed) {
    constexpr float SameWay = 45 * Degree;
    if (speed < Walking) {
        m_xHeading.reset();
    } else if (m_fStick != 0) {
        m_xHeading = heading;
    }
    const bool goesOn = speed < Standing || (m_xHeading && std::abs(qmAngleDiff(*m_xHeading, heading)) < SameWay);
    m_bTurnedByHand = m_fStick != 0 || (m_bTurnedByHand && goesOn);
}

// Who waits behind somebody else, as a pet may.
bool CHintCamera::IsHiddenFrom(const qmVector& other, float angle) const {
    constexpr float Height = 35, Body = 40;
    auto* world = CGetGameWorld(*GetTargetNode());
    if (!world) return false;
    const qmVector place = other + qmVector{0, Height, 0}, way = GetPlace(angle) - place;
    const qmVector start = place + qmVectorNormalise(way) * Body;
    return !CRayCast(*world, start, GetPlace(angle) - start,
                     {.m_pxIgnored = GetTargetNode(), .m_iExcludedGroups = qcGroupStatic})
                .empty();
}

// How far the camera must go out of the line in which two stand, so that both are seen.
static float GetAngleApart(const qmVector& way) {
    constexpr float Apart = 56, Most = 0.9f;
    return std::asin(std::min(Apart / std::max(qmVectorLength(way), 1.0f), Most));
}

// Whom she walks up to comes out from behind her, the farther the nearer she is, on the side where more of him is seen.
float CHintCamera::FindAnglePast(float behind) const {
    constexpr float Near = 300, Enough = 0.6f;
    const std::optional<qmVector> other = CPrompt::FindPartner();
    const qmVector way = other.value_or(m_xLastTarget) - m_xLastTarget;
    if (!other || qmVectorLength(way) > Near) return behind;
    const float inLine = qmAtan2(-way.x, -way.z), apart = GetAngleApart(way), away = qmAngleDiff(inLine, behind);
    if (std::abs(away) >= apart) return behind;
    const float side = 2 * away + qmAngleDiff(inLine, m_fAngle);
    for (float one : {1.0f, -1.0f}) {
        const float angle = inLine + std::copysign(apart, one * side);
        if (GetRoom(angle) > Enough) return angle;
    }
    return behind;
}

// Whom she could talk to, or stroke, is neither hidden behind her nor stands before her: the camera goes aside, to
// where nothing else is in the way. Who is between them looks large, so it goes farther round him.
std::optional<float> CHintCamera::FindAngleBeside(float from) const {
    constexpr float Near = 300, Enough = 0.6f, Larger = 20 * Degree;
    std::optional<qmVector> other = CPrompt::FindPartner();
    const qmVector way = other.value_or(m_xLastTarget) - m_xLastTarget;
    if (!other || qmVectorLength(way) > Near) return std::nullopt;
    const float behindHer = qmAtan2(-way.x, -way.z);
    const bool isBetween = std::abs(qmAngleDiff(behindHer, from)) > qmPi / 2;
    const float inLine = isBetween ? behindHer + qmPi : behindHer, away = qmAngleDiff(inLine, from);
    const float least = GetAngleApart(way) + (isBetween ? Larger : 0);
    if (std::abs(away) >= least && !IsHiddenFrom(*other, from)) return std::nullopt;
    for (float more : {0 * Degree, 15 * Degree, 30 * Degree}) {
        for (float side : {1.0f, -1.0f}) {
            const float angle = inLine + std::copysign(least + more, side * away);
            const bool isClear = GetClearPart(GetPlace(angle), Obstacles::WallsAndPeople) > Enough;
            if (isClear && !IsHiddenFrom(*other, angle)) return angle;
        }
    }
    return std::abs(away) >= least ? std::nullopt : std::optional(inLine + std::copysign(least, away));
}

// Behind her, once she has gone another way than it looks: far aside for a moment, a little aside for longer. Indoors
// each turn sweeps the whole room through the picture, so there it lets her take a few steps first, and so it does
// while she only goes round something. When she stops it stays, unless she has just turned towards it: whoever has
// turned from a wall would else run into it again. But it doesn't turn from whom she stopped for.
std::optional<float> CHintCamera::FindAngleBehind(float heading, float speed, float seconds) {
    constexpr float Far = 90 * Degree, Tight = 0.6f, Detour = 0.3f, Meant = 0.3f;
    const float patience = IsIndoors() ? 0.9f : 0.3f;
    const bool isWalking = speed > Walking;
    if (!isWalking && !(m_bEndsTurn && !CPrompt::FindPartner())) {
        m_fAway = 0;
        m_bEndsTurn = false;
        return std::nullopt;
    }
    const float straight = FindRoomNear(heading), behind = FindAnglePast(straight),
                away = std::abs(qmAngleDiff(m_fAngle, behind));
    const bool isUnderWay = m_fAway > patience || GetRoom(m_fAngle) < Tight || behind != straight;
    const float haste = isUnderWay ? 1 : away / Far * (m_bDetour ? Detour : 1);
    m_fAway = away > There ? m_fAway + seconds * haste : 0;
    m_bEndsTurn = isWalking ? m_fAway > patience + Meant && away > Far : m_fAway > 0;
    return isUnderWay ? std::optional(behind) : std::nullopt;
}

// Somebody who stands is left alone, unless she or whom she could talk to is hidden.
std::optional<float> CHintCamera::FindAngleAtRest(float heading) {
    constexpr float Unseen = 0.9f;
    if (m_xWayOn) return FindAngleBeside(*m_xWayOn).value_or(*m_xWayOn);
    const bool hasLooked = m_fLooked > 0 && !IsInFront();
    if (std::optional<float> beside = hasLooked ? std::nullopt : FindAngleBeside(m_fAngle)) return beside;
    const bool isHidden = GetClearPart(GetPlace(m_fAngle), Obstacles::WallsAndPeople) < Unseen * m_fReach;
    if (!hasLooked && !isHidden) return std::nullopt;
    LookAround(Obstacles::WallsAndPeople);
    // After the look at her face one sees where she can go.
    return FindRoomNear(hasLooked ? heading : m_fAngle, Anywhere);
}

// Nothing: it is well where it is.
std::optional<float> CHintCamera::FindGoal(float heading, float speed, float seconds) {
    if (m_xNext) {
        constexpr float Farthest = 20 * Degree, InPicture = 30 * Degree, Passed = 120 * Degree;
        const qmVector back = m_xLastTarget - *m_xNext;
        const float aside = qmAngleDiff(heading, qmAtan2(back.x, back.z));
        const float most = std::max(Farthest, std::abs(aside) - InPicture);
        if (std::abs(aside) < Passed) return FindRoomNear(heading + std::clamp(aside, -most, most));
        m_xNext.reset();  // she must turn round first
    }
    if (m_bTurnedByHand) {
        m_fAway = 0;
        return std::nullopt;
    }
    if (std::optional<float> behind = FindAngleBehind(heading, speed, seconds)) return behind;
    if (GetRoom(m_fAngle) < Cramped) return FindRoomNear(m_fAngle);
    return speed < Standing ? FindAngleAtRest(heading) : std::nullopt;
}

// To the side to which the player steers her, though she may turn round the other way; else the shorter way. Where both
// are nearly as long it keeps away from walls, and turns on as it does, or as she has turned.
float CHintCamera::ChooseWay(float goal) const {
    constexpr float Turning = 30 * Degree, Step = 15 * Degree, Wall = 4, Back = 1.7f, Short = 150 * Degree;
    const float way = qmAngleDiff(m_fAngle, goal), other = way - std::copysign(2 * qmPi, way);
    constexpr float Across = 90 * Degree;
    if (m_fSide != 0 && std::abs(way) > Across) return m_fSide * way > 0 ? way : other;
    if (std::abs(way) < Short) return way;
    const float herTurn = m_xLead.z * qmSin(m_fAngle) - m_xLead.x * qmCos(m_fAngle),
                turn = std::abs(m_fSpin) > Turning ? m_fSpin : herTurn;
    auto getCost = [&](float whole) {
        float cost = 0;
        for (float part = 0; part < std::abs(whole); part += Step) {
            cost += 1 + Wall * (1 - GetRoom(m_fAngle + std::copysign(part, whole)));
        }
        return turn * whole < 0 ? cost * Back : cost;
    };
    return getCost(way) <= getCost(other) ? way : other;
}

// It sets out softly and arrives softly. Without a goal it turns as the player wishes, or soon comes to rest.
void CHintCamera::Turn(std::optional<float> goal, float seconds) {
    const float before = m_fAngle;
    const bool isSteered = m_fStick != 0 || !goal;
    if (isSteered) {
        constexpr float ByHand = 120 * Degree, Quickness = 12;
        const float wish = m_fStick * ByHand;
        m_fSpin = wish + (m_fSpin - wish) * std::exp(-Quickness * seconds);
        m_fAngle += m_fSpin * seconds;
    } else {
        // A spring that is damped just so much that it doesn't swing back. On a long way it doesn't pull harder.
        constexpr float Quickness = 5, Longest = 56 * Degree, SpeedUp = 700 * Degree;
        const float way = std::clamp(ChooseWay(*goal), -Longest, Longest), push = m_fSpin - Quickness * way;
        const float wish = (m_fSpin - Quickness * push * seconds) * std::exp(-Quickness * seconds);
        m_fSpin = std::clamp(wish, m_fSpin - SpeedUp * seconds, m_fSpin + SpeedUp * seconds);
        m_fAngle += m_fSpin * seconds;
    }
    m_fLeadingTurn = m_fStick != 0 ? m_fAngle - before : 0;
}

// ---- Each frame

void CHintCamera::Follow(float step) {
    const CVWorldNode* node = GetTargetNode();
    if (!node || !node->m_pxWorldTransform) return;
    const qmVector& target = node->m_pxWorldTransform->m_xPosition;

    constexpr float Farthest = 100;  // the farthest that somebody walks in a frame
    if (qmDistance(target, m_xLastTarget) > Farthest) ResetView(m_eView);

    constexpr float Jump = 100;
    const float seconds = step / 60;
    m_xPace = step > Jump ? qmVector{0, 0, 0} : (target - m_xLastTarget) * (1 / seconds);
    const float speed = qmVectorLength(m_xPace);
    m_xLastTarget = target;
    constexpr float LongLook = 5;
    if (IsInFront() && step < Jump) m_fLooked += seconds;
    if (speed > Walking || m_fLooked > LongLook) m_eView = CCameraView::Behind;
    if (speed > Walking || m_bTurnedByHand) m_fLooked = 0;

    m_fFloor += (target.y - m_fFloor) * GetPart(7.5f, seconds);
    m_xLook = qmVectorLerp(m_xLook, GetLookPoint(target), GetPart(16, seconds));
    m_xLeadSoon = qmVectorLerp(m_xLeadSoon, FindLead(), GetPart(8, seconds));
    m_xLead = qmVectorLerp(m_xLead, m_xLeadSoon, GetPart(8, seconds));
    LookAround(Obstacles::Walls);
    const float heading = GetHeading(*node);
    HeedHand(heading, speed);
    HeedWayOn(speed, seconds);
    if (step < Jump) Turn(FindGoal(heading, speed, seconds), seconds);
    m_fAside = std::lerp(m_fAside, FindAside(), GetPart(3, seconds));
    m_fStick = 0;
    m_xNext.reset();
    m_xChased.reset();
    m_bDetour = false;
    Reach(seconds);
    ShowView();
}

void CHintCamera::ShowView() {
    const float reach = std::max(m_fReach, Closest);
    m_fFrontTime = std::clamp(m_fFrontTime + (IsInFront() ? g_fFrameTime : -g_fFrameTime), 0.0f, 1.0f);
    // The camera and the point that it looks at come nearer together, so that it keeps its direction. From a wall it
    // looks over her shoulder: so it stays as high as it is. Right behind her it looks down, else she would be below
    // the picture.
    auto comeNearer = [&](const qmVector& place) {
        qmVector nearer = qmVectorLerp(GetHead(), place, reach);
        return qmVector{nearer.x, place.y, nearer.z};
    };
    constexpr float Steep = 0.9f, OverShoulder = 0.4f, OnHer = 0.75f;
    const float steepest = std::lerp(OnHer, OverShoulder, std::min((reach - Closest) / (FromKnees - Closest), 1.0f));
    qmVector eye = comeNearer(GetPlace(m_fAngle));
    eye.y = std::min(eye.y, m_xLook.y + Steep * m_fDistance * reach);
    qmVector seen = comeNearer(m_xLook + m_xLead * reach);
    seen.y = std::max(seen.y, eye.y - std::hypot(eye.x - seen.x, eye.z - seen.z) * steepest);
    const qmVector aside = qmVector{qmCos(m_fAngle), 0, -qmSin(m_fAngle)} * (m_fAside * reach);
    eye += aside;
    seen += aside;
    float part = CVEvaluateRamp(CVRampKind::EaseOut, m_fFrontTime);
    if (part > 0) {
        m_pxShown->Update();
        seen = qmVectorLerp(seen, m_pxShown->m_xPosition, part);
    }
    if (part > 0 && m_fOwnFieldOfView == 0) m_fOwnFieldOfView = m_xFieldOfView.GetTarget()[0];
    if (m_fOwnFieldOfView != 0) SetFieldOfView(m_fOwnFieldOfView * (1 - part * (1 - 1 / m_fZoom)));
    if (part == 0) m_fOwnFieldOfView = 0;
    SetView(eye, seen);
}

void CHintCamera::OnSelected() {
    m_bTurnedByHand = false;  // that was before the talk, or whatever else was shown
    CStaticCamera::OnSelected();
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
    constexpr CVControllerChannelDesc Channels[] = {{"Yaw", qiAutoRepeat}, {"Side", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {{0, qiCStickX}, {1, qiStickX}};
    GetGameCamera()->ListenTo(int(settings->m_iPlayer), Channels, bindings);
}
