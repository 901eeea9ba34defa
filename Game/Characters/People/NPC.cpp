#include "Game/Characters/People/NPC.h"

#include <algorithm>
#include <cmath>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/RouteManager.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Physics/Simulation.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

static float GetRandom(float least, float most) {
    return least + (most - least) * float(qkRandom()) / 32767;
}

// ---- Its life

void CNPC::Activate() {
    if (m_pxMesh) m_pxMesh->m_fnEvent = [this](CVResourceEvent event, auto&, auto*) { OnMeshEvent(event); };
    CSimulationObject::Activate();
}

void CNPC::Deactivate() {
    OnMeshEvent(CVResourceEvent::Unloading);
    if (m_pxMesh) m_pxMesh->m_fnEvent = nullptr;
    CSimulationObject::Deactivate();
}

void CNPC::OnMeshEvent(CVResourceEvent event) {
    if (event == CVResourceEvent::ChildLoaded && !m_bCanMove) {
        m_bCanMove = true;
        SetAnimationDriven(true);
        m_fVariation = m_fPause = 0;
        if (m_eState != State::Held) m_eState = State::Idle;
        GoOn({});
    } else if (event == CVResourceEvent::Unloading && m_bCanMove) {
        m_bCanMove = false;
        SetAnimationDriven(false);
        m_pxLayer = nullptr;
        ++m_iPlayCount;
        Playing last = std::exchange(m_xPlaying, {});
        if (last.m_fnEnded) last.m_fnEnded(false);
    }
}

void CNPC::Link() {
    CSimulationObject::Link();
    const auto* settings = GetEntityClass<CECNPC>();
    if (!settings) return;
    m_xMovements = {.m_xBreathe = settings->m_iBreathe,
                    .m_xToRest = "seg_breathe1torest1",
                    .m_xRest = "seg_rest1",
                    .m_xRestIdle = "seg_rest1_idle",
                    .m_xFromRest = "seg_rest1_to_breathe1",
                    .m_xWalkStart = settings->m_iWalkStart,
                    .m_xWalk = settings->m_iWalk,
                    .m_xWalkEnd = settings->m_iWalkEnd,
                    .m_xJogStart = settings->m_iJogStart,
                    .m_xJog = settings->m_iJog,
                    .m_xJogEnd = settings->m_iJogEnd,
                    .m_xGreet = settings->m_iGreet};
}

void CNPC::Join() {
    CSimulationObject::Join();
    if (!CStateStore::Find()) return;
    m_xKept = CStateStore::Get().Keep(
        {CGetBlockName(*this), GetStateVersion()}, [this](ByteWriter& record) { WriteState(record); },
        [this](ByteReader* record) { record ? ReadState(*record) : ResetState(); });
}

void CNPC::Leave() {
    m_xKept = nullptr;
    CSimulationObject::Leave();
}

void CNPC::OnBodyMade() {
    CSimulationObject::OnBodyMade();
    constexpr float SteepestFloor = 0.134f;
    GetBody()->m_fVerticalSnap = SteepestFloor;
}

void CNPC::Update() {
    CSimulationObject::Update();
    if (!m_bCanMove) return;
    UpdateBehaviour();
    MeetGirl();
    if (auto* hub = CHub::Find()) hub->ScatterFlocks(m_pxWorldTransform->m_xPosition, 30);
}

// ---- States

void CNPC::SetState(State state) {
    if (state == m_eState) return;
    m_eState = state;
    m_fTurnRate = 0;
    OnStateChanged();
}

void CNPC::OnStateChanged() {
    if (m_eState == State::Idle) m_xTarget = {};
    bool stays = m_eState != State::Facing && m_eState != State::Walking;
    if (!stays || m_xPlaying.m_bOwn) GoOn(m_xPlaying.m_xSegment);
}

void CNPC::UpdateBehaviour() {
    if (IsPlayingSegment()) return;
    if (m_eState == State::Idle) UpdateIdle();
    if (m_eState == State::Facing) UpdateFacing();
    if (m_eState == State::Walking) UpdateWalking();
}

void CNPC::SavePlace() {
    CSimulationObject::SavePlace();
    SetState(State::Held);
}

void CNPC::RestorePlace() {
    CSimulationObject::RestorePlace();
    Pause();
    SetState(State::Idle);
}

void CNPC::StopMotion() {
    CSimulationObject::StopMotion();
    if (m_eState != State::Held) SetState(State::Idle);
}

void CNPC::Pause() {
    m_fPause = GetRandom(6, 12);
}

void CNPC::UpdateIdle() {
    if (SeesGirl()) {
        constexpr float NearlyAhead = 30 * qmPi / 180;
        m_eAfterFacing = State::Idle;
        if (std::abs(GetTurnTo(GetWayTo(*GetGirl()))) > NearlyAhead) SetState(State::Facing);
    } else if (m_bWanders && (m_fPause -= g_fFrameTime) <= 0) {
        StrollOn();
    }
    if (m_eState == State::Idle && (m_fVariation -= g_fFrameTime) <= 0 && m_xPlaying.m_bLoop) {
        GoOn(m_xPlaying.m_xSegment);
    }
}

