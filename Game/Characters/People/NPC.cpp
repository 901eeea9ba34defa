/*
 * Moves somebody through a few states: standing, turning, walking, or being held. In each frame
 * Update runs the function for the current state, which follows m_xWay or looks for the girl and
 * changes state through SetState. The movements run beside that: m_xSegments calls UpdateAnimation
 * with the name of the segment that has ended, and the state then decides what comes next. So a
 * change of state often shows only when the playing segment has finished its round. BeginMovements
 * has to come before anything can play.
 */
#include "Game/Characters/People/NPC.h"

#include <algorithm>
#include <cmath>

#include "Game/Characters/FigureShadow.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/PictureChange.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Tasks.h"
#include "Game/Progress/Progress.h"
#include "Game/Save/SavedPlace.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Physics/Simulation.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/WorldMode.h"

float CNPC::GetRandom(float least, float most) {
    // Draws from his own seed, which Resolve takes from his id, so the numbers drawn for others
    // don't change his.
    return least + (most - least) * qkRandomPart(m_iSeed);
}

// ---- Its life

CNPC::CNPC() : m_xSegments([this](Name after) { UpdateAnimation(after); }) {}

bool CNPC::BeginMovements() {
    m_xSegments.Begin(*m_pxMesh);
    SetActorDriven(true);
    m_fPause = m_fVariation = 0;
    // Somebody who is held stays so, even if his movements arrive in the meantime.
    if (m_eState != State::Held) SetState(State::Idle);
    OnMovementsLoaded();
    // Nothing plays yet, so this starts the breathing from which all else follows.
    UpdateAnimation({});
    return true;
}

void CNPC::EndMovements() {
    CSilence(*this);
    OnMovementsGone();
    SetActorDriven(false);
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
        // The room has to match too: the same person elsewhere can walk.
        if (npc.GetId() == seat.m_xWho && npc.GetRoom() && npc.GetRoom()->GetId() == seat.m_xRoom)
            return seat.m_xMovement;
    }
    return {};
}

void CNPC::Link() {
    CSimulationObject::Link();
    const auto* settings = GetEntityClass<CECNPC>();
    if (!settings) return;
    m_xMovements = CMovements(*settings);
    // Has to come after the settings are copied, as it overwrites the rest and takes away the
    // walk.
    if (const Name seat = FindSeat(*this)) m_xMovements.SitDown(seat);
    if (settings->m_bSorted && settings->m_pxShadow.m_iName) DrawOverShadows();
}

void CNPC::Resolve() {
    CSimulationObject::Resolve();
    m_iSeed = GetId().GetHash();
    if (const auto* settings = GetEntityClass<CECNPC>()) {
        m_xStrollPlaces.SetGroup(settings->m_pxWanderGroup);
        m_xTalk.emplace(*this, *settings);
    }
    // Comes after the talk is made, because ReadState and ResetState put the conversation into it.
    // Unresolve goes the other way round.
    m_xKept =
        CRegisterProvider(*this, {CGetBlockName(*this), GetStateVersion()}, &CNPC::WriteState, &CNPC::RestoreState);
}

void CNPC::Unresolve() {
    m_xKept = nullptr;
    m_xTalk.reset();
    CSimulationObject::Unresolve();
}

void CNPC::OnSectorUnloaded() {
    CSilence(*this);
    CSimulationObject::OnSectorUnloaded();
}

void CNPC::OnBodyMade() {
    CSimulationObject::OnBodyMade();
    GetBody()->m_fVerticalSnap = CSteepestFloor;
    if (!GetSystem() || !GetSystem()->m_pxRoot) return;
    // Whoever has limbs can be touched there too, and the body that stands for them all reaches down to the ground.
    constexpr float ToGround = 43;
    qcChangeSystemFlags(*GetSystem(), {qcSystemOnlyRoot, 0});
    qcBody& root = *GetSystem()->m_pxRoot;
    qcSetBodyPoint(root, qcGetBodyPoint(root, qcBodyPoint::Origin) - qmQuatAxisY(root.m_xOrientation) * ToGround,
                   qcBodyPoint::Origin);
}

