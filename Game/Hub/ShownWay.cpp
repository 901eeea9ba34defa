#include "Game/Hub/ShownWay.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"

constexpr int Wide = 256;  // squares: as far as the city
constexpr float Size = 25, Step = 16;
constexpr int Neighbours[] = {1, -1, Wide, -Wide, Wide + 1, Wide - 1, -Wide + 1, -Wide - 1};

static float GetLevelDistance(const qmVector& a, const qmVector& b) {
    return std::hypot(a.x - b.x, a.z - b.z);
}

qmVector CShownWay::GetPlace(int number) const {
    return m_xOrigin +
           qmVector{float(number % Wide) * Size, m_axSquares[size_t(number)].m_fHeight, float(number / Wide) * Size};
}

float CShownWay::GetLength(const qmVector& from, int corner) const {
    return GetLevelDistance(from, GetPlace(corner)) + m_axSquares[size_t(corner)].m_fLength;
}

void CShownWay::ForSquaresAround(const qmVector& place, float reach, const std::function<void(int, float)>& use) const {
    const auto x = int((place.x - m_xOrigin.x) / Size), z = int((place.z - m_xOrigin.z) / Size);
    const int most = int(reach / Size) + 1;
    for (int i = std::max(z - most, 0); i <= std::min(z + most, Wide - 1); ++i) {
        for (int j = std::max(x - most, 0); j <= std::min(x + most, Wide - 1); ++j) {
            const int number = i * Wide + j;
            const float distance = GetLevelDistance(GetPlace(number), place);
            if (distance <= reach) use(number, distance);
        }
    }
}

// Who was near her goal when it was chosen may have gone far away since.
bool CShownWay::Covers(const qmVector& place) const {
    constexpr float Most = Size * (Wide - 1);
    const qmVector way = place - m_xOrigin;
    return !m_axSquares.empty() && way.x > 0 && way.z > 0 && way.x < Most && way.z < Most;
}

// ---- The ground

// Let down there, her body comes to rest on the ground, or on what stands in her way. People and animals make room.
CShownWay::Ground CShownWay::Learn(int number, float height) {
    constexpr float Radius = 28, Height = 80;  // a little room on either side: no gap that she only just fits
    constexpr int Effort = 8;
    const bool isAtEdge = number % Wide % (Wide - 1) == 0 || number / Wide % (Wide - 1) == 0;
    if (isAtEdge) return Ground::Blocked;
    m_iEffort -= Effort;
    qmVector place = GetPlace(number);
    place.y = height + Step;
    const qcShape body{qcGeometryType::AACylinder, qcOrientedAxialData{{0, 0, 0}, Radius, Height, {}}};
    std::vector<CHit> hits =
        CShapeCast(*m_pxWorld, body, place, {0, -2 * Step, 0}, {.m_iExcludedGroups = qcGroupMoving});
    if (hits.empty() || hits[0].m_fFraction <= 0) return Ground::Blocked;
    m_axSquares[size_t(number)].m_fHeight = place.y - 2 * Step * hits[0].m_fFraction;
    return Ground::Free;
}

bool CShownWay::IsStep(int from, int to) {
    Square& square = m_axSquares[size_t(to)];
    const float height = m_axSquares[size_t(from)].m_fHeight;
    if (square.m_eGround == Ground::Unknown) square.m_eGround = Learn(to, height);
    return square.m_eGround == Ground::Free && std::abs(square.m_fHeight - height) < Step;
}

bool CShownWay::IsFree(int from, int to) {
    const int x = to % Wide - from % Wide, z = to / Wide - from / Wide, steps = std::max(std::abs(x), std::abs(z));
    auto part = [&](int way, int step) { return int(std::lround(float(way * step) / float(steps))); };
    int last = from;
    for (int step = 1; step <= steps; ++step) {
        const int next = from + part(z, step) * Wide + part(x, step);
        if (!IsStep(last, next)) return false;
        last = next;
    }
    return true;
}

// ---- The wave

