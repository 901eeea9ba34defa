#include "Game/Tasks/Races/Rivals.h"

#include <algorithm>
#include <cmath>

#include "Game/Menus/Overlays.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Maths/Geometry.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/Camera.h"

constexpr float HeadStart = 170;  // so that she sees them from the first moment

constexpr size_t Parts = 3;  // of the way from gate to gate: only near gates it bends, and bridges lie between them

CRivals::CRivals(CVWorldNode& flock, const std::vector<qmVector>& gates, float seconds, bool patient)
    : m_xFlock(flock.GetRef()), m_bPatient(patient), m_axWay{gates[0]}, m_fAlong(HeadStart), m_fHeight(gates[0].y) {
    for (size_t i = Parts; i < gates.size() * Parts; ++i) {
        const size_t gate = i / Parts;
        m_axWay.push_back(qmVectorLerp(gates[gate - 1], gates[gate], float(i % Parts + 1) / Parts));
    }
    for (const auto& child : flock.GetChildren()) {
        m_axRivals.push_back({child->GetRef(), child->m_pxLocalTransform->m_xPosition});
    }
    m_afAlong = {0};
    for (size_t i = 1; i < m_axWay.size(); ++i) {
        m_afAlong.push_back(m_afAlong.back() + qmDistance(m_axWay[i - 1], m_axWay[i]));
    }
    m_fPace = m_afAlong.back() / seconds;
    CShowTree(&flock, true);
}

CRivals::~CRivals() {
    CShowTree(m_xFlock.Get(), false);
    for (const Rival& rival : m_axRivals) {
        if (rival.m_xNode) rival.m_xNode.Get()->m_pxLocalTransform->m_xPosition = rival.m_xPlace;
    }
}

// ---- How far they are

size_t CRivals::FindNextGate(size_t passed) const {
    return std::min((passed + 1) * Parts, m_axWay.size() - 1);
}

float CRivals::GetProgress(const CVWorldNode& girl, size_t passed) const {
    const size_t next = FindNextGate(passed);
    return m_afAlong[next] - qmDistance(girl.m_pxWorldTransform->m_xPosition, m_axWay[next]);
}

float CRivals::GetTimeToFinish() const {
    return std::max(m_afAlong.back() - m_fAlong, 0.0f) / m_fPace;
}

void CRivals::Update(const CVWorldNode& girl, size_t passed, float time) {
    if (time > 0) Run(GetProgress(girl, passed), time);
    Compare(girl, passed);

    constexpr float Step = 60, Softly = 6;  // over kerbs and bridges
    auto* world = CGetGameWorld(girl);
    std::optional<CHit> ground = world ? CFindGround(*world, GetPoint(m_fAlong), 2 * Step, 2 * Step) : std::nullopt;
    if (ground) m_fHeight += (ground->m_xPoint.y - m_fHeight) * std::min(Softly * g_fFrameTime, 1.0f);
    for (const Rival& rival : m_axRivals) {
        if (rival.m_xNode) Place(rival, girl, time);
    }
}

constexpr float Fastest = 2.6f;  // so many times their usual pace

// They dash off, stay just ahead until the last stretch, and are at her heels at the finish, unless their time is up
// before hers.
void CRivals::Run(float hers, float time) {
    constexpr float Ahead = 250, Behind = -90, Eager = 2, Soon = 2;
    const float done = hers / m_afAlong.back();
    const float wish = std::max(m_fPace * time, hers + std::lerp(Ahead, Behind, done * done));
    const float slowest = GetSlowest(done, std::min(hers / time / m_fPace, Fastest));
    const float pace = std::clamp((wish - m_fAlong) * Eager + m_fPace, slowest * m_fPace, Fastest * m_fPace);
    m_fAlong += pace * g_fFrameTime;
    const float idle = std::clamp(1 - pace / m_fPace, 0.0f, 1.0f);
    m_fIdle += (idle - m_fIdle) * std::min(Soon * g_fFrameTime, 1.0f);
}

// At first they wait for her. From the middle of the way on whoever stands about sees them go on, a little slower than
// she was before.
float CRivals::GetSlowest(float done, float herPace) const {
    constexpr float Waiting = 0.3f, GoingOn = 0.65f, First = 0.3f, Middle = 0.5f;
    const float patience = m_bPatient ? 1 : 1 - std::clamp((done - First) / (Middle - First), 0.0f, 1.0f);
    return std::lerp(std::max(GoingOn * herPace, Waiting), Waiting, patience);
}

