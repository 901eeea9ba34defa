#include "Game/Characters/People/NPC.h"

#include <algorithm>
#include <cmath>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/RouteManager.h"
#include "Game/Characters/PictureChange.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Icons.h"
#include "Game/Common/Locks.h"
#include "Game/Progress/Progress.h"
#include "Game/Save/SavedPlace.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Physics/Simulation.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/WorldMode.h"

constexpr float Blend = 0.2f;  // seconds from one movement to the next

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
        m_fVariation = 0;
        if (m_eState != State::Held && !m_xTarget) m_eState = State::Idle;  // else it was sent there meanwhile
        OnMovementsLoaded();
        GoOn({});
    } else if (event == CVResourceEvent::Unloading && m_bCanMove) {
        m_bCanMove = false;
        CSilence(*this);
        OnMovementsGone();
        SetAnimationDriven(false);
        m_pxLayer = nullptr;
        ++m_iPlayCount;
        Playing last = std::exchange(m_xPlaying, {});
        if (last.m_fnEnded) last.m_fnEnded(false);
    }
}

// Who never stands up, and where.
static Name FindSeat(const CVWorldNode& npc) {
    struct Seat {
        Name m_xWho, m_xRoom, m_xMovement;
    };
    static constexpr Seat Seats[] = {{"wynne", "hq 3 room 01", "seg_sit_idle"},
                                     {"halbert", "hq 3 room", "seg_sit_idle2"}};
    for (const Seat& seat : Seats) {
        if (npc.GetId() == seat.m_xWho && npc.GetRoom() && npc.GetRoom()->GetId() == seat.m_xRoom)
            return seat.m_xMovement;
    }
    return {};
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
    m_xSeat = FindSeat(*this);
    if (settings->m_bSorted && settings->m_pxShadow.m_iName) DrawOverShadows();
}

void CNPC::Join() {
    CSimulationObject::Join();
    if (const auto* settings = GetEntityClass<CECNPC>()) {
        SetWanderGroup(settings->m_pxWanderGroup);
        m_xTalk.emplace(*this, *settings);
    }
    if (!CStateStore::Find()) return;
    m_xKept = CStateStore::Get().Keep(
        {CGetBlockName(*this), GetStateVersion()}, [this](ByteWriter& record) { WriteState(record); },
        [this](ByteReader* record) { record ? ReadState(*record) : ResetState(); });
}

void CNPC::Leave() {
    m_xKept = nullptr;
    m_xTalk.reset();
    CSimulationObject::Leave();
}

void CNPC::OnBodyMade() {
    CSimulationObject::OnBodyMade();
    constexpr float SteepestFloor = 0.134f;
    GetBody()->m_fVerticalSnap = SteepestFloor;
}

void CNPC::Update() {
    CSimulationObject::Update();
    if (HasFallenOut()) GoTo(GetHome());  // a damaged save can leave it where no ground is
    if (!m_bCanMove) return;
    UpdateBehaviour();
    MeetGirl();
    if (auto* hub = CHub::Find()) hub->ScatterFlocks(m_pxWorldTransform->m_xPosition, 30);
    const auto* settings = GetEntityClass<CECNPC>();
    if (settings && m_xLight.Update(*this, settings->m_pxLight, settings->m_iLightStrength))
        TakeLight(m_xLight.GetMaterial());
}

void CNPC::MeetGirl() {
    m_bHasNews = false;
    if (!m_xTalk || !Has(CVNodeVisible)) return;
    m_xTalk->Update(m_bOffersTalk && SeesGirl());
    m_bHasNews = m_bOffersTalk && m_xTalk->HasNews();
}

static bool IsCheatOn(int cheat) {
    const auto* progress = CProgress::Find();
    return progress && size_t(cheat) < progress->m_abCheats.size() && progress->m_abCheats[size_t(cheat)];
}

// What it wears: the one that covers most of it.
static qdTexture* FindPicture(const CVActorResource* actor) {
    const qaActorInstance* instance = actor ? actor->GetInstance() : nullptr;
    const qaMesh* skin = instance ? instance->m_pxActor->m_pxSkin.get() : nullptr;
    if (!skin || skin->m_axMaterials.empty()) return nullptr;
    std::vector<uint32_t> sizes(skin->m_axMaterials.size());
    for (const qaPrimitive& part : skin->m_axPrimitives) {
        if (size_t(part.m_iMaterial) < sizes.size()) sizes[size_t(part.m_iMaterial)] += part.m_iIndexCount;
    }
    auto largest = std::ranges::max_element(sizes) - sizes.begin();
    return skin->m_axMaterials[size_t(largest)].m_apxTextures[0];
}