void CShownWay::Begin(const qmVector& place, const qmVector& goal) {
    constexpr float Strolled = 100, Elsewhere = 1000;
    const float distance = qmDistance(goal, m_xGoal);
    const bool isUnknown = !Covers(place) || distance > Elsewhere;
    if (isUnknown) {
        m_axSquares.assign(size_t(Wide * Wide), {});
        constexpr float Half = Size * Wide / 2;
        m_xOrigin = {(place.x + goal.x) / 2 - Half, 0, (place.z + goal.z) / 2 - Half};
    }
    if (isUnknown || distance > Strolled) m_iCorner = -1;  // to another goal she was shown no way yet
    for (Square& square : m_axSquares) square.m_iCorner = -1, square.m_bSettled = false;
    m_xStart = place;
    m_xGoal = goal;
    m_xOpen = {};
    m_fReach = 0;
}

// False: nobody would call that being there.
bool CShownWay::EndFartherAway() {
    constexpr float Farthest = 250, Below = 400;
    if (m_fReach > Farthest) return false;
    m_fReach += Size;
    ForSquaresAround(m_xGoal, m_fReach, [&](int number, float distance) {
        Square& square = m_axSquares[size_t(number)];
        if (square.m_eGround == Ground::Unknown) {
            const qmVector place = GetPlace(number);
            const std::optional<CHit> ground = CFindGround(*m_pxWorld, {place.x, m_xGoal.y, place.z}, Step, Below);
            if (ground) square.m_eGround = Learn(number, ground->m_xPoint.y);
        }
        if (square.m_eGround == Ground::Free) Reach(number, number, distance);
    });
    return true;
}

void CShownWay::Reach(int number, int corner, float length) {
    Square& square = m_axSquares[size_t(number)];
    if (square.m_bSettled || (square.m_iCorner >= 0 && square.m_fLength <= length)) return;
    square.m_iCorner = corner;
    square.m_fLength = length;
    m_xOpen.push({GetWhole(number), number});
}

// Squares on the shortest ways from where she was come first: so the wave reaches her soon.
float CShownWay::GetWhole(int number) const {
    return m_axSquares[size_t(number)].m_fLength + GetLevelDistance(GetPlace(number), m_xStart);
}

void CShownWay::GoRoundCorner(int number) {
    m_axSquares[size_t(number)].m_iCorner = -1;
    for (int way : Neighbours) {
        const int next = number + way;
        if (m_axSquares[size_t(next)].m_bSettled && IsStep(next, number))
            Reach(number, next, GetLength(GetPlace(number), next));
    }
}

// At first each way is thought to lead on straight from the corner before. Whether it can is seen when its turn comes.
void CShownWay::Settle(int number) {
    Square& square = m_axSquares[size_t(number)];
    if (square.m_bSettled) return;
    if (!IsFree(square.m_iCorner, number)) return GoRoundCorner(number);
    square.m_bSettled = true;
    for (int way : Neighbours) {
        const int next = number + way;
        if (IsStep(number, next)) Reach(next, square.m_iCorner, GetLength(GetPlace(next), square.m_iCorner));
    }
}

// A little each frame, until it has passed her.
void CShownWay::Spread(const qmVector& place) {
    constexpr float Beyond = 200;
    const int here = FindSquare(place);
    const float enough = here < 0 ? std::numeric_limits<float>::max() : GetWhole(here) + Beyond;
    for (m_iEffort = 2000; m_iEffort > 0; --m_iEffort) {
        if (m_xOpen.empty() && (here >= 0 || !EndFartherAway())) return;
        if (m_xOpen.empty()) continue;
        const auto [whole, number] = m_xOpen.top();
        if (whole > enough) return;
        m_xOpen.pop();
        Settle(number);
    }
}

// ---- What she is shown

