#include "Game/Characters/People/NPC.h"

#include <algorithm>
#include <cmath>

#include "Game/Characters/FigureShadow.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/PictureChange.h"
#include "Game/Characters/RoomBeside.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Tasks.h"
#include "Game/Common/WorldIcons.h"
#include "Game/Progress/Progress.h"
#include "Game/Save/SavedPlace.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Physics/Simulation.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/WorldMode.h"

float CNPC::GetRandom(float least, float most) {
    return least + (most - least) * float(qkRandom(m_iSeed)) / 32767;
}

// ---- Its life

CNPC::CNPC() : m_xSegments([this](Name after) { GoOn(after); }) {
    m_bHandlesContacts = true;
}

bool CNPC::BeginMovements() {
    m_xSegments.Begin(*m_pxMesh);
    SetAnimationDriven(true);
    m_fVariation = 0;
    if (m_eState != State::Held && !m_xWay.IsUnderWay()) m_eState = State::Idle;  // else it was sent there meanwhile
    OnMovementsLoaded();
    GoOn({});
    return true;
}

void CNPC::EndMovements() {
    CSilence(*this);
    OnMovementsGone();
    SetAnimationDriven(false);
    m_xSegments.End();
}

// Two who work at their desks never get up.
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
                    .m_xWalkStart = settings->m_iWalkStart,
                    .m_xWalk = settings->m_iWalk,
                    .m_xWalkEnd = settings->m_iWalkEnd,
                    .m_xJogStart = settings->m_iJogStart,
                    .m_xJog = settings->m_iJog,
                    .m_xJogEnd = settings->m_iJogEnd,
                    .m_xGreet = settings->m_iGreet};
    if (const Name seat = FindSeat(*this)) {
        Movements& m = m_xMovements;
        m.m_xToRest = m.m_xRest = m.m_xRestIdle = m.m_xFromRest = m.m_xShift = seat;
        m.m_xWalk = {};
    } else if (!IsSeated()) {
        TakeRest(0);
    }
    if (settings->m_bSorted && settings->m_pxShadow.m_iName) DrawOverShadows();
}