void CNPC::DrawShadow() {
    const auto* settings = GetEntityClass<CECNPC>();
    if (settings) CDrawFigureShadow(*this, settings->m_pxShadow.Get());
}

void CNPC::Render(int pass, const CVPortalView* view) {
    if (CHidesPlayedGirl(*this)) return;
    const auto* settings = GetEntityClass<CECNPC>();
    CVTextureResource* other =
        settings && IsCheatOn(settings->m_iOtherTextureFlag) ? settings->m_pxOtherTexture.Get() : nullptr;
    CPictureChange change(other && other->Get() ? FindPicture(m_pxMesh.Get()) : nullptr,
                          [other](qdTexture&, int stage) { qdSetTexture(stage, other->Get()); });
    CSimulationObject::Render(pass, view);
    if (m_bHasNews) DrawMarker(pass);
}

// A model of its own, or else the icon.
void CNPC::DrawMarker(int pass) const {
    constexpr float AboveHead = 170;
    const auto* settings = GetEntityClass<CECNPC>();
    const qmVector& place = m_pxWorldTransform->m_xPosition;
    CVActorResource* marker = settings->m_pxMarker.Get();
    if (!marker || !marker->GetInstance()) return CDrawIcon(settings->m_xIcon, place, pass - 1);
    if (CLock::IsLocked(CLocked::Icons)) return;
    auto transform = MakeRef<CVTransform>();
    transform->m_xPosition = place + qmVector{0, AboveHead, 0};
    transform->m_xRotation = qmQuatRotationY(std::fmod(g_fTotalTime * qmPi, 2 * qmPi));
    marker->SetTransform(transform);  // all who have news share it
    marker->ApplyTransform();
    qdStateChange lighting(QRENDERSTATE_LIGHTING, 1);
    marker->Render(pass == 2 ? qaPassAlpha : qaPassOpaque);
}

// ---- States

void CNPC::SetState(State state) {
    if (state == m_eState) return;
    m_eState = state;
    m_fTurnRate = 0;
    OnStateChanged();
}

// Who comes to rest out of a walk or a turn stops at once; who stands already goes on with what he does.
void CNPC::OnStateChanged() {
    if (m_eState == State::Idle) m_xTarget = {};
    bool moves = m_eState == State::Facing || m_eState == State::Walking;
    const Movements& m = m_xMovements;
    bool stands = m_xPlaying.m_xSegment == m.m_xBreathe || m_xPlaying.m_xSegment == m.m_xRest;
    if (m_xPlaying.m_bOwn && (moves || !stands)) GoOn(m_xPlaying.m_xSegment);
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
    if (SeesGirl() && !m_xSeat) {
        constexpr float NearlyAhead = 30 * qmPi / 180;
        m_eAfterFacing = State::Idle;
        if (std::abs(GetTurnTo(GetWayTo(*CGetPlayedGirl()))) > NearlyAhead) return SetState(State::Facing);
    } else if (m_bWanders && !m_xSeat && (m_fPause -= g_fFrameTime) <= 0) {
        StrollOn();
    }
    bool standsOn = m_eState == State::Idle && m_xPlaying.m_bLoop;
    if (standsOn && (m_fVariation -= g_fFrameTime) <= 0) GoOn(m_xPlaying.m_xSegment);
}

// ---- Strolling

// Only places can be gone to.
void CNPC::SetWanderGroup(const ECNodeRef& group) {
    auto isPlace = [](const auto& child) { return child->GetType() == CVNodeType::RefPoint; };
    m_xWanderGroup = group && std::ranges::all_of(group->GetChildren(), isPlace) ? group : ECNodeRef();
    m_iStrollTarget = -1;
}

// Never to the same place twice in a row.
void CNPC::StrollOn() {
    int count = m_xWanderGroup ? int(m_xWanderGroup->GetChildren().size()) : 0;
    if (count == 0 || (count == 1 && m_iStrollTarget >= 0)) return;
    if (m_iStrollTarget < 0) {
        m_iStrollTarget = qkRandom() % count;
    } else {
        int other = qkRandom() % (count - 1);
        m_iStrollTarget = other + (other >= m_iStrollTarget);
    }
    CVWorldNode& place = *m_xWanderGroup->GetChildren()[size_t(m_iStrollTarget)];
    SetMoveTarget(place);
    m_xTargetDirection = qmQuatAxisZ(place.m_pxWorldTransform->m_xRotation);  // these look the other way
}