void CNPC::Update() {
    CSimulationObject::Update();
    if (HasFallenOut()) GoTo(GetHome());  // a damaged save can leave it where no ground is
    // Until the movements can play there is no behaviour, no talk and no change of light.
    if (!m_xSegments.CanMove()) return;
    m_fVariation -= g_fFrameTime;
    UpdateBehaviour();
    UpdateTalking();
    // Birds don't mind who never moves.
    const bool canWalk = GetBody() && GetBody()->m_iFlags & qcBodyMoving;
    if (canWalk && CHub::Find()) CHub::Get().NotifyFlocks(m_pxWorldTransform->m_xPosition, 30);
    const auto* settings = GetEntityClass<CECNPC>();
    if (settings && m_xLight.Update(*this, settings->m_pxLight, settings->m_iLightStrength))
        TakeLight(m_xLight.GetMaterial());
}

void CNPC::UpdateTalking() {
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!m_xTalk || !girl) return;
    const bool isBusy = CIsSceneRunning() || CIsPhoneUp() || girl->m_xCamera.IsUp() ||
                        (CTasks::Find() && CTasks::Get().SilencesPeople());
    const bool mayTalk = m_bOffersTalk && Has(CVNodeVisible);
    // To talk, he must see the girl, nothing else may be going on and no task may be counted. The
    // mark below asks less: it also shows from afar, as long as he has a topic.
    m_xTalk->Update(mayTalk && !isBusy && m_iTasks == 0 && SeesGirl());
    m_xTalk->m_bIsMarked = mayTalk && m_xTalk->HasTopic();
}

static bool IsCheatOn(int cheat) {
    const auto* progress = CProgress::Find();
    return progress && progress->GetCheatFlag(cheat);
}

// What it wears: the one that covers most of it.
static qdTexture* FindPicture(const CVActorResource* actor) {
    const qaActorInstance* instance = actor ? actor->GetInstance() : nullptr;
    const qaMeshBlock* skin = instance ? instance->m_pxActor->m_pxSkin.get() : nullptr;
    if (!skin || skin->m_axMaterials.empty()) return nullptr;
    std::vector<uint32_t> sizes(skin->m_axMaterials.size());
    for (const qaMeshPrimitive& part : skin->m_axPrimitives) {
        // Adds up the indices by material: parts of 300 and 600 make 900 and win over a single one
        // of 800. Parts with an unknown material don't count.
        if (size_t(part.m_iMaterial) < sizes.size()) sizes[size_t(part.m_iMaterial)] += part.m_iIndexCount;
    }
    auto largest = std::ranges::max_element(sizes) - sizes.begin();
    return skin->m_axMaterials[size_t(largest)].m_apxTextures[0];
}

// As dark as the light is bright, and fading with the distance.
void CNPC::DrawShadow() {
    constexpr float Near = 500 * 500, Far = CFarthestShadow * CFarthestShadow;
    const auto* settings = GetEntityClass<CECNPC>();
    if (!settings || !settings->m_bSorted) return;
    // The distance is compared with squares, so it is one itself. Up to 500 away the shadow has
    // full strength, and it falls to 0 at CFarthestShadow.
    const float strength = std::min((Far - m_fCameraDistance) / (Far - Near), 1.0f);
    CDrawFigureShadow(*this, settings->m_pxShadow.Get(), int(float(GetLightLevel(m_iLightMask)) * strength));
}

void CNPC::RenderPass(CVPass pass, const CVPortalView* view) {
    const auto* settings = GetEntityClass<CECNPC>();
    CVTextureResource* other =
        settings && IsCheatOn(settings->m_iOtherTextureFlag) ? settings->m_pxOtherTexture.Get() : nullptr;
    // Has to live until the base has drawn, hence a named variable. The null picks no picture when
    // the cheat is off or the other texture isn't there.
    CPictureChange change(other && other->Get() ? FindPicture(m_pxMesh.Get()) : nullptr,
                          [other](qdTexture&, int stage) { qdSetTexture(stage, other->Get()); });
    CSimulationObject::RenderPass(pass, view);
    if (m_xTalk) m_xTalk->DrawMarker(pass);
}

// ---- States

void CNPC::SetState(State state) {
    // Setting the same state again must not restart its movement or forget its way.
    if (state == m_eState) return;
    StopTurning();
    // Set before the call below, which reads the new state.
    m_eState = state;
    OnStateChanged();
}

void CNPC::OnStateChanged() {
    if (m_eState == State::Idle) m_xWay.End();
    // Where he looks now is the goal until UpdateFacing finds a better one. If neither girl nor
    // way gives one, he is done at once.
    if (m_eState == State::Facing) m_xFaced = qmQuatNegAxisZ(m_pxWorldTransform->m_xRotation);
    if (m_eState == State::Walking) SetOut();
}