void CNPC::StrollOn() {
    const auto* settings = GetEntityClass<CECNPC>();
    const CVWorldNode* group = settings ? settings->m_pxWanderGroup.Get() : nullptr;
    int count = group ? int(group->GetChildren().size()) : 0;
    if (count == 0 || (count == 1 && m_iStrollTarget == 0)) return;
    if (m_iStrollTarget < 0) {
        m_iStrollTarget = qkRandom() % count;
    } else {
        int other = qkRandom() % (count - 1);
        m_iStrollTarget = other + (other >= m_iStrollTarget);
    }
    SetMoveTarget(*group->GetChildren()[size_t(m_iStrollTarget)]);
}

void CNPC::UpdateFacing() {
    constexpr float Close = 10 * qmPi / 180;
    qmVector direction = m_xTargetDirection;
    if (SeesGirl()) {
        direction = GetWayTo(*GetGirl());
    } else if (m_eAfterFacing == State::Walking && !m_axRoute.empty()) {
        direction = m_axRoute.front() - m_pxWorldTransform->m_xPosition;
    }
    if (std::abs(GetTurnTo(direction)) > Close) return TurnTowards(direction);
    if (m_eAfterFacing == State::Idle) Pause();
    SetState(m_eAfterFacing);
}

// ---- Walking

void CNPC::SetMoveTarget(CVWorldNode& node, bool jog) {
    const qmVector& goal = node.m_pxWorldTransform->m_xPosition;
    constexpr float SamePlace = 50;
    if (m_xTarget && jog == m_bJogs && qmDistance(goal, m_xTargetPlace) < SamePlace) return;
    m_bJogs = jog;
    m_xTargetPlace = goal;
    m_xTargetDirection = qmQuatNegAxisZ(node.m_pxWorldTransform->m_xRotation);
    const auto* routes = CRouteManager::Find();
    m_axRoute = routes ? routes->FindRoute(m_pxWorldTransform->m_xPosition, goal) : std::vector<qmVector>();
    if (m_axRoute.empty()) m_axRoute = {goal};
    m_iNextPoint = 0;
    m_eAfterFacing = State::Walking;
    SetState(jog || m_eState == State::Walking ? State::Walking : State::Facing);
    m_xTarget = node.GetRef();
}

void CNPC::UpdateWalking() {
    if (SeesGirl()) {
        Pause();
        return SetState(State::Idle);
    }
    constexpr float Reached = 50;
    if (m_iNextPoint < m_axRoute.size()) {
        qmVector way = m_axRoute[m_iNextPoint] - m_pxWorldTransform->m_xPosition;
        way.y = 0;
        TurnTowards(way);
        if (qmVectorLength(way) < Reached) ++m_iNextPoint;
        return;
    }
    m_eAfterFacing = State::Idle;
    SetState(State::Facing);
}

// ---- Movements

bool CNPC::PlaySegment(Name segment, CSegmentPlay play) {
    return Play({segment, false, play.m_bLoop, std::move(play.m_fnEnded)}, play.m_fBlend);
}

bool CNPC::PlayOwn(Name segment, bool loop) {
    return Play({segment, true, loop, {}}, 0.2f);
}

bool CNPC::IsPlayingSegment(Name segment) const {
    return segment ? m_xPlaying.m_xSegment == segment : !m_xPlaying.m_bOwn;
}

void CNPC::StopSegment(Name segment) {
    if (m_xPlaying.m_bOwn || (segment && segment != m_xPlaying.m_xSegment)) return;
    Playing last = std::exchange(m_xPlaying, {});
    ++m_iPlayCount;
    if (last.m_fnEnded) last.m_fnEnded(false);
    if (!m_xPlaying.m_xSegment) GoOn(last.m_xSegment);
}

bool CNPC::Play(Playing playing, float blend) {
    if (!m_bCanMove || !playing.m_xSegment || !PlayOnActor(playing, blend)) return false;
    Playing last = std::exchange(m_xPlaying, std::move(playing));
    if (last.m_fnEnded) last.m_fnEnded(false);
    return true;
}

bool CNPC::PlayOnActor(const Playing& playing, float blend) {
    int number = m_iPlayCount + 1;
    auto end = [this, number] {
        if (number == m_iPlayCount) OnSegmentEnded();
    };
    float speed = GetSegmentSpeed(playing.m_xSegment);
    if (auto* channels = dynamic_cast<CVChannelActorResource*>(m_pxMesh.Get())) {
        CVAnimPlay play{.m_eTurns = playing.m_bLoop ? CVAnimTurns::Loop : CVAnimTurns::Once,
                        .m_fBlend = blend,
                        .m_fSpeed = speed,
                        .m_fnEnded = end};
        if (!channels->PlayAnimation(playing.m_xSegment, play)) return false;
    } else if (auto* layers = dynamic_cast<CVNodeActorResource*>(m_pxMesh.Get())) {
        qaLayerPlay play{.m_iLoops = playing.m_bLoop ? -1 : 1, .m_fPlayTime = 1 / speed};
        qaMotionLayer* layer = layers->PlayLayerAnimation(nullptr, playing.m_xSegment, play);
        if (!layer) return false;
        layer->m_fFadeOutSeconds = blend;
        auto hear = [end](qaLayerMessage, auto&, auto&) {
            end();
            return false;
        };
        qaSetMotionLayerCallback(*layer, hear, qaLayerMessageBit(qaLayerMessage::Ended));
        qaSetMotionLayerWeight(*layer, 1, blend, 0);
        if (m_pxLayer) {
            m_pxLayer->m_fnCallback = nullptr;
            m_pxLayer->m_iFlags |= qaLayerRemoveWhenSilent;
            qaSetMotionLayerWeight(*m_pxLayer, 0, blend);
        }
        m_pxLayer = layer;
    } else {
        return false;
    }
    m_iPlayCount = number;
    return true;
}