CVWorldNode* CNPC::GetFirstPlace() const {
    return m_xWanderGroup && !m_xWanderGroup->GetChildren().empty() ? m_xWanderGroup->GetChildren().front().get()
                                                                    : nullptr;
}

bool CNPC::FleeFromGirl(float range) {
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl || !m_xWanderGroup) return false;
    CVWorldNode* best = nullptr;
    float lowest = 2;
    for (const auto& place : m_xWanderGroup->GetChildren()) {
        if (qmDistance(place->m_pxWorldTransform->m_xPosition, girl->m_pxWorldTransform->m_xPosition) < range) continue;
        float towardsHer = qmDot(qmVectorNormalise(GetWayTo(*place)), qmVectorNormalise(GetWayTo(*girl)));
        if (towardsHer < lowest) lowest = towardsHer, best = place.get();
    }
    if (best) SetMoveTarget(*best, true);
    return best;
}

// ---- Walking

void CNPC::SetMoveTarget(CVWorldNode& node, bool jog) {
    const qmVector& goal = node.m_pxWorldTransform->m_xPosition;
    constexpr float SamePlace = 50;
    if (m_xTarget && jog == m_bJogs && qmDistance(goal, m_xTargetPlace) < SamePlace) return;
    bool jogged = std::exchange(m_bJogs, jog);
    m_xTargetPlace = goal;
    m_xTargetDirection = qmQuatNegAxisZ(node.m_pxWorldTransform->m_xRotation);
    const auto* routes = CRouteManager::Find();
    m_axRoute = routes ? routes->FindRoute(m_pxWorldTransform->m_xPosition, goal) : std::vector<qmVector>();
    if (m_axRoute.empty()) m_axRoute = {goal};
    m_iNextPoint = 0;
    m_fNearest = std::numeric_limits<float>::max();
    m_eAfterFacing = State::Walking;
    if (m_eState == State::Held) return;
    bool walks = m_eState == State::Walking;
    SetState(jog || walks ? State::Walking : State::Facing);
    if (walks && jog != jogged && m_xPlaying.m_bOwn) GoOn(m_xPlaying.m_xSegment);
    m_xTarget = node.GetRef();
}

void CNPC::UpdateWalking() {
    constexpr float Reached = 50;
    if (SeesGirl()) {
        Pause();
        return SetState(State::Idle);
    }
    if (m_iNextPoint < m_axRoute.size()) {
        qmVector way = m_axRoute[m_iNextPoint] - m_pxWorldTransform->m_xPosition;
        way.y = 0;
        float distance = qmVectorLength(way);
        if (distance < Reached) {
            ++m_iNextPoint;
            m_fNearest = std::numeric_limits<float>::max();
        } else if (IsStuck(distance)) {
            Pause();
            SetState(State::Idle);
        } else {
            TurnTowards(way);
        }
        return;
    }
    m_eAfterFacing = State::Idle;
    SetState(State::Facing);
}

// Something stands in the way that no route knows of, like somebody else.
bool CNPC::IsStuck(float distance) {
    constexpr float Patience = 1.5f;  // seconds
    if (distance < m_fNearest - 1) {
        m_fNearest = distance;
        m_fStuckTime = 0;
    }
    return (m_fStuckTime += g_fFrameTime) > Patience;
}

// ---- Turning where it stands

void CNPC::UpdateFacing() {
    constexpr float Close = 10 * qmPi / 180;
    if (m_xPlaying.m_xSegment && !m_xPlaying.m_bLoop) return TurnBy(m_fTurnRate * g_fFrameTime);
    qmVector direction = m_xTargetDirection;
    if (SeesGirl()) {
        direction = GetWayTo(*CGetPlayedGirl());
    } else if (m_eAfterFacing == State::Walking && !m_axRoute.empty()) {
        direction = m_axRoute.front() - m_pxWorldTransform->m_xPosition;
    }
    float turn = GetTurnTo(direction);
    if (std::abs(turn) <= Close) {
        if (m_eAfterFacing == State::Idle) Pause();
        SetState(m_eAfterFacing);
    } else if (!StartTurn(turn)) {
        TurnTowards(direction);
    }
}