void CNPC::UpdateBehaviour() {
    if (m_eState == State::Idle) return UpdateIdle();
    if (m_eState == State::Facing) return UpdateFacing();
    // Other states do nothing here: whoever is held waits, and a greeting is handled by the class
    // that starts it.
    if (m_eState == State::Walking) UpdateWalking();
}

void CNPC::SaveTransform(bool on) {
    CSimulationObject::SaveTransform(on);
    // The walk is a loop and would go on while he is held. This must be asked before the state
    // changes.
    if (m_eState == State::Walking) PlayOwn(m_xMovements.m_xBreathe, true);
    SetState(State::Held);
}

void CNPC::RestoreTransform() {
    CSimulationObject::RestoreTransform();
    Pause();
    SetState(State::Idle);
}

void CNPC::ResetMotion() {
    CSimulationObject::ResetMotion();
    m_fPause = m_fVariation = 0;
    if (m_eState != State::Held) SetState(State::Idle);
}

void CNPC::Pause() {
    m_fPause = GetRandom(6, 12);
}

constexpr float NearlyAhead = qmRadians(30);

// Who can't walk sits, and stays as he is.
void CNPC::UpdateIdle() {
    if (!m_xMovements.m_xWalk) return;
    if (SeesGirl()) {
        // Turns begin beyond 30 degrees and end within 10, so he doesn't twitch with her small
        // steps: at 25 he stays, at 40 he turns.
        if (std::abs(GetTurnTo(GetWayTo(*CGetPlayedGirl()))) <= NearlyAhead) return;
        m_eAfterFacing = State::Idle;
        SetState(State::Facing);
    } else if ((m_fPause -= g_fFrameTime) <= 0 && m_bWanders) {
        StrollOn();
    }
}

// ---- Turning where it stands

void CNPC::UpdateFacing() {
    constexpr float Close = qmRadians(10);
    if (SeesGirl()) {
        // Sought anew in each frame, as she may move while he turns. She comes before the way he
        // meant to take.
        m_xFaced = GetWayTo(*CGetPlayedGirl());
    } else if (m_xWay.IsUnderWay()) {
        const bool setsOut = m_eAfterFacing == State::Walking;
        // Before a walk he faces its first step, after it the direction in which he should stand.
        m_xFaced = setsOut ? m_xWay.GetFirstStep(m_pxWorldTransform->m_xPosition) : m_xWay.m_xLastDirection;
    }
    const Name segment = m_xSegments.GetSegment();
    if (IsTurning() || (segment && segment != m_xMovements.m_xBreathe)) return;  // it comes to a stand first
    const float angle = GetTurnTo(m_xFaced);
    if (std::abs(angle) <= Close) {
        if (m_eAfterFacing == State::Idle) Pause();
        SetState(m_eAfterFacing);
    } else if (!StartTurn(angle)) {
        TurnTowards(m_xFaced);
    }
}

void CNPC::TurnBy(float angle) {
    qmQuat& rotation = m_pxLocalTransform->m_xRotation;
    qmVector ahead = qmQuatNegAxisZ(rotation);
    float heading = std::atan2(ahead.x, ahead.z) - angle;
    // Built anew from the heading alone, so he stands upright and no tilt adds up.
    rotation = qmQuatFromVectors({std::sin(heading), 0, std::cos(heading)}, qmVector{0, 1, 0});
}

// ---- Walking

// Who has nowhere else to go stays, until something makes him halt anew.
void CNPC::StrollOn() {
    constexpr float ForGood = 1e6f;
    CVWorldNode* place = m_xStrollPlaces.ChooseNext();
    if (place) return StrollTo(*place);
    m_fPause = ForGood;
}

// These places look the other way.
void CNPC::StrollTo(CVWorldNode& place, bool jog) {
    SetMoveTarget(place, jog);
    m_xWay.m_xLastDirection = qmQuatAxisZ(place.m_pxWorldTransform->m_xRotation);
}

void CNPC::SetMoveTarget(CVWorldNode& node, bool jog) {
    // Kept before Begin, which is given the new pace.
    const bool jogged = m_xWay.m_bJogs;
    const qmVector& place = m_pxWorldTransform->m_xPosition;
    if (m_eState == State::Held || !m_xWay.Begin(place, node, jog)) return;
    if (m_eState == State::Walking) {
        // A new goal at the same pace needs no new start; the walk goes on and bends towards it.
        if (jog != jogged) SetOut();
    } else if (jog || std::abs(GetTurnTo(m_xWay.GetFirstStep(place))) <= NearlyAhead) {
        SetState(State::Walking);
    } else {
        m_eAfterFacing = State::Walking;
        SetState(State::Facing);
    }
}