void CNPC::Join() {
    CSimulationObject::Join();
    m_iSeed = GetId().GetHash();
    if (const auto* settings = GetEntityClass<CECNPC>()) {
        m_xStrollPlaces.SetGroup(settings->m_pxWanderGroup);
        m_xTalk.emplace(*this, *settings);
    }
    m_xKept = CRegisterProvider(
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
    GetBody()->m_fVerticalSnap = CSteepestFloor;
}

void CNPC::Update() {
    CSimulationObject::Update();
    if (HasFallenOut()) GoTo(GetHome());  // a damaged save can leave it where no ground is
    if (!m_xSegments.CanMove()) return;
    m_fHurry = std::max(m_fHurry - g_fFrameTime, 0.0f);
    UpdateBehaviour();
    MakeWay();
    MeetGirl();
    // Who stays where he is may feed the birds.
    const bool canWalk = GetBody() && GetBody()->m_iFlags & qcBodyMoving;
    if (canWalk && CHub::Find()) CHub::Get().ScatterFlocks(m_pxWorldTransform->m_xPosition, 30);
    const auto* settings = GetEntityClass<CECNPC>();
    if (settings && m_xLight.Update(*this, settings->m_pxLight, settings->m_iLightStrength))
        TakeLight(m_xLight.GetMaterial());
}

void CNPC::MeetGirl() {
    if (m_xTalk && Has(CVNodeVisible)) m_xTalk->Update(m_bOffersTalk && SeesGirl());
    m_bIsMarked = HasNews() || (m_bOffersTalk && IsPointedAt());
}

bool CNPC::IsPointedAt() const {
    return CHub::Find() && CHub::Get().GetPointedAt() == this;
}

bool CNPC::IsAwaitingGirl() const {
    return m_fHurry == 0 && IsPointedAt();
}

bool CNPC::HasNews() const {
    const bool isAwaited = CTasks::Find() && CTasks::Get().Awaits(*this);
    return m_xTalk && m_bOffersTalk && Has(CVNodeVisible) && (isAwaited || m_xTalk->HasNews());
}

static bool IsCheatOn(int cheat) {
    const auto* progress = CProgress::Find();
    return progress && size_t(cheat) < progress->m_abCheats.size() && progress->m_abCheats[size_t(cheat)];
}

// What it wears: the one that covers most of it.
static qdTexture* FindPicture(const CVActorResource* actor) {
    const qaActorInstance* instance = actor ? actor->GetInstance() : nullptr;
    const qaMeshBlock* skin = instance ? instance->m_pxActor->m_pxSkin.get() : nullptr;
    if (!skin || skin->m_axMaterials.empty()) return nullptr;
    std::vector<uint32_t> sizes(skin->m_axMaterials.size());
    for (const qaMeshPrimitive& part : skin->m_axPrimitives) {
        if (size_t(part.m_iMaterial) < sizes.size()) sizes[size_t(part.m_iMaterial)] += part.m_iIndexCount;
    }
    auto largest = std::ranges::max_element(sizes) - sizes.begin();
    return skin->m_axMaterials[size_t(largest)].m_apxTextures[0];
}

void CNPC::DrawShadow() {
    const auto* settings = GetEntityClass<CECNPC>();
    if (settings) CDrawFigureShadow(*this, settings->m_pxShadow.Get(), m_iLightMask);
}

void CNPC::Render(int pass, const CVPortalView* view) {
    const auto* settings = GetEntityClass<CECNPC>();
    CVTextureResource* other =
        settings && IsCheatOn(settings->m_iOtherTextureFlag) ? settings->m_pxOtherTexture.Get() : nullptr;
    CPictureChange change(other && other->Get() ? FindPicture(m_pxMesh.Get()) : nullptr,
                          [other](qdTexture&, int stage) { qdSetTexture(stage, other->Get()); });
    CSimulationObject::Render(pass, view);
    bool isFaded = m_pxMesh && m_pxMesh->m_fOpacity < 1;
    if (m_bIsMarked && !isFaded) DrawMarker(pass);
}

// A model of its own, or else the icon.
void CNPC::DrawMarker(int pass) const {
    constexpr float AboveHead = 170, Near = 400, Largest = 4;
    const auto* settings = GetEntityClass<CECNPC>();
    const qmVector& place = m_pxWorldTransform->m_xPosition;
    CVActorResource* marker = settings->m_pxMarker.Get();
    if (!marker || !marker->GetInstance()) return CDrawWorldIcon(settings->m_xIcon, place, pass - 1);
    if (CLock::IsLocked(CLocked::Icons)) return;
    auto transform = MakeRef<CVTransform>();
    transform->m_xPosition = place + qmVector{0, AboveHead, 0};
    transform->m_xRotation = qmQuatRotationY(std::fmod(g_fTotalTime * qmPi, 2 * qmPi));
    // From far away it is seen as large as from nearby.
    const CVCamera* camera = CVCamera::GetCurrent();
    const float distance = camera ? qmDistance(place, camera->GetView().m_xPosition) : Near;
    const float size = std::clamp(distance / Near, 1.0f, Largest);
    transform->m_bScaled = true;
    transform->m_xScale = {size, size, size, 1};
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
    if (m_eState == State::Idle) m_xWay.End();
    bool moves = m_eState == State::Facing || m_eState == State::Walking;
    const Movements& m = m_xMovements;
    Name segment = m_xSegments.GetSegment();
    bool stands = segment == m.m_xBreathe || segment == m.m_xRest;
    if (m_xSegments.IsOwn() && (moves || !stands)) GoOn(segment);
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

void CNPC::Hurry() {
    m_fPause = 0;
    m_fHurry = 0.5f;
}

void CNPC::UpdateIdle() {
    if (SeesGirl() && !IsSeated()) {
        constexpr float NearlyAhead = 30 * qmPi / 180;
        m_eAfterFacing = State::Idle;
        if (std::abs(GetTurnTo(GetWayTo(*CGetPlayedGirl()))) > NearlyAhead) return SetState(State::Facing);
    } else if (m_bWanders && !IsSeated() && !IsAwaitingGirl() && (m_fPause -= g_fFrameTime) <= 0) {
        StrollOn();
    }
    bool standsOn = m_eState == State::Idle && m_xSegments.IsLooping();
    if (standsOn && (m_fVariation -= g_fFrameTime) <= 0) GoOn(m_xSegments.GetSegment());
}

// ---- Walking

void CNPC::StrollOn() {
    CVWorldNode* place = m_xStrollPlaces.ChooseNext();
    if (!place) return;
    SetMoveTarget(*place);
    m_xWay.m_xLastDirection = qmQuatAxisZ(place->m_pxWorldTransform->m_xRotation);  // these look the other way
}

void CNPC::SetMoveTarget(CVWorldNode& node, bool jog) {
    bool jogged = m_xWay.m_bJogs;
    if (!m_xWay.Begin(m_pxWorldTransform->m_xPosition, node, jog)) return;
    m_eAfterFacing = State::Walking;
    if (m_eState == State::Held) return;
    bool walks = m_eState == State::Walking;
    SetState(jog || walks ? State::Walking : State::Facing);
    if (walks && jog != jogged && m_xSegments.IsOwn()) GoOn(m_xSegments.GetSegment());
}

void CNPC::TurnTo(const CVWorldNode& node) {
    m_xWay.End();
    m_xWay.m_xLastDirection = GetWayTo(node);
    m_eAfterFacing = State::Idle;
    SetState(State::Facing);
}

void CNPC::UpdateWalking() {
    std::optional<qmVector> way = m_xWay.Follow(m_pxWorldTransform->m_xPosition);
    const bool onlyStrolls = m_bWanders && !m_xWay.m_bJogs;
    if (SeesGirl() || (onlyStrolls && IsAwaitingGirl()) || (way && m_xWay.IsStuck(qmVectorLength(*way)))) {
        Pause();
        SetState(State::Idle);
    } else if (way) {
        TurnTowards(*way);
    } else {
        m_eAfterFacing = State::Idle;
        SetState(State::Facing);
    }
}

void CNPC::PlaceBesideGirl() {
    constexpr float Away = 100;
    CHubPlayer* girl = CGetPlayedGirl();
    if (!girl || !CHub::Get().AllowsSkates(*girl)) return;  // animals wait before the door
    Teleport(CFindRoomBeside(*girl, *this, Away), girl->m_pxWorldTransform->m_xRotation, girl->GetParent(),
             girl->GetSector());
}

bool CNPC::PlaceBeside(const CHubPlayer& girl, const qmVector& way, const qmQuat& turn) {
    const auto place = CFindFreePlace(girl, *this, way);
    if (place) Teleport(*place, turn, girl.GetParent(), girl.GetSector());
    return place.has_value();
}

// From where it runs into the picture at her side, or else from behind the lens, which it would pass closely.
static std::optional<qmVector> FindRoomUnseen(const CHubPlayer& girl, const CNPC& animal, const CVCamera& camera) {
    constexpr float Aside = 55 * qmPi / 180, Farthest = 450, Behind = 100;
    qmVector back = camera.GetView().m_xPosition - girl.m_pxWorldTransform->m_xPosition;
    back.y = 0;
    const qmVector behind = back + qmVectorNormalise(back) * Behind;
    if (qmVectorLength(behind) > Farthest) return {};
    for (const qmVector& way : {qmQuatRotateVector(qmQuatRotationY(Aside), back),
                                qmQuatRotateVector(qmQuatRotationY(-Aside), back), behind}) {
        if (auto room = CFindFreePlace(girl, animal, way)) return room;
    }
    return {};
}

void CNPC::KeepUpWithGirl(bool follows) {
    constexpr float Step = 60, Patience = 3, Far = 900, Beside = 100;
    const qmVector& place = m_pxWorldTransform->m_xPosition;
    if (!follows || qmDistance(place, m_xLagsAt) > Step) {
        m_xLagsAt = place;
        m_fLag = 0;
    }
    m_fLag += g_fFrameTime;
    CHubPlayer* girl = follows ? CGetPlayedGirl() : nullptr;
    const CVCamera* camera = CVCamera::GetCurrent();
    if (!girl || !camera || !CHub::Get().AllowsSkates(*girl) || (m_fLag < Patience && CIsGirlNear(this, Far))) return;
    const qmVector& goal = girl->m_pxWorldTransform->m_xPosition;
    const std::optional<qmVector> unseen = FindRoomUnseen(*girl, *this, *camera);
    if (!unseen && girl->GetSpeed() > 0) return;  // it would spring up before her
    const qmVector room = unseen.value_or(CFindRoomBeside(*girl, *this, Beside));
    Teleport(room, qmQuatFromVectors(goal - room, qmVector{0, 1, 0}), girl->GetParent(), girl->GetSector());
    m_xLagsAt = room;
    m_fLag = 0;
    SetState(State::Idle);
    qkPrintf("%s catches up\n", GetName().c_str());
}

// ---- Turning where it stands

void CNPC::UpdateFacing() {
    constexpr float Close = 10 * qmPi / 180;
    if (m_xSegments.GetSegment() && !m_xSegments.IsLooping()) return TurnBy(m_fTurnRate * g_fFrameTime);
    qmVector direction = m_xWay.m_xLastDirection;
    if (SeesGirl()) {
        direction = GetWayTo(*CGetPlayedGirl());
    } else if (m_eAfterFacing == State::Walking && m_xWay.IsUnderWay()) {
        direction = m_xWay.GetFirstStep(m_pxWorldTransform->m_xPosition);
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
    return Play(segment, std::move(play), false);
}

bool CNPC::PlayOwn(Name segment, bool loop) {
    return Play(segment, {.m_bLoop = loop}, true);
}

bool CNPC::Play(Name segment, CSegmentPlay play, bool isOwn) {
    play.m_fSpeed = GetSegmentSpeed(segment);
    if (!m_xSegments.Play(segment, std::move(play), isOwn)) return false;
    m_fTurnRate = 0;
    return true;
}

bool CNPC::IsPlayingSegment(Name segment) const {
    return segment ? m_xSegments.GetSegment() == segment : !m_xSegments.IsOwn();
}

void CNPC::StopSegment() {
    if (!m_xSegments.IsOwn()) m_xSegments.Stop();
}

void CNPC::GoOn(Name after) {
    const Movements& m = m_xMovements;
    bool rests = after && (after == m.m_xToRest || after == m.m_xRest || after == m.m_xRestIdle || after == m.m_xShift);
    bool walks = after && (after == m.m_xWalkStart || after == m.m_xWalk);
    bool jogs = after && (after == m.m_xJogStart || after == m.m_xJog);
    if (m_eState == State::Idle && (rests || after == m.m_xBreathe) && GoToRest(after)) return;
    if (m_eState != State::Idle && rests && PlayOwn(m.m_xFromRest, false)) return;
    if (m_eState == State::Walking) {
        if (m_xWay.m_bJogs && ((!jogs && PlayOwn(m.m_xJogStart, false)) || PlayOwn(m.m_xJog, true))) return;
        if ((!walks && PlayOwn(m.m_xWalkStart, false)) || PlayOwn(m.m_xWalk, true)) return;
    }
    if ((jogs && PlayOwn(m.m_xJogEnd, false)) || (walks && PlayOwn(m.m_xWalkEnd, false))) return;
    m_fVariation = 3;
    PlayOwn(m.m_xBreathe, true);
}

// It stands at ease, and now and then does something or shifts its weight.
bool CNPC::GoToRest(Name after) {
    const Movements& m = m_xMovements;
    if (after == m.m_xBreathe && PlayOwn(m.m_xToRest, false)) return true;
    if (after == m.m_xRest) {
        if ((qkRandom(m_iSeed) >> 7) % 3 == 0 && ShiftWeight()) return true;
        if (PlayOwn(m.m_xRestIdle, false)) return true;
    }
    m_fVariation = GetRandom(5, 8);
    return PlayOwn(m.m_xRest, true);
}

// There are two ways to stand at ease.
constexpr Name Rests[2][5] = {
    {"seg_breathe1torest1", "seg_rest1", "seg_rest1_idle", "seg_rest1_to_breathe1", "seg_rest2_to_rest1"},
    {"seg_breathe1torest2", "seg_rest2", "seg_rest2_idle", "seg_rest2_to_breathe1", "seg_rest1_to_rest2"}};

void CNPC::TakeRest(size_t way) {
    Movements& m = m_xMovements;
    const Name(&rest)[5] = Rests[way];
    std::tie(m.m_xToRest, m.m_xRest, m.m_xRestIdle, m.m_xFromRest, m.m_xShift) =
        std::tie(rest[0], rest[1], rest[2], rest[3], rest[4]);
}

bool CNPC::ShiftWeight() {
    size_t next = m_xMovements.m_xRest == Rests[0][1];
    if (!PlayOwn(Rests[next][4], false)) return false;
    TakeRest(next);
    return true;
}

// ---- What it sees

bool CNPC::CanInteract() const {
    return m_iTasks == 0 && !CLock::IsLocked(CLocked::People);
}

static bool IsInPicture(const CVWorldNode& node) {
    const CVCamera* camera = CVCamera::GetCurrent();
    if (!camera) return true;
    const CVTransform view = camera->GetView();
    const qmVector way = node.m_pxWorldTransform->m_xPosition - view.m_xPosition;
    const float widest = std::tan(camera->m_xFieldOfView.GetTarget()[0] / 2 * qmPi / 180);
    return std::abs(qmDot(way, qmQuatAxisX(view.m_xRotation))) <= qmDot(way, qmQuatAxisZ(view.m_xRotation)) * widest;
}

// Whom neither she nor the player sees must stand beside her.
bool CNPC::Offer(Name help, Rank rank) {
    constexpr float Beside = 150, Widest = 90;
    CHubPlayer* girl = CGetPlayedGirl();
    const bool isSeen = girl && IsInPicture(*this) && CGetSightAngle(*girl, *this) <= Widest;
    if (!isSeen && rank == Rank::Usual && !CIsGirlNear(this, Beside)) return false;
    const bool isPet = rank == Rank::WaitingPet || rank == Rank::Pet;
    if (isPet && !IsInPicture(*this)) return false;
    m_xPrompt.m_bMinor = isPet;
    m_xPrompt.m_bAtHeels = rank == Rank::Pet;
    m_xPrompt.m_bFirst = rank == Rank::First;
    m_xPrompt.m_bNews = HasNews();
    return girl && m_xPrompt.IsAccepted(help, this);
}

// Nobody stops a girl who races.
bool CNPC::HandleContact(CVWorldNode* other) {
    return !other || other != CGetPlayedGirl() || !CLock::IsLocked(CLocked::People);
}

// Who is in her way then hops aside.
void CNPC::MakeWay() {
    constexpr float Near = 150, Width = 60, Speed = 300;
    const bool isRacedPast = CLock::IsLocked(CLocked::People) && GetBody() && !IsSeated() && CIsGirlNear(this, Near);
    const CHubPlayer* girl = isRacedPast ? CGetPlayedGirl() : nullptr;
    if (!girl || girl->GetSpeed() == 0) return;
    const qmVector way = -GetWayTo(*girl), aside = qmQuatAxisX(girl->m_pxWorldTransform->m_xRotation);
    const float distance = qmDot(way, aside);
    const bool isAhead = qmDot(way, qmQuatNegAxisZ(girl->m_pxWorldTransform->m_xRotation)) > 0;
    if (isAhead && std::abs(distance) < Width) Move(aside * std::copysign(Speed * g_fFrameTime, distance));
}

qmVector CNPC::GetWayTo(const CVWorldNode& node) const {
    qmVector way = node.m_pxWorldTransform->m_xPosition - m_pxWorldTransform->m_xPosition;
    way.y = 0;
    return way;
}

bool CNPC::SeesGirl() const {
    const auto* settings = GetEntityClass<CECNPC>();
    return settings && m_fHurry == 0 && CanInteract() && CIsGirlNear(this, std::sqrt(settings->m_fLookRange));
}

float CNPC::GetTurnTo(const qmVector& direction) const {
    qmVector ahead = qmQuatNegAxisZ(m_pxWorldTransform->m_xRotation);
    return qmAngleDiff(std::atan2(direction.x, direction.z), std::atan2(ahead.x, ahead.z));
}

void CNPC::TurnTowards(const qmVector& direction) {
    if (direction.x == 0 && direction.z == 0) return;
    qmQuat target = qmQuatFromVectors({direction.x, 0, direction.z}, qmVector{0, 1, 0});
    qmQuat& rotation = m_pxLocalTransform->m_xRotation;
    rotation = qmQuatRotateTowards(rotation, target, m_fAgility * 2 * qmPi * g_fFrameTime).m_xResult;
}

// ---- In the save

void CNPC::WriteState(ByteWriter& record) const {
    CWritePlace(record, GetOwnPlace());
    record.Write(IsDetached());
    record.Write(m_bWantsUpdate);
    record.Write(int32_t(m_iTasks));
    record.Write(int32_t(m_xTalk ? m_xTalk->m_iConversation : 0));
}

// All of it is read before anything changes.
void CNPC::ReadState(ByteReader& record) {
    const Place place = CReadPlace(record, GetWorld());
    bool isDetached = record.Read<uint8_t>(), wantsUpdate = record.Read<uint8_t>();
    int tasks = record.Read<int32_t>(), conversation = record.Read<int32_t>();
    SetEnabled(place.m_bEnabled);
    SetVisible(place.m_bVisible);
    m_bWantsUpdate = wantsUpdate;
    m_iTasks = std::max(tasks, 0);
    if (m_xTalk) m_xTalk->m_iConversation = std::max(conversation, 0);
    GoTo(place);
    SetDetached(isDetached);
}

void CNPC::ResetState() {
    m_iTasks = 0;
    if (m_xTalk) m_xTalk->m_iConversation = 0;
}