// Its movements make quarter and half turns. What is missing or too much is spread over their time.
bool CNPC::StartTurn(float angle) {
    constexpr float Quarter = qmPi / 2, MostByQuarter = 2.0688f;
    bool isHalf = std::abs(angle) > MostByQuarter;
    Name segment = angle > 0 ? isHalf ? "seg_turn180left" : "seg_turnleft"
                   : isHalf  ? "seg_turn180right"
                             : "seg_turnright";
    auto* actor = dynamic_cast<CVAnimatedActorResource*>(m_pxMesh.Get());
    const qaAnimSegment* found = actor ? actor->FindAnimation(segment) : nullptr;
    if (!found || !PlayOwn(segment, false)) return false;
    float seconds = qaFractionToSeconds(*found, 1) / GetSegmentSpeed(segment);
    m_fTurnRate = (angle - std::copysign(isHalf ? 2 * Quarter : Quarter, angle)) / seconds;
    return true;
}

void CNPC::TurnBy(float angle) {
    qmQuat& rotation = m_pxLocalTransform->m_xRotation;
    qmVector ahead = qmQuatNegAxisZ(rotation);
    float heading = std::atan2(ahead.x, ahead.z) - angle;
    rotation = qmQuatFromVectors({std::sin(heading), 0, std::cos(heading)}, qmVector{0, 1, 0});
}

// ---- Movements

bool CNPC::PlaySegment(Name segment, CSegmentPlay play) {
    return Play({segment, false, play.m_bLoop, std::move(play.m_fnEnded)}, play.m_fBlend);
}

bool CNPC::PlayOwn(Name segment, bool loop) {
    return Play({segment, true, loop, {}}, Blend);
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
    m_fTurnRate = 0;
    Playing last = std::exchange(m_xPlaying, std::move(playing));
    if (last.m_fnEnded) last.m_fnEnded(false);
    return true;
}

// Actors have channels or layers.
bool CNPC::PlayOnActor(const Playing& playing, float blend) {
    auto end = [this, number = m_iPlayCount + 1] {
        if (number == m_iPlayCount) OnSegmentEnded();
    };
    auto* channels = dynamic_cast<CVChannelActorResource*>(m_pxMesh.Get());
    CVAnimPlay play{.m_eTurns = playing.m_bLoop ? CVAnimTurns::Loop : CVAnimTurns::Once,
                    .m_fBlend = blend,
                    .m_fSpeed = GetSegmentSpeed(playing.m_xSegment),
                    .m_fnEnded = end};
    bool plays = channels ? channels->PlayAnimation(playing.m_xSegment, play) : PlayOnLayer(playing, blend, end);
    m_iPlayCount += plays;
    return plays;
}

bool CNPC::PlayOnLayer(const Playing& playing, float blend, std::function<void()> end) {
    auto* layers = dynamic_cast<CVNodeActorResource*>(m_pxMesh.Get());
    if (!layers) return false;
    qaLayerPlay play{.m_iLoops = playing.m_bLoop ? -1 : 1, .m_fPlayTime = 1 / GetSegmentSpeed(playing.m_xSegment)};
    qaMotionLayer* layer = layers->PlayLayerAnimation(nullptr, playing.m_xSegment, play);
    if (!layer) return false;
    layer->m_fFadeOutSeconds = Blend;
    auto hear = [this, end](qaLayerMessage, auto&, qaMotionLayer& ended) {
        if (m_pxLayer == &ended) m_pxLayer = nullptr;  // it fades out by itself
        end();
        return false;
    };
    qaSetMotionLayerCallback(*layer, hear, qaLayerMessageBit(qaLayerMessage::Ended));
    bool isFirst = !layer->m_pxParent || layer->m_pxParent->m_apxChildren.size() == 1;
    qaSetMotionLayerWeight(*layer, 1, isFirst ? 0 : blend, 0);
    if (m_pxLayer) {
        m_pxLayer->m_fnCallback = nullptr;
        m_pxLayer->m_iFlags |= qaLayerRemoveWhenSilent;
        qaSetMotionLayerWeight(*m_pxLayer, 0, blend);
    }
    m_pxLayer = layer;
    return true;
}

void CNPC::OnSegmentEnded() {
    Playing last = std::exchange(m_xPlaying, {});
    if (last.m_fnEnded) last.m_fnEnded(true);
    if (!m_xPlaying.m_xSegment) GoOn(last.m_xSegment);
}