// The nearest one from which a way is known, since she may touch a wall. -1: there is none yet.
int CShownWay::FindSquare(const qmVector& place) const {
    constexpr float Beside = 60;
    int nearest = -1;
    float least = Beside;
    ForSquaresAround(place, Beside, [&](int number, float distance) {
        const Square& square = m_axSquares[size_t(number)];
        const bool isHere = square.m_bSettled && std::abs(square.m_fHeight - place.y) < 2 * Step;
        if (isHere && distance < least) nearest = number, least = distance;
    });
    return nearest;
}

// She stays on the way that she was shown until another one is clearly shorter, or she has turned to that. On the same
// way no corner comes into sight far aside of the one before.
int CShownWay::ChooseCorner(const CVTransform& walker, int here) {
    constexpr float Passed = 100, Clearly = 200, OtherWay = 0.6f;
    const qmVector &place = walker.m_xPosition, ahead = qmQuatNegAxisZ(walker.m_xRotation);
    const int next = m_axSquares[size_t(here)].m_iCorner;
    if (m_iCorner < 0 || !m_axSquares[size_t(m_iCorner)].m_bSettled) return next;
    const qmVector shown = GetPlace(m_iCorner) - place, other = GetPlace(next) - place;
    const bool isSameWay =
        qmDot(qmVectorNormalise({shown.x, 0, shown.z}), qmVectorNormalise({other.x, 0, other.z})) > OtherWay;
    const bool hasTurned = qmDot(shown, ahead) < 0 && qmDot(other, ahead) > 0;
    if (isSameWay || hasTurned || qmVectorLength(shown) < Passed || !IsFree(here, m_iCorner)) return next;
    return GetLength(place, m_iCorner) - GetLength(place, next) < Clearly ? m_iCorner : next;
}

// Over a flower box, but not through a house.
bool CShownWay::IsInSight(const qmVector& place, const qmVector& point) const {
    constexpr float Eyes = 140;
    const qmVector eyes = place + qmVector{0, Eyes, 0};
    return CRayCast(*m_pxWorld, eyes, {point.x - eyes.x, 0, point.z - eyes.z}, {.m_iExcludedGroups = qcGroupMoving})
        .empty();
}

// The farthest point of the way to which she can go nearly straight: round the end of a flower box she finds by
// herself. Close to a corner it is a little beyond, so that she is led round in time.
qmVector CShownWay::LookAhead(const qmVector& place) const {
    constexpr float Soon = 80, Detour = 30, Step = 20, Stride = 100;
    float looked = 0;
    float length = 0;
    qmVector start = place, seen = place, sure;  // sure: a wall may stand before what is beyond
    for (int corner = m_iCorner;; corner = m_axSquares[size_t(corner)].m_iCorner) {
        const qmVector end = IsEnd(corner) ? m_xGoal : GetPlace(corner);
        const float distance = GetLevelDistance(start, end);
        for (float way = 0; way < distance; way += Step) {
            const qmVector point = qmVectorLerp(start, end, way / distance);
            const float whole = length + way;
            if (whole > Soon && whole - GetLevelDistance(place, point) > Detour) return seen;
            if (whole > looked + Stride) {
                if (!IsInSight(place, point)) return looked > 0 ? sure : seen;
                looked = whole;
                sure = point;
            }
            seen = point;
        }
        if (IsEnd(corner)) return end;
        length += distance;
        start = end;
    }
}

std::optional<qmVector> CShownWay::FindNext(const CVWorldNode& walker, const qmVector& goal) {
    constexpr float Moved = 60, NoWay = 100;
    const qmVector& place = walker.m_pxWorldTransform->m_xPosition;
    m_pxWorld = CGetGameWorld(walker);
    if (!Covers(place) || qmDistance(goal, m_xGoal) > Moved) Begin(place, goal);
    Spread(place);
    const int here = FindSquare(place);
    m_fDetour = NoWay;
    if (here < 0) return m_xOpen.empty() ? std::optional(goal) : std::nullopt;
    m_iCorner = ChooseCorner(*walker.m_pxWorldTransform, here);
    m_fDetour = GetLength(place, m_iCorner) / std::max(GetLevelDistance(place, goal), 1.0f);
    return LookAhead(place);
}