void CNPC::OnSegmentEnded() {
    m_pxLayer = nullptr;
    Playing last = std::exchange(m_xPlaying, {});
    if (last.m_fnEnded) last.m_fnEnded(true);
    if (!m_xPlaying.m_xSegment) GoOn(last.m_xSegment);
}

void CNPC::GoOn(Name after) {
    const Movements& m = m_xMovements;
    if (m_eState == State::Walking) {
        (m_bJogs && PlayOwn(m.m_xJog, true)) || PlayOwn(m.m_xWalk, true);
    } else if (m_eState == State::Idle && after == m.m_xBreathe && PlayOwn(m.m_xRest, true)) {
        m_fVariation = GetRandom(5, 8);
    } else {
        PlayOwn(m.m_xBreathe, true);
        m_fVariation = 3;
    }
}

// ---- What it sees

CHubPlayer* CNPC::GetGirl() {
    auto* hub = CHub::Find();
    return hub ? dynamic_cast<CHubPlayer*>(hub->GetPlayedGirl()) : nullptr;
}

bool CNPC::CanInteract() const {
    return m_iTasks == 0 && !CLock::IsLocked(CLocked::People);
}

qmVector CNPC::GetWayTo(const CVWorldNode& node) const {
    qmVector way = node.m_pxWorldTransform->m_xPosition - m_pxWorldTransform->m_xPosition;
    way.y = 0;
    return way;
}

bool CNPC::IsNearGirl(float range) const {
    constexpr float SameHeight = 150;
    const CHubPlayer* girl = GetGirl();
    if (!girl) return false;
    float height = girl->m_pxWorldTransform->m_xPosition.y - m_pxWorldTransform->m_xPosition.y;
    return std::abs(height) <= SameHeight && qmVectorLength(GetWayTo(*girl)) <= range;
}

bool CNPC::SeesGirl() const {
    const auto* settings = GetEntityClass<CECNPC>();
    return settings && CanInteract() && IsNearGirl(std::sqrt(settings->m_fLookRange));
}

float CNPC::GetTurnTo(const qmVector& direction) const {
    qmVector ahead = qmQuatNegAxisZ(m_pxWorldTransform->m_xRotation);
    return std::remainder(std::atan2(ahead.x, ahead.z) - std::atan2(direction.x, direction.z), 2 * qmPi);
}

void CNPC::TurnTowards(const qmVector& direction) {
    if (direction.x == 0 && direction.z == 0) return;
    qmQuat target = qmQuatFromVectors({direction.x, 0, direction.z}, qmVector{0, 1, 0});
    qmQuat& rotation = m_pxLocalTransform->m_xRotation;
    rotation = qmQuatRotateTowards(rotation, target, 2 * qmPi * g_fFrameTime).m_xResult;
}

// ---- In the save

void CNPC::WriteState(ByteWriter& record) const {
    record.Write(GetParent() ? GetParent()->GetId() : Name());
    for (bool value : {Has(CVNodeEnabled), Has(CVNodeVisible), IsDetached(), m_bWantsUpdate}) {
        record.Write(uint8_t(value));
    }
    record.Write(int32_t(m_iTasks));
    const CVTransform& place = *m_pxLocalTransform;
    for (float value : {place.m_xPosition.x, place.m_xPosition.y, place.m_xPosition.z, place.m_xRotation.x,
                        place.m_xRotation.y, place.m_xRotation.z, place.m_xRotation.w}) {
        record.Write(value);
    }
}

// All of it is read before anything changes.
void CNPC::ReadState(ByteReader& record) {
    CVWorldNode* parent = GetWorld().FindNode(Name::FromHash(record.Read<uint32_t>()));
    std::array<bool, 4> on;
    for (bool& value : on) value = record.Read<uint8_t>() != 0;
    int tasks = record.Read<int32_t>();
    std::array<float, 7> place;
    for (float& value : place) value = record.Read<float>();
    if (!std::ranges::all_of(place, [](float value) { return std::isfinite(value); })) return;
    SetEnabled(on[0]);
    SetVisible(on[1]);
    m_bWantsUpdate = on[3];
    m_iTasks = std::max(tasks, 0);
    Teleport({place[0], place[1], place[2]}, qmQuatNormalise({place[3], place[4], place[5], place[6]}), parent);
    SetDetached(on[2]);
}