void CNPC::GoOn(Name after) {
    const Movements& m = m_xMovements;
    bool rests = after && (after == m.m_xToRest || after == m.m_xRest || after == m.m_xRestIdle || after == m.m_xShift);
    bool walks = after && (after == m.m_xWalkStart || after == m.m_xWalk);
    bool jogs = after && (after == m.m_xJogStart || after == m.m_xJog);
    if (m_eState == State::Idle && (rests || after == m.m_xBreathe) && GoToRest(after)) return;
    if (m_eState != State::Idle && rests && PlayOwn(m.m_xFromRest, false)) return;
    if (m_eState == State::Walking) {
        if (m_bJogs && ((!jogs && PlayOwn(m.m_xJogStart, false)) || PlayOwn(m.m_xJog, true))) return;
        if ((!walks && PlayOwn(m.m_xWalkStart, false)) || PlayOwn(m.m_xWalk, true)) return;
    }
    if ((jogs && PlayOwn(m.m_xJogEnd, false)) || (walks && PlayOwn(m.m_xWalkEnd, false))) return;
    m_fVariation = 3;
    PlayOwn(m_xSeat ? m_xSeat : m.m_xBreathe, true);
}

// It stands at ease, and now and then does something or shifts its weight.
bool CNPC::GoToRest(Name after) {
    const Movements& m = m_xMovements;
    if (after == m.m_xBreathe && PlayOwn(m.m_xToRest, false)) return true;
    if (after == m.m_xRest) {
        if ((qkRandom() >> 7) % 3 == 0 && ShiftWeight()) return true;
        if (PlayOwn(m.m_xRestIdle, false)) return true;
    }
    m_fVariation = GetRandom(5, 8);
    return PlayOwn(m.m_xRest, true);
}

// From one way to stand at ease to the other.
bool CNPC::ShiftWeight() {
    static constexpr Name Ways[2][5] = {
        {"seg_breathe1torest1", "seg_rest1", "seg_rest1_idle", "seg_rest1_to_breathe1", "seg_rest2_to_rest1"},
        {"seg_breathe1torest2", "seg_rest2", "seg_rest2_idle", "seg_rest2_to_breathe1", "seg_rest1_to_rest2"}};
    const auto& next = Ways[m_xMovements.m_xRest == Ways[0][1]];
    if (!PlayOwn(next[4], false)) return false;
    Movements& m = m_xMovements;
    std::tie(m.m_xToRest, m.m_xRest, m.m_xRestIdle, m.m_xFromRest, m.m_xShift) =
        std::tie(next[0], next[1], next[2], next[3], next[4]);
    return true;
}

// ---- What it sees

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
    const CHubPlayer* girl = CGetPlayedGirl();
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
    rotation = qmQuatRotateTowards(rotation, target, qmPi * g_fFrameTime).m_xResult;
}

// ---- In the save

void CNPC::WriteState(ByteWriter& record) const {
    const Place place = GetOwnPlace();
    record.Write(place.m_xParent ? place.m_xParent->GetId() : Name());
    for (bool value : {place.m_bEnabled, place.m_bVisible, IsDetached(), m_bWantsUpdate}) {
        record.Write(uint8_t(value));
    }
    record.Write(int32_t(m_iTasks));
    record.Write(int32_t(m_xTalk ? m_xTalk->m_iConversation : 0));
    CSavedPlace{place.m_xPosition, place.m_xRotation}.Write(record);
}

// All of it is read before anything changes.
void CNPC::ReadState(ByteReader& record) {
    Name parentName = Name::FromHash(record.Read<uint32_t>());
    CVWorldNode* parent = parentName ? GetWorld().FindNode(parentName) : nullptr;
    ByteReader::Check(parent || !parentName, "who it stands on");
    std::array<bool, 4> on;
    for (bool& value : on) value = record.Read<uint8_t>() != 0;
    int tasks = record.Read<int32_t>(), conversation = record.Read<int32_t>();
    auto place = CSavedPlace::Read(record);
    SetEnabled(on[0]);
    SetVisible(on[1]);
    m_bWantsUpdate = on[3];
    m_iTasks = std::max(tasks, 0);
    if (m_xTalk) m_xTalk->m_iConversation = std::max(conversation, 0);
    Teleport(place.m_xPosition, place.m_xRotation, parent, parentName ? nullptr : GetSector());
    SetDetached(on[2]);
}

void CNPC::ResetState() {
    m_iTasks = 0;
    if (m_xTalk) m_xTalk->m_iConversation = 0;
}