// Near her as the player sees it: who takes a bend more narrowly isn't yet before them. Far away they may be round a
// corner, so there the way counts.
void CRivals::Compare(const CVWorldNode& girl, size_t passed) {
    constexpr float Near = 300, Clearly = 100, Passed = -40, LongEnoughToRead = 1.8f;
    const qmVector &place = girl.m_pxWorldTransform->m_xPosition, &gate = m_axWay[FindNextGate(passed)];
    const float onWay = m_fAlong - GetProgress(girl, passed),
                inSight = qmDot(GetPoint(m_fAlong) - place, qmVectorNormalise(gate - place)),
                lead = std::abs(onWay) > Near ? onWay : inSight;
    m_fUnchanged += g_fFrameTime;
    const bool isAhead = lead > (m_bAhead ? Passed : Clearly);
    if (isAhead != m_bAhead && m_fUnchanged > LongEnoughToRead) m_bAhead = isAhead, m_fUnchanged = 0;
}

// ---- Where that is

// Round bends through all points of the way, and straight on behind the last one.
qmVector CRivals::GetPoint(float along) const {
    const size_t last = m_axWay.size() - 1;
    const size_t i = std::clamp<size_t>(std::ranges::upper_bound(m_afAlong, along) - m_afAlong.begin(), 1, last);
    const float part = (along - m_afAlong[i - 1]) / (m_afAlong[i] - m_afAlong[i - 1]);
    const qmVector &a = m_axWay[i - 1], &b = m_axWay[i];
    if (part < 0 || part > 1) return qmVectorLerp(a, b, part);
    const qmVector before = i > 1 ? m_axWay[i - 2] : a, after = i < last ? m_axWay[i + 1] : b;
    const qmVector out = (b - before) * 0.5f, in = (after - a) * 0.5f;
    const float square = part * part, cube = square * part;
    return a * (2 * cube - 3 * square + 1) + out * (cube - 2 * square + part) + b * (3 * square - 2 * cube) +
           in * (cube - square);
}

// From the line between her and the lens they keep away.
static qmVector FindWayAside(const qmVector& place, const qmVector& girl, float room) {
    const CVCamera* camera = CVCamera::GetCurrent();
    auto level = [](const qmVector& point) { return qmVector{point.x, 0, point.z}; };
    const qmVector lens = camera ? camera->GetView().m_xPosition : girl;
    const auto nearest = qmPointSegmentDistance(level(girl), level(lens), level(place));
    const float distance = std::max(nearest.m_fDistance, 1.0f);
    return distance < room ? (level(place) - nearest.m_xPoint) * ((room - distance) / distance) : qmVector{0, 0, 0};
}

void CRivals::Place(const Rival& rival, const CVWorldNode& girl, float time) const {
    constexpr float Soon = 30;
    const float own = rival.m_xPlace.x + rival.m_xPlace.z, along = m_fAlong - rival.m_xPlace.z;
    const qmVector middle = GetPoint(along), way = qmVectorNormalise(GetPoint(along + Soon) - middle);
    const bool flies = rival.m_xPlace.y > 0;
    // Who is too far ahead doesn't stand and wait: he shows off, in bends.
    constexpr float Bend = 75, Quickness = 2.4f;
    const qmVector aside{way.z, 0, -way.x};
    const float bend = Bend * m_fIdle, phase = Quickness * time + own;
    const qmVector ahead = qmVectorNormalise(way * m_fPace + aside * (bend * Quickness * qmCos(phase)));
    qmVector place = middle + aside * (rival.m_xPlace.x + 14 * qmSin(1.3f * time + own) + bend * qmSin(phase));
    place.y = m_fHeight + rival.m_xPlace.y + (flies ? 9 * qmSin(3 * time + own) : 0);
    constexpr float Room = 115, RoomOnBridge = 60;  // only who flies can leave it
    place += FindWayAside(place, girl.m_pxWorldTransform->m_xPosition, flies ? Room : RoomOnBridge);

    CVWorldNode& node = *rival.m_xNode.Get();
    node.m_pxLocalTransform->m_xPosition = place;
    node.m_pxLocalTransform->LookAt(place - ahead);
    node.TransformChanged();
}