void CNPC::UpdateWalking() {
    const std::optional<qmVector> way = m_xWay.Follow(m_pxWorldTransform->m_xPosition);
    // Asks the virtual CanInteract, so an animal that flees or follows runs on past the girl.
    const bool halts = CanInteract() && SeesGirl();
    if (way && !halts) {
        const Name loop = m_xSegments.GetSegment();
        // While a start movement plays he isn't steered; that waits for the loop.
        if (loop == m_xMovements.m_xWalk || loop == m_xMovements.m_xJog) TurnTowards(*way);
    } else if (halts || std::abs(GetTurnTo(m_xWay.m_xLastDirection)) <= NearlyAhead) {
        Pause();
        SetState(State::Idle);
    } else {
        m_eAfterFacing = State::Idle;
        SetState(State::Facing);
    }
}

// Where she looks. On a rising way that would be in the ground.
void CNPC::PlaceBeforeGirl() {
    constexpr float Away = 100, Step = 60;
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return;
    const CVTransform& hers = *girl->m_pxWorldTransform;
    qmVector place = hers.m_xPosition + qmQuatNegAxisZ(hers.m_xRotation) * Away;
    CGameMode_World* world = CGetGameWorld(*girl);
    const std::optional<CHit> ground = world ? CFindGround(*world, place, Step, Step) : std::nullopt;
    // Without ground within reach he is put at her own height.
    if (ground) place = ground->m_xPoint;
    Teleport(place, hers.m_xRotation, girl->GetParent(), girl->GetSector());
}

// ---- Movements

bool CNPC::PlaySegment(Name segment, CSegmentPlay play) {
    play.m_fSpeed = GetSegmentSpeed(segment);
    return m_xSegments.Play(segment, std::move(play));
}

bool CNPC::PlayOwn(Name segment, bool loop, float blend) {
    // The last argument marks the segment as his own. IsPlayingSegment without a name and
    // StopSegment go by that mark and concern only what others asked for.
    return m_xSegments.Play(
        segment, {.m_bLoop = loop, .m_fBlend = blend, .m_fSpeed = GetSegmentSpeed(segment), .m_fFadeOut = 0}, true);
}

bool CNPC::IsPlayingSegment(Name segment) const {
    return segment ? m_xSegments.GetSegment() == segment : !m_xSegments.IsOwn();
}

void CNPC::StopSegment() {
    if (!m_xSegments.IsOwn()) m_xSegments.Stop();
}

// It may stand or rest in any way when it sets out.
void CNPC::SetOut() {
    constexpr float Blend = 0.5f;
    auto play = [this](Name start, Name loop) {
        // With a start movement the loop is lined up behind it; without one the loop itself blends
        // in over half a second.
        return PlayOwn(start, false, Blend) ? PlayOwn(loop, true, -1) : PlayOwn(loop, true, Blend);
    };
    const CMovements& m = m_xMovements;
    // Whoever has no jog walks instead, even if he was told to hurry.
    if (!m_xWay.m_bJogs || !play(m.m_xJogStart, m.m_xJog)) play(m.m_xWalkStart, m.m_xWalk);
}

void CNPC::UpdateAnimation(Name after) {
    const CMovements& m = m_xMovements;
    // After a walk that has become idle, the loop's round ends here with its name: Halt plays the
    // walk's end, and when that is over nothing matches and breathing begins.
    const bool goesOn = bool(m_xSegments.GetSegment());  // only a turn of it is over
    if (m_eState == State::Walking) {
        if (!goesOn) SetOut();
        return;
    }
    bool plays = goesOn;
    if (m.IsStep(after)) {
        plays = Halt(after);
    } else if (m_eState == State::Facing && m.IsRest(after)) {
        // Out of a rest he must first come up to breathing, for UpdateFacing turns him only from
        // there.
        plays = PlayOwn(m.m_xFromRest, false);
    } else if (m_eState == State::Idle) {
        plays = StandAtEase(after) || goesOn;
    }
    if (plays) return;
    // Gives him three seconds of plain breathing before StandAtEase tries anything.
    if (m_eState == State::Idle) m_fVariation = 3;
    PlayOwn(m.m_xBreathe, true);
}

// False: it has no movement for that.
bool CNPC::Halt(Name after) {
    // A missing end of the jog falls back to that of the walk.
    return (m_xMovements.IsJog(after) && PlayOwn(m_xMovements.m_xJogEnd, false)) ||
           PlayOwn(m_xMovements.m_xWalkEnd, false);
}

// Now and then it does something, or shifts its weight. False: it did something else, or has no movements for that.
bool CNPC::StandAtEase(Name after) {
    const CMovements& m = m_xMovements;
    const bool breathes = after && after == m.m_xBreathe, rests = after == m.m_xRest;
    if (!breathes && !m.IsRest(after)) return false;
    // Too early for a change: the loop goes on as it is. False if nothing plays, and the caller
    // then starts the breathing.
    if ((rests || breathes) && m_fVariation > 0) return bool(m_xSegments.GetSegment());
    // Chosen before the names are read, as m refers to the movements that this may exchange. From
    // breathing he then goes straight into the other rest.
    const bool shifts = (rests || breathes) && ChooseRestPose();
    if (rests && PlayOwn(shifts ? m.m_xShift : m.m_xRestIdle, false)) return true;
    if (breathes && PlayOwn(m.m_xToRest, false)) return true;
    // Reached when he has arrived in the rest, or has no movement for a change. He then keeps to
    // it for 5 to 8 seconds.
    m_fVariation = GetRandom(5, 8);
    return PlayOwn(m.m_xRest, true);
}

// True: it stands at ease in the other way from now on.
bool CNPC::ChooseRestPose() {
    const bool hasOther = m_xMovements.m_xWalk && m_xSegments.HasMovement(CMovements::SecondRest);
    // One time in three. No number is drawn for somebody who has just one rest.
    if (!hasOther || (qkRandom(m_iSeed) >> 7) % 3 != 0) return false;
    m_xMovements.ChangeRest();
    return true;
}

// ---- What it sees

bool CNPC::CanInteract() const {
    return !CLock::IsLocked(CLocked::People);
}

bool CNPC::SeesGirl() const {
    const auto* settings = GetEntityClass<CECNPC>();
    // The range is kept as a square: 90000 means 300.
    return settings && !CLock::IsLocked(CLocked::People) && CIsGirlNear(this, std::sqrt(settings->m_fLookRange));
}

qmVector CNPC::GetWayTo(const CVWorldNode& node) const {
    qmVector way = node.m_pxWorldTransform->m_xPosition - m_pxWorldTransform->m_xPosition;
    way.y = 0;
    return way;
}

float CNPC::GetTurnTo(const qmVector& direction) const {
    qmVector ahead = qmQuatNegAxisZ(m_pxWorldTransform->m_xRotation);
    return qmAngleDiff(std::atan2(direction.x, direction.z), std::atan2(ahead.x, ahead.z));
}

void CNPC::TurnTowards(const qmVector& direction) {
    // A zero direction has no heading, as when he stands exactly where he should go.
    if (direction.x == 0 && direction.z == 0) return;
    qmQuat target = qmQuatFromVectors({direction.x, 0, direction.z}, qmVector{0, 1, 0});
    // At most one full turn a second: at 30 frames a second that is 12 degrees a frame.
    SetRotation(qmQuatRotateTowards(m_pxLocalTransform->m_xRotation, target, 2 * qmPi * g_fFrameTime).m_xResult);
}

// ---- In the save

void CNPC::RestoreState(ByteReader* record) {
    if (record) return ReadState(*record);
    ResetState();
}

// A task that can be taken again doesn't stay complete: without the number he would offer it before all that follows.
void CNPC::WriteState(ByteWriter& record) const {
    // ReadState has to read the same things in the same order: the node with the task count, then
    // the conversation.
    CWriteNode(record, *this, uint32_t(m_iTasks));
    record.Write(uint32_t(m_xTalk ? m_xTalk->m_iConversation : 0));
}

void CNPC::ReadState(ByteReader& record) {
    const CSavedNode saved = CReadNode(record, GetWorld());
    const auto conversation = record.Read<int32_t>();
    // Virtual, so a derived class resets its own state too. It comes before the values are set, or
    // it would wipe them.
    ResetState();
    // A negative count would never equal 0 in UpdateTalking, and he would stay silent.
    m_iTasks = std::max(int32_t(saved.m_iWord), 0);
    if (m_xTalk) m_xTalk->m_iConversation = conversation;
    CRestoreNode(*this, saved);
}

void CNPC::ResetState() {
    m_iTasks = 0;
    if (m_xTalk) m_xTalk->m_iConversation = 0;
}
